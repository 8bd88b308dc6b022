#pragma once

#include "async/Task.h"
#include "client/village/Forward.h"

// Everything that players can do in their village, with their friends and to their account is a function in this
// folder, in the file of its subject. Each function is complete: callers needn't check anything before or inform the
// host afterwards.
//
//     void CancelBuildingUpgrade(VillageBuilding& building) {
//         if (!building.IsUpgrading()) return;                                         // it has already finished
//         building.CancelUpgrade(/*changeResources*/ false);                           // changes the village
//         VillageSession().SendAction<CmdCancelUpgradeDesc>([&](auto& message) {...}); // informs the host
//     }
//     struct CmdCancelUpgradeAnswer ... // below the function: applies the host's answer
//
// If the player has to wait for the answer, the function returns a task, which ends when the answer has been applied:
//
//     PanelExtentions::DoOnceAsync(*this, [=] { return PlayerActions::CollectChest(level); });
namespace PlayerActions {

template <class T = void> using Task = Duskel::Async::Task<T>;

}
