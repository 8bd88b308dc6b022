#include "app/profile/Profile.h"
#include "base/RecordJson.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/CharacterRecords.h"
#include "screens/VillageScreensTest.h"
#include "screens/results/BattleResultsPanel.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"

namespace {

using Reward = ZR_Core::PlayerBattleRewardDesc;

/// A player who returns from a battle. The host has already added the rewards to its copy of the village.
struct BattleResultsTest : VillageScreensTest {
    BattleResultsTest() {
        UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera());
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
        WaitForOverlays();
    }
    ~BattleResultsTest() override {
        UIManager::VillageOverlayUpperContainer.Free();
        UIManager::VillageHeader.Free();
        EXPECT_THAT(Errors, testing::IsEmpty());
    }

    static VillageOverlayUpperContainer& Overlays() { return *VillageOverlayUpperContainer::Current(); }
    void WaitForOverlays() {
        StepUntil([] { return !Overlays().IsNextPanelLoading(); });
        WaitForScreens();
    }
    /// Runs frames for this time, and advances the device's clock by the same time.
    void RunFor(float seconds) {
        for (; seconds > 0; seconds -= 0.02f) {
            Environment->Clock.Advance(std::chrono::milliseconds(20));
            RunFrames(1);
        }
    }
    static LeagueControllerClient& League() { return PlayerLeague(); }
    BattleResultsPanel& Open(const Reward& result, bool hasRaid = false) {
        League().HackAddTrophies(-result.TotalTrophies()); // as the village does before it shows the results
        Overlays().ShowPanel(PanelType::BattleResultsPanel);
        WaitForOverlays();
        auto& panel = dynamic_cast<BattleResultsPanel&>(*Overlays().CurrentPanel());
        panel.SetBattleResultParams(result, hasRaid);
        return panel;
    }
    static engine::SceneObject& FindWidget(const std::string& path) {
        return *Overlays().CurrentPanel()->GetObject().Find("window/" + path);
    }
    static std::string TextAt(const std::string& path) { return FindWidget(path).Get<ZRText>()->Text(); }
    /// `bar` is "trophies" or "valor". The latter shows the player's fame.
    static std::string DescribeProgress(const std::string& bar) {
        return TextAt("player/" + bar + "/current/number") + ": " + TextAt("player/" + bar + "/progress");
    }
    void Close() {
        Tap(*Overlays().CurrentPanel(), "window/bottom/close");
        WaitForOverlays();
        EXPECT_FALSE(Overlays().CurrentPanel());
    }

    static Reward MakeVictory() {
        Reward result;
        result.IsWon = true;
        result.BattleReward = {
            .Silver = 1480, .PremiumBonusSilver = 370, .Gold = 12, .Trophies = 28, .BattlePoints = 940};
        result.BattleReward.Medals = 3;
        result.BattleReward.IsPremiumApplied = true;
        result.BattleReward.Materials.Add({.Quality = MaterialQuality::Ordinary, .Count = 9});
        result.BattleReward.Runes.Add({.Type = RuneType::Special, .Count = 2});
        return result;
    }
};

