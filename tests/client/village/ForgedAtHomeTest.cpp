#include "app/texts/StringExt.h"
#include "base/File.h"
#include "client/DisabledTutorial.h"
#include "client/ShortBattles.h"
#include "client/hud/lineup/BattleCharacterScrollItem.h"
#include "client/input/InputController.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageUiTest.h"
#include "client/workflow/MainManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "screens/arsenal/ArsenalCharacterScrollItem.h"
#include "screens/shared/items/HeroStats.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "servers/village/HostVillage.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/lists/UIScrollList.h"
#include "ui/texts/ZRText.h"
#include "village/TestBattle.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using GameServers::HostVillage;

/// A player who forges items and equips heroes, using the buttons of the village.
struct ForgeUiTest : VillageUiTest {
    using VillageUiTest::VillageUiTest;

    /// Forges the first item in the list.
    void ForgeFirstItem() {
        PressFirstInHalf(PanelSide::Right, "scheme(Clone)");
        Press(*GetHalf(PanelSide::Right).GetObject().FindInChildren("scheme(Clone)")->Find("forge"),
              GetHalf(PanelSide::Right));
        WaitUntilStable();
        PressInHalf(PanelSide::Left, "content/ready/metal/qualities/plain");
        PressInHalf(PanelSide::Right, "content/ready/needs/main");
        PressInHalf(PanelSide::Right, "content/ready/start/forge");
        ConfirmBoard();
    }
    static std::string GetTextInHalf(PanelSide side, const std::string& path) {
        return GetHalf(side).GetObject().Find(path)->Get<ZRText>()->Text();
    }
    /// Presses the first hero of this type in the list, or an empty slot if there is no type.
    void PressHero(std::optional<CharacterViewType> type) {
        for (const auto& card : GetHalf(PanelSide::Right).GetObject().GetAllInChildren<ArsenalCharacterScrollItem>())
            if (type ? card->Character() && card->Character()->Type == type : !card->Character()) {
                Press(card->GetObject(), GetHalf(PanelSide::Right));
                return WaitUntilStable();
            }
        throw base::Exception("The screen doesn't show this hero.");
    }
};

struct ForgedAtHomeTest : ForgeUiTest {
    /// Returns the IDs that the host has assigned.
    BXList<int32_t> GetHostItems() const {
        return AccessHostVillage(
            [](HostVillage& village) { return village.VillageController->InventoryEquip->Inventory().Keys(); });
    }
    static BXList<int32_t> GetItems() { return Village().InventoryEquip->Inventory().Keys(); }
};

TEST_F(ForgedAtHomeTest, AnItemIsForgedInspectedAndDestroyed) {
    AnswerAllBoards();
    EnterBuilding("Smithy", "forge");
    const int32_t itemCount = GetItems().Count();
    ForgeFirstItem();
    ASSERT_EQ(Village().Smithy().Processes().Count(), 1);
    AdvanceTime(std::chrono::minutes(20));
    RunUntil([&] { return GetItems().Count() > itemCount; });
    AnswerAllBoards();
    EXPECT_EQ(GetItems(), GetHostItems());

    VillageSubpanels::Current()->ShowStartSmith();
    WaitUntilStable();
    PressFirstInHalf(PanelSide::Left, "item(Clone)");
    PressInHalf(PanelSide::Left, "content/ready/buttons/info");
    PressInHalf(PanelSide::Left, "content/ready/buttons/more");
    const auto menu = GetHalf(PanelSide::Left).GetObject().GetInChildren<ContextMenuOpener>()->CurrentContextMenu();
    menu->GetObject().GetAllInChildren<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    ConfirmBoard();
    AnswerAllBoards();
    EXPECT_EQ(GetItems().Count(), itemCount);
    EXPECT_EQ(GetItems(), GetHostItems());
}

// ---- In battle

/// The battle hosts are separate programs, in which time passes several times as fast as in reality.
struct FastBattles : ShortBattles {
    static constexpr int Speed = 5;

    FastBattles() : ShortBattles(40) { // seconds
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "rimehold-battle-host";
        base::WriteFile(m_hostScript, base::AsBytes(base::Format("#!/bin/sh\nexec {0} \"$@\" --speed {1}\n",
                                                                 program.string(), Speed)));
        std::filesystem::permissions(m_hostScript, std::filesystem::perms::owner_all);
        // The test chooses its hero in the battle, so none may spawn automatically.
        SetValue("battle_settings", "SpawnAutomatically", "false");
    }
    GameServers::Servers::Options Options() const {
        return {.Content = Path,
                .Battles = GameServers::Battles::Settings{
                    .Folder = *this / "battles", .Content = Path, .Program = m_hostScript}};
    }

private:
    const std::string m_hostScript = *this / "host";
};

struct RoadToBattleTest : private FastBattles, ForgeUiTest {
    using Stats = std::vector<std::string>;

