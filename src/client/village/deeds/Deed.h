#pragma once

#include "async/Task.h"
#include "client/village/Forward.h"

// Whatever a player can do in his village, with his friends and to his account is a function in this folder, in the
// file of its subject. It is whole: nobody has to ask before, or to tell the host afterwards.
//
//     void CancelBuildingUpgrade(VillageBuilding& building) {
//         if (!building.IsUpgrading()) return;                                  // may he? Who is late does nothing
//         building.CancelUpgrade(false);                                        // his village changes
//         VillageSession().Tell<CmdCancelUpgradeDesc>([&](auto& message) {...}); // and the host hears of it
//     }
//     struct CmdCancelUpgradeAnswer ... // stands below it, and books what he answers
//
// Where the player has to wait for the answer, the deed is a task, which ends when the answer is booked:
//
//     PanelExtentions::DoOnceAsync(*this, [=] { return Deeds::CollectChest(level); });
namespace Deeds {

template <class T = void> using Task = Duskel::Async::Task<T>;

}
