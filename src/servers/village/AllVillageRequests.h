#pragma once

#include "protocol/core/ValidateException.h"
#include "servers/village/Realm.h"
#include "servers/village/VillageServer.h"
#include "village/buildings/VillageController.h"

#include <span>

// Everything that players can do in their villages. Each message from a client has an entry in one of the tables below,
// with a function that checks the request, executes it, and answers if the client expects an answer.
//
//     void BuySmith(const VillageRequest& context, const CmdBuySmithDesc&) {
//         Smithy::NotAllowedToBuySmithReason reason{};
//         context.Require(context.Owner.Smithy().IsBuySmithAllowed(reason));
//         context.Owner.Smithy().BuySmith();
//     }
//     constexpr VillageRequestHandler Rows[] = {HandlerFor<BuySmith>, ...};
//
// If anything fails, everything is rolled back and the player has to log in again: the client has already applied the
// change to its own copy, or waits for an answer that can't express a refusal.

namespace GameServers {

using BX::Network::CmdDesc;
using BX::Network::CmdResponseDesc;
using namespace ZR_MultiplayerCore;

/// A player's request, with everything that is needed to execute it.
struct VillageRequest {
    const VillageServer& Host;
    GameServers::Realm& Realm;
    HostVillage& Village;
    CmdDesc& Message;
    VillageController& Owner = *Village.VillageController;
    int32_t Account = Village.AccountID;

    void Require(bool isAllowed, std::string_view reason = "not allowed now") const {
        if (!isAllowed) throw KickValidateException(Message, DisconnectMessage::NeedRelogin, reason, Account);
    }
    template <class A, class F> void Answer(F fill) const {
        auto answer = CmdDesc::Get<A>();
        fill(*answer);
        Host.Answer(Message, std::move(answer));
    }
    void Answer() const { Host.Answer(Message, CmdDesc::Get<CmdResponseDesc>()); }
};

/// Returns the data of another player as the sender of the request sees it: with the clan, and whether they can be
/// invited.
ZR_Core::ExtendedPlayerInfo PlayerInfoFor(const VillageRequest& context, ZR_Core::ExtendedPlayerInfo player);

/// What the player gets for scrapping an item.
struct Scrap {
    BXList<ZR_Core::MaterialDesc> Materials;
    int32_t Silver = 0;

    static Scrap Of(const ZR_Core::RecipeDesc& recipe, MaterialQuality mainMaterial);
};

struct VillageRequestHandler {
    const BX::Network::NetMessageTypeInfo& (*Message)();
    void (*Handle)(const VillageRequest& context); ///< handles that message
    void (*Register)(VillageServer& host);
};

template <auto Do> struct HandlerTraits;
template <class M, void (*Do)(const VillageRequest&, M&)> struct HandlerTraits<Do> {
    using Message = std::remove_const_t<M>;
    static void Serve(const VillageRequest& context) { Do(context, static_cast<M&>(context.Message)); }
    static void AddTo(VillageServer& host) {
        host.Connection->AddHandler<Message>([&host](Message& request) { host.HandleRequest(request, Serve); });
    }
};
template <auto Do>
constexpr VillageRequestHandler HandlerFor{
    BX::Network::NetMessageModule::GetNetMessageTypeInfo<typename HandlerTraits<Do>::Message>, HandlerTraits<Do>::Serve,
    HandlerTraits<Do>::AddTo};

std::span<const VillageRequestHandler> BuildingRequests();
std::span<const VillageRequestHandler> HeroRequests();
std::span<const VillageRequestHandler> TradeRequests();
std::span<const VillageRequestHandler> RewardRequests();
std::span<const VillageRequestHandler> ProfileRequests();
std::span<const VillageRequestHandler> SocialRequests();
/// The entries of all tables.
std::vector<VillageRequestHandler> AllVillageRequests();

}
