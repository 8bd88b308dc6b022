#pragma once

#include "engine/Headless.h"
#include "protocol/lobby/IBattleSearch.h"

/// Never finds a battle. Logs when the player starts or stops searching.
struct TestBattleSearch final : IBattleSearch {
    TestBattleSearch() { BX::Core::SingletonManual<IBattleSearch>::SetInstance(this); }
    ~TestBattleSearch() override { BX::Core::SingletonManual<IBattleSearch>::SetInstance(nullptr); }
    bool IsSearchingForBattle() const override { return false; }
    bool IsBattleStarting() const override { return false; }
    void StopSearchForBattle() override {}
    bool IsAnyControllerInProcess() const override { return IsWaiting; }
    void LeaveAnyBattleQueue() override { engine::CallLog::Add("stops"); }
    void StartBattleLobby() override { engine::CallLog::Add("searches"); }
    void StopBattleGroupReadyControllerTry() override {}

    bool IsWaiting = false; ///< for the other members of the group
};
