#pragma once

#include "base/Enum.h"

// What happens to a village.

namespace ZR_Core {

/// What somebody outside a village has decided for it.
ENUM(VillageActionType, int32_t, BattleEnd = 1, ChallengeResults, BattleUsed, BanChat, GetProfile, Kick, ConfirmEmail,
     BanLogin, SetModerator, SetName, SetDeveloper, SetBattleTournamentID, SetChatColor, RenameCharacter = 15,
     SendResource)

/// Why a player's silver or gold has changed.
ENUM(ResourceChangeReason, int32_t, VillageInit = 1, BattleReward, BattleRewardLeague, BuildingUpgradeStart,
     BuildingUpgradeCancel, BuildingUpgradeFinish, ShrineBuyTable, ShrineProcessActiveStart, ShrineProcessPassiveStart,
     ShrineProcessCancel, ShrineProcessFinish, BuyEquipmentSlot, SmithyBuyTable, SmithyProcessStart,
     SmithyProcessCancel, SmithyProcessFinish, DestroyEquipment, BuyCard, ApplyCard, BuyCharacterRaidSlot,
     BuyCharacterDrakkarSlot, BuyCharacter, ReThrowAllDices, ReThrowDice, IAP, OpenChest, Clan, Challenge,
     ChallengeReward, BonusTransmitter, Task, Tutorial, BuyMaterialSacks, BuyRuneSacks, BuyRing, BuyDrakkarHead,
     BuyPremium, BuySmiley, ChangeName, DevFunctional, Converter, BuyEquipment, RefreshEquipment, BuyGlyphPassive,
     BuyGlyphActive, RefreshGlyphs, RefreshCards, BattlePassOpenLevel, BattlePassReward, BattlePassTakeCache,
     DailyReward, AdExtraLeagueReward, AdStreak, AdOffer, AdIap)

}
