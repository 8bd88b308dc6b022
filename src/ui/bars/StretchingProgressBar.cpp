#include "ui/bars/StretchingProgressBar.h"

#include "base/Describe.h"
#include "engine/ui/Rectangle.h"

DESCRIBE(StretchingProgressBar, Base<UIProgressBarBehaviour>)

/// The image is at least half as wide as it is high, so that small values stay visible.
void StretchingProgressBar::UpdateProgress() {
    const Vector2f size = GetObject().Get<engine::Rectangle>()->Size();
    const float minFraction = size.X > size.Y ? size.Y / size.X / 2 : 0;
    m_image->GetObject().SetActive(Value() > 0);
    m_image->GetObject().Get<engine::Rectangle>()->SetAnchorMax({std::max(Value(), minFraction), 1});
}
