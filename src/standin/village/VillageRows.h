#pragma once

#include "protocol/core/ValidateException.h"
#include "standin/village/Realm.h"
#include "standin/village/VillageServer.h"
#include "village/buildings/VillageController.h"

#include <span>

// What a player may do in his village: each message of his client is a row in one of the tables below, a function that
// checks, does it and answers.
//
//     static void BuySmith(const Visit& at, const CmdBuySmithDesc&) {
//         Smithy::NotAllowedToBuySmithReason reason{};
//         at.Require(at.Owner.Smithy().IsBuySmithAllowed(reason));
//         at.Owner.Smithy().BuySmith();
//     }
//     constexpr VillageRow Rows[] = {Row<BuySmith>, ...};
//
// Whatever fails takes all back, and the player has to log in again: his client has done it in its own copy already, or
// waits for an answer that can't say no.

namespace StandIn {

using BX::Network::CmdDesc;
using BX::Network::CmdResponseDesc;
using namespace ZR_MultiplayerCore;

/// A wish of a player, and where it is to come true.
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

/// Another player as the one who asks sees him: with his clan, and whether he can be invited.
ZR_Core::ExtendedPlayerInfo CardFor(const Visit& at, ZR_Core::ExtendedPlayerInfo card);

/// What is left of an item that is taken apart.
struct Scrap {
    BXList<ZR_Core::MaterialDesc> Materials;
    int32_t Silver = 0;

    static Scrap Of(const ZR_Core::RecipeDesc& recipe, MaterialQuality mainMaterial);
};

struct VillageRow {
    const BX::Network::NetMessageTypeInfo& (*Message)();
    void (*Do)(const Visit& at); ///< whose wish is that message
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
/// All of them.
std::vector<VillageRow> VillageRows();

}
