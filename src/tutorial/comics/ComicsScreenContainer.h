#pragma once

#include "app/loading/HACKDelayLoadingScreenController.h"
#include "tutorial/comics/ComicsFrameContainer.h"
#include "tutorial/comics/ComicsSpriteLoader.h"
#include "ui/panels/UISpin.h"

/// Music that goes on over some pages.
class ComicsThemeSoundItem final : public SoundItem {
public:
    /// The page of that number is shown now. Inverse: the reader has turned back to it.
    void OnScreenChange(int32_t screenIndex, bool inverse);
    void OnComicsEnd() { StopWithFade(m_finishFadeTime, 1, 0); }
    RECORD(ComicsThemeSoundItem)

private:
    int32_t m_startScreenIndex = -1, m_finishScreenIndex = -1;
    float m_startFadeTime = 0, m_finishFadeTime = 0;
};

/// An episode, page by page. Each page gets its pictures before it is shown, and loses them when it has been left: no
/// more than two have them at a time. Input is blocked meanwhile.
class ComicsScreenContainer final : public ComicsItem, public IComicsContainer {
public:
    void Tick() override;

    /// The index is that of a page.
    void ShowFirst(bool force, int32_t startFrameIndex) override;
    void ForceShowCurrent() override { Current().ForceShow(); }
    /// First all frames of the present page, then the next page with all of its own.
    void ForceShowNext() override;
    void ForceShowPrev() override;
    void ForceShowNextFrame();
    void ForceShowPrevFrame();
    /// As the story goes on by itself.
    void ShowNext();
    bool NextAvailable() const override { return m_currentIndex + 1 < m_screens.Count(); }
    bool PrevAvailable() const override { return m_currentIndex - 1 >= 0; }
    /// Another frame, on this page or a later one.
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
    /// There is nothing to see before it has its pictures.
    bool IsPageComing() const { return Current().State() == ComicsItemState::Hidden; }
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
    Loader m_currentLoader = base::Make<ComicsSpriteLoader>(); // has the pictures of the present page
    Loader m_nextLoader = base::Make<ComicsSpriteLoader>();    // those of the next one, or of the one that was left
    HACKDelayLoadingScreenController m_delay{0.5};             // a page isn't begun before frames are quick again
    std::optional<UIBlock> m_block;                            // while a page comes
};
