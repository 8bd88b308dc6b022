#pragma once

#include "client/ITutorialFlow.h"

/// Newcomers come home at once, and learn nothing there. It comes in place of the game's tutorial.
struct NoLessons final : ZR_Client::ITutorialFlow, ZR_Client::ITutorialDoor {
    Duskel::Async::Task<> OpenAsync() override { return {}; }
    Duskel::Async::Task<> CloseAsync() override { return {}; }
    void DelayLoadBattle(BattleMode, std::function<void()> load) override { load(); }
    void DelayLoadVillage(BattleMode, std::function<void()> load) override { load(); }
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}
    const BX::Core::Registered<ITutorialFlow, ITutorialDoor> Registered{*this};
};
