#include "app/texts/StringExt.h"
#include "base/File.h"
#include "client/NoLessons.h"
#include "client/ShortBattles.h"
#include "client/hud/lineup/BattleCharacterScrollItem.h"
#include "client/input/InputController.h"
#include "client/village/AtHome.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/workflow/MainManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "screens/arsenal/ArsenalCharacterScrollItem.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/items/HeroFigures.h"
#include "standin/village/HostVillage.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/lists/UIScrollList.h"
#include "ui/texts/ZRText.h"
#include "village/TestBattle.h"
#include "village/buildings/Smithy.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"

namespace {

using StandIn::HostVillage;

/// A player who forges and equips heroes, using the buttons of the village.
struct AtWork : AtHome {
    using AtHome::AtHome;

    /// Forges the first item in the list.
    void ForgeFirst() {
        PressRow(PanelSide::Right, "scheme(Clone)");
        Press(*Half(PanelSide::Right).GetObject().FindBelow("scheme(Clone)")->Find("forge"), Half(PanelSide::Right));
        Settle();
        PressOn(PanelSide::Left, "content/ready/metal/qualities/plain");
        PressOn(PanelSide::Right, "content/ready/needs/main");
        PressOn(PanelSide::Right, "content/ready/start/forge");
        SayYes();
    }
    static std::string TextOn(PanelSide side, const std::string& path) {
        return Half(side).GetObject().Find(path)->Get<ZRText>()->Text();
    }
    /// Presses the first hero of this type in the list, or an empty slot if there is no type.
    void PressHero(std::optional<CharacterViewType> type) {
        for (const auto& card : Half(PanelSide::Right).GetObject().GetAllBelow<ArsenalCharacterScrollItem>())
            if (type ? card->Character() && card->Character()->Type == type : !card->Character()) {
                Press(card->GetObject(), Half(PanelSide::Right));
                return Settle();
            }
        throw base::Exception("He sees no such hero.");
    }
};

struct ForgedAtHomeTest : AtWork {
    /// Returns the IDs that the host has assigned.
    BXList<int32_t> ItemsAtHost() const {
        return AtHost(
            [](HostVillage& village) { return village.VillageController->InventoryEquip->Inventory().Keys(); });
    }
    static BXList<int32_t> Items() { return Village().InventoryEquip->Inventory().Keys(); }
};

TEST_F(ForgedAtHomeTest, AnItemIsForgedLookedAtAndDestroyed) {
    PressAll();
    Visit("Smithy", "forge");
    const int32_t before = Items().Count();
    ForgeFirst();
    ASSERT_EQ(Village().Smithy().Processes().Count(), 1);
    Pass(std::chrono::minutes(20));
    RunUntil([&] { return Items().Count() > before; });
    PressAll();
    EXPECT_EQ(Items(), ItemsAtHost());

    VillageSubpanels::Current()->ShowStartSmith();
    Settle();
    PressRow(PanelSide::Left, "item(Clone)");
    PressOn(PanelSide::Left, "content/ready/buttons/info");
    PressOn(PanelSide::Left, "content/ready/buttons/more");
    const auto menu = Half(PanelSide::Left).GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
    menu->GetObject().GetAllBelow<ZR_Client::UI::ContextMenu::ContextButton>().Last()->OnClick();
    SayYes();
    PressAll();
    EXPECT_EQ(Items().Count(), before);
    EXPECT_EQ(Items(), ItemsAtHost());
}

// ---- In battle

/// The battle hosts are separate programs, in which time passes several times as fast as in reality.
struct FastBattles : ShortBattles {
    static constexpr int Speed = 5;

    FastBattles() : ShortBattles(40) {
        const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "rimehold-battle-host";
        base::WriteFile(m_program, base::AsBytes(base::Format("#!/bin/sh\nexec {0} \"$@\" --speed {1}\n",
                                                              program.string(), Speed)));
        std::filesystem::permissions(m_program, std::filesystem::perms::owner_all);
        // The player chooses the first hero on each arena, which isn't possible if heroes spawn automatically.
        Set("battle_settings", "SpawnAutomatically", "false");
    }
    StandIn::Servers::Options Options() const {
        return {.Content = Path,
                .Battles =
                    StandIn::Battles::Settings{.Folder = *this / "battles", .Content = Path, .Program = m_program}};
    }

private:
    const std::string m_program = *this / "host";
};

struct RoadToBattleTest : private FastBattles, AtWork {
    using Figures = std::vector<std::string>;

