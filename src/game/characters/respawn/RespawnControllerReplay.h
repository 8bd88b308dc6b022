#pragma once

#include "game/characters/respawn/RespawnController.h"

#include <set>

/// Used in replays. It only remembers which slots have been used, since the characters come from the recording.
class RespawnControllerReplay : public RespawnControllerBase {
public:
    /// True if the player whom the replay follows has used the slot, even if it is free again.
    bool IsSlotReserved(int32_t slotIndex) const;

protected:
    void OnSlotReserved(int32_t accountID, int32_t slotIndex) override {
        m_reservedSlots.GetOrAdd(accountID).insert(slotIndex);
    }

private:
    BXDictionary<int32_t, std::set<int32_t>> m_reservedSlots; // by account
};
