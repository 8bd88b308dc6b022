#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "screens/arsenal/ArsenalCharactersSubpanel.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "village/items/InventoryEquip.h"

// Keys with which the tutorial finds heroes in the player's list. A hero has no fixed position there, because the
// strongest heroes come first.

using ZR_Core::Managers::BalanceManager;

/// Throws InvalidOperationException if the list isn't shown on the right side.
static ArsenalCharactersSubpanel& GetHeroList() {
    const auto* const halves = VillageSubpanels::Current();
    const auto heroes =
        engine::As<ArsenalCharactersSubpanel>(halves ? halves->GetCurrentSubpanel(PanelSide::Right) : nullptr);
    if (!heroes) throw base::InvalidOperationException("The list of heroes isn't shown.");
    return *heroes;
}

/// Returns the index of the first matching hero. Free slots count towards the index. Throws Exception if there is no
/// match.
template <class F> static int32_t FindHero(const std::string& typeName, F fits) {
    const auto& rows = GetHeroList().Items();
    for (int32_t i = 0; i < rows.Count(); ++i)
        if (const auto& hero = rows[i]->Character(); hero && fits(hero->Type)) return i;
    throw base::Exception("No character with type " + typeName);
}

/// The first hero of a type. Also scrolls the list to that hero.
class CharacterTypeTutorialKey final : public TutorialKeyBase {
public:
    std::string Key() const override { return std::to_string(GetIndex()); }
    int32_t GetIndex() const {
        constexpr int32_t HeroesPerLine = 3;
        const int32_t index =
            FindHero(base::EnumText(_characterType), [this](auto type) { return type == _characterType; });
        const int32_t lines = GetHeroList().Items().Count() / HeroesPerLine + 1;
        GetHeroList().SetScrollListValue(float(index / HeroesPerLine) / float(lines));
        return index;
    }
    RECORD(CharacterTypeTutorialKey)

private:
    CharacterViewType _characterType{};
};
DESCRIBE(CharacterTypeTutorialKey, Base<TutorialKeyBase>, _characterType)

/// The first hero who can wear the first item in the player's inventory.
class EquipCharacterTutorialKey final : public TutorialKeyBase {
public:
    std::string Key() const override { return std::to_string(GetIndex()); }
    int32_t GetIndex() const {
        const auto& items = Village().InventoryEquip->Inventory();
        if (items.empty()) throw base::InvalidOperationException("The player has no unused equipment.");
        const auto heroes =
            BalanceManager::Instance().AllRecipes[(*items.begin()).Value->BalanceID]->CharacterViewTypes;
        return FindHero(base::EnumText(heroes),
                        [=](auto type) { return HasAnyFlag(heroes, ToCharacterViewTypeFlag(type)); });
    }
    RECORD(EquipCharacterTutorialKey)
};
DESCRIBE(EquipCharacterTutorialKey, Base<TutorialKeyBase>)
