/*
 * Checks which events make the narrator speak, and with which sound. The fixture sets up a fight
 * between a player with a friend and an enemy. MakeNarration builds a narration from JSON and
 * connects it to TestNarrationQueue, which only collects. A test then raises game events directly,
 * or moves the clock and calls Tick, and looks at the queue or the sound name. Narrations stay
 * connected until DeInit, so those made earlier in a test can still react to later events.
 */
#include "app/sound/NarrationItem.h"
#include "engine/Headless.h"
#include "engine/template/DesignFile.h"
#include "game/battle/Fight.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

/// Collects what the narrator would say.
struct TestNarrationQueue final : INarrationQueue {
    // Only idle narrations get in, and the queue itself doesn't start them. They stay until
    // PopCount or a matching predicate removes them.
    bool EnqueueNarration(NarrationItem& narration) override {
        if (narration.NarrationState() != NarrationItem::State::Idle) return false;
        QueuedItems.push_back(&narration);
        return true;
    }
    void DequeueNarrations(const Predicate& predicate) override {
        std::erase_if(QueuedItems, [&](NarrationItem* narration) { return predicate(*narration); });
    }
    // This form and CancelNarrations leave the queue as it is, so a narration passed to them is
    // still counted.
    void DequeueNarrations(const BXList<base::Ref<NarrationItem>>&) override {}
    void CancelNarrations(const Predicate&) override {}
    /// Returns the number of narrations since the last call.
    size_t PopCount() {
        // EnqueueNarration refuses narrations that aren't idle, so each one is stopped before the
        // tests expect it again.
        for (NarrationItem* narration : QueuedItems) narration->Stop();
        return std::exchange(QueuedItems, {}).size();
    }
    std::vector<NarrationItem*> QueuedItems;
};

struct NarrationTest : engine::Headless {
    NarrationTest() {
        // Makes Player the local player, from whose view kills, allies and victories are judged.
        Session().LocalIDOnServer = Player.AccountID();
        Session().SessionController = base::Make<SessionController>(Session());
        Session().SetSessionState(BattleSessionState::Battle);
    }
    ~NarrationTest() override {
        // The body of the destructor runs before the members are destroyed, so Queue and Field
        // still exist while the narrations disconnect.
        for (const auto& narration : m_narrations) narration->DeInit();
    }
    BattleSessionBase& Session() const { return *Field.Session(); }

    /// Reads a narration as designers write it.
    NarrationItem& MakeNarration(const std::string& kind, const std::string& fields = "") {
        engine::DesignFile file;
        // The fields must begin with a comma, because they follow the type directly: "KillStreak"
        // with the fields , "_killCount": 3 becomes {"type": "NarrationKillStreak", "_killCount":
        // 3}.
        const auto asset = engine::ReadDataAsset(R"({"type": "Narration)" + kind + "\"" + fields + "}", file);
        EXPECT_THAT(file.Errors, testing::IsEmpty());
        m_narrations.push_back(base::As<NarrationItem>(asset));
        m_narrations.back()->Init(Queue);
        return *m_narrations.back();
    }
    // Raises the events of a kill, first that of the target and then that of the manager, but
    // deals no damage itself. That is why a test can kill the same character many times.
    void Kill(CharacterHuman& attacker, CharacterHuman& target, const std::string& gore = "") const {
        PunchInfo punch;
        punch.m_enemy = &attacker;
        punch.m_goreName = gore;
        target.EventCharacterKilled.SafeInvoke(target, attacker, punch);
        Field.Battle().CharacterManager->EventCharacterDead.SafeInvoke(target, punch);
    }

    // Field must stay above the characters: members are initialized in the order of their
    // declaration, and Add needs the finished fight.
    Fight Field;
    CharacterHuman& Player = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& Friend = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {5, 0, 0}, Vector3f::forward);
    CharacterHuman& Enemy = Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 5}, Vector3f::forward);
    TestNarrationQueue Queue;

private:
    std::vector<base::Ref<NarrationItem>> m_narrations;
};

