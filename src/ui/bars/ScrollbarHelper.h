#pragma once

#include "engine/ui/Slider.h"

namespace BX::Core::Engine::UI {

/// Sets the pivot of a scroll bar's handle to the value of the bar, from 0 to 1. This keeps the handle inside the bar
/// at both ends. Not used by any template yet.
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
