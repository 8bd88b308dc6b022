/*
 * Lists the members of stacks, chests and reward ranges for the record code, and how most of them
 * are sent. Materials, runes and glyphs use WIRE_JSON; the others name their wire members, with As
 * fixing the integer type. The chest's wire order differs from its DESCRIBE order, and both ends
 * depend on it.
 */
#include "game/data/records/Stacks.h"

#include "base/DescribeWire.h"

namespace ZR_Core {

DESCRIBE(MaterialDesc, Type, Quality, Count, ExtraCount)
WIRE_JSON(MaterialDesc)

DESCRIBE(RuneDesc, Type, Count, ExtraCount)
WIRE_JSON(RuneDesc)

DESCRIBE(GlyphDesc, Count, BalanceID)
WIRE_JSON(GlyphDesc)

DESCRIBE_WIRE(LocketDesc, Slot1Type, Slot2Type, Slot3Type)

DESCRIBE(ResourceDesc, Count, Type)

DESCRIBE(VidezevudChestRandomDesc, Named(MaterialSacks, "m_materialSacks"), Named(RuneSacks, "m_runeSacks"),
         Named(Silver, "m_silver"), Named(Gold, "m_gold"))

DESCRIBE(VidezevudChest, MaterialsSackCount, RunesSackCount, Silver, Gold, Level, League, State, NotInJson(IsInactive))
WIRE(VidezevudChest, Silver, Gold, Level, League, As<int16_t>(State), MaterialsSackCount, RunesSackCount)

DESCRIBE_WIRE(MaterialBalanceDesc, As<uint8_t>(Quality), MinCount, MaxCount)

DESCRIBE_WIRE(RuneBalanceDesc, Type, MinCount, MaxCount)

}
