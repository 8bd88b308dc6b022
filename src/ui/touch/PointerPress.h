#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "engine/ui/PointerEvents.h"
#include "ui/panels/UIBehaviour.h"

/// Runs a task while a widget on a canvas is pressed. Not used by any template yet.
class PointerPress final : public UIBehaviour, public engine::IPointerDown, public engine::IPointerUp {
public:
    /// The token is cancelled when the finger is lifted.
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
