#pragma once

#include "game/characters/respawn/RespawnController.h"

#include <set>

/// Remembers which places are taken; the recorded battle brings the characters.
class RespawnControllerReplay : public RespawnControllerBase {
public:
    /// Whether that place is taken of the player whom the replay follows.
    bool IsSlotReserved(int32_t slotIndex) const;

protected:
    void OnSlotReserved(int32_t accountID, int32_t slotIndex) override {
        m_reservedSlots.GetOrAdd(accountID).insert(slotIndex);
    }

private:
    BXDictionary<int32_t, std::set<int32_t>> m_reservedSlots; // by account
};