TEST_F(BattleResultsTest, TheRewardsAreAddedOnceWhenThePlayerClosesTheScreen) {
    Reward result = MakeVictory();
    result.RaidReward = {
        .Played = true, .IsWon = true, .PlayerCharacterCount = 4, .EnemyCharactersCount = 5, .CharactersLeft = 2};
    result.RaidReward.BattleReward.Silver = 600;
    Arsenal& heroes = Village().Arsenal();
    const BXList<int32_t> shipHeroes = heroes.DrakkarCharacters().Keys();
    heroes.MoveCharacters({}, {shipHeroes[0], shipHeroes[1], shipHeroes[2]}); // off the ship, for the raid
    int32_t valor = 180;
    for (const auto& [id, hero] : heroes.Characters()) {
        (hero->OnDrakkar ? result.CharactersValor : result.RaidReward.CharactersValor).Add(id, {valor, valor / 4});
        heroes.AddValor(id, valor + valor / 4); // the host's update arrived first
        valor += 120;
    }
    const int32_t silver = Village().Silver(), gold = Village().Gold(), points = Village().BattlePoints();

    Open(result, /*hasRaid*/ true);
    RunFor(8);
    SavePicture("ResultsVictory");
    EXPECT_EQ(TextAt("head/result"), "Victory");
    EXPECT_EQ(TextAt("loot/battle/note"), "With part of the enemy's loot");
    EXPECT_EQ(TextAt("loot/raid/result"), "Victory");
    EXPECT_EQ(TextAt("foot/next/text"), "Your village has reached level 3. New arenas: Lindisfarne, Nemeton.");
    EXPECT_EQ(TextAt("loot/medals/count"), "+3");
    const engine::Rectangle& emblem = *FindWidget("head/victory/emblem").Get<engine::Rectangle>();
    const Vector3f middle = Overlays().CurrentPanel()->Camera()->WorldToScreen(emblem.GetObject().Position());
    EXPECT_LT(middle.Y + emblem.Size().Y / 2, 720) << "everything fits on the screen";
    EXPECT_EQ(Village().Silver(), silver);

    Close();
    const auto expectRewards = [&] {
        EXPECT_EQ(Village().Silver(), silver + 1480 + 370 + 600);
        EXPECT_EQ(Village().Gold(), gold + 12);
        EXPECT_EQ(Village().BattlePoints(), points + 940);
        EXPECT_EQ(League().Trophies(), result.BattleReward.Trophies);
    };
    expectRewards();
    SavePicture("ResultsFlying");
    const engine::SceneObject& flyingNumber = *engine::Scene::Find("flying_gold(Clone)");
    const auto getRise = [&](double frameTime) {
        const float start = flyingNumber.Position().Y;
        App->Step(frameTime);
        return flyingNumber.Position().Y - start;
    };
    EXPECT_NEAR(getRise(0.04) / getRise(0.01), 4, 0.1) << "the speed must not depend on the frame rate";
    Overlays().ShowPanel(PanelType::BattleResultsPanel); // opened again by mistake, without another battle
    WaitForOverlays();
    Overlays().Back();
    WaitForOverlays();
    expectRewards();
}

TEST_F(BattleResultsTest, MenusShowDetails) {
    Reward result = MakeVictory();
    result.BattleEndReason = BattleEndReason::Parity;
    result.BattleReward.Medals = 0;
    result.ShortBattleInfoDesc.Team1Score = 1200;
    result.BattleStatistics.Kills = 7;
    Open(result, /*hasRaid*/ true);
    EXPECT_EQ(TextAt("head/result"), "Draw");
    EXPECT_EQ(TextAt("loot/raid/result"), "Didn't take part");
    RunFor(0.3f);
    const auto menu = [] {
        return FindWidget("head/details").GetInChildren<ZR_Client::UI::ContextMenu::ContextMenuBase>();
    };
    Tap(*Overlays().CurrentPanel(), "window/head/details");
    ASSERT_TRUE(menu());
    RunFrames(20);
    SavePicture("ResultsDetails");
    EXPECT_EQ(menu()->GetObject().Find("box/kills/value")->Get<ZRText>()->Text(), "7");
    Tap(*Overlays().CurrentPanel(), "window/bottom/close");
    EXPECT_FALSE(menu());
    WaitForOverlays();
    ASSERT_TRUE(Overlays().CurrentPanel()) << "only the menu has closed";
    Tap(*Overlays().CurrentPanel(), "window/head/details");
    UIMessageBoard::Instance().ShowDisconnectMessage([] { Boards().HideAll(); }, "", /*needsNetwork*/ false);
    WaitForBoard();
    EXPECT_FALSE(menu()) << "it would cover the board";
    Hide();
    Press(engine::Key::Escape);
    WaitForOverlays();
    EXPECT_FALSE(Overlays().CurrentPanel());

    UseGamepad(true);
    Open({}, /*hasRaid*/ true);
    RunFor(0.5f);
    SavePicture("ResultsRaidAlone");
    MovePad(engine::PadPart::A, 1);
    MovePad(engine::PadPart::A, 0);
    WaitForOverlays();
    EXPECT_FALSE(Overlays().CurrentPanel());
}

TEST_F(BattleResultsTest, TheLastLineShowsTheNextGoal) {
    Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 60); // no longer a novice
    const auto silver = base::FromJson<ZR_Core::RewardDesc>(
        R"({ "Type": "ChangeResourceCount", "BalanceDesc": { "ResourceType": "Silver", "ResourceCount": 250 } })");
    League().LeagueRewards.Add(10, {{.Value = 20, .Reward = silver}, {.Value = 60, .Reward = silver}});
    Reward result = MakeVictory();
    result.BattleReward.BattlePoints = 0;
    League().SetTrophies(result.BattleReward.Trophies);
    Open(result);
    EXPECT_EQ(TextAt("foot/next/text"), "Next league reward (at 60 trophies): 250 silver");
    Close();
    League().SetTrophies(100);
    result.IsWon = false;
    Open(result);
    EXPECT_FALSE(FindWidget("foot/next").IsActive()) << "all goals have been reached";
    EXPECT_EQ(TextAt("head/result"), "Defeat");
    EXPECT_EQ(TextAt("loot/battle/note"), "The winners took 25%");
}

