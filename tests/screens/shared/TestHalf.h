#pragma once

#include "base/Describe.h"
#include "engine/resources/AssetLibrary.h"
#include "screens/VillageScreensTest.h"

/// Replaces any half of a screen, and records the calls that it receives.
class TestHalf final : public VillageBuildingSubpanel,
                       public IEquipmentCraftSubpanel,
                       public ISmithProcessesSubpanel,
                       public IEquipmentInfoSubpanel,
                       public IArsenalCharactersSubpanel,
                       public IArsenalCharacterSubpanel,
                       public IGreatHallCharacterSubpanel,
                       public IKnorrSuppliesSubpanel,
                       public IShipyardSuppliesSubpanel,
                       public IPlayerStatisticsSubpanel,
                       public IProfilePlayerSubpanel,
                       public IProfileAccountSubpanel,
                       public IChangePasswordSubpanel {
public:
    void Show() override {
        VillageBuildingSubpanel::Show();
        const auto building = Building();
        Note((PanelSide() == PanelSide::Left ? "left" : "right") +
             (building ? " in " + base::EnumText(building->BuildingType()) : ""));
    }
    void SetRecipe(const RecipeDesc&, const base::Ref<EquipmentItemDesc>& reforged) override {
        Note(reforged ? "reforges" : "makes");
    }
    void SetProcess(SmithingProcess&) override { Note("process"); }
    void SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) override { m_previous = previous; }
    engine::Handle<VillageBuildingSubpanel> PreviousSubpanel() const override { return m_previous; }
    void SetEquipment(const ShownEquipment&) override { Note("equipment"); }
    void SetOpenSource(CharactersSubpanelOpenSourceType source) override { Note(base::EnumText(source)); }
    void SetDisplayType(CharactersDisplayType type) override { Note(base::EnumText(type)); }
    void LoadCharacters(const base::Ref<HeroesOfPlayer>& heroes) override { Heroes = heroes; }
    void SetOpenSource(OpenSourceType source, bool) override { Note(base::EnumText(source)); }
    void SetCharacter(const ICharacterInfo& character) override { Note(base::EnumText(character.CharacterType())); }
    void LoadCharacter(const base::Ref<HeroesOfPlayer>& heroes) override { Heroes = heroes; }
    ::OpenSourceType OpenSource() const override { return ::OpenSourceType::Arsenal; }
    ICharacterInfo CharacterInfo() const override { return m_hero; }
    void EquipItem(const EquipmentItemDesc&, CharacterSlotType slot) override { Note("wears " + base::EnumText(slot)); }
    void SetDefaultItem(CharacterSlotType slot) override { Note("takes off " + base::EnumText(slot)); }
    void SetCharactersListForComicsBundle(const BXList<StoreCharacterInfo>&) override { Note("bundle"); }
    void RefreshCharacterForComicsBundle() override {}
    void SetCharacter(const ICharacterInfo&, CharacterSource source) override { Note(base::EnumText(source)); }
    void SetOtherCharacter(const CharacterDesc&, const base::Ref<HeroesOfPlayer>&) override { Note("other"); }
    void SetComicsBundleInfo(ComicsBundleType bundle) override { Note(base::EnumText(bundle)); }
    void SetCharacterForComicsBundle(const StoreCharacterInfo&) override {}
    void SetCurrentState(KnorrPanelState state) override { Note(base::EnumText(state)); }
    void SetCurrentTabState(ShipyardPanelState state) override { Note(base::EnumText(state)); }
    void SetClosedPanel(ClosedPanelType type) override { Note("back to " + base::EnumText(type)); }
    void LoadPlayerStatistic(const ShownStatistics& shown) override { Note("of " + shown.Player.Name); }
    bool IsLocalPlayer() const override { return true; }
    void SetPlayer(const PlayerDesc& player, bool) override { Note("of " + player.Name); }
    void SetAccount(const AccountDesc&) override {}
    void ShowTaskArrow() override { Note("arrow"); }
    void SetCurrentState(ChangePasswordState state) override { Note(base::EnumText(state)); }
    RECORD(TestHalf)

    base::Ref<HeroesOfPlayer> Heroes;

private:
    void Note(const std::string& what) { engine::Diary::Add(base::EnumText(SubpanelType()) + ": " + what); }

    engine::Handle<VillageBuildingSubpanel> m_previous;
    CharacterDesc m_hero;
};

/// Replaces all halves of the screens.
struct TestHalvesTest : VillageScreensTest {
    TestHalvesTest() {
        VillageSubpanels::Folder = "templates/test/halves";
        for (const auto type : base::EnumValues<::SubpanelType>())
            AddTemplate(VillageSubpanels::Folder + "/" + base::EnumText(type) + ".json");
    }
    ~TestHalvesTest() override { VillageSubpanels::Folder = PanelTypeExt::GetFolder("VillageSubpanels"); }

private:
    static void AddTemplate(const std::string& path) {
        engine::AssetLibrary::Current().Resources->Add(path, [] {
            const auto text = base::AsBytes(R"({ "template": "templates/ui/village/half",
                "components": [ { "type": "TestHalf", "m_startGamepad": "@" } ] })");
            return base::Bytes(text.begin(), text.end());
        });
    }
};
