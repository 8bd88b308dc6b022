#pragma once

#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/player/IPlayersClient.h"
#include "village/session/VillageSessionBase.h"

#include <span>

// What a player may do. Each thing is a row in one of the lists below.

/// Where it is done.
struct Place {
    VillageSessionBase& Session;
    IPlayersClient& Host;
    VillageController& Owner = *Session.VillageController;
    InventoryEquip& Items = *Owner.InventoryEquip;
    InventoryJunk& Junk = *Owner.InventoryJunk;
    Arsenal& Heroes = Owner.Arsenal();
    const ZR_Core::Managers::BalanceManager& Balance = ZR_Core::Managers::BalanceManager::Instance();
    const GeneralSettingsDesc& Settings = *Balance.GeneralSettings;
};

struct Deed {
    const char* Name;
    bool (*Try)(Place& place); ///< false when it isn't allowed now
    bool IsSpending = false;   ///< costs money that he may want to save
};
constexpr bool Spends = true;

std::span<const Deed> WorkshopDeeds();
std::span<const Deed> HeroDeeds();
std::span<const Deed> TradeDeeds();
std::span<const Deed> TaskDeeds();

/// `Ways` lists all that is allowed now, `Do` does one of them:
///
///     BXList<VIPRingDesc> Rings(const Place& place) { return place.Owner.Knorr().OwnedRings(); }
///     void Wear(Place& place, const VIPRingDesc& ring) { place.Owner.Knorr().SetCurrentRing(ring); }
///     {"wear a ring", Try<Rings, Wear>},
template <auto Ways, auto Do> bool Try(Place& place) {
    const auto ways = Ways(place);
    if (ways.empty()) return false;
    Do(place, BX::Core::RandomUtils::GetRandomElement(ways));
    return true;
}
/// The only way, if it is allowed.
struct Once {};
inline BXList<Once> OnlyIf(bool isAllowed) { return isAllowed ? BXList<Once>{Once()} : BXList<Once>(); }

/// All values of a dictionary that fit.
template <class K, class V, class Fits> BXList<V> ValuesOf(const BXDictionary<K, V>& all, Fits fits) {
    return all.Values().FindAll([&](const V& value) { return fits(*value); });
}
/// All values of an enumeration that fit.
template <class E, class Fits> BXList<E> KindsThat(Fits fits) {
    return BX::Core::ToBXList(base::EnumValues<E>()).FindAll(fits);
}
