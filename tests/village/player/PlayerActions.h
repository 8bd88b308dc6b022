#pragma once

#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/player/IPlayerClient.h"
#include "village/session/VillageSessionBase.h"

#include <span>

// Everything that a player can do. Each action is a row in one of the lists below.

/// The village in which an action takes place.
struct ActionContext {
    VillageSessionBase& Session;
    IPlayerClient& Host;                                   ///< sends the player's actions to the host
    VillageController& Owner = *Session.VillageController; ///< the state of the village: money, level, buildings
    InventoryEquip& Items = *Owner.InventoryEquip;
    InventoryJunk& Junk = *Owner.InventoryJunk;
    Arsenal& Heroes = Owner.Arsenal();
    const ZR_Core::Managers::BalanceManager& Balance = ZR_Core::Managers::BalanceManager::Instance();
    const GeneralSettingsDesc& Settings = *Balance.GeneralSettings;
};

struct PlayerAction {
    const char* Name;
    bool (*Try)(ActionContext& context);    ///< returns false if it isn't possible now
    bool IsSkippedWhileSavingMoney = false; ///< on some days, the player doesn't spend money or goods
};
constexpr bool IsSkippedWhileSavingMoney = true; // for the rows of the lists

std::span<const PlayerAction> WorkshopActions();
std::span<const PlayerAction> HeroActions();
std::span<const PlayerAction> TradeActions();
std::span<const PlayerAction> TaskActions();

/// Carries out a random option of an action. `FindOptions` returns all options that are currently possible, and
/// `CarryOut` carries out one of them:
///
///     BXList<VIPRingDesc> OwnedRings(const ActionContext& context) { return context.Owner.Knorr().OwnedRings(); }
///     void EquipRing(ActionContext& context, const VIPRingDesc& ring) { context.Host.EquipRing(ring); }
///     {"wear a ring", Try<OwnedRings, EquipRing>},
template <auto FindOptions, auto CarryOut> bool Try(ActionContext& context) {
    const auto options = FindOptions(context);
    if (options.empty()) return false;
    CarryOut(context, BX::Core::RandomUtils::GetRandomElement(options));
    return true;
}
/// The only option of an action that is either possible or not.
struct SingleOption {};
inline BXList<SingleOption> SingleOptionIf(bool isAllowed) {
    return isAllowed ? BXList<SingleOption>{SingleOption()} : BXList<SingleOption>();
}

/// Returns all values of a dictionary that fit.
template <class K, class V, class Fits> BXList<V> FindValues(const BXDictionary<K, V>& all, Fits fits) {
    return all.Values().FindAll([&](const V& value) { return fits(*value); });
}
/// Returns all values of an enumeration that fit.
template <class E, class Fits> BXList<E> FindEnumValues(Fits fits) {
    return BX::Core::ToBXList(base::EnumValues<E>()).FindAll(fits);
}
