/*
 * Parses the last non-empty part of the dotted version as build number.
 */
#include "app/device/BXInfoHelperCombo.h"

#include "base/Text.h"

int32_t BXInfoHelperCombo::GetBuildVersion() {
    const auto parts = base::Split(BundleVersion(), ".", base::EmptyParts::Remove);
    return base::Parse<int32_t>(parts.empty() ? "" : parts.back());
}