/// The offset is the number of further kills until the next announcement: -1 announces each of them, and 0 none. Kills
/// with gore have their own narrations.
TEST_F(NarrationTest, StreaksAreAnnouncedAtTheirLengths) {
    // Returns the numbers of kills at which a narration with these fields is announced.
    const auto getAnnouncedLengths = [&](const std::string& fields, const std::string& gore = "") {
        NarrationItem& streak = MakeNarration("KillStreak", R"(, "_killCount": 3)" + fields);
        std::vector<int> lengths;
        for (int kills = 1; kills <= 7; ++kills) {
            // The log is updated before the events, so that it already contains this kill when the
            // narration reacts.
            Field.Battle().CharacterLogController->SyncAccountLogs(Player.AccountID(), kills, 0, 0);
            Kill(Player, Enemy, gore);
            // These two don't count:
            Kill(Enemy, Player);
            // A suicide has the player as attacker, too, but must not be taken for a kill of an
            // enemy.
            Kill(Player, Player);
            if (Queue.PopCount() > 0) lengths.push_back(kills);
        }
        // Otherwise this narration would also react to the kills of the next call, and spoil its
        // lengths.
        streak.DeInit();
        return lengths;
    };
    // The player gets an entry in the log before SyncAccountLogs fills it.
    Field.Battle().CharacterLogController->SyncCreateItems(Player.AccountID(), 1);
    EXPECT_THAT(getAnnouncedLengths(""), ElementsAre(3));
    EXPECT_THAT(getAnnouncedLengths(R"(, "_cycleOnMoreKills": true)"), ElementsAre(3));
    // After the first announcement at 3, an offset of 2 leads to 3 + 2 = 5 and 5 + 2 = 7.
    EXPECT_THAT(getAnnouncedLengths(R"(, "_cycleOnMoreKills": true, "_cycleOnMoreKillsOffset": 2)"),
                ElementsAre(3, 5, 7));
    EXPECT_THAT(getAnnouncedLengths(R"(, "_cycleOnMoreKills": true, "_cycleOnMoreKillsOffset": -1)"),
                ElementsAre(3, 4, 5, 6, 7));
    // A kill with gore is silent here, since the narration doesn't ask for gore. With
    // _goreRequired, the same kills count.
    EXPECT_THAT(getAnnouncedLengths("", "head_off"), ElementsAre());
    EXPECT_THAT(getAnnouncedLengths(R"(, "_goreRequired": true)", "head_off"), ElementsAre(3));
}

TEST_F(NarrationTest, OnlyTheLatestTimeAnnouncementIsQueued) {
    // Seconds from StartBattleTime to the end of the battle. TimeToStartBattle is in milliseconds,
    // hence the division.
    const float end =
        GameProgram().BattleSettings()->BattleTime + GameProgram().BattleSettings()->TimeToStartBattle / 1000.0f;
    NarrationItem &minute = MakeNarration("BattleTimeLeft", R"(, "_timeLeft": 60, "_isOneShot": true)"),
                  &halfMinute = MakeNarration("BattleTimeLeft", R"(, "_timeLeft": 30, "_isOneShot": true)"),
                  &ignored = MakeNarration("BattleTimeLeft", R"(, "_timeLeft": 90, "_ignoredArenas": ["Breendalen"])");
    const auto tickAt = [&](float left) {
        // Sets the clock so that the given number of seconds is left: tickAt(61) is one second
        // before the minute is due, and tickAt(59) one second after.
        Field.Now = Field.Battle().StartBattleTime() + end - left;
        for (NarrationItem* narration : {&minute, &halfMinute, &ignored}) narration->Tick();
    };
    tickAt(61);
    EXPECT_THAT(Queue.QueuedItems, ElementsAre());
    tickAt(59);
    EXPECT_THAT(Queue.QueuedItems, ElementsAre(&minute));
    tickAt(29);
    // Nothing calls PopCount in this test, so the minute must have been taken out through the
    // predicate of DequeueNarrations.
    EXPECT_THAT(Queue.QueuedItems, ElementsAre(&halfMinute));
    EXPECT_TRUE(ignored.AlreadyStarted) << "in an ignored arena, it counts as announced";
}

TEST_F(NarrationTest, MoreTorchesAtTheShipsAreAnnounced) {
    NarrationItem& alarm = MakeNarration("DrakkarsUnderAttack");
    const auto alert = [&](TeamType team, uint8_t zone, uint8_t count) {
        Field.Battle().FireAlertController->EventChangeFireAlert.SafeInvoke(team, zone, count);
        alarm.Tick();
        return Queue.PopCount();
    };
    std::vector<size_t> counts;
    // Only a rise over the previous count is announced. The last 2 is news again, because the
    // count had fallen to 1 before, although 2 had been reached earlier.
    for (const uint8_t count : {1, 2, 2, 1, 2}) counts.push_back(alert(TeamType::Team2, 0, count));
    EXPECT_THAT(counts, ElementsAre(1, 1, 0, 0, 1));
    // The player's own team has torches, and then enemies who are still far from the ships.
    EXPECT_EQ(alert(TeamType::Team1, 0, 5) + alert(TeamType::Team2, 2, 5), 0u);
}

