#include "village/trade/KnorrStoreControllerBase.h"

#include "village/cards/CardsControllerBase.h"

void KnorrStoreControllerBase::Init(VillageSessionBase& session, const PlayerCardsDesc& playerCardsDesc,
                                    const KnorrStoreDesc& knorrStoreDesc) {
    CardsController->Init(session, playerCardsDesc, knorrStoreDesc.KnorrCards,
                          knorrStoreDesc.NextRefreshKnorrStoreTime);
}
void KnorrStoreControllerBase::DeInit() { CardsController->DeInit(); }
void KnorrStoreControllerBase::Tick() { CardsController->Tick(); }
void KnorrStoreControllerBase::Pack(VillageSessionDesc& desc) const { CardsController->Pack(desc); }
