/*
 * Lets tests open village screens whose halves are replaced by one recording class. The fixture
 * redirects the folder from which subpanels are loaded and registers a template there for every
 * subpanel type, with TestHalf as its component. TestHalf implements the interfaces through which
 * screens talk to their halves, and writes most calls to the call log as "type: event". A test can
 * then compare the log with the calls it expects. Some calls store or return data instead, and a
 * few are ignored.
 */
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
    // The base class shows the half first, then the side and the building are logged. Without a
    // building the entry ends after "left" or "right"; any side other than Left counts as right.
    void Show() override {
        VillageBuildingSubpanel::Show();
        const auto building = Building();
        LogEvent((PanelSide() == PanelSide::Left ? "left" : "right") +
                 (building ? " in " + base::EnumText(building->BuildingType()) : ""));
    }
    // Whether an item is passed along decides the entry: a null reference means that something new
    // is made, otherwise an existing item is reforged.
    void SetRecipe(const RecipeDesc&, const base::Ref<EquipmentItemDesc>& reforged) override {
        LogEvent(reforged ? "reforges" : "makes");
    }
    void SetProcess(SmithingProcess&) override { LogEvent("process"); }
    // Kept without a log entry, so that PreviousSubpanel can return the same handle to the screen.
    void SetPreviousSubpanel(engine::Handle<VillageBuildingSubpanel> previous) override { m_previousHalf = previous; }
    engine::Handle<VillageBuildingSubpanel> PreviousSubpanel() const override { return m_previousHalf; }
    void SetEquipment(const ShownEquipment&) override { LogEvent("equipment"); }
    // The overloads of SetOpenSource take different enums and belong to different interfaces. Both
    // log just the name of the value, so the prefix with the subpanel type has to tell them apart.
    void SetOpenSource(CharactersSubpanelOpenSourceType source) override { LogEvent(base::EnumText(source)); }
    void SetDisplayType(CharactersDisplayType type) override { LogEvent(base::EnumText(type)); }
    // Stored for the test to inspect and not logged. LoadCharacter writes to the same field, so
    // the later of the two calls wins.
    void LoadCharacters(const base::Ref<PlayerHeroes>& heroes) override { Heroes = heroes; }
    void SetOpenSource(OpenSourceType source, bool) override { LogEvent(base::EnumText(source)); }
    void SetCharacter(const ICharacterInfo& character) override { LogEvent(base::EnumText(character.CharacterType())); }
    void LoadCharacter(const base::Ref<PlayerHeroes>& heroes) override { Heroes = heroes; }
    ::OpenSourceType OpenSource() const override { return ::OpenSourceType::Arsenal; }
    // Returns the default hero, since nothing assigns m_hero. SetCharacter logs the hero it is
    // given but doesn't change this answer.
    ICharacterInfo CharacterInfo() const override { return m_hero; }
    void EquipItem(const EquipmentItemDesc&, CharacterSlotType slot) override {
        LogEvent("wears " + base::EnumText(slot));
    }
    void SetDefaultItem(CharacterSlotType slot) override { LogEvent("takes off " + base::EnumText(slot)); }
    void SetCharactersListForComicsBundle(const BXList<StoreCharacterInfo>&) override { LogEvent("bundle"); }
    // Like the other empty overrides, this leaves no trace in the log, so tests can't tell whether
    // it was called.
    void RefreshCharacterForComicsBundle() override {}
    // Logs where the hero comes from, while the overload with one parameter logs which hero it is.
    void SetCharacter(const ICharacterInfo&, CharacterSource source) override { LogEvent(base::EnumText(source)); }
    void ReplaceCharacter(const StoreCharacterInfo&) override {}
    void SetOtherCharacter(const CharacterDesc&, const base::Ref<PlayerHeroes>&) override { LogEvent("other"); }
    void SetComicsBundleInfo(ComicsBundleType bundle) override { LogEvent(base::EnumText(bundle)); }
    void SetCharacterForComicsBundle(const StoreCharacterInfo&) override {}
    void SetCurrentState(KnorrPanelState state) override { LogEvent(base::EnumText(state)); }
    void SetCurrentTabState(ShipyardPanelState state) override { LogEvent(base::EnumText(state)); }
    void SetClosedPanel(ClosedPanelType type) override { LogEvent("back to " + base::EnumText(type)); }
    void LoadPlayerStatistic(const ShownStatistics& statistics) override { LogEvent("of " + statistics.Player.Name); }
    // Statistics and profiles are treated as the player's own, whoever was passed to the half.
    bool IsLocalPlayer() const override { return true; }
    void SetPlayer(const PlayerDesc& player, bool) override { LogEvent("of " + player.Name); }
    void SetAccount(const AccountDesc&) override {}
    void ShowTaskArrow() override { LogEvent("arrow"); }
    void SetCurrentState(ChangePasswordState state) override { LogEvent(base::EnumText(state)); }
    RECORD(TestHalf)

    base::Ref<PlayerHeroes> Heroes;

private:
    // The prefix is the half's own subpanel type. It is needed because both halves of a screen
    // write to the same log.
    void LogEvent(const std::string& event) { engine::CallLog::Add(base::EnumText(SubpanelType()) + ": " + event); }

    engine::Handle<VillageBuildingSubpanel> m_previousHalf;
    CharacterDesc m_hero;
};

/// Replaces all halves of the screens with a TestHalf.
struct TestHalvesTest : VillageScreensTest {
    TestHalvesTest() {
        VillageSubpanels::Folder = "templates/test/halves";
        for (const auto type : base::EnumValues<::SubpanelType>())
            AddTemplate(VillageSubpanels::Folder + "/" + base::EnumText(type) + ".json");
    }
    ~TestHalvesTest() override { VillageSubpanels::Folder = PanelTypeExt::GetFolder("VillageSubpanels"); }

private:
    static void AddTemplate(const std::string& path) {
        // The loader captures nothing and builds its bytes on each call, so it doesn't depend on
        // the path or on this function's variables. The text is the same for all types; they
        // differ in the path alone.
        engine::AssetLibrary::Current().Resources->Add(path, [] {
            const auto text = base::AsBytes(R"({ "template": "templates/ui/village/half",
                "components": [ { "type": "TestHalf", "m_startGamepad": "@" } ] })");
            return base::Bytes(text.begin(), text.end());
        });
    }
};