    RoadToBattleTest() : ForgeUiTest(14, Options()) { // at 14:00
        StartGame();
        WaitForVillage();
    }
    /// Keeps up with the host during battles.
    void Step(double seconds) override {
        using namespace std::chrono;
        if (!m_isInBattle) return ForgeUiTest::Step(seconds);
        std::this_thread::sleep_until(m_lastFrame + microseconds(int(1e6 * std::min(seconds, 0.05) / Speed)));
        const auto now = steady_clock::now();
        const double passed = duration<double>(now - std::exchange(m_lastFrame, now)).count();
        ForgeUiTest::Step(std::min(passed * Speed, 0.25), passed);
    }
    using ForgeUiTest::Step;

    /// Reads the health, damage and abilities on the hero's dice page in the great hall. They include equipment.
    static Stats ReadHallStats() {
        Stats shownStats;
        for (const std::string stat : {"health", "damage", "ability_1", "ability_2"})
            shownStats.push_back(
                GetTextInHalf(PanelSide::Right, "content/ready/dice/page/stats/" + stat + "/figures/total"));
        return shownStats;
    }
    /// Reads the same values of the hero that the player controls in the battle.
    static Stats ReadBattleStats() {
        using ZR_Client::UI::Village::HeroStats;
        const CharacterHuman& hero = *MainManager::Instance()->InputController()->Player();
        const auto& abilities = *GameProgram()
                                     .BattleController()
                                     ->DrakarManager->GetDrakarByCharacterDBID(hero.DBID)
                                     ->GetCharacter(hero.DBID)
                                     .AbilitiesCalculator;
        const auto text = [](SlotStatsInfoType slot, std::string_view unit, float value) {
            return HeroStats::FormatValue(slot, StringExt::Translate(unit), value);
        };
        using enum SlotStatsInfoType;
        return {text(Health, "unit_points", hero.HealthController->Calculator->TotalHealth()),
                text(Damage, "unit_points", CharacterDamageCalculator(hero, *hero.MainWeapon(), nullptr).TotalDamage()),
                text(Ability1, abilities.SuperAbilityLocalizableInfoMember()->Attribute.ValueLocalizationString,
                     abilities.SuperAbilityMainAttributeWithBonus()),
                text(Ability2, abilities.AbilityLocalizableInfoMember()->Attribute.ValueLocalizationString,
                     abilities.AbilityMainAttributeWithBonus())};
    }

