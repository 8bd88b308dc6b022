/*
 * Defines how the contents of a house are written and read, and creates an event without contents
 * for a given type. The base event has its own read and write methods because its key data is
 * optional.
 */
#include "game/battle/robbing/RobbingEvents.h"

#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"

namespace ZR_Core::Rob {

// `Key` is left out here and in WriteTo, so a received event carries the key's data but not the
// pointer.
DESCRIBE(RobbingEvent, Type, IsKeyPresented, KeyRespawnData)
void RobbingEvent::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, Type, IsKeyPresented);
    if (IsKeyPresented) KeyRespawnData.WriteTo(writer);
}
void RobbingEvent::ReadFrom(base::BinaryReader& reader) {
    // The order must match WriteTo: the flag comes first because it tells whether key data
    // follows.
    base::wire::ReadFields(reader, this, Type, IsKeyPresented);
    if (IsKeyPresented) KeyRespawnData.ReadFrom(reader);
}

DESCRIBE_WIRE(LootRobbingEvent, Base<RobbingEvent>, GoldCount, SilverCount, ExtraCardGoldCount, ExtraCardSilverCount,
              ExtraCardMaterialCount, ExtraCardRuneCount, Materials, Runes)
DESCRIBE_WIRE(GuardsRobbingEvent, Base<RobbingEvent>, Guards)
DESCRIBE_WIRE(LancelotRobbingEvent, Base<RobbingEvent>)
DESCRIBE_WIRE(EmptyRobbingEvent, Base<RobbingEvent>)

base::Ref<RobbingEvent> RobbingEvent::CreateRobbingEvent(RobbingEventType type) {
    switch (type) {
    case RobbingEventType::Loot: return base::Make<LootRobbingEvent>();
    case RobbingEventType::Guard: return base::Make<GuardsRobbingEvent>();
    case RobbingEventType::Lancelot: return base::Make<LancelotRobbingEvent>();
    case RobbingEventType::Empty: return base::Make<EmptyRobbingEvent>();
    }
    // Reached for a value that matches none of the cases, such as one read from damaged data.
    BX::Core::Assert::Throw("Unknown robbing event type: " + base::ToText(type));
    return nullptr;
}

}
