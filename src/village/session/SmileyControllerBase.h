#pragma once

#include "game/data/records/Progress.h"
#include "village/Forward.h"

/// The emotes that the player has.
class SmileyControllerBase : public base::Object {
public:
    BXList<SmileyType> AllPlayerSmileys;

    virtual void Init(VillageSessionBase& session, const SmileyDesc& smileyDesc) {
        AllPlayerSmileys = smileyDesc.AllPlayerSmileys;
    }
    virtual void DeInit() {}
    void Tick() {}
    virtual void Pack(SmileyDesc& desc) const { desc.AllPlayerSmileys = AllPlayerSmileys; }
    void Add(SmileyType smiley) {
        if (!AllPlayerSmileys.Contains(smiley)) AllPlayerSmileys.Add(smiley);
    }
};
