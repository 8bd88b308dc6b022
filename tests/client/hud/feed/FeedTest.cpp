/*
 * Raises game events in a battle and checks which messages the header's containers show for them.
 * ShownText gives the current message of a container as type and text, or an empty string if there
 * is none. Tests wait for an empty container where an earlier message could be mistaken for the
 * expected one. The valor tests read the total in the message, and the last test calls DivideGoods
 * directly, without a battle.
 */
#include "client/hud/BattleScreen.h"
#include "client/hud/feed/HUDMessageOnBuildingRobbed.h"
#include "client/hud/header/BattleHeaderPanel.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/world/Fires.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

struct FeedTest : BattleScreen<BattleHeaderPanel> {
    FeedTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {}

    std::string ShownText(const char* path) {
        // The type comes first, so tests can recognise a message by its start, whatever its text:
        // "PlayerLostTorch: ...".
        const auto message = GetWidget<HUDMessageContainer>(path).CurrentMessage();
        return message ? base::EnumText(message->MessageType()) + ": " +
                             message->GetObject().Find("body/text")->Get<ZRText>()->Text()
                       : "";
    }
    // Raises the event without dealing damage, so a test can report several deaths of the same
    // character.
    void Kill(Character& victim, Character& killer, PunchType type = PunchType::Default) {
        PunchInfo punch;
        punch.m_type = type;
        victim.EventCharacterKilled.SafeInvoke(victim, killer, punch);
    }
};

TEST_F(FeedTest, ReportsDeaths) {
    const CharacterHuman& hero = SpawnHero();
    const TeamType enemyTeam = hero.TeamUID() == TeamType::Team1 ? TeamType::Team2 : TeamType::Team1;
    CharacterHuman& teammate = FindBot(hero.TeamUID());
    CharacterHuman& enemy = FindBot(enemyTeam);

    // A name is shown as plain text, whatever it contains.
    ASSERT_TRUE(RunFramesUntil(60, [&] { return ShownText("important").empty(); }));
    Battle->GetSessionInfoPlayerByAccount(enemy.AccountID())->SetName("<b>Gr^CFF0000FF");
    Battle->GetSessionInfoPlayerByAccount(teammate.AccountID())->IsBattlePassPremium = true;
    Kill(enemy, teammate);
    RunFor(0.1f);
    const auto message = GetWidget<HUDMessageContainer>("important").CurrentMessage();
    ASSERT_TRUE(message);
    EXPECT_EQ(message->MessageType(), HUDMessageType::PlayerKilled);
    // Compares the letters left after parsing, which are those the player sees. A tag in the name
    // that took effect would be missing from them.
    const auto text = engine::ParsedText::Read(message->GetObject().Find("body/text")->Get<ZRText>()->Text());
    EXPECT_THAT(std::string(text.Letters.begin(), text.Letters.end()), HasSubstr("<b>Gr^CFF0000FF"));
    // LookIndices maps each letter to its look. The first letter belongs to the name of the
    // killer, the teammate with the premium pass.
    const engine::ParsedText::Look& premium = text.Looks[text.LookIndices[0]];
    EXPECT_TRUE(premium.LowerColor && premium.EdgeColor) << "gold, with an outline in the team's colour";
    EXPECT_TRUE(message->GetObject().Find("body/left_avatar")->IsActive());
    EXPECT_FALSE(message->GetObject().Find("body/left_icon")->IsActive());

    RunFor(1);
    EXPECT_EQ(message->GetObject().Find("body")->Get<engine::CanvasGroup>()->Opacity, 1);

    // The message fades out. Only some suicides are reported.
    ASSERT_TRUE(RunFramesUntil(60, [&] { return ShownText("important").empty(); }));
    Kill(teammate, teammate);
    // Both suicides are reported without a frame between them. The Valhalla message being current
    // shows that the default suicide didn't take its place.
    Kill(teammate, teammate, PunchType::Valhalla);
    RunFor(0.1f);
    EXPECT_THAT(ShownText("important"), testing::StartsWith("CommittedValhallaSuicide"));
}

