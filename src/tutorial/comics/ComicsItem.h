#pragma once

#include "core/utils/Singleton.h"
#include "ui/panels/Panel.h"

class ComicsBehaviour;

/// In chronological order, because behaviours compare states.
ENUM(ComicsItemState, int32_t, Showing, Showed, Hiding, Hidden)

/// Decides whether stories play automatically or wait for the reader's buttons.
class ComicsPlayStateController final : public BX::Core::Singleton<ComicsPlayStateController> {
public:
    ActionNative<bool> EventPlayModeChanged;

    bool IsAutoplayMode() const noexcept { return m_autoplay; }
    void SetAutoplayMode(bool autoplay) {
        if (std::exchange(m_autoplay, autoplay) != autoplay) EventPlayModeChanged.SafeInvoke(autoplay);
    }

private:
    bool m_autoplay = false;
};

/// An item with parts that are shown one after another. `force` skips animations.
struct IComicsContainer {
    virtual ~IComicsContainer() = default;
    virtual void ShowFirst(bool force, int32_t startFrameIndex) = 0;
    virtual void ForceShowCurrent() = 0;
    virtual void ForceShowNext() = 0;
    virtual void ForceShowPrev() = 0;
    virtual bool NextAvailable() const = 0;
    virtual bool PrevAvailable() const = 0;
};

/// A story, one of its pages, or a frame of a page. Each has its own clock, which only runs in autoplay mode. The
/// ComicsBehaviours on its object define what is shown and played in each state.
class ComicsItem : public UIBehaviourBase {
public:
    ActionNative<ComicsItem&, ComicsItemState> EventItemStateChanged;
    ActionNative<ComicsItem&, float> EventTimeInStateChanged; ///< in seconds

    virtual void Show();
    virtual void ForceShow();
    virtual void Hide() { SetState(ComicsItemState::Hiding); }
    virtual void ForceHide() { SetState(ComicsItemState::Hidden); }

    ComicsItemState State() const noexcept { return m_state; }
    float TimeInState() const noexcept { return m_timeInState; }
    void SetTimeInState(float seconds);
    const BXList<engine::Handle<ComicsBehaviour>>& Behaviours() const noexcept { return m_behaviours; }
    /// The time until it is completely shown.
    virtual float ShowingTime() const = 0;
    /// The total time for items that are shown one after another.
    template <class T> static float GetTotalShowingTime(const BXList<engine::Handle<T>>& items) {
        float total = 0;
        for (const auto& item : items) total += item->ShowingTime();
        return total;
    }
    RECORD(ComicsItem)

protected:
    void OnInit() override;
    void SetShowingState() { SetState(ComicsItemState::Showing); }
    virtual bool ItemIsShowed() const { return true; }
    virtual bool ItemIsHidden() const;

private:
    void OnFixed() override;
    void SetState(ComicsItemState state);
    void UpdateState();
    void InitBehaviours();

    BXList<engine::Handle<ComicsBehaviour>> m_behaviours;           // on the same object
    BXList<engine::Handle<ComicsBehaviour>> m_additionalBehaviours; // others that must finish before the item is hidden
    ComicsItemState m_state = ComicsItemState::Hidden;
    float m_timeInState = 0;
};

/// A frame of a page, including its texts.
class ComicsFrame final : public ComicsItem {
public:
    float ShowingTime() const override { return m_showingTime; }
    RECORD(ComicsFrame)

private:
    bool ItemIsShowed() const override { return TimeInState() >= m_showingTime; }

    float m_showingTime = 0;
};
