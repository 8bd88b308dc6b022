/*
 * Copies a scroll bar's value to its handle's pivot, at creation and after each change.
 */
#include "ui/bars/ScrollbarHelper.h"

#include "base/Describe.h"

namespace BX::Core::Engine::UI {

DESCRIBE(ScrollbarHelper, Base<engine::Component>, _scrollbar, _isVerticalScrollbar, _unscaledHandle)

void ScrollbarHelper::OnCreated() {
    m_subscriptions.Add(_scrollbar->EventChanged, [this](float) { OnValueChanged(); });
    OnValueChanged();
}

void ScrollbarHelper::OnValueChanged() {
    // Starts from the current pivot so that the other axis keeps its value.
    Vector2f pivot = _unscaledHandle->Pivot();
    (_isVerticalScrollbar ? pivot.Y : pivot.X) = Mathf::Clamp01(_scrollbar->Value());
    _unscaledHandle->SetPivot(pivot);
}

}
