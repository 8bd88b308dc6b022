#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/shrine/ShrinePanel.h"
#include "screens/smithy/SmithSchemesSubpanel.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/village/BestHero.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/UIVillageFrontend.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

// Steps that check whether the player needs a lesson, or wait until the player has done what it teaches. The tutorial
// screen is skipped if IsScreenFinished returns true: the player already knows the lesson's subject, or can't do the
// lesson now.

CharacterDesc& BestHero() {
    const auto rank = [](const auto& hero) { return std::pair(MetascoreOf(Village(), *hero), hero->Level()); };
    const auto heroes = Village().Arsenal().Characters().Values();
    if (heroes.empty()) throw base::ArgumentOutOfRangeException("heroes", "The player has no heroes.");
    return **std::ranges::max_element(heroes, {}, rank);
}

static bool IsBetween(int32_t count, int32_t minimum, int32_t maximum) { return minimum <= count && count <= maximum; }

/// Counts the glyphs that aren't in the locket.
static int32_t CountFreeGlyphs(GlyphActivity activity) {
    int32_t count = 0;
    for (const auto& glyph : Village().InventoryJunk->GetGlyphsList())
        if (glyph->ActivityType() == activity && !Village().InventoryEquip->IsGlyphInLocket(*glyph))
            count += glyph->Count();
    return count;
}

// ---- Heroes

class CheckCharctersCountTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return Village().Arsenal().TotalCharactersCount() >= _charactersCount; }
    RECORD(CheckCharctersCountTutorialAction)

private:
    int32_t _charactersCount = 0;
};
DESCRIBE(CheckCharctersCountTutorialAction, Base<InstantStep>, _charactersCount)

class CheckThrowedDiceTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return BestHero().IsDicesThrown(); }
    RECORD(CheckThrowedDiceTutorialAction)
};
DESCRIBE(CheckThrowedDiceTutorialAction, Base<InstantStep>)

/// Skips the screen unless the best hero has thrown dice that the player hasn't applied yet.
class CheckAppliedDiceTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return !BestHero().IsDicesThrown(); }
    RECORD(CheckAppliedDiceTutorialAction)
};
DESCRIBE(CheckAppliedDiceTutorialAction, Base<InstantStep>)

/// Skips the screen if the player's best hero has no levels left to apply, because then there are no dice to throw.
class CheckLevelsTakenTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return BestHero().CanIncreaseParamsCount < 1; }
    RECORD(CheckLevelsTakenTutorialAction)
};
DESCRIBE(CheckLevelsTakenTutorialAction, Base<InstantStep>)

/// Waits until a new hero has been hired.
class WaitHiredTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownSubscriptions.Add(Village().Arsenal().EventCharacterAdded, [this](auto&&...) { StartHide(); });
    }
    RECORD(WaitHiredTutorialAction)
};
DESCRIBE(WaitHiredTutorialAction, Base<TutorialAction>)

/// True if the player has a hero of the type whose recipes are shown in the smithy.
class HasOpenedCharacterCondition final : public TutorialCondition {
public:
    bool ConditionValue() const override {
        const auto* const halves = VillageSubpanels::Current();
        const auto recipes = engine::As<ZR_Client::UI::Village::SmithSchemesSubpanel>(
            halves ? halves->GetCurrentSubpanel(PanelSide::Right) : nullptr);
        return recipes && std::ranges::any_of(Village().Arsenal().Characters(), [&](const auto& hero) {
                   return hero.Value->Type == recipes->CurrentCharacterViewType();
               });
    }
    RECORD(HasOpenedCharacterCondition)
};
DESCRIBE(HasOpenedCharacterCondition, Base<TutorialCondition>)

// ---- Buildings

class CheckBuildingLevelTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override {
        const VillageBuilding& building = Buildings().GetBuilding(_buildingType);
        return building.Level() != _level || building.IsUpgrading();
    }
    RECORD(CheckBuildingLevelTutorialAction)

private:
    VillageBuildingType _buildingType{};
    int32_t _level = 0;
};
DESCRIBE(CheckBuildingLevelTutorialAction, Base<InstantStep>, _buildingType, _level)

/// Skips the screen if the building can already work on this many things at once: one for each smith in the smithy,
/// and always one in the shrine.
class CheckProcessesCountTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return Capacity() >= _minProcessCount; }
    RECORD(CheckProcessesCountTutorialAction)

