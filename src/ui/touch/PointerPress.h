#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "engine/ui/PointerEvents.h"
#include "ui/panels/UIBehaviour.h"

/// Something goes on as long as a widget of a canvas is pressed. No template has one yet.
class PointerPress final : public UIBehaviour, public engine::IPointerDown, public engine::IPointerUp {
public:
    /// Its token is cancelled when the finger leaves.
    using Callback = std::function<Duskel::Async::Task<>(base::CancellationToken)>;

    void OnInit() override;
    void OnDeInit() override;
    void StartTracking(Callback callback) { _onPressed = std::move(callback); }
    void CancelTracking();

    void OnPointerDown(engine::PointerEvent&) override;
    void OnPointerUp(engine::PointerEvent&) override { EndPress(); }
    RECORD(PointerPress)

private:
    void EndPress();

    Callback _onPressed;
    base::CancellationSource m_press;
};
