#include "app/device/BXInfoHelperCombo.h"

#include "base/Text.h"

#include <unistd.h>

int32_t BXInfoHelperCombo::GetBuildVersion() {
    const auto parts = base::Split(BundleVersion(), ".", base::EmptyParts::Remove);
    return base::Parse<int32_t>(parts.empty() ? "" : parts.back());
}

std::string BXInfoHelperCombo::MachineName() {
    char name[256] = {}; // longer than any
    return gethostname(name, sizeof name - 1) == 0 ? name : "";
}