    void ShowHeroDice(const ZR_Core::CharacterDesc& hero) {
        EnterBuilding("GreatHall", "heroes");
        while (!GetHalf(PanelSide::Right).GetObject().Find("content/ready/dice/tab")) PressHero(hero.Type);
        PressInHalf(PanelSide::Right, "content/ready/dice/tab");
    }
    /// Opens the battle's menu, or closes it, with a press on the clock.
    void ToggleBattleMenu() {
        const auto header = UIManager::UIBattleHeader.Instance()->CurrentPanel();
        Press(*header->GetObject().FindInChildren("clock"), *header);
    }
    static bool IsControlling(int32_t hero) {
        const auto player = MainManager::Instance()->InputController()->Player();
        return player && player->DBID == hero;
    }
    /// Fights as this hero, and returns its values in the battle.
    Stats FightAs(int32_t hero) {
        ReturnToMainScreen();
        Press("things/battle/play");
        WaitUntilStable();
        PressFirst("play");
        m_isInBattle = true;
        m_lastFrame = std::chrono::steady_clock::now();
        RunUntil([] { return ShownScreen() == "BattleQueuePanel"; });
        Press("buttons/accept");
        RunUntil([] { return ShownScreen().starts_with("JoystickPanel"); }, 100'000);
        // The choice can fail, for example because no slot is free yet.
        for (int tries = 0; !IsControlling(hero) && tries < 5; ++tries) {
            ToggleBattleMenu();
            RunUntil([] { return ShownScreen() == "BattleSubpanels"; });
            WaitUntilStable();
            Press("buttons/heroes");
            WaitUntilStable();
            for (const auto& row : GetFrontPanel()->GetObject().GetAllInChildren<BattleCharacterScrollItem>())
                if (row->Desc()->DBID() == hero) Press(row->GetObject());
            Press("buttons/battle");
            RunFor(1);
            if (ShownScreen() == "BattleSubpanels") ToggleBattleMenu();
            RunUntil([] { return ShownScreen().starts_with("JoystickPanel"); });
            RunFor(3);
        }
        EXPECT_TRUE(IsControlling(hero));
        return ReadBattleStats();
    }
    void PlayToBattleEnd() {
        const auto isOver = [] {
            return ShownScreen() == "BattleSubpanels" &&
                   GetFrontPanel()->GetObject().Find("buttons/village")->IsActive();
        };
        RunUntil(isOver, 100'000);
        while (ShownScreen() == "BattleSubpanels") { // a press can come too early, while the menu is still opening
            RunFor(1);
            Press("buttons/village");
        }
        m_isInBattle = false;
        WaitForVillage();
    }

private:
    const DisabledTutorial m_noTutorial;
    bool m_isInBattle = false;
    std::chrono::steady_clock::time_point m_lastFrame;
};

/// In battle, the hero must have the values that the great hall shows, including the axe, the glyph and the dice.
/// BATTLES=2 in the environment adds a battle before the dice, and plays it to the end.
TEST_F(RoadToBattleTest, AHeroTakesAnAxeAGlyphAndDiceIntoBattle) {
    using enum PanelSide;
    const auto hero = []() -> const ZR_Core::CharacterDesc& { // each return to the village creates new records
        const auto matches = [](const auto& entry) { return entry.Value->Type == CharacterViewType::Axefighter; };
        return *std::ranges::find_if(Village().Arsenal().DrakkarCharacters(), matches)->Value;
    };
    AnswerAllBoards();

    // Forge an axe, and equip it.
    EnterBuilding("Smithy", "forge");
    while (GetTextInHalf(Right, "content/ready/hero/name") != "Axe fighter")
        PressInHalf(Right, "content/ready/hero/next");
    ForgeFirstItem();
    PressInHalf(Right, "content/ready/work/finish");
    const auto menu = GetHalf(Right).GetObject().GetInChildren<ContextMenuOpener>()->CurrentContextMenu();
    Press(menu->GetObject().GetInChildren<ZR_Client::UI::ContextMenu::ContextButton>()->GetObject(), GetHalf(Right));
    ConfirmBoard();
    AnswerAllBoards();
    PressInHalf(Left, "content/ready/ways/heroes");
    PressFirstInHalf(Left, "item(Clone)");
    PressHero(hero().Type);
    const auto axe = Village().InventoryEquip->GetEquippedItem(hero().DBID, CharacterSlotType::RightWeapon);
    ASSERT_FALSE(Village().InventoryEquip->IsDefaultItem(axe->DBID));

    // Make a glyph, and put it into the axe.
    const auto addRune = [](VillageController& owner) { owner.InventoryJunk->AddRunes(RuneType::Legendary, 1); };
    addRune(Village());
    AccessHostVillage([&](HostVillage& village) { addRune(*village.VillageController); });
    EnterBuilding("Shrine");
    for (const char* step : {"left/content/ready/tabs/passive", "right/content/ready/craft/buttons/make",
                             "right/content/ready/tabs/enchant"}) {
        Press("window/" + std::string(step));
        WaitUntilStable();
    }
    PressFirst("item(Clone)");
    WaitUntilStable();
    for (const char* step : {"chosen/places/first", "choice/options/first", "choice/buttons/take"}) {
        Press("window/right/content/ready/enchant/" + std::string(step));
        WaitUntilStable();
    }
    AnswerAllBoards();
    EXPECT_TRUE(axe->HasAnyGlyph());

    // Replace another hero.
    const int32_t heroCount = Village().Arsenal().TotalCharactersCount();
    EnterBuilding("GreatHall", "heroes");
    // The first press selects the hero, the second opens its page.
    for (int i = 0; i < 2; ++i) PressHero(CharacterViewType::Strider);
    PressInHalf(Right, "content/ready/gear/buttons/fire"); // the ship is full
    ConfirmBoard();
    AnswerAllBoards();
    GetHalf(Right).GetObject().GetInChildren<UIScrollList>()->SetValue(1); // to the end, where the free place is
    WaitUntilStable();
    PressHero({});
    Press("window/about/hire");
    ConfirmBoard();
    AnswerAllBoards();
    EXPECT_EQ(Village().Arsenal().TotalCharactersCount(), heroCount);

    ShowHeroDice(hero());
    const Stats shownStats = ReadHallStats();
    if (EnvironmentNumber("BATTLES", 1) > 1) {
        EXPECT_EQ(FightAs(hero().DBID), shownStats);
        PlayToBattleEnd();
        EXPECT_THAT(AnswerAllBoards(), testing::Contains("BattleResultsPanel"));
    }

    // Throw dice for new levels.
    TestBattle victory(/*isWon*/ true); // brings valor, which the hero doesn't earn in the battles of this test
    victory.Reward().CharactersValor.Add(hero().DBID, {500, 0});
    Servers->Realm->Villages->ApplyAction({PlayerSession().AccountID, victory.End});
    ReturnToMainScreen();
    ShowHeroDice(hero());
    ASSERT_GT(hero().CanIncreaseParamsCount, 0);
    while (hero().CanIncreaseParamsCount > 0) {
        PressInHalf(Right, "content/ready/dice/page/stats/throw");
        RunFor(3);
        PressInHalf(Right, "content/ready/dice/page/stats/take");
        AnswerAllBoards();
    }
    RunFor(4); // the screen counts up to the new values
    ExpectEqualVillages();
    const Stats newStats = ReadHallStats();
    EXPECT_NE(newStats, shownStats);
    EXPECT_EQ(FightAs(hero().DBID), newStats);
}

}
