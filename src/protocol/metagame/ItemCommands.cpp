/*
 * Describes how the item, glyph and resource messages go over the wire. DESCRIBE_WIRE does this
 * from the field lists, but CmdUnpackResourcesAnswerDesc has its own WriteTo and ReadFrom because
 * its type decides which of two lists is sent. Those two functions must stay in step: the type
 * first, then one list.
 */
#include "protocol/metagame/ItemCommands.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"

namespace ZR_MultiplayerCore {

using BX::Core::Assert, ZR_Core::CraftingResourceType;

DESCRIBE_WIRE(CmdEquipItemDesc, Base<CmdAllowValidationFailDesc>, CharacterDBID, ItemDBID, Slot)
DESCRIBE_WIRE(CmdSwapItemsDesc, Base<CmdAllowValidationFailDesc>, CharacterDBID, SecondCharacterDBID, FirstSlot,
              SecondSlot)

DESCRIBE_WIRE(CmdPlayerEquipmentItemCreatedDesc, Base<CmdDesc>, New(Item), NeedUnreserve)
DESCRIBE_WIRE(CmdPlayerEquipmentItemCreatedInSmithyDesc, Base<CmdDesc>, New(Item), ProcessID)

DESCRIBE_WIRE(CmdDestroyEquipmentItemDesc, Base<CmdDesc>, ItemDBID)
DESCRIBE_WIRE(CmdDestroyEquipmentItemAnswerDesc, Base<CmdDesc>, ReturnedMaterials, ReturnedResourceCount,
              ReturnedResoucesType, ItemBalanceID, IsUnique)
DESCRIBE_WIRE(CmdDestroyGlyphDesc, Base<CmdDesc>, GlyphBalanceID)
DESCRIBE_WIRE(CmdDestroyGlyphAnswerDesc, Base<CmdDesc>, ReturnedRunes, GlyphID)

DESCRIBE_WIRE(CmdSetGlyphDesc, Base<CmdDesc>, SlotID, GlyphType)
DESCRIBE_WIRE(CmdUnpackResourcesDesc, Base<CmdDesc>, CraftingResourceType, Count)

DESCRIBE(CmdUnpackResourcesAnswerDesc, Base<CmdDesc>, CraftingResourceType, Runes, Materials)
namespace {
// Stops both reading and writing at a type that has no list here, since the layout of what follows
// would be undefined.
void RefuseType(CraftingResourceType type) { Assert::Throw("Unknown resource type: " + base::EnumText(type)); }
}
// Only the list for the type is written: with Rune, whatever Materials holds is left out.
void CmdUnpackResourcesAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(static_cast<int32_t>(CraftingResourceType));
    switch (CraftingResourceType) {
    case CraftingResourceType::Rune: return writer.Write(Runes);
    case CraftingResourceType::Material: return writer.Write(Materials);
    default: RefuseType(CraftingResourceType);
    }
}
// The list that isn't sent keeps its old contents, so a reused object can still hold earlier
// entries in it.
void CmdUnpackResourcesAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    // Here the plain name means the field, so the cast needs ZR_Core:: to reach the type. In the
    // cases below, a name before :: can't mean a field.
    CraftingResourceType = static_cast<ZR_Core::CraftingResourceType>(reader.Read<int32_t>());
    switch (CraftingResourceType) {
    case CraftingResourceType::Rune: return reader.Read(Runes);
    case CraftingResourceType::Material: return reader.Read(Materials);
    default: RefuseType(CraftingResourceType);
    }
}

}
