#pragma once

#include "app/sound/SoundItem.h"
#include "tutorial/comics/ComicsItem.h"

/// A sound that belongs to a frame of a page.
class ComicsSoundItem final : public SoundItem {
public:
    /// Starts or stops the sound: `frame` has now been shown for `time` seconds.
    void SetShowingTime(int32_t frame, float time);
    RECORD(ComicsSoundItem)

private:
    int32_t m_frameIndex = -1;
    float m_startTime = 0; // relative to the start of the frame
    bool m_alreadyPlaying = false;
};

/// A page of a story, made of frames that appear one after another. At first, all of them are hidden.
class ComicsFrameContainer final : public ComicsItem, public IComicsContainer {
public:
    void Tick() override;

    void Show() override { ShowFirst(/*force*/ false, 0); }
    void ForceShow() override;
    void Hide() override;
    void ForceHide() override;
    void ShowFirst(bool force, int32_t startFrameIndex) override;
    void ForceShowCurrent() override { ShowItem(m_currentItemIndex, /*force*/ true); }
    void ForceShowNext() override;
    void ForceShowPrev() override;
    bool NextAvailable() const override { return m_currentItemIndex + 1 < m_items.Count(); }
    bool PrevAvailable() const override { return m_currentItemIndex - 1 >= 0; }
    void ShowItem(int32_t index, bool force);
    void HideLastShown(bool force);
    void HideAllItem(bool force);

    float ShowingTime() const override { return m_showingTime; }
    const BXList<engine::Handle<ComicsItem>>& Items() const noexcept { return m_items; }
    int32_t CurrentItemIndex() const noexcept { return m_currentItemIndex; }
    /// Null if all frames are hidden.
    engine::Handle<ComicsItem> LastShownItem() const;
    RECORD(ComicsFrameContainer)

private:
    void OnInit() override;
    void OnDeInit() override;
    bool ItemIsShowed() const override;
    bool ItemIsHidden() const override;
    void FitToScreen();
    void AddTimeBeforeCurrent(float seconds);
    void UpdateSoundTime(int32_t index, float time);

    BXList<engine::Handle<ComicsItem>> m_items;
    BXList<ComicsSoundItem> m_soundItems;
    int32_t m_currentItemIndex = -1;
    float m_showingTime = 0;
    int32_t m_currentSoundItemIndex = -1; // the frame whose sound is playing, which can be an earlier one
    float m_currentSoundTime = 0;
    Vector2i m_display; // the size that the page was fitted to
};
