#pragma once

#include "engine/ui/CanvasGroup.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// Animates a window: it fades in and grows slightly when it opens, and fades out when it closes. Add it to the root of
/// the screen. On displays in portrait orientation, wide screens are shown small, with a lot of space above and below;
/// this enlarges the window to use the available width.
class WindowMotion final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override;
    RECORD(WindowMotion)

private:
    void OnAppearStart() override { Begin(true); }
    void OnHideStart() override { Begin(false); }
    void Begin(bool isOpening);
    /// From 0 (invisible) to 1.
    void Show(float fraction);
    void FitToDisplay();

    engine::Handle<engine::CanvasGroup> m_group;
    engine::Handle<engine::SceneObject> m_window;
    float m_openingTime = 0.18f, m_closingTime = 0.12f; // seconds
    float m_smallest = 0.94f;                           // m_size while the window is invisible

    bool m_isOpening = false;
    float m_time = 0; // since the start of the animation
    float m_size = 1; // relative to the normal size on this display
};

}