private:
    int32_t Capacity() const {
        if (_buildingType == VillageBuildingType::Shrine) return 1;
        if (_buildingType == VillageBuildingType::Smithy) return Village().Smithy().MaxProcessesCount;
        throw base::InvalidOperationException("Wrong build type " + base::EnumText(_buildingType));
    }

    VillageBuildingType _buildingType{};
    int32_t _minProcessCount = 0;
};
DESCRIBE(CheckProcessesCountTutorialAction, Base<InstantStep>, _buildingType, _minProcessCount)

/// Skips the screen unless the first of the day's chests, which has level 0, can be opened now.
class CheckFirstChestCanOpenTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override {
        const VidezevudChest& chest = Village().Videzevud().GetFirstReadyForOpenElseLastChest();
        return chest.Level != 0 || !CanOpen(chest);
    }
    RECORD(CheckFirstChestCanOpenTutorialAction)
};
DESCRIBE(CheckFirstChestCanOpenTutorialAction, Base<InstantStep>)

// ---- Items

/// Skips the screen unless the number of unused items is between the given limits.
class CheckEquipmentItemTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override {
        int32_t count = Village().InventoryEquip->Inventory().Count();
        if (_includeInProgress) count += Village().Smithy().Processes().Count();
        return !IsBetween(count, _minCount, _maxCount);
    }
    RECORD(CheckEquipmentItemTutorialAction)

private:
    int32_t _minCount = 0, _maxCount = 0;
    bool _includeInProgress = false; // also count items that are being forged
};
DESCRIBE(CheckEquipmentItemTutorialAction, Base<InstantStep>, _minCount, _maxCount, _includeInProgress)

class CheckGlyphTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return !IsBetween(CountFreeGlyphs(_glyphActivity), _minCount, _maxCount); }
    RECORD(CheckGlyphTutorialAction)

private:
    GlyphActivity _glyphActivity{};
    int32_t _minCount = 0, _maxCount = 0;
};
DESCRIBE(CheckGlyphTutorialAction, Base<InstantStep>, _glyphActivity, _minCount, _maxCount)

static bool IsAnyInLocket() {
    return Village().InventoryEquip->LocketGlyphs().Exists(
        [](const auto& glyph) { return glyph && glyph->Count() > 0; });
}

class CheckAlreadyEquippedGlyphsTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return IsAnyInLocket(); }
    RECORD(CheckAlreadyEquippedGlyphsTutorialAction)
};
DESCRIBE(CheckAlreadyEquippedGlyphsTutorialAction, Base<InstantStep>)

/// Waits until the player has this many glyphs outside the locket.
class CraftAnyGlyphAmountTutorialAction final : public WaitUntilStep {
    bool IsDone() override { return CountFreeGlyphs(_glyphActivity) >= _amount; }
    RECORD(CraftAnyGlyphAmountTutorialAction)

private:
    GlyphActivity _glyphActivity{};
    int32_t _amount = 0;
};
DESCRIBE(CraftAnyGlyphAmountTutorialAction, Base<WaitUntilStep>, _glyphActivity, _amount)

// ---- Forged items. The initial equipment of heroes doesn't count.

static BXList<base::Ref<ZR_Core::EquipmentItemDesc>> ForgedItems() {
    const InventoryEquip& inventory = *Village().InventoryEquip;
    BXList<base::Ref<ZR_Core::EquipmentItemDesc>> items = inventory.Inventory().Values();
    for (const auto& [id, item] : inventory.EquipmentItems())
        if (!inventory.IsDefaultItem(id)) items.Add(item);
    return items;
}

static bool IsAnyWorn() {
    return ForgedItems().Exists([](const auto& item) { return Village().InventoryEquip->IsItemEquipped(item->DBID); });
}
static bool IsAnyEnchanted() {
    return ForgedItems().Exists([](const auto& item) { return item->HasAnyGlyph(); });
}

/// Waits until a hero wears a forged item.
class WaitWornTutorialAction final : public WaitUntilStep {
public:
    bool IsScreenFinished() const override { return IsAnyWorn(); }
    RECORD(WaitWornTutorialAction)

private:
    bool IsDone() override { return IsAnyWorn(); }
};
DESCRIBE(WaitWornTutorialAction, Base<WaitUntilStep>)

// ---- Usable glyphs

