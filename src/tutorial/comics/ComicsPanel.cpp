/*
 * Puts a story in front of the camera, starts it and runs its control strip. Prepare finds the
 * strip, whose height the pages need, and Show opens the configured page and then sets the play
 * mode. The buttons change either that mode or the position in the screen container, and
 * RefreshButtons derives from both which buttons are active.
 */
#include "tutorial/comics/ComicsPanel.h"

#include "base/Describe.h"
#include "engine/ui/Canvas.h"
#include "tutorial/comics/ComicsContainer.h"
#include "ui/touch/Control.h"

DESCRIBE(ComicsControlWidget, Base<UIBehaviourBase>, m_pause, m_play, m_nextFrame, m_nextScreen, m_prevFrame,
         m_prevScreen, m_backDummy, OPERATION(SetPauseMode), OPERATION(SetAutoplayMode), OPERATION(OnNextScreenClick),
         OPERATION(OnNextFrameClick), OPERATION(OnPrevFrameClick), OPERATION(OnPrevScreenClick))
DESCRIBE(ComicsCloseButton, Base<UIBehaviourBase>)
DESCRIBE(ComicsPanel, Base<Panel>, m_screenContainer, m_autoplayOnStart, m_firstScreenIndex,
         m_additionalScaleDeltaDecrease)

/// Places the pages in front of the camera. They adapt to the control strip when they start, so it has to be found
/// first.
void ComicsPanel::Prepare(engine::Handle<engine::Camera> camera) {
    constexpr float Distance = 10;
    const engine::SceneObject& cameraObject = camera->GetObject();
    GetObject().SetPosition(cameraObject.Position() + cameraObject.Forward() * Distance);
    m_controlWidget = GetObject().GetInChildren<ComicsControlWidget>(engine::Inactive::Included);
    // The handle is moved away here, so code that reads the camera belongs above.
    Panel::Prepare(std::move(camera));
    for (const auto& canvas :
         m_screenContainer->GetObject().GetAllInChildren<engine::Canvas>(engine::Inactive::Included))
        canvas->Camera = nullptr; // so that it stays in its frame and doesn't follow the camera
}

void ComicsPanel::Show() {
    Panel::Show();
    m_screenContainer->ShowFirst(/*force*/ false, m_firstScreenIndex);
    ComicsPlayStateController::Instance().SetAutoplayMode(m_autoplayOnStart);
}

// ---- Buttons

void ComicsControlWidget::OnInit() {
    // RefreshButtons reaches the pages through this pointer, so it has to be set first.
    m_comicsPanel = engine::As<ComicsPanel>(Panel());
    RefreshButtons();
}

void ComicsControlWidget::SetMode(bool autoplay) {
    ComicsPlayStateController::Instance().SetAutoplayMode(autoplay);
    RefreshButtons();
}

void ComicsControlWidget::Step(void (ComicsScreenContainer::*step)()) {
    ((*m_comicsPanel->ScreenContainer()).*step)();
    RefreshButtons();
}

void ComicsControlWidget::Tick() {
    // The page can also change without a click, for example in autoplay mode. RefreshButtons
    // stores the new index, so this runs once for each change.
    if (m_comicsPanel->ScreenContainer()->CurrentIndex() != m_refreshedIndex) RefreshButtons();
}

void ComicsControlWidget::RefreshButtons() {
    const bool autoplay = ComicsPlayStateController::Instance().IsAutoplayMode();
    const ComicsScreenContainer& screens = *m_comicsPanel->ScreenContainer();
    m_refreshedIndex = screens.CurrentIndex();
    // In autoplay mode, pause is the only active button, so the reader has to pause before
    // stepping by hand.
    m_pause->SetActive(autoplay);
    m_play->SetActive(!autoplay);
    // "Next page" completes the current page first.
    for (const ObjectHandle& next : {m_nextFrame, m_nextScreen}) next->SetActive(!autoplay && screens.HasNextFrame());
    m_prevFrame->SetActive(!autoplay && screens.HasPrevFrame());
    m_prevScreen->SetActive(!autoplay && screens.PrevAvailable());
}

float ComicsControlWidget::GetBackHeight() const {
    constexpr float ScreenHeight = 10; // in scene units
    std::optional<engine::Bounds> box;
    // The first box starts the union and the others extend it, so no default box distorts the
    // result.
    for (const auto& renderer : m_backDummy->GetAllInChildren<engine::Renderer>())
        box ? box->Enclose(renderer->Box()) : void(box = renderer->Box());
    // A strip 1.2 units high gives 0.12. Without renderers the result is 0, and FitToScreen then
    // lets a page use the full height.
    return box ? box->Size().Y / ScreenHeight : 0;
}

void ComicsCloseButton::OnInit() {
    m_subscriptions.Add(Control()->EventClick, Method<&ComicsCloseButton::CloseComics>(this));
}

void ComicsCloseButton::CloseComics() { ComicsContainer::Close(); }