TEST_F(NarrationTest, EachActionHasItsAnnouncement) {
    NarrationItem& gates = MakeNarration("GatesOpened", R"(, "_enemySoundName": "enemy", "_allySoundName": "ally",
                                                  "_playerSoundName": "player", "_defaultSoundName": "time")");
    Key key;
    KeyGate gate;
    Friend.EventKeyGateOpened.SafeInvoke(Friend, key, gate);
    EXPECT_EQ(gates.SoundName(), "ally");
    InteractivObjectManagerExtensions::EventOpenAllGates.SafeInvoke();
    EXPECT_EQ(gates.SoundName(), "ally") << "only the first opening is announced";
    // Connecting the narration anew makes it forget the first opening, so the next one can be
    // announced.
    gates.DeInit();
    gates.Init(Queue);
    InteractivObjectManagerExtensions::EventOpenAllGates.SafeInvoke();
    EXPECT_EQ(gates.SoundName(), "time");
    // Removes what the gates have queued, since the next check expects an empty queue.
    Queue.PopCount();

    MakeNarration("LootingSpree");
    LootObject loot;
    for (int i = 0; i < 4; ++i) {
        // Checked before each pick-up, so the first three must stay silent and only the fourth may
        // be announced.
        EXPECT_EQ(Queue.PopCount(), 0u);
        Player.EventLootObjectCollected.SafeInvoke(Player, loot);
    }
    EXPECT_EQ(Queue.PopCount(), 1u);

    MakeNarration("ThorHammerSpawned");
    ThorHammer hammer;
    Field.Battle().InteractivObjectManager->EventObjectRegistered.SafeInvoke(hammer);
    EXPECT_EQ(Queue.PopCount(), 1u) << "the hammer must be announced even if nobody has dropped it";

    MakeNarration("FlawlessNeutralGore");
    Enemy.ControlType = CharacterControlType::NPC;
    // Three kills of a neutral character: without gore it is silent, with gore it is announced,
    // and after a hit on the player it is no longer flawless.
    Kill(Player, Enemy);
    EXPECT_EQ(Queue.PopCount(), 0u);
    Kill(Player, Enemy, "head_off");
    EXPECT_EQ(Queue.PopCount(), 1u);
    PunchInfo punch;
    Player.EventCharacterPunched.SafeInvoke(Player, Enemy, punch); // the enemy hits the player
    Kill(Player, Enemy, "head_off");
    EXPECT_EQ(Queue.PopCount(), 0u);
}

TEST_F(NarrationTest, OnlyLivingAlliesAreSaved) {
    MakeNarration("CharacterSaved", R"(, "_saveType": "PlayerSavedAlly", "_healthThreshold": 0.3)");
    const auto hit = [](CharacterHuman& attacker, CharacterHuman& target, float damage) {
        PunchInfo punch;
        punch.m_type = PunchType::Default;
        punch.m_enemy = &attacker;
        punch.m_damageDone = damage;
        // Unlike Kill, this sends a real hit with damage, so health falls and characters die.
        target.CallEventMPTakeHit(punch);
    };
    constexpr float Deadly = 100'000;
    CharacterHuman& secondEnemy =
        Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {5, 0, 5}, Vector3f::forward);
    // Both enemies are locked on the friend, so killing either of them could count as saving him.
    for (CharacterHuman* enemy : {&Enemy, &secondEnemy})
        Field.Battle().LockManager->Lock(*enemy, base::Ref<ITarget>(&Friend));
    // Leaves 0.2 of the friend's health, which is below the threshold of 0.3.
    hit(Enemy, Friend, 0.8f * Friend.HealthController->CurrentHealth());
    hit(Player, Enemy, Deadly);
    EXPECT_EQ(Queue.PopCount(), 1u);
    // The same course as before, except that the friend dies before his attacker does.
    hit(secondEnemy, Friend, Deadly);
    hit(Player, secondEnemy, Deadly);
    EXPECT_EQ(Queue.PopCount(), 0u) << "the friend is dead";
}

TEST_F(NarrationTest, TheEndOfABattleIsAnnouncedAfterAMoment) {
    NarrationItem& result = MakeNarration("BattleResult", R"(, "_wonSoundName": "won", "_lostSoundName": "lost",
        "_enemyTeamSurrenderedSoundName": "they gave up", "_defaultSoundName": "draw")");
    const auto end = [&](base::Ptr<Team> winner, BattleEndReason reason) {
        Session().SessionController->EventTeamWin.SafeInvoke(winner, reason);
        result.Tick();
        EXPECT_EQ(Queue.PopCount(), 0u);
        // Three frames of 0.5 seconds make 1.5 seconds, within which the result must be queued
        // exactly once.
        for (int frame = 0; frame < 3; ++frame) {
            App->Step(0.5);
            result.Tick();
        }
        EXPECT_EQ(Queue.PopCount(), 1u);
        return result.SoundName();
    };
    // The player is in Team1, so its victory is "won" and that of Team2 is "lost". A null winner
    // means a draw.
    EXPECT_EQ(end(Session().Team1, BattleEndReason::TimeLeftScore), "won");
    EXPECT_EQ(end(Session().Team2, BattleEndReason::AllDrakarsDead), "lost");
    EXPECT_EQ(end(Session().Team1, BattleEndReason::TeamSurrendered), "they gave up");
    EXPECT_EQ(end(nullptr, BattleEndReason::Parity), "draw");
}

}
