#pragma once

#include "protocol/core/ValidateException.h"
#include "standin/village/Realm.h"
#include "standin/village/VillageServer.h"
#include "village/buildings/VillageController.h"

#include <span>

// Everything that players can do in their villages. Each message from a client has an entry in one of the tables below,
// with a function that checks the request, executes it and answers.
//
//     static void BuySmith(const Visit& at, const CmdBuySmithDesc&) {
//         Smithy::NotAllowedToBuySmithReason reason{};
//         at.Require(at.Owner.Smithy().IsBuySmithAllowed(reason));
//         at.Owner.Smithy().BuySmith();
//     }
//     constexpr VillageRow Rows[] = {Row<BuySmith>, ...};
//
// If anything fails, everything is rolled back and the player has to log in again: the client has already applied the
// change to its own copy, or waits for an answer that can't express a refusal.

namespace StandIn {

using BX::Network::CmdDesc;
using BX::Network::CmdResponseDesc;
using namespace ZR_MultiplayerCore;

/// A player's request, with everything that is needed to execute it.
struct Visit {
    const VillageServer& Host;
    StandIn::Realm& Realm;
    HostVillage& Village;
    CmdDesc& Wish;
    VillageController& Owner = *Village.VillageController;
    int32_t Account = Village.AccountID;

    void Require(bool isAllowed, std::string_view otherwise = "not allowed now") const {
        if (!isAllowed) throw KickValidateException(Wish, DisconnectMessage::NeedRelogin, otherwise, Account);
    }
    template <class A, class F> void Answer(F fill) const {
        auto answer = CmdDesc::Get<A>();
        fill(*answer);
        Host.Answer(Wish, std::move(answer));
    }
    void Answer() const { Host.Answer(Wish, CmdDesc::Get<CmdResponseDesc>()); }
};

/// Returns another player as seen by the one who asks: with their clan, and whether they can be invited.
ZR_Core::ExtendedPlayerInfo CardFor(const Visit& at, ZR_Core::ExtendedPlayerInfo card);

/// What the player gets for scrapping an item.
struct Scrap {
    BXList<ZR_Core::MaterialDesc> Materials;
    int32_t Silver = 0;

    static Scrap Of(const ZR_Core::RecipeDesc& recipe, MaterialQuality mainMaterial);
};

struct VillageRow {
    const BX::Network::NetMessageTypeInfo& (*Message)();
    void (*Do)(const Visit& at); ///< handles that message
    void (*AddTo)(VillageServer& host);
};

template <auto Do> struct RowOf;
template <class M, void (*Do)(const Visit&, M&)> struct RowOf<Do> {
    using Message = std::remove_const_t<M>;
    static void Serve(const Visit& at) { Do(at, static_cast<M&>(at.Wish)); }
    static void AddTo(VillageServer& host) {
        host.Connection->AddHandler<Message>([&host](Message& wish) { host.Serve(wish, Serve); });
    }
};
template <auto Do>
constexpr VillageRow Row{BX::Network::NetMessageModule::GetNetMessageTypeInfo<typename RowOf<Do>::Message>,
                         RowOf<Do>::Serve, RowOf<Do>::AddTo};

std::span<const VillageRow> BuildingRows();
std::span<const VillageRow> HeroRows();
std::span<const VillageRow> TradeRows();
std::span<const VillageRow> RewardRows();
std::span<const VillageRow> ProfileRows();
std::span<const VillageRow> SocialRows();
/// The entries of all tables.
std::vector<VillageRow> VillageRows();

}