TEST_F(BattleResultsTest, ShowsUnlocksAndExplainsTrophies) {
    const auto fight = [&](BattleMode mode, int32_t fame) {
        Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 1);
        Reward result;
        result.IsWon = true;
        result.BattleMode = mode;
        result.BattleReward = {.Silver = 640, .BattlePoints = fame};
        Open(result);
        RunFor(0.5f);
    };
    fight(BattleMode::RealtimeMultiplayer, 200);
    EXPECT_EQ(TextAt("foot/next/text"), "Your village has reached level 2. New arena: Lindisfarne.");
    EXPECT_FALSE(FindWidget("player/trophies/rated").IsActive());
    Close();
    fight(BattleMode::RealtimeMultiplayer, 2);
    EXPECT_EQ(TextAt("foot/next/text"), "Rated battles are open, and you now command two heroes. You can now command "
                                        "companions: hold their key or picture.");
    Close();
    fight(BattleMode::Rating, 2);
    EXPECT_FALSE(FindWidget("player/trophies/rated").IsActive());
    Close();
    fight(BattleMode::RealtimeMultiplayer, 2);
    SavePicture("ResultsUnrated");
    EXPECT_EQ(TextAt("player/trophies/label"), "Trophies come from rated battles");
    Tap(*Overlays().CurrentPanel(), "window/player/trophies/rated");
    WaitForScreens();
    EXPECT_FALSE(Overlays().CurrentPanel());
    ASSERT_TRUE(dynamic_cast<IBattleSettingsPanel*>(Subpanels().CurrentPanel().Get()));
    EXPECT_EQ(Profile::Instance().SelectedStorage.SelectedBattleMode, BattleMode::Rating);
    Subpanels().HideAllPanels();
    WaitForScreens();

    ZR_Core::BattleGroupDesc group;
    group.BattleGroupID = 5;
    for (const int32_t player : {PlayerSession().AccountID, 70001}) group.Players.Add(player, {.AccountID = player});
    PlayerSession().SetBattleGroup(group);
    fight(BattleMode::RealtimeMultiplayer, 2);
    EXPECT_FALSE(FindWidget("player/trophies/rated").IsActive()) << "groups can't fight rated battles";
    Close();
}

TEST_F(BattleResultsTest, AVictoryWithoutTrophiesSaysThatTheHeroesAreTooWeak) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 60);
    const int32_t highestLeague =
        balance.GetLeagueNumberByMetascore(MetascoreOf(Village(), Village().Arsenal().DrakkarCharacters().Values()));
    int32_t trophies = 0;
    while (balance.GetLeagueNumber(trophies + 1) >= highestLeague) trophies++; // better leagues have lower numbers
    League().SetTrophies(trophies);
    Reward result;
    result.IsWon = true;
    result.BattleMode = BattleMode::Rating;
    result.BattleReward.Silver = 640;
    Open(result);
    RunFor(0.5f);
    EXPECT_EQ(TextAt("player/trophies/label"), "The heroes on your ship lack the might for more trophies");
}

TEST_F(BattleResultsTest, RewardsAreAddedEvenIfTheNextBattleStarts) {
    const int32_t silver = Village().Silver();
    Open(MakeVictory());
    UIManager::VillageOverlayUpperContainer.Free();
    EXPECT_EQ(Village().Silver(), silver + 1850); // with the premium bonus
}

