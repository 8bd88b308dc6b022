#include "village/trade/KnorrStoreControllerBase.h"

#include "village/cards/CardsControllerBase.h"
#include "village/session/VillageSessionDesc.h"

void KnorrStoreControllerBase::Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc,
                                    const KnorrStoreDesc& knorrStoreDesc) {
    CardsController->Init(session, playerCardsDesc, knorrStoreDesc.KnorrCards,
                          knorrStoreDesc.NextRefreshKnorrStoreTime);
    KnorrEquipmentController->Init(session, knorrStoreDesc.KnorrEquipment);
}
void KnorrStoreControllerBase::DeInit() {
    KnorrEquipmentController->DeInit();
    CardsController->DeInit();
}
void KnorrStoreControllerBase::Tick() { CardsController->Tick(); }
void KnorrStoreControllerBase::Pack(VillageSessionDesc& desc) const {
    CardsController->Pack(desc);
    KnorrEquipmentController->Pack(desc.VillageDesc.KnorrStoreDesc.KnorrEquipment);
}
