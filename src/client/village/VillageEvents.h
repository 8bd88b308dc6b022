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

/// What screens hear of the player's deeds once the host has answered, and of what others do with him. PlayersEvents()
/// are those of the player who is logged in. His buildings, heroes and tasks have events of their own.
struct VillageEvents {
    ActionNative<> EventControllersInited;        ///< the village is there
    ActionNative<> EventProcessedBattleEndAction; ///< there is another one of PlayersBattleResults
    ActionNative<> EventLeagueRewardAdded;
    ActionNative<> EventChestsStateChanged;

    ActionNative<const BXList<ZR_Core::MaterialDesc>&> EventMaterialsUnpacked;
    ActionNative<const BXList<ZR_Core::RuneDesc>&> EventRunesUnpacked;
    ActionNative<base::Ref<ZR_MultiplayerCore::CmdUpdateCardsStoreDesc>> EventCardStoreUpdate;
    ActionNative<> EventShowCardStore, EventShowAssortment; ///< he has looked at them

    ActionNative<ZR_Core::CharacterDesc&, const std::string&, TextMessage> EventCharacterRenamed; ///< or why not
    ActionNative<int32_t> EventRemoveCharacter;                                                   ///< he is still there

    ActionNative<TextMessage> EventChangePasswordAnswer;
    ActionNative<base::Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>> EventLinkMailAnswer;
    ActionNative<base::Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>> EventForgotPasswordAnswer;
    ActionNative<TextMessage, const std::string&> EventChangeNameAnswer;
    ActionNative<const ZR_Core::PlayerDesc&> EventAvatarChanged;

    ActionNative<int32_t> EventAddFriend, EventRemoveFriend;
    ActionNative<int32_t> EventLeaveBattleGroup;                                 ///< the group that the player was in
    ActionNative<int32_t, bool> EventChangedBattleGroupMemberState;              ///< account, whether he is online
    ActionNative<int32_t, int32_t, const std::string&> EventInviteInBattleGroup; ///< who, into which group, his name
};
