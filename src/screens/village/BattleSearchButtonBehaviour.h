#pragma once

#include "game/data/metagame/GroupsAndMail.h"
#include "screens/shared/Timers.h"
#include "ui/panels/UIBehaviour.h"

/// Leads to the next battle with others, and tells how long the player has searched for one. The screen that it lies on
/// starts and ends it.
class BattleSearchButtonBehaviour final : public BX::Core::Engine::UIBehaviour {
public:
    void OnInit() override;
    /// Shows everything anew.
    void Refresh();
    /// Ends a search, or lets the player choose a battle.
    void OnClick();
    RECORD(BattleSearchButtonBehaviour)

private:
    void OnSearchStarted();
    void OnSearchFailed();
    void OnLobbyServerAvailable(bool isAvailable);
    void OnBattleGroupReady(ZR::MetagameService::BattleGroupReadyState state);
    void OnMatchNotAccepted(bool wasReady);

    void ShowFace(bool isSearching);
    void UpdateStateLabels();
    void UpdateCancelButton();

    engine::Handle<engine::SceneObject> _battleButton, _cancelButton; // its faces
    // Texts of the first button: play, wait for the group, wait for the end of a punishment.
    engine::Handle<engine::SceneObject> _battlePlayLabelDummy, _battleWaitGroupLabelDummy, _battlePenaltyLabelDummy;
    // Texts of the other button, which changes when the search takes long.
    engine::Handle<engine::SceneObject> _cancelNormalLabelDummy, _cancelAdvancedLabelDummy;
    engine::Handle<engine::SceneObject> _tutorialArrowDummy;
    engine::Handle<VillageTimerBehaviour> _battlePenaltyTimer, _battleQueueTimer;
};
