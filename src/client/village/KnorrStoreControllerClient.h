#pragma once

#include "client/village/CardsControllerClient.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "village/trade/KnorrStoreControllerBase.h"

/// The trader's store, with the client's halves of its sections.
class KnorrStoreControllerClient : public KnorrStoreControllerBase {
public:
    KnorrStoreControllerClient() {
        KnorrStoreControllerBase::CardsController = CardsController;
        KnorrStoreControllerBase::KnorrEquipmentController = KnorrEquipmentController;
    }
    const base::Ref<CardsControllerClient> CardsController = base::Make<CardsControllerClient>();
    const base::Ref<KnorrEquipmentControllerClient> KnorrEquipmentController =
        base::Make<KnorrEquipmentControllerClient>();
};
