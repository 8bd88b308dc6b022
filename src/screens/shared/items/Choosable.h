#pragma once

#include "ui/kit/ItemView.h"

/// Something that the player can choose, and that may fit what he has chosen elsewhere: a row of a list, or any other
/// widget. The view is an ItemView, or has one.
template <class Widget, class View> class Choosable : public Widget {
public:
    bool IsFirstSelected() const noexcept { return m_state == ItemState::Chosen; }
    bool IsSecondSelected() const noexcept { return m_state == ItemState::Fits; }
    void SetFirstSelected() { SetState(ItemState::Chosen); } // a list calls this and the last one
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
