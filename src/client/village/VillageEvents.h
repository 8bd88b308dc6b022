#pragma once

#include "core/collections/BXList.h"
#include "core/events/Event.h"
#include "game/data/kinds/TextMessage.h"

namespace ZR_Core {
struct CharacterDesc;
struct MaterialDesc;
struct PlayerDesc;
struct RuneDesc;
}
namespace ZR_MultiplayerCore {
struct CmdForgotPasswordAnswerDesc;
struct CmdLinkMailAnswerDesc;
struct CmdUpdateCardsStoreDesc;
}

/// Events of a player's village. PlayerEvents() returns those of the player who is logged in. Buildings, heroes and
/// tasks have their own events.
struct VillageEvents {
    ActionNative<> EventControllersInited;        ///< the village has been loaded
    ActionNative<> EventProcessedBattleEndAction; ///< there is a new entry in PlayerBattleResults
    ActionNative<> EventLeagueRewardAdded;
    ActionNative<> EventVictoryRewardClaimed; ///< the league's reward for a won battle
    ActionNative<> EventChestsStateChanged;

    ActionNative<const BXList<ZR_Core::MaterialDesc>&> EventMaterialsUnpacked;
    ActionNative<const BXList<ZR_Core::RuneDesc>&> EventRunesUnpacked;
    ActionNative<base::Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>> EventCardStoreUpdate;
    ActionNative<> EventShowCardStore, EventShowAssortment; ///< the player has looked at them

    /// With the new name, and TextMessage::None or the reason why the host refuses it.
    ActionNative<ZR_Core::CharacterDesc&, const std::string&, TextMessage> EventCharacterRenamed;
    ActionNative<int32_t> EventRemoveCharacter; ///< before removal

    ActionNative<TextMessage> EventChangePasswordAnswer;
    ActionNative<base::Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>> EventLinkMailAnswer;
    ActionNative<base::Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>> EventForgotPasswordAnswer;
    ActionNative<TextMessage, const std::string&> EventChangeNameAnswer;
    ActionNative<const ZR_Core::PlayerDesc&> EventAvatarChanged;

    ActionNative<int32_t> EventAddFriend, EventRemoveFriend;
    ActionNative<int32_t> EventLeaveBattleGroup;                                 ///< the player's previous group
    ActionNative<int32_t, bool> EventChangedBattleGroupMemberState;              ///< account, whether they are online
    ActionNative<int32_t, int32_t, const std::string&> EventInviteInBattleGroup; ///< inviter, group, inviter's name
};
