#pragma once

#include "base/Enum.h"
#include "game/data/kinds/Items.h"

namespace ZR_Core::Enums {

ENUM(CardType, int32_t, None, Silver = 2, Material = 5, SomeEquipment = 8, RethrowDice = 107, FastExpirience = 112,
     AddValor)

ENUM(CardQuality, int32_t, Ordinary = 1, Special, Legendary)

ENUM(CardCategory, int32_t, Item = 1, Action, Lottery)

ENUM(ApplyCardError, int32_t, NoError, CommonError, WrongPlayerName, CannotSetDefaultName)

ENUM(CardBoughtResultType, int32_t, Allowed, NotEnoughPremium, NotEnoughSilver)

/// The values are in RewardTypes.h.
ENUM_WITHOUT_VALUES(RewardType, int32_t)
constexpr RewardType MoneyReward{}; // RewardType::ChangeResourceCount, for headers that don't include the values

/// Why a player gets a bonus.
ENUM(ReasonType, int32_t, Other, LeaderboardReset, CompensationBugs, CompensationMaintenance, Reward, Moderation,
     Testing, CompensationTrophies, ClanGold, NewYear, Halloween, ArtifactRemoval, ArsenalSlotsRemoval,
     GreatHallUpgrade, GreatHallUpgradeAcceleration, WeeklyModWin, RunespellTablesRemoval, GlyphRemoval)

/// The category depends on the card's number: cards from 1 to 99 give items, those from 100 to 199 do something, and
/// those from 200 to 299 are lottery cards. Throws NotImplementedException for any other number.
CardCategory GetCategory(CardType type);
/// True for cards that can only be used at the trader's.
bool IsActivationFromKnorr(CardType type);
/// True for cards that work for a limited time.
constexpr bool IsActivatedInTime(CardType type) { return type == CardType::FastExpirience; }
/// True for cards that also work in battles.
constexpr bool IsBattle(CardType type) { return type == CardType::FastExpirience; }
/// Throws NotImplementedException if the card has no reward.
RewardType GetRewardType(CardType type);
/// The names differ: Ordinary cards correspond to Trash, Special ones to Ordinary, and Legendary ones to Brilliant.
MaterialQuality GetMaterialQuality(CardQuality quality);

}

using namespace ZR_Core::Enums;
