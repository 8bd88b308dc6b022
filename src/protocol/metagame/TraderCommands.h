#pragma once

#include "game/data/balance/StoreBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/VillageRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// What the trader sells beside cards, and what else costs silver or gold.

namespace ZR_MultiplayerCore {

// ---- His items

struct CmdGetKnorrEquipmentAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc> StoreSectionDesc;
    base::DateTime NextRefreshTime;
    RECORD(CmdGetKnorrEquipmentAnswerDesc)
};
struct CmdGetKnorrEquipmentDesc : CmdJsonRequestDesc<CmdGetKnorrEquipmentAnswerDesc> {
    RECORD(CmdGetKnorrEquipmentDesc)
};

/// New ones at once, for what the answer says.
struct CmdRefreshKnorrEquipmentAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::KnorrStoreSectionDesc<ZR_Core::EquipmentItemDesc> StoreSectionDesc;
    ResourceType UsedResourceType{};
    int32_t UsedResourceCount = 0;
    RECORD(CmdRefreshKnorrEquipmentAnswerDesc)
};
struct CmdRefreshKnorrEquipmentDesc : CmdJsonRequestDesc<CmdRefreshKnorrEquipmentAnswerDesc> {
    RECORD(CmdRefreshKnorrEquipmentDesc)
};

struct CmdBuyEquipmentAnswerDesc : CmdJsonRequestDesc<> {
    base::Ref<ZR_Core::EquipmentItemDesc> EquipmentItemDesc = base::Make<ZR_Core::EquipmentItemDesc>();
    RECORD(CmdBuyEquipmentAnswerDesc)
};
struct CmdBuyEquipmentDesc : CmdJsonRequestDesc<CmdBuyEquipmentAnswerDesc> {
    int32_t ID = 0; ///< of the place in the store
    RECORD(CmdBuyEquipmentDesc)
};

// ---- Never answered

struct CmdBuyDrakkarHeadDesc : CmdDesc {
    DrakkarHeadType HeadType{};
    WIRE_RECORD(CmdBuyDrakkarHeadDesc)
};
/// A sack.
struct CmdBuyResourcesDesc : CmdDesc {
    ZR_Core::CraftingResourceType CraftingResourceType{};
    ZR_Core::SackStoreType Type{};
    WIRE_RECORD(CmdBuyResourcesDesc)
};
struct CmdBuyRingDesc : CmdDesc {
    VIPRingType RingType{};
    WIRE_RECORD(CmdBuyRingDesc)
};
/// One more smith.
struct CmdBuySmithDesc : CmdDesc {
    WIRE_RECORD(CmdBuySmithDesc)
};
struct CmdPurchasePremiumTimeDesc : CmdDesc {
    int32_t PurchaseDescID = 0; ///< a PremiumAccountPurchaseDesc
    WIRE_RECORD(CmdPurchasePremiumTimeDesc)
};

// ---- Silver for gold

/// The host answers with the same message.
struct CmdConvertResourceDesc : CmdDesc {
    ::ResourceConversionPair ResourceConversionPair{};
    int32_t TargetResourceAmount = 0;    ///< that is wanted
    std::optional<std::string> SourceID; ///< what asks for it
    WIRE_RECORD(CmdConvertResourceDesc)
};
/// Calls whoever waits for a conversion, each once. The client's handler converts before.
struct CmdConvertResourceAnswer : BX::Network::CmdHandler<CmdConvertResourceDesc> {
    static inline ActionNative<> EventExecute;
    void Execute() override {
        const ActionNative<> waiting = std::move(EventExecute); // who asks again meanwhile waits for the next one
        waiting.SafeInvoke();
    }
};

struct CmdDiscreteConvertResourceAnswerDesc : CmdJsonRequestDesc<> {
    ::ResourceConversionPair ResourceConversionPair{};
    int32_t SourceResourceAmount = 0; ///< that it costs
    RECORD(CmdDiscreteConvertResourceAnswerDesc)
};
struct CmdDiscreteConvertResourceDesc : CmdJsonRequestDesc<CmdDiscreteConvertResourceAnswerDesc> {
    ::ResourceConversionPair ResourceConversionPair{};
    int32_t TargetResourceAmount = 0;
    RECORD(CmdDiscreteConvertResourceDesc)
};

}
