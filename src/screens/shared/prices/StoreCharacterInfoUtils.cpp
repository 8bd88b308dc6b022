#include "screens/shared/prices/StoreCharacterInfoUtils.h"

#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"

StoreCharacterInfo StoreCharacterInfoUtils::CreateDefault(CharacterType type) {
    StoreCharacterInfo info{.CharacterType = type,
                            .Name = ZR_Core::Managers::BalanceManager::Instance().GetCharacterName(type),
                            .ResourceType = IsPremium(type) ? ResourceType::Premium : ResourceType::Silver,
                            .Level = 1,
                            .OnDrakkar = !Buildings().Arsenal().DrakkarIsFull()};
    UpdatePrice(info);
    return info;
}

void StoreCharacterInfoUtils::UpdatePrice(StoreCharacterInfo& info) {
    info.Price = Buildings().GreatHall().GetPrice(info.CharacterType, info.Level, true, true);
}
