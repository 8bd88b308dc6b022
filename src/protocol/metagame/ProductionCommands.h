#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/Stacks.h"
#include "protocol/core/CommandBases.h"

// Production in the smithy and the shrine: items, reforged items and glyphs.

namespace ZR_MultiplayerCore {

// ---- Starting

struct CmdStartSmithingProcessAnswerDesc : CmdJsonRequestDesc<> {
    base::DateTime StartTime;
    RECORD(CmdStartSmithingProcessAnswerDesc)
};
struct CmdStartSmithingProcessDesc : CmdJsonRequestDesc<CmdStartSmithingProcessAnswerDesc> {
    int32_t BalanceID = 0; ///< of the recipe
    MaterialQuality MainMaterialQuality{};
    BXList<int32_t> CardList; ///< the player's cards that save material; no type of card does that yet
    RECORD(CmdStartSmithingProcessDesc)
};

struct CmdStartReforgingProcessAnswerDesc : CmdJsonRequestDesc<> {
    base::DateTime StartTime;
    RECORD(CmdStartReforgingProcessAnswerDesc)
};
struct CmdStartReforgingProcessDesc : CmdJsonRequestDesc<CmdStartReforgingProcessAnswerDesc> {
    int32_t ItemID = 0; ///< its DBID
    MaterialQuality MainMaterialQuality{};
    CharacterEffectType GlyphBalanceID{};
    BXList<int32_t> CardList;
    RECORD(CmdStartReforgingProcessDesc)
};

struct CmdStartRunespellProcessAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::NotAllowedToStartRunespellReason DisallowReason{};
    RECORD(CmdStartRunespellProcessAnswerDesc)
};
struct CmdStartRunespellProcessDesc : CmdJsonRequestDesc<CmdStartRunespellProcessAnswerDesc> {
    int32_t BalanceID = 0; ///< of the glyph
    int32_t Count = 0;
    RECORD(CmdStartRunespellProcessDesc)
};

// ---- Finishing immediately for money

struct CmdFinishProductionProcessInstantlyDesc : CmdDesc {
    VillageBuildingType BuildingType{};
    int32_t ProcessIndex = 0;
    WIRE_RECORD(CmdFinishProductionProcessInstantlyDesc)
};
struct CmdFinishProductionProcessInstantlyAnswerDesc : CmdDesc {
    VillageBuildingType BuildingType{};
    bool FinishedInstantly = false;
    ::ResourceType ResourceType{};
    int32_t ResourceCount = 0;
    WIRE_RECORD(CmdFinishProductionProcessInstantlyAnswerDesc)
};
/// Costs nothing: a lesson of the tutorial finishes the player's first item at once.
struct CmdFinishProductionProcessInstantlyTutorialDesc : CmdDesc {
    VillageBuildingType BuildingType{};
    int32_t ProcessIndex = -1;
    WIRE_RECORD(CmdFinishProductionProcessInstantlyTutorialDesc)
};

// ---- Cancelling

struct CmdCancelProductionProcessDesc : CmdDesc {
    VillageBuildingType BuildingType{};
    int32_t ProcessIndex = 0;
    WIRE_RECORD(CmdCancelProductionProcessDesc)
};
/// The answer, with the refund.
struct CmdSmithingProcessCancelledDesc : CmdDesc {
    bool CanceledSuccessfully = false;
    ResourceType ReturnedResourceType = ResourceType::Silver;
    int32_t ReturnedResourceCount = 0;
    BXList<ZR_Core::MaterialDesc> ReturnedMaterials;
    WIRE_RECORD(CmdSmithingProcessCancelledDesc)
};

}
