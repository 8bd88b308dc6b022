#pragma once

#include "game/characters/respawn/RespawnController.h"

#include <set>

/// Tracks which slots are taken. The recorded battle creates the characters.
class RespawnControllerReplay : public RespawnControllerBase {
public:
    /// True if the slot is taken in the lineup of the player whom the replay follows.
    bool IsSlotReserved(int32_t slotIndex) const;

protected:
    void OnSlotReserved(int32_t accountID, int32_t slotIndex) override {
        m_reservedSlots.GetOrAdd(accountID).insert(slotIndex);
    }

private:
    BXDictionary<int32_t, std::set<int32_t>> m_reservedSlots; // by account
};
