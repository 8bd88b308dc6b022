#pragma once

#include "engine/ui/ScrollView.h"
#include "screens/queue/ArenaViews.h"

/// The cards of a battle mode, of which the player chooses one.
class ArenaSelector final : public UIBehaviourBase {
public:
    ActionNative<const BXList<ArenaType>&> EventOnSelectionConfirmed; ///< he wants to fight there

    void OnInit() override;
    /// Points at an arena that he doesn't know yet.
    void OnShow();

    BattleMode CurrentBattleMode{};
    void UpdateBattleMode(BattleMode mode);

    // ---- The cards, in their order

    BXList<engine::Handle<ArenaViewBase>> AllArenaViews;
    RandomArenaView& RandomArenaView() const { return *m_random; }
    WeeklyArenaView& WeeklyArenaView() const { return *m_weekly; }
    const BXList<engine::Handle<ArenaView>>& ArenaViews() const noexcept { return m_single; }

    // ---- The choice. With `focus` the list scrolls to it.

    /// An arena without a card, which others may know, takes the choice back.
    void ForceSelection(ArenaType arena, bool focus);
    void ForceRandomSelection(bool focus) { Select(RandomArenaView(), focus); }
    /// With `focus`, the list goes back to the first card.
    void DiscardSelection(bool focus);
    void FocusOn(const ArenaViewBase& card);
    bool IsInView(const ArenaViewBase& card) const;

    // ---- Locks

    void UpdateLock(bool isLocked, ArenaLockReason reason);
    void UpdateCurrentLock(bool isLocked, ArenaLockReason reason); ///< of the chosen card
    void UpdateRatedBattleGroupLock(bool inGroup);
    void UpdateLockByPartyMembersCount(int32_t playerCount);
    /// Leads a new player to his first arena, when that is open to him.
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
    engine::Handle<engine::SceneObject> _tutorialArrowDummy; // at the first arena of a new player
    engine::Handle<engine::ScrollView> _scrollRect;

    engine::Handle<engine::ToggleGroup> m_toggles;
    engine::Handle<::RandomArenaView> m_random;
    engine::Handle<::WeeklyArenaView> m_weekly;
    BXList<engine::Handle<ArenaView>> m_single;
    bool m_isHorizontal = false, m_isVertical = false; // how the list scrolls unless it is frozen
};
