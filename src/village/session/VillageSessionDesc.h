#pragma once

#include "game/data/balance/GeneralSettings.h"
#include "game/data/metagame/ChatMessages.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/CardRecords.h"
#include "game/data/records/ChallengeRecords.h"
#include "game/data/records/SocialRecords.h"
#include "game/data/records/Tasks.h"
#include "game/data/records/Tutorial.h"

struct ChannelWithAccounts {
    ZR::MetagameService::Chats::ChannelExtDesc Channel;
    BXList<ZR_Core::ChannelAccountDesc> Accounts;
    WIRE_RECORD(ChannelWithAccounts)
};

/// The player data that both the village host and the client have. Sessions are loaded from it, and can be packed into
/// it again.
struct VillageSessionDesc {
    // The player.
    ZR_Core::AccountDesc AccountInfo;
    ZR_Core::VillageDesc VillageDesc;
    ZR_Core::PlayerDesc PlayerInfo;
    ZR_Core::InviteFriendDesc Invites;
    ZR_Core::FriendsDesc Friends;
    BXList<ZR::MetagameService::Clans::ClanInviteOfPlayerDto> ClanInvites;

    // Heroes and their equipment.
    BXList<ZR_Core::CharacterDesc> Characters;
    BXList<ZR_Core::CharacterLevelUpDesc> CharacterLevelUps;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> PlayerEquipmentItems; ///< unequipped
    BXList<ZR_Core::CharacterEquipmentDesc> PlayerCharactersEquipment;
    BXList<ZR_Core::CharacterDefaultEquipmentDesc> PlayerCharactersDefaultEquipment;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> PlayerCharactersEquipmentItems; ///< equipped

    // Chats.
    ZR_Core::RegionDesc Region;
    BXList<ChannelWithAccounts> Channels;
    ZR::MetagameService::Chats::ChannelExtDesc RegionChannel;

    // Progress.
    BXList<ZR_Core::TutorialDataDesc> TutorialData;
    ZR_Core::PlayerTasksDesc TasksDesc;
    ZR_Core::PlayerStatisticDesc Statistic{};
    ZR_Core::PlayerVillageStatisticDesc VillageStatistic;
    ZR_Core::ChallengesInitDesc ChallengesInitDesc;
    BXDictionary<BattleMode, base::DateTime> LastWinDates;

    ZR_Core::BattleGroupDesc BattleGroup;
    BXList<int32_t> OutcomingBattleGroupInvites; ///< invited accounts
    BXList<ZR_Core::BonusTransmitterDesc> Bonuses;
    ZR_Core::PlayerCardsDesc PlayerCards;
    base::DateTime PrevLastLogin; ///< on the host, the latest login; the client gets the one before it
    BXList<ZR::MetagameService::BattleResult> ReplayDescs; ///< newest first
    ZR_Core::GeneralSettings GeneralSettings;
    RECORD(VillageSessionDesc)
};
