#pragma once

#include "ui/kit/ItemView.h"

/// A widget that can be selected, or marked because it fits the selection in the other half of the screen. `View` is an
/// ItemView or contains one.
template <class Widget, class View> class Choosable : public Widget {
public:
    bool IsFirstSelected() const noexcept { return m_state == ItemState::Chosen; }
    bool IsSecondSelected() const noexcept { return m_state == ItemState::Fits; }
    // If the widget is a list item, SetFirstSelected and ResetSelection override the functions of UIScrollListItem.
    void SetFirstSelected() { SetState(ItemState::Chosen); }
    void SetSecondSelected() { SetState(ItemState::Fits); }
    void ResetSelection() { SetState(ItemState::Usual); }

protected:
    virtual void SetState(ItemState state) {
        if (std::exchange(m_state, state) != state) m_view->SetState(state);
    }
    engine::Handle<View> m_view;

private:
    ItemState m_state{};
};
