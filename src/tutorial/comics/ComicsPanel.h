#pragma once

#include "tutorial/comics/ComicsScreenContainer.h"

class ComicsPanel;

/// The strip below a story, with the reader's buttons.
class ComicsControlWidget final : public UIBehaviourBase {
public:
    void SetMode(bool autoplay);
    void SetPauseMode() { SetMode(false); }
    void SetAutoplayMode() { SetMode(true); }
    void RefreshButtons();
    /// A page may come long after its button was pressed.
    void Tick() override;
    /// How much of the screen's height the strip takes.
    float GetBackHeight() const;

    void OnNextScreenClick() { Step(&ComicsScreenContainer::ForceShowNext); }
    void OnNextFrameClick() { Step(&ComicsScreenContainer::ForceShowNextFrame); }
    void OnPrevFrameClick() { Step(&ComicsScreenContainer::ForceShowPrevFrame); }
    void OnPrevScreenClick() { Step(&ComicsScreenContainer::ForceShowPrev); }
    RECORD(ComicsControlWidget)

private:
    void OnInit() override;
    void Step(void (ComicsScreenContainer::*step)());

    using Place = engine::Handle<engine::SceneObject>;
    Place m_pause, m_play, m_nextFrame, m_nextScreen, m_prevFrame, m_prevScreen;
    Place m_backDummy; // what lies behind the buttons
    engine::Handle<ComicsPanel> m_comicsPanel;
    int32_t m_refreshedIndex = -1; // the page for which they are
};

/// Leaves the story.
class ComicsCloseButton final : public UIBehaviourBase {
public:
    void CloseComics();
    RECORD(ComicsCloseButton)

private:
    void OnInit() override;
};

/// An episode on the screen.
class ComicsPanel final : public Panel {
public:
    void Show() override;

    /// None where the episode has no buttons.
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
    float m_additionalScaleDeltaDecrease = 0.03f; // a margin around the pages
};