    RoadToBattleTest() : AtWork(14, Options()) {
        Begin();
        Come();
    }
    /// Keeps up with the host during battles.
    void Step(double seconds) override {
        using namespace std::chrono;
        if (!m_isAway) return AtWork::Step(seconds);
        std::this_thread::sleep_until(m_last + microseconds(int(1e6 * std::min(seconds, 0.05) / Speed)));
        const auto now = steady_clock::now();
        const double passed = duration<double>(now - std::exchange(m_last, now)).count();
        AtWork::Step(std::min(passed * Speed, 0.25), passed);
    }
    using AtWork::Step;

    /// Reads the health, damage and abilities that the arsenal shows for the hero on the dice page, including
    /// equipment.
    static Figures Told() {
        Figures told;
        for (const std::string stat : {"health", "damage", "ability_1", "ability_2"})
            told.push_back(TextOn(PanelSide::Right, "content/ready/dice/page/stats/" + stat + "/figures/total"));
        return told;
    }
    /// Reads the same values of the hero that the player controls in the battle.
    static Figures Felt() {
        using ZR_Client::UI::Village::HeroFigures;
        const CharacterHuman& hero = *MainManager::Instance()->InputController()->Player();
        const auto& abilities = *Main()
                                     .BattleController()
                                     ->DrakarManager->GetDrakarByCharacterDBID(hero.DBID)
                                     ->GetCharacter(hero.DBID)
                                     .AbilitiesCalculator;
        const auto text = [](SlotStatsInfoType slot, std::string_view unit, float value) {
            return HeroFigures::TextOf(slot, StringExt::Translate(unit), value);
        };
        using enum SlotStatsInfoType;
        return {text(Health, "unit_points", hero.HealthController->Calculator->TotalHealth()),
                text(Damage, "unit_points", CharacterDamageCalculator(hero, *hero.MainWeapon(), nullptr).TotalDamage()),
                text(Ability1, abilities.SuperAbilityLocalizableInfoMember()->Attribute.ValueLocalizationString,
                     abilities.SuperAbilityMainAttributeWithBonus()),
                text(Ability2, abilities.AbilityLocalizableInfoMember()->Attribute.ValueLocalizationString,
                     abilities.AbilityMainAttributeWithBonus())};
    }

