#pragma once

#include "game/data/balance/StoreBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/VillageRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The trader's goods except cards, and other purchases for silver or gold.

namespace ZR_MultiplayerCore {

// ---- The trader's items

struct CmdGetKnorrEquipmentAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc> StoreSectionDesc;
    base::DateTime NextRefreshTime;
    RECORD(CmdGetKnorrEquipmentAnswerDesc)
};
struct CmdGetKnorrEquipmentDesc : CmdJsonRequestDesc<CmdGetKnorrEquipmentAnswerDesc> {
    RECORD(CmdGetKnorrEquipmentDesc)
};

struct CmdRefreshKnorrEquipmentAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc> StoreSectionDesc;
    ResourceType UsedResourceType{};
    int32_t UsedResourceCount = 0;
    RECORD(CmdRefreshKnorrEquipmentAnswerDesc)
};
/// Replaces the items immediately, for the price in the answer.
struct CmdRefreshKnorrEquipmentDesc : CmdJsonRequestDesc<CmdRefreshKnorrEquipmentAnswerDesc> {
    RECORD(CmdRefreshKnorrEquipmentDesc)
};

struct CmdBuyEquipmentAnswerDesc : CmdJsonRequestDesc<> {
    base::Ref<ZR_Core::EquipmentItemDesc> EquipmentItemDesc = base::Make<ZR_Core::EquipmentItemDesc>();
    RECORD(CmdBuyEquipmentAnswerDesc)
};
struct CmdBuyEquipmentDesc : CmdJsonRequestDesc<CmdBuyEquipmentAnswerDesc> {
    int32_t ID = 0; ///< of the slot in the store
    RECORD(CmdBuyEquipmentDesc)
};

// ---- Never answered

struct CmdBuyDrakkarHeadDesc : CmdDesc {
    DrakkarHeadType HeadType{};
    WIRE_RECORD(CmdBuyDrakkarHeadDesc)
};
/// Buys a sack.
struct CmdBuyResourcesDesc : CmdDesc {
    ZR_Core::CraftingResourceType CraftingResourceType{};
    ZR_Core::SackStoreType Type{};
    WIRE_RECORD(CmdBuyResourcesDesc)
};
struct CmdBuyRingDesc : CmdDesc {
    VIPRingType RingType{};
    WIRE_RECORD(CmdBuyRingDesc)
};
/// Buys one more smith.
struct CmdBuySmithDesc : CmdDesc {
    WIRE_RECORD(CmdBuySmithDesc)
};
struct CmdPurchasePremiumTimeDesc : CmdDesc {
    int32_t PurchaseDescID = 0; ///< the ID of a PremiumAccountPurchaseDesc
    WIRE_RECORD(CmdPurchasePremiumTimeDesc)
};

// ---- Exchanging gold for silver

/// The host answers with the same message.
struct CmdConvertResourceDesc : CmdDesc {
    ::ResourceConversionPair ResourceConversionPair{};
    int32_t TargetResourceAmount = 0;    ///< the requested amount
    std::optional<std::string> SourceID; ///< what needs the resource
    WIRE_RECORD(CmdConvertResourceDesc)
};
/// Calls all listeners that wait for a conversion, and removes them. Before that, CmdConvertResourceAnswerClient
/// (client/village/actions/TradeActions.cpp) converts the resources.
struct CmdConvertResourceAnswer : BX::Network::CmdHandler<CmdConvertResourceDesc> {
    static inline ActionNative<> EventExecute;
    void Execute() override {
        const ActionNative<> waiting = std::move(EventExecute); // requests from callbacks wait for the next conversion
        waiting.SafeInvoke();
    }
};

struct CmdDiscreteConvertResourceAnswerDesc : CmdJsonRequestDesc<> {
    ::ResourceConversionPair ResourceConversionPair{};
    int32_t SourceResourceAmount = 0; ///< the price
    RECORD(CmdDiscreteConvertResourceAnswerDesc)
};
/// Buys one of the offers with fixed amounts.
struct CmdDiscreteConvertResourceDesc : CmdJsonRequestDesc<CmdDiscreteConvertResourceAnswerDesc> {
    ::ResourceConversionPair ResourceConversionPair{};
    int32_t TargetResourceAmount = 0;
    RECORD(CmdDiscreteConvertResourceDesc)
};

}
