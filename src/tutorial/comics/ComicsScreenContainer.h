#pragma once

#include "app/loading/HACKDelayLoadingScreenController.h"
#include "tutorial/comics/ComicsFrameContainer.h"
#include "tutorial/comics/ComicsSpriteLoader.h"
#include "ui/panels/UISpin.h"

/// Music that continues over several pages.
class ComicsThemeSoundItem final : public SoundItem {
public:
    /// Called when the page with this index is shown. `inverse` is true if the reader has gone back to it.
    void OnScreenChange(int32_t screenIndex, bool inverse);
    void OnComicsEnd() { StopWithFade(m_finishFadeTime, 1, 0); }
    RECORD(ComicsThemeSoundItem)

private:
    int32_t m_startScreenIndex = -1, m_finishScreenIndex = -1;
    float m_startFadeTime = 0, m_finishFadeTime = 0;
};

/// An episode, shown page by page. The pictures of a page are loaded just before it is shown, and input is blocked
/// while they load. At most two pages are in memory.
class ComicsScreenContainer final : public ComicsItem, public IComicsContainer {
public:
    void Tick() override;

    /// `startFrameIndex` is the index of a page here.
    void ShowFirst(bool force, int32_t startFrameIndex) override;
    void ForceShowCurrent() override { Current().ForceShow(); }
    /// Completes the current page. If it is already complete, shows the whole next page.
    void ForceShowNext() override;
    void ForceShowPrev() override;
    void ForceShowNextFrame();
    void ForceShowPrevFrame();
    /// Shows the frames of the next page one after another, for automatic playback.
    void ShowNext();
    bool NextAvailable() const override { return m_currentIndex + 1 < m_screens.Count(); }
    bool PrevAvailable() const override { return m_currentIndex - 1 >= 0; }
    /// True if there is another frame, on this page or a later one.
    bool HasNextFrame() const { return NextAvailable() || (m_currentIndex >= 0 && Current().NextAvailable()); }
    bool HasPrevFrame() const { return PrevAvailable() || (m_currentIndex >= 0 && Current().PrevAvailable()); }
    static constexpr bool NeedRewindToEndCurItem() { return false; }

    float ShowingTime() const override { return m_showingTime; }
    const BXList<engine::Handle<ComicsFrameContainer>>& FrameContainers() const noexcept { return m_screens; }
    int32_t CurrentIndex() const noexcept { return m_currentIndex; }
    RECORD(ComicsScreenContainer)

private:
    using Loader = base::Ref<ComicsSpriteLoader>;

    void OnInit() override;
    void OnDeInit() override;
    ComicsFrameContainer& Current() const { return *m_screens[m_currentIndex]; }
    bool IsCurrentPageLoading() const { return Current().State() == ComicsItemState::Hidden; }
    /// True while a page is loading, or m_delay has yet to show it.
    bool IsSwitching() const { return m_currentLoader->IsLoading() || m_nextLoader->IsLoading() || m_delay.Enable(); }
    void Load(ComicsSpriteLoader& loader, int32_t index, Handler<> onLoaded);
    void GoForward(void (*show)(ComicsFrameContainer& screen));
    void GoBack();
    void LoadPrev();
    void UpdateTheme(bool inverse);
    void OnPlayModeChanged(bool autoplay);
    engine::Routine<> EndWhenHidden();
    void OnComicsEnd();

    BXList<engine::Handle<ComicsFrameContainer>> m_screens;
    BXList<ComicsThemeSoundItem> m_comicsThemeSoundItems;
    int32_t m_currentIndex = -1;
    float m_showingTime = 0;
    Loader m_currentLoader = base::Make<ComicsSpriteLoader>(); // the pictures of the current page
    Loader m_nextLoader = base::Make<ComicsSpriteLoader>();    // the pictures of the next page
    HACKDelayLoadingScreenController m_delay{0.5};             // starts a page after frame times are short again
    std::optional<UIBlock> m_block;                            // while a page is loading
};
