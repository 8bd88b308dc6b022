#pragma once

#include "engine/ui/Slider.h"

namespace BX::Core::Engine::UI {

/// Keeps the handle of a canvas scroll bar inside the bar, by moving the pivot to the matching end of the handle. Not
/// used by any template yet.
class ScrollbarHelper : public engine::Component {
public:
    RECORD(ScrollbarHelper)

private:
    void OnCreated() override;
    void OnValueChanged();

    engine::Handle<engine::ScrollBar> _scrollbar;
    bool _isVerticalScrollbar = false;
    engine::Handle<engine::Rectangle> _unscaledHandle;
    Subscriptions m_subscriptions;
};

}