/// The progress of a hero is only animated once the hero is visible, so that the player doesn't miss it.
TEST_F(BattleResultsTest, HeroesGainLevelsWhenThePlayerSeesThem) {
    Reward result;
    for (const auto& [id, hero] : Village().Arsenal().DrakkarCharacters()) {
        Village().Arsenal().AddValor(id, 60);
        result.CharactersValor.Add(id, {60, 0});
    }
    Open(result);
    RunFor(5);
    const auto heroes = Overlays().CurrentPanel()->GetObject().GetAllInChildren<BattleResultsCharacter>();
    const auto progress = [](const BattleResultsCharacter& hero) {
        return hero.GetObject().Find("progress")->Get<ZRText>()->Text();
    };
    const std::string firstProgress = progress(*heroes[0]), lastProgress = progress(*heroes.Last());
    EXPECT_NE(firstProgress, lastProgress);
    const Vector3f from = Overlays().CurrentPanel()->Camera()->WorldToScreen(heroes[2]->GetObject().Position());
    engine::Input::Current().Report(engine::FingerDown{1, {from.X, from.Y}});
    for (int i = 1; i <= 20; ++i) {
        engine::Input::Current().Report(engine::FingerMove{1, {from.X - 20.f * float(i), from.Y}});
        RunFrames(1);
    }
    engine::Input::Current().Report(engine::FingerUp{1});
    RunFor(3);
    SavePicture("ResultsHeroes");
    EXPECT_EQ(progress(*heroes.Last()), firstProgress);
}

/// The host settles all battles at once, but the player sees one result after the other.
TEST_F(BattleResultsTest, EachOfTwoResultsShowsItsOwnProgress) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const CharacterDesc& hero = *Village().Arsenal().DrakkarCharacters().begin()->Value;
    const int32_t level = hero.Level(), gain = balance.GetCharacterValorByLevel(level + 1) - hero.Valor;
    int32_t battles = 0;
    while (balance.IsPlayerNovice(battles)) ++battles; // the battle that unlocks rated ones
    Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, battles + 1);
    Reward result;
    result.CharactersValor.Add(hero.DBID, {gain, 0});
    for (int32_t i = 0; i < 2; ++i) Village().Arsenal().AddValor(hero.DBID, gain);
    const auto getLevel = [] {
        const auto card = Overlays().CurrentPanel()->GetObject().GetAllInChildren<BattleResultsCharacter>()[0];
        return card->GetObject().Find("current/number")->Get<ZRText>()->Text();
    };

    PlayerBattleResults().push_back(result); // shown next
    Open(result);
    EXPECT_EQ(getLevel(), base::ToText(level)) << "the level before the first battle";
    EXPECT_THAT(TextAt("foot/next/text"), testing::HasSubstr("Rated battles are open"));
    Close();
    PlayerBattleResults().clear();
    Open(result);
    EXPECT_EQ(getLevel(), base::ToText(level + 1));
}

/// One hero is above the ship's limit, for example because the balance has changed. Another one has just reached it.
TEST_F(BattleResultsTest, HeroesLimitedByTheShipSayWhy) {
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    Arsenal& heroes = Village().Arsenal();
    const BXList<int32_t> ids = heroes.DrakkarCharacters().Keys();
    const auto raise = [&](int32_t id, int32_t level) {
        heroes.AddValor(id, balance.GetCharacterValorByLevel(level) - heroes.Characters()[id]->Valor);
    };
    const auto cards = [] {
        std::vector<std::string> shown;
        for (const auto& card : Overlays().CurrentPanel()->GetObject().GetAllInChildren<BattleResultsCharacter>()) {
            const auto text = [&](const char* part) { return card->GetObject().Find(part)->Get<ZRText>(); };
            const engine::Color gain = text("gain")->Style().Color;
            shown.push_back(text("gain")->Text() + (gain.Green > gain.Blue + 0.2f ? " green " : " grey ") +
                            text("current/number")->Text() + " " + text("progress")->Text());
        }
        return shown;
    };
    raise(ids[0], 10);
    const int32_t valor = heroes.Characters()[ids[0]]->Valor;
    Reward result;
    result.BattleReward.BattlePoints = 200;
    result.BurntValor.Add(ids[0], {120, 0});
    Open(result);
    RunFor(5);
    EXPECT_THAT(cards(), testing::ElementsAre("+120 grey 10 Ship too small"))
        << "the hero has neither gained nor lost a level";
    EXPECT_THAT(TextAt("foot/ship/text"), testing::HasSubstr(" gains no more valour"));
    EXPECT_THAT(TextAt("foot/next/text"), testing::HasSubstr("level 2"))
        << "the line about the ship must not replace other news";
    Close();
    EXPECT_EQ(heroes.Characters()[ids[0]]->Valor, valor);

    raise(ids[1], balance.GetCharacterMaxLevelByDrakar(Village().Drakkar().Level()));
    result.CharactersValor.Add(ids[1], {50, 0});
    result.BurntValor.Add(ids[1], {250, 0});
    Open(result);
    RunFor(5);
    SavePicture("ResultsAboveTheShip");
    EXPECT_THAT(cards(), testing::ElementsAre("+50 green 4 Ship too small", "+120 grey 10 Ship too small"));
    EXPECT_EQ(TextAt("foot/ship/text"), "Some heroes gain no more valour until you upgrade your ship.");
    Tap(*Overlays().CurrentPanel(), "window/foot/ship/touch");
    RunFrames(20);
    SavePicture("ResultsShipRule");
    EXPECT_TRUE(FindWidget("foot/ship/touch").GetInChildren<ZR_Client::UI::ContextMenu::ContextMenuBase>());
}

