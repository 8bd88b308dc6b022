#pragma once

#include "engine/ui/Slider.h"

namespace BX::Core::Engine::UI {

/// Keeps the handle of a canvas's scroll bar inside of it: at each end, the pivot lies at that end of the handle. No
/// template has one yet.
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