TEST_F(FeedTest, ReportsTheThirdKillInARow) {
    CharacterHuman& hero = SpawnHero();
    CharacterHuman& enemy = FindBot(hero.TeamUID() == TeamType::Team1 ? TeamType::Team2 : TeamType::Team1);
    PunchInfo punch;
    // The kill is credited through the punch, so the streak belongs to the hero.
    punch.m_enemy = &hero; // the attacker
    std::vector<int> notifications;
    for (int kills = 1; kills <= 3; kills++) {
        // Waiting for an empty container ties a notification to the kill that caused it, not to an
        // earlier one.
        ASSERT_TRUE(RunFramesUntil(60, [&] { return ShownText("unimportant").empty(); }));
        Battle->BattleController->CharacterManager->EventCharacterDead.SafeInvoke(enemy, punch);
        if (RunFramesUntil(1, [&] { return ShownText("unimportant").starts_with("PlayerPerformsKillstreak"); }))
            notifications.push_back(kills);
    }
    EXPECT_THAT(notifications, testing::ElementsAre(3));
}

TEST_F(FeedTest, TellsThePlayerThatAHitTookTheirTorch) {
    CharacterHuman& hero = SpawnHero();
    ZR_Core::Interactive::GiveTorch(hero);
    // Dropping the torch without a hit must not be reported as a loss, in contrast to the hit
    // below.
    hero.TryDropFire(/*createTorch*/ false);
    RunFor(0.2f);
    EXPECT_THAT(ShownText("news"), testing::Not(testing::StartsWith("PlayerLostTorch")))
        << "the player dropped the torch deliberately";
    ZR_Core::Interactive::GiveTorch(hero);
    PunchInfo punch;
    punch.m_damageDone = 1;
    punch.m_valid = true;
    for (int i = 0; i < 5; ++i) // fills the queue with less important messages
        GetWidget<HUDMessagesController>("feed").ShowMessage(HUDMessageType::ThorHammerAppeared,
                                                             base::Make<HUDMessageArgs>());
    // The loss must be shown within 10 seconds although five messages were queued before it.
    hero.TakeHit(punch);
    EXPECT_TRUE(RunFramesUntil(10, [&] { return ShownText("news").starts_with("PlayerLostTorch"); }));
}

TEST_F(FeedTest, AddsUpThePlayersEarnings) {
    CharacterHuman& hero = SpawnHero();
    CharacterHuman& enemy = FindBot(hero.TeamUID() == TeamType::Team1 ? TeamType::Team2 : TeamType::Team1);
    Kill(enemy, hero);
    RunFor(0.5f);
    const auto valor = GetWidget<HUDMessageValorContainer>("valor").CurrentMessage();
    ASSERT_TRUE(valor);
    const int32_t valorPerKill = valor->CurrentValor();
    EXPECT_GT(valorPerKill, 0);
    // The second kill comes while the first message is still shown, so the same message must count
    // on: if a kill brings 5, it goes from 5 to 10.
    Kill(enemy, hero);
    RunFor(0.5f);
    EXPECT_EQ(valor->CurrentValor(), 2 * valorPerKill);
    EXPECT_TRUE(RunFramesUntil(3, [&] { return !GetWidget<HUDMessageValorContainer>("valor").CurrentMessage(); }));
}

TEST_F(FeedTest, CountsTheValorForSavingTheShips) {
    CharacterHuman& hero = SpawnHero();
    CharacterHuman& enemy = FindBot(hero.TeamUID() == TeamType::Team1 ? TeamType::Team2 : TeamType::Team1);
    // The enemy stands at the hero's ship with a torch, which makes this kill count as protecting
    // the ship.
    enemy.Relocate(Battle->BattleController->DrakarManager->GetCharacterDrakar(hero)->Position());
    ZR_Core::Interactive::GiveTorch(enemy);
    PunchInfo punch;
    punch.m_enemy = &hero; // the attacker
    // Enough damage to kill with one hit. TakeHit runs the game's own handling of damage, whereas
    // Kill would only raise an event.
    punch.m_damageDone = 1e6f;
    punch.m_valid = true;
    enemy.TakeHit(punch);
    RunFor(0.1f);
    const auto valor = GetWidget<HUDMessageValorContainer>("valor").CurrentMessage();
    ASSERT_TRUE(valor);
    const auto& scores = Battle->BattleSettings().ActionScoreValues;
    // The multiplier applies to the score of the kill, and nothing else is added: a score of 10
    // and a multiplier of 3 would give 30.
    EXPECT_EQ(valor->CurrentValor(), scores.PlayerKillOtherPlayer * scores.DrakkarProtectionMultiplier);
}