/// Heroes only lose valor at their ship's limit. This one is below the limit now, so the ship has been upgraded since.
TEST_F(BattleResultsTest, LostValorIsNotShownAfterAShipUpgrade) {
    const CharacterDesc& hero = *Village().Arsenal().DrakkarCharacters().begin()->Value;
    Village().Arsenal().AddValor(hero.DBID, 40);
    Reward result;
    result.CharactersValor.Add(hero.DBID, {40, 0});
    result.BurntValor.Add(hero.DBID, {210, 0});
    Open(result);
    RunFor(5);
    const auto card = Overlays().CurrentPanel()->GetObject().GetAllInChildren<BattleResultsCharacter>()[0];
    EXPECT_EQ(card->GetObject().Find("gain")->Get<ZRText>()->Text(), "+40");
}

/// Whatever the battle changed, the bars must end at the player's current values.
TEST_F(BattleResultsTest, BarsEndAtThePlayersProgress) {
    struct Case {
        int32_t Trophies, Received;
        std::string League;
        int32_t Points, ReceivedPoints;
        std::string Level;
    };
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const int32_t lastLevelPoints = balance.GetPlayerLevelDesc(15)->NeededPoints;
    for (const Case& each : {
             Case{500, 28, "9: 528/700", 0, 30, "1: 30/200"},
             Case{500, -28, "9: 472/700", 30, 0, "1: 30/200"},
             Case{290, 20, "9: 310/700", 150, 50, "2: 0/400"},         // beyond the limit, and exactly to it
             Case{310, -20, "10: 290/300", 150, 2000, "4: 750/1 600"}, // several levels
             Case{300, 0, "9: 300/700", 600, 0, "3: 0/800"},           // no change
             Case{7000, -30, "1: 6 970/7 000", lastLevelPoints - 10, 50, "15: 127 040"}, // to the last level
             Case{6980, 20, "1: 7 000/7 000", lastLevelPoints, 50, "15: 127 050"},
             Case{5, -5, "10: 0/300", 100, 99, "1: 199/200"},
         }) {
        Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 60);
        League().SetTrophies(each.Trophies + each.Received); // as sent by the host
        Village().AddBattlePoints(each.Points - Village().BattlePoints());
        Reward result;
        result.BattleReward.Trophies = each.Received;
        result.BattleReward.BattlePoints = each.ReceivedPoints;
        Open(result);
        RunFor(3.5f);
        EXPECT_EQ(DescribeProgress("trophies"), each.League);
        EXPECT_EQ(DescribeProgress("valor"), each.Level);
        SavePicture(base::Format("Results{0}", each.Trophies + each.Received));
        Close();
        EXPECT_EQ(League().Trophies(), each.Trophies + each.Received);
        EXPECT_EQ(Village().BattlePoints(), each.Points + each.ReceivedPoints);
    }
}

/// Each battle brings new players closer to their first league, whatever its result. The second one takes them there.
TEST_F(BattleResultsTest, NewPlayersCountTheirBattles) {
    // The "<" belongs to the tag after the number.
    for (const auto& [league, gain] : {std::pair("0: 1/2", "+1<"), std::pair("10: 40/300", "+20<")}) {
        Village().PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalBattles, 1);
        League().SetTrophies(League().Trophies() + 20);
        Reward result;
        result.BattleReward.Trophies = 20;
        Open(result);
        RunFor(3.5f);
        EXPECT_EQ(DescribeProgress("trophies"), league);
        EXPECT_THAT(TextAt("player/trophies/label"), testing::HasSubstr(gain));
        EXPECT_THAT(TextAt("player/trophies/label"), testing::HasSubstr("+20<"))
            << "the label must also mention the trophies";
        Close();
    }
}

}
