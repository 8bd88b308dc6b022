#pragma once

#include "client/village/actions/PlayerAction.h"
#include "game/data/kinds/VillageTypes.h"

namespace ZR_Core {
struct LeagueRewardDesc;
struct PlayerBattleRewardDesc;
}

// Rewards from battles, daily logins, adverts and other players.
namespace PlayerActions {

/// Changes only the client's village, because the host has already applied the reward.
void ClaimBattleReward(const PlayerBattleRewardDesc& reward);
/// The host pays the amount that it has recorded itself, and more if the player has watched an advert.
void ClaimLeagueReward(const LeagueRewardDesc& reward, bool isAdvertViewed = false);
/// The reward for returning on another day. Returns false if the player already has it.
Task<bool> ClaimDailyReward();

// Gifts. Accept all of them, or one. Returns false if the player can't have it.
void AcceptBonuses();
bool AcceptBonus(int32_t bonusID);

// The streak: adverts that the player watches one after another. Numbers start at 1.
void WatchAdvert(int32_t number);
void CollectAdvertReward(int32_t number);
// The advert that is offered for some hours, if there is one.
void ViewOfferedAdvert(); ///< called when the player has seen the offer
void WatchOfferedAdvert();
void CollectOfferedAdvertReward();
// The store's advert of a type. Returns false if this isn't possible now. If the reason is a disconnected host, a
// message is shown.
bool WatchStoreAdvert(IapAdType type);
bool CollectStoreAdvertReward(IapAdType type);
/// Called when the player has seen the available adverts.
void ViewStoreAdverts();

}
