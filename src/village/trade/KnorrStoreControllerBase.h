#pragma once

#include "game/data/records/CardRecords.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

/// The trader's store: cards and equipment.
class KnorrStoreControllerBase : public base::Object {
public:
    // Must be set before Init.
    base::Ref<::CardsControllerBase> CardsController;
    base::Ref<::KnorrEquipmentControllerBase> KnorrEquipmentController;

    virtual void Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc,
                      const KnorrStoreDesc& knorrStoreDesc);
    virtual void DeInit();
    virtual void Tick();
    virtual void Pack(VillageSessionDesc& desc) const;
};
