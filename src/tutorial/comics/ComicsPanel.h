#pragma once

#include "tutorial/comics/ComicsScreenContainer.h"

class ComicsPanel;

/// The control strip below a story. In its names, a screen is a page, which consists of frames.
class ComicsControlWidget final : public UIBehaviourBase {
public:
    void SetMode(bool autoplay);
    void SetPauseMode() { SetMode(false); }
    void SetAutoplayMode() { SetMode(true); }
    void RefreshButtons();
    /// Updates the buttons, because a page can appear long after a button was pressed.
    void Tick() override;
    /// The height of the strip as a fraction of the screen.
    float GetBackHeight() const;

    void OnNextScreenClick() { Step(&ComicsScreenContainer::ForceShowNext); }
    void OnNextFrameClick() { Step(&ComicsScreenContainer::ForceShowNextFrame); }
    void OnPrevFrameClick() { Step(&ComicsScreenContainer::ForceShowPrevFrame); }
    void OnPrevScreenClick() { Step(&ComicsScreenContainer::ForceShowPrev); }
    RECORD(ComicsControlWidget)

private:
    void OnInit() override;
    void Step(void (ComicsScreenContainer::*step)());

    using ObjectHandle = engine::Handle<engine::SceneObject>;
    ObjectHandle m_pause, m_play, m_nextFrame, m_nextScreen, m_prevFrame, m_prevScreen;
    ObjectHandle m_backDummy; // the background of the buttons
    engine::Handle<ComicsPanel> m_comicsPanel;
    int32_t m_refreshedIndex = -1; // the page that the buttons were updated for
};

/// Closes the story.
class ComicsCloseButton final : public UIBehaviourBase {
public:
    void CloseComics();
    RECORD(ComicsCloseButton)

private:
    void OnInit() override;
};

/// The panel that shows an episode.
class ComicsPanel final : public Panel {
public:
    void Show() override;

    /// Null if the episode has no control strip.
    const engine::Handle<ComicsControlWidget>& ControlWidget() const noexcept { return m_controlWidget; }
    const engine::Handle<ComicsScreenContainer>& ScreenContainer() const noexcept { return m_screenContainer; }
    float AdditionalScaleDeltaDecrease() const noexcept { return m_additionalScaleDeltaDecrease; }
    RECORD(ComicsPanel)

private:
    void Prepare(engine::Handle<engine::Camera> camera) override;

    engine::Handle<ComicsControlWidget> m_controlWidget;
    engine::Handle<ComicsScreenContainer> m_screenContainer;
    bool m_autoplayOnStart = true;
    int32_t m_firstScreenIndex = 0;
    float m_additionalScaleDeltaDecrease = 0.03f; // the margin around the pages
};
