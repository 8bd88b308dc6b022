#pragma once

#include "game/data/metagame/GroupsAndMail.h"
#include "screens/shared/Timers.h"
#include "ui/panels/UIBehaviour.h"

/// Opens the battle settings, and shows how long the search for a battle has taken. Initialised and ended by its
/// screen.
class BattleSearchButtonBehaviour final : public BX::Core::Engine::UIBehaviour {
public:
    void OnInit() override;
    /// Updates everything.
    void Refresh();
    /// Cancels a search, or opens the battle settings.
    void OnClick();
    RECORD(BattleSearchButtonBehaviour)

private:
    void OnSearchStarted();
    void OnSearchFailed();
    void OnLobbyServerAvailable(bool isAvailable);
    void OnBattleGroupReady(ZR::MetagameService::BattleGroupReadyState state);
    void OnMatchNotAccepted(bool wasReady);

    void ShowButton(bool isSearching);
    void UpdateStateLabels();
    void UpdateCancelButton();

    engine::Handle<engine::SceneObject> _battleButton, _cancelButton; // one is shown at a time
    // Texts of the battle button: play, wait for the group, wait for the end of a penalty.
    engine::Handle<engine::SceneObject> _battlePlayLabelDummy, _battleWaitGroupLabelDummy, _battlePenaltyLabelDummy;
    // Texts of the cancel button: the usual one, and another one when the search takes long.
    engine::Handle<engine::SceneObject> _cancelNormalLabelDummy, _cancelAdvancedLabelDummy;
    engine::Handle<engine::SceneObject> _tutorialArrowDummy;
    engine::Handle<VillageTimerBehaviour> _battlePenaltyTimer, _battleQueueTimer;
};
