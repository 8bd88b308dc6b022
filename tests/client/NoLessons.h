#pragma once

#include "client/ITutorialFlow.h"

/// Turns the tutorial off while this object exists: new players start in the village, and no lesson begins.
struct NoLessons : ZR_Client::ITutorialFlow, ZR_Client::ITutorialDoor {
    Duskel::Async::Task<> OpenAsync() override { return {}; }
    Duskel::Async::Task<> CloseAsync() override { return {}; }
    void DelayLoadBattle(BattleMode, std::function<void()> load) override { load(); }
    void DelayLoadVillage(BattleMode, std::function<void()> load) override { load(); }
    void PlayTutorialInBattle(BattleMode) override {}
    void OnLoadingScreenHidden() override {}

private:
    struct FormerDoor {
        base::Ptr<ITutorialDoor> Door = BX::Core::SingletonManual<ITutorialDoor>::Instance();
        ~FormerDoor() { BX::Core::SingletonManual<ITutorialDoor>::SetInstance(Door.Get()); }
    };
    const FormerDoor m_former;
    const BX::Core::Registered<ITutorialFlow, ITutorialDoor> m_registered{*this};
};
