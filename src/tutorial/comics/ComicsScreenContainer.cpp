/*
 * Turns the pages of an episode, by itself in autoplay or on the reader's commands, and keeps the
 * music in step. Two loaders hold the pictures of the current page and a neighbouring one, and are
 * swapped at a turn. During a turn, m_currentIndex changes only after the new page's pictures have
 * loaded. A forward turn leaves the old page visible until then, while a backward turn hides it at
 * once. The state of the current page steers the rest: Showed lets Tick go on, and Hidden makes
 * GoBack and the forward commands do nothing.
 */
#include "tutorial/comics/ComicsScreenContainer.h"

#include "base/Describe.h"
#include "tutorial/comics/ComicsContainer.h"

DESCRIBE(ComicsThemeSoundItem, Base<SoundItem>, m_startScreenIndex, m_startFadeTime, m_finishScreenIndex,
         m_finishFadeTime)
DESCRIBE(ComicsScreenContainer, Base<ComicsItem>, m_screens, m_comicsThemeSoundItems)

void ComicsThemeSoundItem::OnScreenChange(int32_t screenIndex, bool inverse) {
    const auto play = [this](float seconds) {
        TryPlay();
        Fade(seconds, 0, 1);
    };
    const auto stop = [this](float seconds) { StopWithFade(seconds, 1, 0); };
    // With start 2 and finish 4, reading forward starts the music on page 2 and fades it out on
    // page 5. Going back starts it on page 4 and fades it out on page 1, so each end of the range
    // keeps its own fade time in both directions.
    if (!inverse && screenIndex == m_startScreenIndex)
        play(m_startFadeTime);
    else if (!inverse && screenIndex == m_finishScreenIndex + 1)
        stop(m_finishFadeTime);
    else if (inverse && screenIndex == m_finishScreenIndex)
        play(m_finishFadeTime);
    else if (inverse && screenIndex == m_startScreenIndex - 1)
        stop(m_startFadeTime);
}

void ComicsScreenContainer::OnInit() {
    ComicsItem::OnInit();
    m_currentIndex = 0;
    m_subscriptions.Add(ComicsPlayStateController::Instance().EventPlayModeChanged,
                        Method<&ComicsScreenContainer::OnPlayModeChanged>(this));
    m_showingTime = GetTotalShowingTime(m_screens);
    m_delay.Init();
}

// The loaders drop their handlers here, so none of them can run on a closed story. Resetting
// m_block gives input back if the story is closed in the middle of a load.
void ComicsScreenContainer::OnDeInit() {
    StopAllRoutines();
    for (ComicsThemeSoundItem& theme : m_comicsThemeSoundItems) theme.Stop();
    m_currentLoader->DeInit();
    m_nextLoader->DeInit();
    m_delay.DeInit();
    m_block.reset();
}

// ---- Loading

/// If loading fails, the loader shows a message, and the story is closed.
void ComicsScreenContainer::Load(ComicsSpriteLoader& loader, int32_t index, Handler<> onLoaded) {
    // A block may still be held, for example if GoBack interrupts a forward turn that waits in
    // m_delay. The success handlers release it, not this method, because a forward turn has to
    // keep it until the delay is over.
    if (!m_block) m_block.emplace();
    loader.LoadInBackground(m_screens[index]->GetObject(), std::move(onLoaded), [this] {
        m_block.reset();
        ComicsContainer::Close();
    });
}

void ComicsScreenContainer::ShowFirst(bool force, int32_t startFrameIndex) {
    m_currentIndex = startFrameIndex; // here, the index of a page
    m_currentLoader->DeInit();
    m_nextLoader->DeInit();
    Load(*m_currentLoader, m_currentIndex, [this, force] {
        m_block.reset();
        Current().ShowFirst(force, 0);
        UpdateTheme(/*inverse*/ false);
        force ? ForceShow() : Show();
    });
}

// Callers must check NextAvailable() first, because the index isn't checked here.
void ComicsScreenContainer::GoForward(void (*show)(ComicsFrameContainer& screen)) {
    // Tick asks for the next page every frame while the current one is complete. Without this
    // check, each call would restart the load.
    if (IsSwitching()) return;
    const auto turn = [this, show] {
        // Hiding and unloading must come before the swap and the increment, because both still
        // refer to the old page. Afterwards, m_nextLoader is the emptied loader, ready for the
        // next turn.
        Current().ForceHide();
        m_currentLoader->Unload();
        std::swap(m_currentLoader, m_nextLoader);
        m_block.reset();
        ++m_currentIndex;
        show(Current());
        UpdateTheme(/*inverse*/ false);
    };
    Load(*m_nextLoader, m_currentIndex + 1, [this, turn] { m_delay.AddDelayLoadingScreen(turn); });
}

