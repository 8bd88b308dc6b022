#pragma once

#include "game/battle/loot/RandomLoot.h"
#include "game/battle/world/Keys.h"
#include "game/data/kinds/CharacterKinds.h"

namespace ZR_Core::Rob {

/// The contents of a house that is robbed. All types can include the key that opens the gates.
struct RobbingEvent : SharedWireRecord {
    RobbingEventType Type;
    bool IsKeyPresented = false;
    Interactive::KeyRespawnData KeyRespawnData;
    base::Ptr<Interactive::Key> Key; // null until the robbery begins
    WIRE_RECORD(RobbingEvent)

    /// Creates an event of the type, still without contents.
    static base::Ref<RobbingEvent> CreateRobbingEvent(RobbingEventType type);

protected:
    explicit RobbingEvent(RobbingEventType type) : Type(type) {}
};

struct LootRobbingEvent : RobbingEvent, Interfaces::ILootContainer {
    LootRobbingEvent() : RobbingEvent(RobbingEventType::Loot) {}

    // How much of the loot was added by the robber's effects.
    int32_t ExtraCardGoldCount = 0;
    int32_t ExtraCardSilverCount = 0;
    int32_t ExtraCardMaterialCount = 0;
    int32_t ExtraCardRuneCount = 0;
    WIRE_RECORD(LootRobbingEvent)
};

struct GuardsRobbingEvent : RobbingEvent {
    GuardsRobbingEvent() : RobbingEvent(RobbingEventType::Guard) {}
    BXList<CharacterViewType> Guards; // in the order in which they come out
    WIRE_RECORD(GuardsRobbingEvent)
};

/// A knight comes out after the robbery.
struct LancelotRobbingEvent : RobbingEvent {
    LancelotRobbingEvent() : RobbingEvent(RobbingEventType::Lancelot) {}
    WIRE_RECORD(LancelotRobbingEvent)
};

struct EmptyRobbingEvent : RobbingEvent {
    EmptyRobbingEvent() : RobbingEvent(RobbingEventType::Empty) {}
    WIRE_RECORD(EmptyRobbingEvent)
};

}
