#include "ui/touch/PointerPress.h"

#include "base/Describe.h"

DESCRIBE(PointerPress, Base<UIBehaviour>)

void PointerPress::OnInit() { EndPress(); }

void PointerPress::OnDeInit() { CancelTracking(); }

void PointerPress::CancelTracking() {
    _onPressed = nullptr;
    EndPress();
}

void PointerPress::EndPress() { std::exchange(m_press, {}).Cancel(); }

static Duskel::Async::FireAndForget Run(PointerPress::Callback callback, base::CancellationToken token) {
    try {
        co_await callback(token);
    } catch (const base::OperationCanceledException&) {
    }
}

void PointerPress::OnPointerDown(engine::PointerEvent&) {
    if (_onPressed) Run(_onPressed, m_press.Token());
}
