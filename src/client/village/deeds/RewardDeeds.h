#pragma once

#include "client/village/deeds/Deed.h"
#include "game/data/kinds/VillageTypes.h"

namespace ZR_Core {
struct LeagueRewardDesc;
struct PlayerBattleRewardDesc;
}

// What battles, days, adverts and others bring the player.
namespace Deeds {

/// The host has booked it when he told of the battle.
void TakeBattleReward(const PlayerBattleRewardDesc& reward);
/// The host pays what he has noted himself, and more of it for an advert.
void TakeLeagueReward(const LeagueRewardDesc& reward, bool isAdvertViewed = false);
/// The reward for coming back on another day. False when he has it already.
Task<bool> TakeDailyReward();

// What others have given him. All at once, or one; false when he can't have it.
void AcceptBonuses();
bool AcceptBonus(int32_t bonusID);

// An advert of the streak, which count from 1.
void WatchAdvert(int32_t number);
void CollectAdvertReward(int32_t number);
// The one that is offered for some hours, if there is one.
void ViewOfferedAdvert();
void WatchOfferedAdvert();
void CollectOfferedAdvertReward();
// One of the store, which has one of a type. False when it has gone, or the host can't be told: the player hears that.
bool WatchStoreAdvert(IapAdType type);
bool CollectStoreAdvertReward(IapAdType type);
/// The player has seen which there are.
void ViewStoreAdverts();

}
