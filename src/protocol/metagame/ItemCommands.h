#pragma once

#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/EquipmentRecords.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Items, glyphs, materials and runes. Items are identified by their DBID, glyphs by their effect. The client changes
// its own village before it sends a request.

namespace ZR_MultiplayerCore {

// ---- Equipment

struct CmdEquipItemDesc : CmdAllowValidationFailDesc {
    int32_t CharacterDBID = -1;
    int32_t ItemDBID = -1;
    CharacterSlotType Slot = CharacterSlotType::Chest;
    WIRE_RECORD(CmdEquipItemDesc)
};
struct CmdSwapItemsDesc : CmdAllowValidationFailDesc {
    int32_t CharacterDBID = -1;
    int32_t SecondCharacterDBID = -1;
    CharacterSlotType FirstSlot = CharacterSlotType::Chest;
    CharacterSlotType SecondSlot = CharacterSlotType::Chest;
    WIRE_RECORD(CmdSwapItemsDesc)
};

// ---- New items, sent by the host

struct CmdPlayerEquipmentItemCreatedDesc : CmdDesc {
    base::Ref<ZR_Core::EquipmentItemDesc> Item = base::Make<ZR_Core::EquipmentItemDesc>();
    bool NeedUnreserve = false; ///< a place in the inventory was reserved for it
    WIRE_RECORD(CmdPlayerEquipmentItemCreatedDesc)
};

struct CmdPlayerEquipmentItemCreatedInSmithyDesc : CmdDesc {
    base::Ref<ZR_Core::EquipmentItemDesc> Item = base::Make<ZR_Core::EquipmentItemDesc>();
    int32_t ProcessID = -1; ///< the process that this completes
    WIRE_RECORD(CmdPlayerEquipmentItemCreatedInSmithyDesc)
};

// ---- Scrapping items for materials, and glyphs for runes

struct CmdDestroyEquipmentItemDesc : CmdDesc {
    int32_t ItemDBID = -1;
    WIRE_RECORD(CmdDestroyEquipmentItemDesc)
};
struct CmdDestroyEquipmentItemAnswerDesc : CmdDesc {
    BXList<ZR_Core::MaterialDesc> ReturnedMaterials;
    int32_t ReturnedResourceCount = 0;
    ResourceType ReturnedResoucesType = ResourceType::Silver;
    int32_t ItemBalanceID = 0;
    bool IsUnique = false;
    WIRE_RECORD(CmdDestroyEquipmentItemAnswerDesc)
};

struct CmdDestroyGlyphDesc : CmdDesc {
    CharacterEffectType GlyphBalanceID = NoEffect;
    WIRE_RECORD(CmdDestroyGlyphDesc)
};
struct CmdDestroyGlyphAnswerDesc : CmdDesc {
    BXList<ZR_Core::RuneDesc> ReturnedRunes;
    CharacterEffectType GlyphID{};
    WIRE_RECORD(CmdDestroyGlyphAnswerDesc)
};

// ---- Other messages

/// Puts a glyph into a slot of the locket, for use in battles.
struct CmdSetGlyphDesc : CmdDesc {
    int32_t SlotID = 0;
    CharacterEffectType GlyphType = NoEffect; ///< NoEffect empties the slot
    WIRE_RECORD(CmdSetGlyphDesc)
};

/// Opens sacks.
struct CmdUnpackResourcesDesc : CmdDesc {
    ZR_Core::CraftingResourceType CraftingResourceType{};
    int32_t Count = 0;
    WIRE_RECORD(CmdUnpackResourcesDesc)
};
struct CmdUnpackResourcesAnswerDesc : CmdDesc {
    ZR_Core::CraftingResourceType CraftingResourceType = ZR_Core::CraftingResourceType::Material;
    // Only the list for this type is sent.
    BXList<ZR_Core::RuneDesc> Runes;
    BXList<ZR_Core::MaterialDesc> Materials;
    WIRE_RECORD(CmdUnpackResourcesAnswerDesc)
};

}
