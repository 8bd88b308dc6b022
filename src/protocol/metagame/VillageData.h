#pragma once

#include "game/data/balance/GeneralSettings.h"
#include "game/data/metagame/Chats.h"
#include "game/data/records/Bonuses.h"
#include "game/data/records/Cards.h"
#include "game/data/records/ChallengeRecords.h"
#include "game/data/records/News.h"
#include "game/data/records/SocialRecords.h"
#include "game/data/records/Tasks.h"
#include "game/data/records/Tutorial.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The whole village, as its host sends it to the player who logs in, and stores it. He asks with a CmdGetVillageDesc.

namespace ZR_MultiplayerCore {

struct ChannelWithAccounts {
    ZR::MetagameService::Chats::ChannelExtDesc Channel;
    BXList<ZR_Core::ChannelAccountDesc> Accounts;
    WIRE_RECORD(ChannelWithAccounts)
};

struct CmdGetVillageAnswerDesc : CmdDesc {
    // The player.
    ZR_Core::AccountDesc AccountInfo;
    ZR_Core::VillageDesc VillageDesc;
    ZR_Core::PlayerDesc PlayerInfo;
    ZR_Core::InviteFriendDesc Invites;
    ZR_Core::FriendsDesc Friends;
    BXList<ZR::MetagameService::Clans::ClanInviteOfPlayerDto> ClanInvites;
    BXList<RuneType> UsedRunescriptCombos;

    // His characters, and what they wear.
    BXList<ZR_Core::CharacterDesc> Characters;
    BXList<ZR_Core::CharacterLevelUpDesc> CharacterLevelUps;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> PlayerEquipmentItems; ///< that nobody wears
    BXList<ZR_Core::CharacterEquipmentDesc> PlayerCharactersEquipment;
    BXList<ZR_Core::CharacterDefaultEquipmentDesc> PlayerCharactersDefaultEquipment;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> PlayerCharactersEquipmentItems;

    // Chats.
    ZR_Core::RegionDesc Region;
    BXList<ChannelWithAccounts> Channels;
    ZR::MetagameService::Chats::ChannelExtDesc RegionChannel;

    // How far he is.
    BXList<ZR_Core::TutorialDataDesc> TutorialData;
    ZR_Core::PlayerTasksDesc TasksDesc;
    ZR_Core::PlayerStatisticDesc Statistic;
    ZR_Core::PlayerVillageStatisticDesc VillageStatistic;

    int32_t BattleQueueCollectTime = 0; ///< on average
    BXList<ZR_Core::NewsLocalizedDesc> News;
    BXDictionary<std::string, std::string> BattleHosts; ///< by cluster, the address that answers pings
    base::DateTime LobbyPunishmentTime;                 ///< its end
    ZR_Core::BattleGroupDesc BattleGroup;
    BXList<ZR_Core::BonusTransmitterDesc> Bonuses;
    ZR_Core::PlayerCardsDesc PlayerCards;
    int32_t InvitedSocialFriendsCount = 0;
    base::DateTime PrevLastLogin;
    ZR_Core::ChallengesInitDesc ChallengesInitDesc;
    BXList<ZR::MetagameService::BattleResult> ReplayDescs;
    ZR_Core::GeneralSettings GeneralSettings;
    BXDictionary<BattleMode, base::DateTime> LastWinDates;
    BXList<int32_t> OutcomingBattleGroupInvites; ///< accounts that he has invited
    WIRE_RECORD(CmdGetVillageAnswerDesc)
};
struct CmdGetVillageAnswer : CmdEventHandler<CmdGetVillageAnswerDesc> {};

/// Asks the host to store it now.
struct CmdSaveVillageDesc : CmdDesc {
    WIRE_RECORD(CmdSaveVillageDesc)
};

}
