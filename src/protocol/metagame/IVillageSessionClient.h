#pragma once

#include "core/utils/Singleton.h"
#include "village/Forward.h"

#include <cstdint>
#include <string>

namespace ZR_Core {
struct BattleGroupDesc;
}

/// The village of the player who is logged in, as messages of its host change it: nothing of this is told back to the
/// host. Registered in SingletonManual<IVillageSessionClient> as long as the session lasts.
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