/// Finds a glyph that isn't in the locket and that the shrine's level allows.
static CharacterEffectType UsableGlyph(GlyphActivity activity) {
    const auto glyphs = Village().InventoryJunk->GetGlyphsList();
    const auto found = std::ranges::find_if(glyphs, [=](const auto& glyph) {
        return glyph->ActivityType() == activity && glyph->Count() > 0 &&
               !Village().InventoryEquip->IsGlyphInLocket(*glyph) &&
               ZR_Client::UI::Village::IsAvailable(glyph->BalanceID());
    });
    return found == glyphs.end() ? NoEffect : (*found)->BalanceID();
}

/// Waits until the player has a usable glyph.
class WaitGlyphTutorialAction final : public WaitUntilStep {
public:
    bool IsScreenFinished() const override { return UsableGlyph(_glyphActivity) != NoEffect; }
    RECORD(WaitGlyphTutorialAction)

private:
    bool IsDone() override { return IsScreenFinished(); }

    GlyphActivity _glyphActivity{};
};
DESCRIBE(WaitGlyphTutorialAction, Base<WaitUntilStep>, _glyphActivity)

/// Selects a usable glyph in the shrine, instead of the default one.
class ChooseGlyphTutorialAction final : public InstantStep {
    void Do() override {
        const auto* const screens = UIVillageFrontend::Current();
        const auto shrine =
            engine::As<ZR_Client::UI::Village::ShrinePanel>(screens ? screens->CurrentPanel() : nullptr);
        const CharacterEffectType glyph = UsableGlyph(_glyphActivity);
        if (shrine && glyph != NoEffect) shrine->ShowGlyph(glyph);
    }
    RECORD(ChooseGlyphTutorialAction)

private:
    GlyphActivity _glyphActivity{};
};
DESCRIBE(ChooseGlyphTutorialAction, Base<InstantStep>, _glyphActivity)

/// Waits until there is a glyph in the locket.
class WaitGlyphInLocketTutorialAction final : public WaitUntilStep {
public:
    bool IsScreenFinished() const override { return IsAnyInLocket() || UsableGlyph(GlyphActivity::Active) == NoEffect; }
    RECORD(WaitGlyphInLocketTutorialAction)

private:
    bool IsDone() override { return IsAnyInLocket(); }
};
DESCRIBE(WaitGlyphInLocketTutorialAction, Base<WaitUntilStep>)

/// Waits until an item has a glyph.
class WaitEnchantedTutorialAction final : public WaitUntilStep {
public:
    bool IsScreenFinished() const override { return IsAnyEnchanted() || !CanEnchant(); }
    RECORD(WaitEnchantedTutorialAction)

private:
    bool IsDone() override { return IsAnyEnchanted(); }
    /// The player is guided to the first item. If its enchantment has already started, it has used up a glyph, and the
    /// player only has to choose a result.
    static bool CanEnchant() {
        const auto items = ZR_Client::UI::Village::ShrineEnchantEquipmentSelectionView::Items();
        return !items.empty() &&
               (UsableGlyph(GlyphActivity::Passive) != NoEffect || items[0]->EnchantInfo->HasEnchantStarted());
    }
};
DESCRIBE(WaitEnchantedTutorialAction, Base<WaitUntilStep>)

// ---- Several subjects

ENUM(TaughtSkill, int32_t, Hire, Forge, Wear, MakeGlyph, Enchant, EnchantInBothWays, JoinClan)

class CheckDoneTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override {
        switch (_deed) {
        case TaughtSkill::Hire: return Village().PlayerVillageStatisticDesc.TotalHireCharacters > 0;
        case TaughtSkill::Forge:
            return Village().PlayerVillageStatisticDesc.TotalCreateItems > 0 || !Village().Smithy().Processes().empty();
        case TaughtSkill::Wear: return IsAnyWorn();
        case TaughtSkill::MakeGlyph: return Village().PlayerVillageStatisticDesc.TotalCreateGlyph > 0;
        case TaughtSkill::Enchant: return IsAnyEnchanted();
        case TaughtSkill::EnchantInBothWays: return IsAnyEnchanted() && IsAnyInLocket();
        case TaughtSkill::JoinClan: return PlayerClans().InClan();
        }
        return false;
    }
    RECORD(CheckDoneTutorialAction)

private:
    TaughtSkill _deed{};
};
DESCRIBE(CheckDoneTutorialAction, Base<InstantStep>, _deed)
