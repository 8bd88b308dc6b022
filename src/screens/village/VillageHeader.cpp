#include "screens/village/VillageHeader.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "screens/village/VillageHeaderPanel.h"
#include "ui/manager/UIManager.h"

DESCRIBE(VillageHeader, Base<PanelContainer>)

static const bool isHeaderServed = UIManager::VillageHeader.Serve<VillageHeader>();

void VillageHeader::Init(engine::Handle<engine::Camera> camera) {
    ZRPanelContainer::Init(std::move(camera));
    m_registered.emplace(*this);
}

void VillageHeader::DeInit() {
    m_registered.reset();
    ZRPanelContainer::DeInit();
}

void VillageHeader::ShowBuilding(VillageBuildingType type, OnShown callback) {
    if (auto* panel = dynamic_cast<VillageHeaderPanel*>(CurrentPanel().Get()))
        panel->ShowBuilding(type, std::move(callback));
}

/// Shows the hero with his story, if he has one.
void VillageHeader::ShowHeroOfOffer(ZR_Core::PersonalOfferType offer) {
    VillageSubpanels::OpenIn(VillageBuildingType::GreatHall, [offer](VillageSubpanels& halves) {
        const ComicsBundleType bundle = ZR_Core::ToComicsBundleType(offer);
        if (bundle != ComicsBundleType::Undefined) return halves.ShowComicsBundleInfo(bundle);
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        for (const auto hero : base::EnumValues<PremiumCharacterType>())
            if (balance.GetCharacterBalance(ToCharacterViewType(hero))->OfferType == offer)
                halves.ShowStoreCharacter(StoreCharacterInfoUtils::CreateDefault(ToCharacterType(hero)));
    });
}
