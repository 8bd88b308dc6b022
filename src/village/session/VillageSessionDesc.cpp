/*
 * Lists the fields of the session records, in the order of their declaration, for the macros that
 * describe them; a field that is added to a struct has to be added here too if it is to be
 * described.
 */
#include "village/session/VillageSessionDesc.h"

#include "base/DescribeWire.h"

DESCRIBE_WIRE(ChannelWithAccounts, Channel, Accounts)

DESCRIBE(VillageSessionDesc, AccountInfo, VillageDesc, PlayerInfo, Invites, Friends, ClanInvites, Characters,
         CharacterLevelUps, PlayerEquipmentItems, PlayerCharactersEquipment, PlayerCharactersDefaultEquipment,
         PlayerCharactersEquipmentItems, Region, Channels, RegionChannel, TutorialData, TasksDesc, Statistic,
         VillageStatistic, ChallengesInitDesc, LastWinDates, BattleGroup, OutcomingBattleGroupInvites, Bonuses,
         PlayerCards, PrevLastLogin, ReplayDescs, GeneralSettings)
