#pragma once

#include "engine/ui/ScrollView.h"
#include "screens/queue/ArenaViews.h"

/// The arena cards of a battle mode. The player selects one of them.
class ArenaSelector final : public UIBehaviourBase {
public:
    /// The player wants to start a battle in one of these arenas.
    ActionNative<const BXList<ArenaType>&> EventOnSelectionConfirmed;

    void OnInit() override;
    /// Scrolls to the selected card. May also show a hint on an arena where the player hasn't fought yet.
    void OnShow();

    BattleMode CurrentBattleMode{};
    void UpdateBattleMode(BattleMode mode);

    // ---- Cards in display order

    BXList<engine::Handle<ArenaViewBase>> AllArenaViews;
    RandomArenaView& RandomArenaView() const { return *m_random; }
    WeeklyArenaView& WeeklyArenaView() const { return *m_weekly; }
    const BXList<engine::Handle<ArenaView>>& ArenaViews() const noexcept { return m_single; }

    // ---- Selection. With `focus`, the list scrolls to the card.

    /// Clears the selection if the arena has no card: the leader of the group may have cards that this player doesn't
    /// have.
    void ForceSelection(ArenaType arena, bool focus);
    void ForceRandomSelection(bool focus) { Select(RandomArenaView(), focus); }
    /// With `focus`, scrolls back to the first card.
    void DiscardSelection(bool focus);
    void FocusOn(const ArenaViewBase& card);
    bool IsInView(const ArenaViewBase& card) const;

    // ---- Locks

    void UpdateLock(bool isLocked, ArenaLockReason reason);
    void UpdateCurrentLock(bool isLocked, ArenaLockReason reason); ///< for the selected card
    void UpdateRatedBattleGroupLock(bool inGroup);
    void UpdateLockByPartyMembersCount(int32_t playerCount);
    /// Points a new player to the first arena if it is available.
    void UpdateTutorialArrow();
    RECORD(ArenaSelector)

private:
    template <class Card> engine::Handle<Card> AddCard(const base::Ref<Card>& source);
    void OnWeekChanged();
    void Select(ArenaViewBase& card, bool focus);
    void ResetScroll();
    void FreezeScrolling(bool isFrozen);

    base::Ref<::ArenaView> _arenaViewTemplate;
    base::Ref<::RandomArenaView> _randomArenaViewTemplate;
    base::Ref<::WeeklyArenaView> _weeklyArenaViewTemplate;
    engine::Handle<engine::SceneObject> _tutorialArrowDummy; // shown at the first arena for new players
    engine::Handle<engine::ScrollView> _scrollRect;

    engine::Handle<engine::ToggleGroup> m_toggles;
    engine::Handle<::RandomArenaView> m_random;
    engine::Handle<::WeeklyArenaView> m_weekly;
    BXList<engine::Handle<ArenaView>> m_single;
    bool m_isHorizontal = false, m_isVertical = false; // the scroll direction while scrolling isn't frozen
};
