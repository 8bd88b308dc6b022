/*
 * Shows the frames of a page in turn and keeps its sounds and size in step. ShowFirst opens the
 * page; Tick then starts further frames in autoplay mode, while ForceShowNext and ForceShowPrev
 * step by hand. m_currentItemIndex is the last frame shown, or -1 for none. The sounds have their
 * own index and clock, because they may still be on an earlier frame, and UpdateSoundTime moves
 * both.
 */
#include "tutorial/comics/ComicsFrameContainer.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "tutorial/comics/ComicsPanel.h"
#include "ui/measures/Screen.h"

DESCRIBE(ComicsSoundItem, Base<SoundItem>, m_frameIndex, m_startTime)
DESCRIBE(ComicsFrameContainer, Base<ComicsItem>, m_items, m_soundItems)

void ComicsSoundItem::SetShowingTime(int32_t frame, float time) {
    if (frame != m_frameIndex) return Stop();
    // Clears the flag up to and including the start time, so a frame that restarts at 0 plays its
    // sound again. With a start time of 1.5, calls at 1.4, 1.6 and 1.7 play it once, at 1.6.
    if (time <= m_startTime) m_alreadyPlaying = false;
    if (time >= m_startTime && !std::exchange(m_alreadyPlaying, true)) TryPlay();
}

void ComicsFrameContainer::OnInit() {
    ComicsItem::OnInit();
    m_showingTime = GetTotalShowingTime(m_items);
    FitToScreen();
}

void ComicsFrameContainer::OnDeInit() {
    for (ComicsSoundItem& sound : m_soundItems) sound.Stop();
}

/// Leaves space for the control strip below the page. Pages are designed for 16:9 and are 10 units high.
void ComicsFrameContainer::FitToScreen() {
    using BX::Core::Engine::UILegacy::Screen;
    constexpr float PageHeight = 10;
    const auto panel = engine::As<ComicsPanel>(Panel());
    const Vector2i display{Screen::Width(), Screen::Height()};
    // The size is stored only if there is a panel, so until then each Tick tries again. Afterwards
    // the page is refitted only when the display changes.
    if (!panel || std::exchange(m_display, display) == display) return;
    const float strip = panel->ControlWidget() ? panel->ControlWidget()->GetBackHeight() : 0;
    const float largestCentred = 1 - 2 * strip, largest = 1 - strip;
    float size = float(display.X * 9) / float(display.Y * 16);
    Vector3f position = GetObject().LocalPosition();
    position.Y = 0;
    // With a strip of 0.1, the limits are 0.8 and 0.9. A 4:3 display gives 0.75 and stays centred.
    // A 16:9 display gives 1, is cut to 0.9 and moves up by 5 * 0.1 = 0.5, so the page spans -4 to
    // 5, above a strip of 1 unit.
    if (size > largestCentred) {
        size = std::min(size, largest);
        position.Y = PageHeight * 0.5f * (size - largestCentred);
    }
    size -= panel->AdditionalScaleDeltaDecrease();
    GetObject().SetLocalPosition(position);
    GetObject().SetLocalScale({size, size, 1});
}

// ---- The whole page

void ComicsFrameContainer::ShowFirst(bool force, int32_t startFrameIndex) {
    // Qualified, because the virtual Show calls ShowFirst and would recurse.
    ComicsItem::Show();
    ShowItem(startFrameIndex, force);
    UpdateSoundTime(startFrameIndex, 0);
}

void ComicsFrameContainer::ForceShow() {
    ComicsItem::ForceShow();
    // Comes before the loop, which moves m_currentItemIndex to the last frame. With four frames
    // and index 1, the sounds start at frame 2, and Tick later carries them on to frame 3.
    UpdateSoundTime(m_currentItemIndex + 1, 0);
    for (int32_t i = 0; i < m_items.Count(); ++i)
        if (m_items[i]->State() != ComicsItemState::Showed) ShowItem(i, /*force*/ true);
}

void ComicsFrameContainer::Hide() {
    ComicsItem::Hide();
    HideAllItem(/*force*/ false);
}

void ComicsFrameContainer::ForceHide() {
    HideAllItem(/*force*/ true);
    ComicsItem::ForceHide();
}

