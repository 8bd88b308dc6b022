#pragma once

#include "base/Enum.h"

#include <optional>

namespace ZR_Core {

/// Changes of a village that are decided outside it, for example by a moderator.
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

/// The contents of a sack.
ENUM(CraftingResourceType, int32_t, Undefined, Material, Rune)

/// Why the shrine can't make a glyph; Undefined if it can.
FLAGS(NotAllowedToStartRunespellReason, int32_t, Undefined = 0, NotEnoughMoney = 1, RunesNotAvailable = 2,
      InsufficientShrineLevel = 4)

/// The reward for an advert in the store.
ENUM(IapAdType, int32_t, Gold, Silver, Pack, Card)

namespace Analytics {

ENUM(AddCharacterReason, int32_t, None, Tutorial, GreatHall, IAP, Initial, TrialUpdate, AddTrial, DailyReward,
     BonusTransmitter, BattlePassReward)
ENUM(Currency, int32_t, Silver, Gold, USD)

/// Why a village received a character, and its price.
struct AddCharacterInfo {
    AddCharacterReason Reason = AddCharacterReason::None;
    std::optional<Analytics::Currency> Currency;
    std::optional<float> Cost;
};

}

}