    void ShowDiceOf(const ZR_Core::CharacterDesc& hero) {
        Visit("GreatHall", "heroes");
        while (!Half(PanelSide::Right).GetObject().Find("content/ready/dice/tab")) PressHero(hero.Type);
        PressOn(PanelSide::Right, "content/ready/dice/tab");
    }
    /// Opens the player's heroes, or closes them.
    void PressScore() {
        const auto header = UIManager::UIBattleHeader.Instance()->CurrentPanel();
        Press(*header->GetObject().FindBelow("clock"), *header);
    }
    static bool Steers(int32_t hero) {
        const auto player = MainManager::Instance()->InputController()->Player();
        return player && player->DBID == hero;
    }
    /// Fights as this hero, and returns its values in the battle.
    Figures Fight(int32_t hero) {
        GoHome();
        Press("things/battle/play");
        Settle();
        PressFirst("play");
        m_isAway = true;
        m_last = std::chrono::steady_clock::now();
        RunUntil([] { return Seen() == "BattleQueuePanel"; });
        Press("buttons/accept");
        RunUntil([] { return Seen().starts_with("JoystickPanel"); }, 100'000);
        for (int tries = 0; !Steers(hero) && tries < 5; ++tries) { // it isn't always possible
            PressScore();
            RunUntil([] { return Seen() == "BattleSubpanels"; });
            Settle();
            Press("buttons/heroes");
            Settle();
            for (const auto& row : Front()->GetObject().GetAllBelow<BattleCharacterScrollItem>())
                if (row->Desc()->DBID() == hero) Press(row->GetObject());
            Press("buttons/battle");
            Play(1);
            if (Seen() == "BattleSubpanels") PressScore();
            RunUntil([] { return Seen().starts_with("JoystickPanel"); });
            Play(3);
        }
        EXPECT_TRUE(Steers(hero));
        return Felt();
    }
    void SeeItsEnd() {
        const auto isOver = [] {
            return Seen() == "BattleSubpanels" && Front()->GetObject().Find("buttons/village")->IsActive();
        };
        RunUntil(isOver, 100'000);
        while (Seen() == "BattleSubpanels") { // the button takes a while to appear
            Play(1);
            Press("buttons/village");
        }
        m_isAway = false;
        Come();
    }

private:
    const NoLessons m_lessons;
    bool m_isAway = false;
    std::chrono::steady_clock::time_point m_last;
};

/// Everything that a new player makes for a hero, and what they won in battle, must work in the next battle. BATTLES=2
/// in the environment adds a battle before the dice, and plays it to the end.
TEST_F(RoadToBattleTest, AnAxeAGlyphAndDiceGoWithTheirHero) {
    using enum PanelSide;
    const auto hero = []() -> const ZR_Core::CharacterDesc& { // each return to the village creates a new one
        const auto isMeant = [](const auto& one) { return one.Value->Type == CharacterViewType::Axefighter; };
        return *std::ranges::find_if(Village().Arsenal().DrakkarCharacters(), isMeant)->Value;
    };
    PressAll();

    Visit("Smithy", "forge");
    while (TextOn(Right, "content/ready/hero/name") != "Axe fighter") PressOn(Right, "content/ready/hero/next");
    ForgeFirst();
    PressOn(Right, "content/ready/work/finish");
    const auto menu = Half(Right).GetObject().GetBelow<ContextMenuOpener>()->CurrentContextMenu();
    Press(menu->GetObject().GetBelow<ZR_Client::UI::ContextMenu::ContextButton>()->GetObject(), Half(Right));
    SayYes();
    PressAll();
    PressOn(Left, "content/ready/ways/heroes");
    PressRow(Left, "item(Clone)");
    PressHero(hero().Type);
    const auto axe = Village().InventoryEquip->GetEquippedItem(hero().DBID, CharacterSlotType::RightWeapon);
    ASSERT_FALSE(Village().InventoryEquip->IsDefaultItem(axe->DBID));

    const auto find = [](VillageController& owner) { owner.InventoryJunk->AddRunes(RuneType::Legendary, 1); };
    find(Village());
    AtHost([&](HostVillage& village) { find(*village.VillageController); });
    Visit("Shrine");
    for (const char* step : {"left/content/ready/tabs/passive", "right/content/ready/craft/buttons/make",
                             "right/content/ready/tabs/enchant"}) {
        Press("window/" + std::string(step));
        Settle();
    }
    PressFirst("item(Clone)");
    Settle();
    for (const char* step : {"chosen/places/first", "choice/options/first", "choice/buttons/take"}) {
        Press("window/right/content/ready/enchant/" + std::string(step));
        Settle();
    }
    PressAll();
    EXPECT_TRUE(axe->HasAnyGlyph());

    const int32_t crew = Village().Arsenal().TotalCharactersCount();
    Visit("GreatHall", "heroes");
    for (int i = 0; i < 2; ++i) PressHero(CharacterViewType::Strider);
    PressOn(Right, "content/ready/gear/buttons/fire"); // the ship is full
    SayYes();
    PressAll();
    Half(Right).GetObject().GetBelow<UIScrollList>()->SetValue(1);
    Settle();
    PressHero({});
    Press("window/about/hire");
    SayYes();
    PressAll();
    EXPECT_EQ(Village().Arsenal().TotalCharactersCount(), crew);

    ShowDiceOf(hero());
    const Figures told = Told();
    if (Wish("BATTLES", 1) > 1) {
        EXPECT_EQ(Fight(hero().DBID), told);
        SeeItsEnd();
        EXPECT_THAT(PressAll(), testing::Contains("BattleResultsPanel"));
    }

    TestBattle another(true); // in a real one, the player only watches
    another.Reward().CharactersValor.Add(hero().DBID, {500, 0});
    Servers->Realm->Villages->Book({PlayersSession().AccountID, another.End});
    GoHome();
    ShowDiceOf(hero());
    ASSERT_GT(hero().CanIncreaseParamsCount, 0);
    while (hero().CanIncreaseParamsCount > 0) {
        PressOn(Right, "content/ready/dice/page/stats/throw");
        Play(3);
        PressOn(Right, "content/ready/dice/page/stats/take");
        PressAll();
    }
    Play(4); // the numbers have been counted up
    ExpectEqualVillages();
    const Figures after = Told();
    EXPECT_NE(after, told);
    EXPECT_EQ(Fight(hero().DBID), after);
}

}