/// Goes back one page. If the next page is already loading, it won't be shown.
void ComicsScreenContainer::GoBack() {
    // GoBack itself hides the current page, so a second press while the previous page loads ends
    // here.
    if (!PrevAvailable() || IsCurrentPageLoading()) return;
    Current().ForceHide();
    m_delay.Init(); // forgets the next page
    // The manager's events don't tell the loaders apart, so the previous page can't start loading
    // until the running load has ended. Replacing the handler also drops the forward turn.
    if (m_nextLoader->IsLoading())
        m_nextLoader->DoActionOnLoaded(Method<&ComicsScreenContainer::LoadPrev>(this));
    else
        LoadPrev();
}

void ComicsScreenContainer::LoadPrev() {
    m_nextLoader->Unload();
    std::swap(m_currentLoader, m_nextLoader); // the current page is the next one now
    // Until the handler runs, m_currentIndex still points to the page that GoBack has hidden. This
    // is what IsCurrentPageLoading() detects.
    Load(*m_currentLoader, m_currentIndex - 1, [this] {
        m_block.reset();
        --m_currentIndex;
        Current().ForceShow();
        UpdateTheme(/*inverse*/ true);
    });
}

// ---- Automatic playback

void ComicsScreenContainer::Tick() {
    // The index is -1 before OnInit, and Current() would then read outside the list.
    if (GetObject().IsActiveInHierarchy() && ComicsPlayStateController::Instance().IsAutoplayMode() &&
        m_currentIndex >= 0 && Current().State() == ComicsItemState::Showed) {
        if (NextAvailable()) {
            ShowNext();
        } else {
            // Hide() has to take the page out of Showed, or the next Tick would start a second
            // routine.
            Current().Hide();
            StartRoutine(EndWhenHidden());
        }
    }
    // Runs in manual mode too, because the reader's forward turns also wait in m_delay.
    m_delay.Tick();
}

void ComicsScreenContainer::ShowNext() {
    GoForward([](ComicsFrameContainer& screen) { screen.Show(); });
}

engine::Routine<> ComicsScreenContainer::EndWhenHidden() {
    co_await engine::Until([this] { return Current().State() == ComicsItemState::Hidden; });
    OnComicsEnd();
}

void ComicsScreenContainer::OnComicsEnd() {
    for (ComicsThemeSoundItem& theme : m_comicsThemeSoundItems) theme.OnComicsEnd();
    if (auto* const container = ComicsContainer::Current()) {
        if (container->CurrentPanel()) container->CurrentPanel()->Hide();
        container->ShowNextEpisode();
    }
}

/// Pausing completes a page that is partly shown, and cancels the end of the story.
void ComicsScreenContainer::OnPlayModeChanged(bool autoplay) {
    // Cancels EndWhenHidden. If the last page was fading out, it is brought back below.
    StopAllRoutines();
    if (autoplay) return Show();
    if (Current().State() == ComicsItemState::Showing)
        Current().ForceShowCurrent();
    else if (Current().State() == ComicsItemState::Hiding)
        Current().ForceShow();
    ForceShow();
}

// Call this after changing m_currentIndex, because the themes compare it with their first and last
// pages.
void ComicsScreenContainer::UpdateTheme(bool inverse) {
    for (ComicsThemeSoundItem& theme : m_comicsThemeSoundItems) theme.OnScreenChange(m_currentIndex, inverse);
}

// ---- Manual navigation

void ComicsScreenContainer::ForceShowNext() {
    // A hidden page isn't Showed either, so without this check it would appear before its
    // pictures.
    if (IsCurrentPageLoading()) return;
    if (Current().State() != ComicsItemState::Showed)
        Current().ForceShow();
    else if (NextAvailable())
        GoForward([](ComicsFrameContainer& screen) { screen.ForceShow(); });
}

void ComicsScreenContainer::ForceShowNextFrame() {
    if (IsCurrentPageLoading()) return;
    if (Current().NextAvailable())
        Current().ForceShowNext();
    else if (NextAvailable())
        GoForward([](ComicsFrameContainer& screen) { screen.ShowFirst(/*force*/ true, 0); });
}

void ComicsScreenContainer::ForceShowPrevFrame() {
    if (Current().PrevAvailable())
        Current().ForceShowPrev();
    else
        GoBack();
}

void ComicsScreenContainer::ForceShowPrev() { GoBack(); }
