#pragma once

#include "core/utils/Singleton.h"
#include "village/Forward.h"

#include <cstdint>
#include <string>

namespace ZR_Core {
struct BattleGroupDesc;
}

// What messages of the village host change in the client. Each is registered in its SingletonManual while it is there.

/// The village of the player who is logged in. These do what the village host says, and tell it nothing back.
struct IVillageSessionClient {
    virtual ~IVillageSessionClient() = default;
    virtual VillageSessionBase& Session() = 0;

    virtual void RemoveCharacterFromClient(int32_t dbid) = 0;
    virtual void AddFriendFromServer(int32_t accountID) = 0;
    virtual void RemoveFriendFromServer(int32_t accountID) = 0;
    virtual void AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t inviteAccountID, int32_t battleGroupID,
                                        const std::string& initiatorName) = 0;
    /// Out of the group that he is in.
    virtual void AcceptInviteInBattleGroup(const ZR_Core::BattleGroupDesc& group) = 0;
};

/// The player's way into a battle with others.
struct IBattleSearch {
    virtual ~IBattleSearch() = default;
    virtual bool IsSearchingForBattle() const = 0;
    virtual void StopSearchForBattle() = 0;
    /// He searches, or waits for his group to get ready.
    virtual bool IsAnyControllerInProcess() const = 0;
    virtual void LeaveAnyBattleQueue() = 0;
    /// Waits for his group once more.
    virtual void StartBattleLobby() = 0;
};
