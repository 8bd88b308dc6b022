/*
 * Declares a list of battles and its two users: a tab, which loads the list on appearing and
 * empties it on hiding, and a panel, which is filled from outside through UpdateInfo.
 */
#pragma once

#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "screens/shared/replays/ReplayBehaviour.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UITabBehaviour.h"

/// A player's battles, the latest first.
class BattleHistoryBehaviour final : public UIBehaviourBase {
public:
    using Battles = BXList<ZR::MetagameService::BattleResult>;
    // Replaces all rows. It sorts the battles itself, so callers may pass them in any order, and
    // an empty list shows the empty state.
    void LoadReplays(int32_t playerId, Battles battles);
    void ClearReplays() { _replaysList->Clear(); }
    RECORD(BattleHistoryBehaviour)

private:
    base::Ref<engine::SceneObject> _replayScrollItemTemplate;
    engine::Handle<ZRScrollList> _replaysList;
    engine::Handle<PieceStates> _states; // shows the list, or why there is none
};

/// The local player's battles.
class BattleHistoryTab final : public UITabBehaviour {
public:
    void OnInit() override;
    RECORD(BattleHistoryTab)

private:
    void OnAppearStart() override;
    // The rows needn't stay while the tab is hidden, because OnAppearStart builds them again from
    // the session.
    void OnHideStart() override { _battleHistoryBehaviour->ClearReplays(); }

    engine::Handle<BattleHistoryBehaviour> _battleHistoryBehaviour;
};

/// Another player's battles, for moderators.
class BattleHistoryPanel final : public VillagePanel, public IBattleHistoryPanel {
public:
    void UpdateInfo(const ZR_Core::ExtendedPlayerInfo& player, const BattleHistoryBehaviour::Battles& battles) override;
    void OnBackButtonClick();
    RECORD(BattleHistoryPanel)

private:
    engine::Handle<BattleHistoryBehaviour> _battleHistoryBehaviour;
    engine::Handle<ZRText> _playerNameText, _playerIdText;
};
