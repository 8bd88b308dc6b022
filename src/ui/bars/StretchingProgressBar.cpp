#include "ui/bars/StretchingProgressBar.h"

#include "base/Describe.h"
#include "engine/ui/Rectangle.h"

DESCRIBE(StretchingProgressBar, Base<UIProgressBarBehaviour>)

void StretchingProgressBar::UpdateProgress() {
    m_image->GetObject().SetActive(Value() > 0);
    m_image->GetObject().Get<engine::Rectangle>()->SetAnchorMax({Value(), 1});
}
