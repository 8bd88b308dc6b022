#pragma once

#include "ui/bars/UISliderBehaviour.h"

namespace BX::Core::Engine::UILegacy {

/// Shows with its thumb where a scrollable area is, and moves it. The mouse wheel works wherever the mouse is.
class UIScrollBarBehaviour : public UISliderBehaviour {
public:
    /// What the speed of the wheel counts: shares of the whole way, or units of the content.
    INNER_ENUM(SpeedDemension, int32_t, InPercent, InUnit)

    void OnInit() override;
    void Tick() override;
    void UpdateProgress() override;

    bool WheelScrolling() const noexcept { return m_wheelScrolling; }
    void SetWheelScrolling(bool isOn) noexcept { m_wheelScrolling = isOn; }
    RECORD(UIScrollBarBehaviour)

protected:
    engine::Handle<engine::SpriteRenderer> m_thumb;
    engine::Handle<UIScrollableArea> m_scrollableArea; // may be none
    bool m_wheelScrolling = true;
    SpeedDemension m_speedDemension = SpeedDemension::InPercent;
    float m_wheelScrollingSpeed = 1;

private:
    void ScrollValueChanged();

    bool m_progressScrollEvent = false; // the area has moved by itself
};

}

using BX::Core::Engine::UILegacy::UIScrollBarBehaviour;
