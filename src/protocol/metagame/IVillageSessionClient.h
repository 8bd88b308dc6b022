#pragma once

#include "core/utils/Singleton.h"
#include "village/Forward.h"

#include <cstdint>
#include <string>

namespace ZR_Core {
struct BattleGroupDesc;
}

/// The logged-in player's village. These functions carry out changes that the host has sent, and send nothing back.
/// Registered in SingletonManual<IVillageSessionClient> during the session.
struct IVillageSessionClient {
    virtual ~IVillageSessionClient() = default;
    virtual VillageSessionBase& Session() = 0;

    virtual void RemoveCharacterFromClient(int32_t dbid) = 0;
    virtual void AddFriendFromServer(int32_t accountID) = 0;
    virtual void RemoveFriendFromServer(int32_t accountID) = 0;
    virtual void AddInviteInBattleGroup(int32_t initiatorAccountID, int32_t invitedAccountID, int32_t battleGroupID,
                                        const std::string& initiatorName) = 0;
    /// Leaves the current group first.
    virtual void AcceptInviteInBattleGroup(const ZR_Core::BattleGroupDesc& group) = 0;
};
