#pragma once

#include "engine/ui/CanvasGroup.h"
#include "ui/panels/UIBehaviour.h"

namespace ZR_Client::UI::Common {

/// Lets the window of a screen or board appear, growing a little, and fade when it goes. It stands on the screen's
/// root, which fades as a whole. Upright displays show wide screens small, with much room above and below: there the
/// window takes the width that it can have.
class WindowMotion final : public UIBehaviourBase {
public:
    void OnInit() override;
    void Tick() override;
    RECORD(WindowMotion)

private:
    void OnAppearStart() override { Begin(true); }
    void OnHideStart() override { Begin(false); }
    void Begin(bool isOpening);
    /// From 0, where it can't be seen, to 1.
    void Show(float share);
    void FitToDisplay();

    engine::Handle<engine::CanvasGroup> m_group;
    engine::Handle<engine::SceneObject> m_window;
    float m_openingTime = 0.18f, m_closingTime = 0.12f; // seconds
    float m_smallest = 0.94f;

    bool m_isOpening = false;
    float m_time = 0; // since it began
    float m_size = 1; // a share of its own on this display
};

}
