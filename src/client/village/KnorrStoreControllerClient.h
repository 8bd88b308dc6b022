#pragma once

#include "client/village/CardsControllerClient.h"
#include "client/village/KnorrEquipmentControllerClient.h"
#include "village/trade/KnorrStoreControllerBase.h"

/// The trader's store, with the client's versions of its sections.
class KnorrStoreControllerClient : public KnorrStoreControllerBase {
public:
    KnorrStoreControllerClient() {
        CardsController = base::Make<CardsControllerClient>();
        KnorrEquipmentController = base::Make<KnorrEquipmentControllerClient>();
    }
};
