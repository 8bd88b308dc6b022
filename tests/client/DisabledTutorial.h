#pragma once

#include "client/ITutorialFlow.h"

/// Turns the tutorial off while this object exists: new players start in the village, and no lesson begins.
struct DisabledTutorial : ZR_Client::ITutorialFlow, ZR_Client::ITutorialLauncher {
    Duskel::Async::Task<> OpenAsync() override { return {}; }
    Duskel::Async::Task<> CloseAsync() override { return {}; }
    void DelayLoadBattle(BattleMode, std::function<void()> load) override { load(); }
    void DelayLoadVillage(BattleMode, std::function<void()> load) override { load(); }
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}

private:
    struct PreviousLauncher {
        base::Ptr<ITutorialLauncher> Launcher = BX::Core::SingletonManual<ITutorialLauncher>::Instance();
        ~PreviousLauncher() { BX::Core::SingletonManual<ITutorialLauncher>::SetInstance(Launcher.Get()); }
    };
    const PreviousLauncher m_previousLauncher; // destroyed after m_registered, to restore the game's launcher
    const BX::Core::Registered<ITutorialFlow, ITutorialLauncher> m_registered{*this};
};
