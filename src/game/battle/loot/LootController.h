#pragma once

#include "game/battle/world/Keys.h"

namespace ZR_Core::Controllers {

/// What accounts have looted in a battle, and what the dying drop.
class LootController : public base::Object {
public:
    void Init(BattleController& battleController);
    void DeInit();
    void Tick() {}

    /// Throws KeyNotFoundException for an account that doesn't take part.
    const BXList<base::Ptr<Interactive::Key>>& GetCollectedKeys(int32_t accountID) const;
    void PickUpKey(int32_t accountID, Interactive::Key& key, bool isInvokedOnSync);
};

}
