#pragma once

#include "ui/bars/UISliderBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// A scroll bar that shows and changes the position of a scrollable area. The mouse wheel works anywhere on the screen.
class UIScrollBarBehaviour : public UISliderBehaviour {
public:
    /// The unit for the speed of the wheel: fractions of the whole range, or units of the content.
    INNER_ENUM(SpeedDemension, int32_t, InPercent, InUnit)

    void OnInit() override;
    void Tick() override;
    void UpdateProgress() override;

    bool WheelScrolling() const noexcept { return m_wheelScrolling; }
    void SetWheelScrolling(bool isOn) noexcept { m_wheelScrolling = isOn; }
    RECORD(UIScrollBarBehaviour)

protected:
    engine::Handle<engine::SpriteRenderer> m_thumb;
    engine::Handle<UIScrollableArea> m_scrollableArea; // optional
    bool m_wheelScrolling = true;
    SpeedDemension m_speedDemension = SpeedDemension::InPercent;
    float m_wheelScrollingSpeed = 1;

private:
    void ScrollValueChanged();

    bool m_progressScrollEvent = false; // true while the scrollable area changes the value
};

}

using BX::Core::Engine::UILegacy::UIScrollBarBehaviour;