static bool AreAllIn(ComicsItemState state, const BXList<engine::Handle<ComicsItem>>& items) {
    return std::ranges::all_of(items, [state](const auto& item) { return item->State() == state; });
}
bool ComicsFrameContainer::ItemIsShowed() const { return AreAllIn(ComicsItemState::Showed, m_items); }
bool ComicsFrameContainer::ItemIsHidden() const {
    return AreAllIn(ComicsItemState::Hidden, m_items) && ComicsItem::ItemIsHidden();
}

void ComicsFrameContainer::Tick() {
    FitToScreen();
    if (State() != ComicsItemState::Showing && State() != ComicsItemState::Showed) return;
    const auto last = LastShownItem();
    if (State() == ComicsItemState::Showing && ComicsPlayStateController::Instance().IsAutoplayMode() &&
        (!last || last->State() == ComicsItemState::Showed) && NextAvailable()) {
        ShowItem(m_currentItemIndex + 1, /*force*/ false);
        UpdateSoundTime(m_currentItemIndex, 0);
    } else {
        UpdateSoundTime(m_currentSoundItemIndex, m_currentSoundTime + engine::Time::FrameTime());
    }
}

// ---- Single frames

engine::Handle<ComicsItem> ComicsFrameContainer::LastShownItem() const {
    return m_currentItemIndex >= 0 ? m_items[m_currentItemIndex] : nullptr;
}

void ComicsFrameContainer::ForceShowNext() {
    if (!NextAvailable()) return;
    ShowItem(m_currentItemIndex + 1, /*force*/ true);
    UpdateSoundTime(m_currentItemIndex, 0);
}

void ComicsFrameContainer::ForceShowPrev() {
    if (!PrevAvailable()) return;
    HideLastShown(/*force*/ true);
    ShowItem(m_currentItemIndex, /*force*/ true);
    // A page that was already Showed is incomplete again, and Tick only starts frames while the
    // state is Showing.
    SetShowingState();
}

/// Does nothing on a page without frames.
void ComicsFrameContainer::ShowItem(int32_t index, bool force) {
    if (index < 0 || index >= m_items.Count()) return;
    m_currentItemIndex = index;
    ComicsItem& item = *m_items[index];
    if (!force) return item.Show();
    // Tested before ForceShow changes the state, so that a frame that is already Showed doesn't
    // add its duration again.
    if (item.State() != ComicsItemState::Showed) AddTimeBeforeCurrent(item.ShowingTime());
    item.ForceShow();
}

void ComicsFrameContainer::HideLastShown(bool force) {
    const auto item = LastShownItem();
    if (!item) return;
    if (force && item->State() != ComicsItemState::Hidden) AddTimeBeforeCurrent(-item->ShowingTime());
    force ? item->ForceHide() : item->Hide();
    --m_currentItemIndex;
    // If the sound position was on the hidden frame, it restarts on the new last one. Sounds of
    // earlier frames play on.
    if (m_currentItemIndex < m_currentSoundItemIndex) UpdateSoundTime(m_currentItemIndex, 0);
}

void ComicsFrameContainer::HideAllItem(bool force) {
    for (const auto& item : m_items)
        if (item->State() != ComicsItemState::Hidden) force ? item->ForceHide() : item->Hide();
    m_currentItemIndex = -1;
    UpdateSoundTime(-1, 0);
}

/// If the animation of the current frame is skipped, advances the clocks of the earlier frames by its duration. A
/// negative duration undoes that.
void ComicsFrameContainer::AddTimeBeforeCurrent(float seconds) {
    for (int32_t i = 0; i < m_currentItemIndex; ++i) m_items[i]->SetTimeInState(m_items[i]->TimeInState() + seconds);
}

/// Starts with the sound of the frame `index`. If several frames are shown at once, their sounds follow each other.
void ComicsFrameContainer::UpdateSoundTime(int32_t index, float time) {
    // Carries surplus time over to later frames, but not past the current one. With durations 2
    // and 3, frame 2 current and time 6 from frame 0, this ends at frame 2 with time 1.
    for (; index >= 0 && index < m_currentItemIndex && time > m_items[index]->ShowingTime(); ++index)
        time -= m_items[index]->ShowingTime();
    m_currentSoundItemIndex = index;
    m_currentSoundTime = time;
    for (ComicsSoundItem& sound : m_soundItems) sound.SetShowingTime(index, time);
}
