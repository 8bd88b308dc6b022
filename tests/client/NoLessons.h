#pragma once

#include "client/ITutorialFlow.h"

/// Newcomers come home at once, and learn nothing there.
struct NoLessons final : ZR_Client::ITutorialFlow {
    void DelayLoadBattle(BattleMode, std::function<void()> load) override { load(); }
    void DelayLoadVillage(BattleMode, std::function<void()> load) override { load(); }
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}
    const BX::Core::Registered<ITutorialFlow> Registered{*this};
};