TEST_F(FeedTest, CountsTheLastSecondsDown) {
    EXPECT_TRUE(RunFramesUntil(160, [&] { return ShownText("news").starts_with("BattleTimeLeft"); }));
    EXPECT_TRUE(RunFramesUntil(60, [&] { return ShownText("news").starts_with("BattleTimerLeftTimer"); }));
    // The countdown starts below 10 if an earlier message was still shown.
    EXPECT_THAT(ShownText("news"), testing::ContainsRegex(" (8|9|10)$"));
    // Seven seconds after 10, 9 or 8, the countdown stands at 3, 2 or 1, and these numbers must be
    // coloured.
    RunFor(7);
    EXPECT_THAT(ShownText("news"), testing::ContainsRegex("<color=#[0-9A-F]{8}>[123]</color>"));
}

TEST_F(FeedTest, ShowsTheOutcomeImmediatelyAndLeavesRoomForTheResult) {
    const auto getNewsType = [&] {
        const auto message = GetWidget<HUDMessageContainer>("news").CurrentMessage();
        return message ? message->MessageType() : HUDMessageType::Undefined;
    };
    SpawnHero();
    // Two messages are queued, so one can still be waiting when the battle is decided. The outcome
    // must replace the first within 0.6 seconds.
    for (int times = 0; times < 2; times++)
        Screen.HUDMessagesController()->ShowMessage(HUDMessageType::ThorHammerAppeared, base::Make<HUDMessageArgs>());
    ASSERT_TRUE(RunFramesUntil(10, [&] { return getNewsType() == HUDMessageType::ThorHammerAppeared; }));
    Battle->SessionController->SetTeamWin(Battle->GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
    EXPECT_TRUE(RunFramesUntil(0.6f, [&] { return getNewsType() == HUDMessageType::FriendlyTeamBurnedAllDrakkars; }));
    ASSERT_TRUE(RunFramesUntil(10, [&] { return Battle->SessionState() == BattleSessionState::BattleFinished; }));
    // Half a second after the battle has finished, the container must be empty, even though a
    // second message had been queued.
    RunFor(0.5f);
    EXPECT_EQ(getNewsType(), HUDMessageType::Undefined);
}

TEST(RobbedGoods, ArriveInPiecesFollowedByTheValor) {
    // Each pair holds the amount and the bonus from cards, which the loop below adds up again for
    // silver.
    const BXDictionary<RobbedGoodType, RobbedGoodAmount> goods{
        {RobbedGoodType::Silver, {20, 10}}, {RobbedGoodType::Runes, {1, 0}}, {RobbedGoodType::Valor, {40, 0}}};
    // Repeated because the number of pieces may differ between calls. Each of the three goods
    // needs at least one piece, and the limit of 8 is exclusive, which leaves 3 to 7.
    for (int32_t attempt = 0; attempt < 50; attempt++) {
        // Fewer than 8 pieces, between 0.5 and 2 seconds after the start of the message.
        const auto pieces = HUDMessageOnBuildingRobbed::DivideGoods(goods, 8, 0.5f, 2);
        ASSERT_GE(pieces.Count(), 3);
        ASSERT_LE(pieces.Count(), 7);
        int32_t silver = 0, bonus = 0;
        for (const auto& piece : pieces)
            if (piece.RobbedGoodType == RobbedGoodType::Silver) {
                silver += piece.Count;
                bonus += piece.CardBonus;
                EXPECT_GT(piece.Count, 0);
            }
        // Dividing must neither lose nor add anything: the pieces of silver still make 20, with a
        // bonus of 10.
        EXPECT_EQ(silver, 20);
        EXPECT_EQ(bonus, 10);
        EXPECT_EQ(pieces[pieces.size() - 1].RobbedGoodType, RobbedGoodType::Valor);
        EXPECT_TRUE(std::ranges::is_sorted(pieces, {}, &HUDMessageOnBuildingRobbed::RobbedGoodSubmessage::ShowTime));
    }
    const auto valorPieces = HUDMessageOnBuildingRobbed::DivideGoods({{RobbedGoodType::Valor, {40, 0}}}, 8, 0.5f, 2);
    EXPECT_EQ(valorPieces[0].ShowTime, 0.5f) << "without other goods, the valor needn't wait";
}

}
