/*
 * Plays battles with random input and checks that the game's books and error lists stay in order.
 * RandomCommands sends commands to a session, mostly after asking the game whether they are
 * allowed, while BattleAccounting listens to the battle's events and keeps totals of its own. The
 * first test joins them over a series of seeded battles and compares the totals at the end of
 * each; the second sends the commands to the complete game, disturbs its arena and looks for
 * errors. Both helpers keep references into the session, so they must be gone before the battle
 * ends.
 */
#include "EnvironmentNumber.h"
#include "arena/bridge/SceneController.h"
#include "arena/scenario/ScenarioManager.h"
#include "client/battle/TrainingBattle.h"
#include "client/battle/WholeBattle.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/fatality/Fatality.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::RandomUtils;
using ZR_Core::StatisticsActionType;
using ZR_Core::Interfaces::ILootContainer;

// Draws from the generator that the first test seeds, so an added or removed call changes how the
// battle of a given seed goes.
bool Chance(double fraction) { return RandomUtils::GetRandomNumber() < fraction; }

/// Sends random commands that players, bots and screens may send at any time.
class RandomCommands {
public:
    // The session itself serves as both listeners, the one for bots and the one for input.
    explicit RandomCommands(SingleBattleSession& session)
        : m_session(session), m_battle(*session.BattleController), m_bots(session), m_input(session) {}

    void SendRandomCommand() {
        // The list is built anew for each command because humans die and appear during the battle.
        // If nobody is alive, the player commands below are left out too.
        const auto humans =
            m_battle.CharacterManager->Humans().FindAll([](const auto& human) { return !human->Dead(); });
        if (humans.empty()) return;
        CharacterHuman& human = *RandomUtils::GetRandomElement(humans);
        // An entry listed twice is drawn twice as often: SetTarget and PressButton have 2 chances
        // in 11, the others 1 in 11.
        static constexpr auto FighterCommands = {
            &RandomCommands::SetTarget,   &RandomCommands::SetTarget,   &RandomCommands::Walk,
            &RandomCommands::PressButton, &RandomCommands::PressButton, &RandomCommands::UseAbility,
            &RandomCommands::UseGlyph,    &RandomCommands::RobHouse,    &RandomCommands::UseFatality,
            &RandomCommands::SetLock,     &RandomCommands::DropGrail};
        (this->*RandomUtils::GetRandomElement(FighterCommands))(human);
        static constexpr auto PlayerCommands = {&RandomCommands::ChangeSoul, &RandomCommands::VoteToSurrender,
                                                &RandomCommands::SendSignal};
        // The player is drawn independently of the human above, so a player whose hero is dead can
        // still vote, signal or change soul.
        SessionInfoPlayer& player = *RandomUtils::GetRandomElement(m_session.SessionInfoPlayers);
        if (Chance(0.05)) (this->*RandomUtils::GetRandomElement(PlayerCommands))(player);
    }

private:
    static Vector3f RandomPoint() {
        return {RandomUtils::GetRandomNumber(-20.0f, 20.0f), 0, RandomUtils::GetRandomNumber(-40.0f, 40.0f)};
    }
    void SetTarget(CharacterHuman& human) {
        // The draw is from all registered targets, whether or not they suit this human;
        // CanSetTarget below sorts out what the game forbids.
        ITarget& target = *RandomUtils::GetRandomElement(m_battle.TargetController->Targets.Values());
        if (human.IsNPC() && target.TargetType() != TargetType::Character) return; // NPCs don't use objects
        if (m_session.CanSetTarget(human, &target)) m_bots.OnSetTarget(human, base::Ref(&target), {}, Chance(0.8));
    }
    void Walk(CharacterHuman& human) {
        if (m_session.CanSetTarget(human)) m_input.OnSetPointTarget(human, RandomPoint(), /*run*/ true);
    }
    void PressButton(CharacterHuman& human) {
        using enum CharacterAction;
        // No check comes first, so an action may get 1 or 0 several times in a row, or 0 without
        // an earlier 1.
        m_bots.OnSetState(human, RandomUtils::GetRandomElement(std::array{Attack1, Attack2, Block, Strafe, DropFire}),
                          Chance(0.7) ? 1 : 0);
    }
    void UseAbility(CharacterHuman& human) {
        if (human.Abilities.empty()) return;
        auto& ability = *RandomUtils::GetRandomElement(human.Abilities);
        if (ability.CanActivate()) m_bots.OnActivateAbility(human, ability);
    }
    void UseFatality(CharacterHuman& human) {
        if (human.Fatality && human.Fatality->CanActivate()) m_input.OnActivateFatality(human);
    }
    void UseGlyph(CharacterHuman& human) {
        // The locket is looked up by account among the players, so other humans must be turned
        // away before that.
        if (!human.IsPlayer()) return;
        const auto& locket = m_session.PlayersGameplayInfo[human.AccountID()]->Locket;
        const int32_t slot = RandomUtils::GetRandomNumber(0, locket.Count());
        // The slot is compared with the count before it is used as an index, because an empty
        // locket has no valid slot. A slot may also hold no glyph.
        if (slot < locket.Count() && locket[slot] && locket[slot]->CanActivate())
            m_bots.OnActivateGlyph(human, *locket[slot], slot);
    }
    void RobHouse(CharacterHuman& human) {
        const auto& houses = m_battle.RobBuildingController->RobBuildings();
        // An element can't be drawn from an empty list, so this must come before the draw. The
        // list shrinks to nothing once no house is left to rob.
        if (human.IsNPC() || houses.empty()) return;
        RobBuilding& house = *RandomUtils::GetRandomElement(houses);
        if (m_battle.RobBuildingController->IsCanRobBuilding(human, house)) m_bots.OnMoveToRobBuilding(human, house);
    }
    void SetLock(CharacterHuman& human) { m_input.OnKeyboardGamepadLockInput(human, Chance(0.5)); }
    void DropGrail(CharacterHuman& human) {
        if (human.IsHaveGrail()) m_bots.OnDropGrail(human);
    }

    void ChangeSoul(SessionInfoPlayer& player) {
        const auto& souls = *m_battle.ChangeSoulController;
        // Takes the first companion that the game allows and stops there, since the player's soul
        // moves with that call. Without such a companion nothing is sent.
        for (const auto& companion : player.AIs())
            if (souls.CanChangeSoul(player, *companion)) return m_bots.OnChangeSoul(player, *companion);
    }
    // The vote is drawn anew each time, so a no can follow an earlier yes by the same player.
    void VoteToSurrender(SessionInfoPlayer& player) { m_session.SetCharacterSurrender(player, Chance(0.3)); }
    void SendSignal(SessionInfoPlayer& player) {
        auto& actions = *m_battle.MapActionController;
        if (actions.CanAddMapAction(player.AccountID))
            actions.DoMapAction(MapActionType::Attack, ZR_Core::MessageIntentKind::EntireTeam, RandomPoint(),
                                player.AccountID, -1);
    }

    SingleBattleSession& m_session;
    ::BattleController& m_battle;
    ICharacterBehaviourListener& m_bots;
    IInputControllerListener& m_input;
};

// Amounts are signed so that they can be taken off again with a sign of -1. Materials and runes
// are sums over all kinds, so a comparison does not notice one kind exchanged for another. The
// stream operator makes a failed comparison readable.
struct LootAmount {
    int64_t Silver = 0, Gold = 0, Materials = 0, Runes = 0;

    static LootAmount LootIn(const ILootContainer& container) {
        return {container.SilverCount, container.GoldCount, SumOf(container.Materials), SumOf(container.Runes)};
    }
    void Add(const LootAmount& other, int32_t sign = 1) {
        Silver += sign * other.Silver;
        Gold += sign * other.Gold;
        Materials += sign * other.Materials;
        Runes += sign * other.Runes;
    }
    bool operator==(const LootAmount&) const = default;
    friend std::ostream& operator<<(std::ostream& out, const LootAmount& goods) {
        return out << goods.Silver << " silver, " << goods.Gold << " gold, " << goods.Materials << " materials, "
                   << goods.Runes << " runes";
    }
};

/// Counts loot, deaths, kills and burned ships itself, and compares them with the game's own numbers.
class BattleAccounting {
public:
    // Must run when the battle's first loot exists and before anything is dropped or found. The
    // starting total is taken here; from then on the handlers adjust m_createdLoot so that it
    // stays equal to what TotalLoot finds.
    explicit BattleAccounting(SingleBattleSession& session) : m_session(session), m_battle(*session.BattleController) {
        for (const auto& object : m_battle.InteractivObjectManager->Objects) {
            if (const auto* bag = dynamic_cast<LootObject*>(object.Get()))
                m_containedLoot[bag->UID()] = LootAmount::LootIn(*bag);
            if (const auto* grail = dynamic_cast<Grail*>(object.Get()))
                m_containedLoot[grail->UID()] = GrailLoot(*grail);
        }
        m_createdLoot = TotalLoot();
        // A new bag counts in full. If it holds 30 silver that a dead player lost, the next
        // handler takes 30 off again, as that silver has only moved and the total must not change.
        m_events.Add(m_battle.LootController->EventLootObjectDropped, [this](LootRespawnData& bag) {
            m_containedLoot[bag.UID] = LootAmount::LootIn(bag);
            m_createdLoot.Add(LootAmount::LootIn(bag));
        });
        // The player's silver is now in a bag, which the event above has already counted.
        m_events.Add(m_battle.LootController->EventCharacterDroppedSilverOnDead,
                     [this](Character&, const PunchInfo&, int32_t lost) { m_createdLoot.Silver -= lost; });
        m_events.Add(m_battle.LootController->EventLootObjectCollected,
                     [this](auto&, LootObject& bag) { CountBonus(bag.UID(), LootAmount::LootIn(bag)); });
        m_events.Add(m_battle.CharacterManager->EventCharacterDead,
                     [this](Character& victim, const PunchInfo& punch) { OnDead(victim, punch); });
        // Adds 1 for a ship that breaks before the decision and 0 afterwards. Ships are followed
        // from the list as it is now.
        for (const auto& ship : m_battle.DrakarManager->Objects)
            m_events.Add(ship->EventBreak, [this](auto&&...) { m_burnedShips += !IsDecided(); });
        m_humans.Start(*m_battle.CharacterManager, [this](CharacterHuman& human, Subscriptions& subscriptions) {
            subscriptions.Add(human.EventGrailCollected, [this](CharacterHuman&, Grail& grail) {
                // Before the decision the loot goes to the finder, so only the bonus changes the
                // total. Afterwards the finder gets nothing while TotalLoot stops counting the
                // received grail, so its whole loot must leave the expected total.
                IsDecided() ? m_createdLoot.Add(GrailLoot(grail), -1) : CountBonus(grail.UID(), GrailLoot(grail));
            });
            subscriptions.Add(human.EventLootObjectCollected, [this](Character&, LootObject& bag) {
                if (IsDecided()) m_createdLoot.Add(LootAmount::LootIn(bag), -1);
            });
            subscriptions.Add(human.EventEnteredBuilding, [this](Character&, RobBuilding& house) {
                const auto* lootEvent = dynamic_cast<const ZR_Core::Rob::LootRobbingEvent*>(house.RobbingEvent.Get());
                // TotalLoot drops a house's loot once robbing starts. After the decision no player
                // receives it, so it is taken off here as well.
                if (lootEvent && IsDecided()) m_createdLoot.Add(LootAmount::LootIn(*lootEvent), -1);
            });
        });
    }
    // The handlers on the humans use this object, so they are removed before its members are
    // destroyed.
    ~BattleAccounting() { m_humans.Stop(); }

    void Check() const {
        // The left side is gathered from the battle as it stands now, the right side was built up
        // from events. Loot counted twice or lost on the way makes them differ.
        EXPECT_EQ(TotalLoot(), m_createdLoot);

        // Sums one kind of action over all statistics entries.
        const auto total = [this](StatisticsActionType type) {
            int64_t sum = 0;
            for (const auto& item : m_battle.StatisticsController->Items()) sum += (*item)[type];
            return sum;
        };
        EXPECT_EQ(total(StatisticsActionType::TotalDeaths), m_deaths);
        EXPECT_EQ(total(StatisticsActionType::TotalKills), m_kills);
        EXPECT_EQ(total(StatisticsActionType::TotalKilledNPC), m_killedVillagers);
        // The summaries per account are a second source for the same numbers and must agree with
        // the events too.
        int32_t kills = 0, deaths = 0;
        for (const auto& [account, player] : m_session.SessionInfoPlayersByAccountID) {
            const auto summary = m_battle.BattleStatisticsController->GetBattleStatisticsDescForAccount(account);
            kills += summary.Kills;
            deaths += summary.Deaths;
        }
        EXPECT_EQ(kills, m_kills);
        EXPECT_EQ(deaths, m_deaths);
        EXPECT_EQ(total(StatisticsActionType::TotalDrakarsBurns), m_burnedShips);

        const ScoreController& scores = *m_battle.ScoreController;
        for (const TeamType team : {TeamType::Team1, TeamType::Team2}) {
            int32_t playerScores = 0;
            for (const auto& [account, player] : m_session.GetTeam(team).Players)
                playerScores += scores.GetTotalScoreByAccount(account);
            EXPECT_EQ(scores.GetScoresByTeam(team), playerScores);
            // With a time of 0 the total after the battle must add nothing to what the players
            // scored.
            EXPECT_EQ(scores.GetTotalScoreByTeamAfterBattleTime(team, 0), playerScores);
        }
    }
    int32_t Deaths() const { return m_deaths; }

private:
    static LootAmount GrailLoot(const Grail& grail) { return {grail.SilverCount, grail.GoldCount}; }

    /// Returns all loot in houses and bags and all that belongs to players, without the bonuses of robbers' effects.
    LootAmount TotalLoot() const {
        LootAmount sum;
        const auto& loot = *m_battle.LootController;
        // The values follow the order of the fields: silver, gold, materials, runes. A swapped
        // pair would compile without complaint.
        for (const auto& [account, player] : m_session.SessionInfoPlayersByAccountID)
            sum.Add({loot.GetCountTotalSilver(account), loot.GetCountTotalGold(account),
                     loot.GetTotalCollectedMaterialsCount(account), loot.GetTotalCollectedRunesCount(account)});
        for (const auto& object : m_battle.InteractivObjectManager->Objects) {
            if (const auto* bag = dynamic_cast<LootObject*>(object.Get())) sum.Add(LootAmount::LootIn(*bag));
            const auto* grail = dynamic_cast<Grail*>(object.Get());
            // Once the grail is received, its loot is part of a player's total and would be
            // counted twice here.
            if (grail && grail->CurrentState != Grail::State::GrailReceive) sum.Add(GrailLoot(*grail));
        }
        const auto& houses = *m_battle.RobBuildingController;
        // A house may stand in either list depending on how far its robbing has come, so both are
        // searched.
        for (const auto* list : {&houses.RobBuildings(), &houses.RobbedBuildings()})
            for (const auto& house : *list) {
                const auto* lootEvent = dynamic_cast<const ZR_Core::Rob::LootRobbingEvent*>(house->RobbingEvent.Get());
                if (!lootEvent) continue;
                // From the Robbing state on, the loot is counted with the player instead of the
                // house.
                if (house->CurrentState < ZR_Core::Rob::RobbingState::Robbing) sum.Add(LootAmount::LootIn(*lootEvent));
                // What a robber's effects add has no event that would raise m_createdLoot, so it
                // is taken off here. A house of 50 silver with 5 extra leaves the player with 55,
                // and 55 - 5 is the 50 counted before the robbery.
                sum.Add({lootEvent->ExtraCardSilverCount, lootEvent->ExtraCardGoldCount,
                         lootEvent->ExtraCardMaterialCount, lootEvent->ExtraCardRuneCount},
                        -1);
            }
        return sum;
    }
    /// Counts the bonus that the finder's effects have added to the loot.
    void CountBonus(uint32_t uid, const LootAmount& found) {
        // For a bag created with 100 silver and found with 110, this adds 110 and takes off 100,
        // so the expected total grows by 10. The lookup throws if the creation of the bag or grail
        // was not recorded.
        m_createdLoot.Add(found);
        m_createdLoot.Add(m_containedLoot.at(uid), -1);
    }
    /// True if the battle has been won: nothing that happens afterwards counts, and loot that is found then is lost.
    bool IsDecided() const { return IsAnyFinish(m_session.SessionState()); }
    void OnDead(const Character& victim, const PunchInfo& punch) {
        if (IsDecided()) return;
        // A kill needs an enemy that is no NPC and not the victim itself. A hero who dies by his
        // own hand or by a villager's thus adds a death but no kill.
        const bool isByHero = punch.m_enemy && !punch.m_enemy->IsNPC() && punch.m_enemy.Get() != &victim;
        // Villagers are counted apart: their deaths don't enter m_deaths, and they count only when
        // a hero killed them.
        if (victim.IsNPC()) {
            m_killedVillagers += isByHero;
        } else {
            m_deaths++;
            m_kills += isByHero;
        }
    }

    SingleBattleSession& m_session;
    ::BattleController& m_battle;
    std::map<uint32_t, LootAmount> m_containedLoot; // by the UID of the bag or grail, at the time of its creation
    // The loot that TotalLoot should find at this moment; despite its name it also goes down when
    // loot is lost.
    LootAmount m_createdLoot;
    int32_t m_deaths = 0, m_kills = 0, m_killedVillagers = 0, m_burnedShips = 0;
    Subscriptions m_events;
    RegistrySubscriber<CharacterHuman> m_humans;
};

/// Whatever commands are sent, nothing may be counted twice, and no loot may vanish. Environment: BATTLES is the number
/// of battles, SEED the first seed.
TEST(RandomBattles, CountEverythingOnce) {
    constexpr float Seconds = 30;
    // The battle advances in steps of a thirtieth of a second.
    TrainingBattle program(1.0f / 30);
    program.Village.TotalBattles = 100; // newcomers have only one hero at a time
    int32_t deaths = 0;
    const int first = EnvironmentNumber("SEED", 1);
    // Stops after the first battle with a failure, so that the trace below names the seed that
    // caused it.
    for (int seed = first; seed < first + EnvironmentNumber("BATTLES", 20) && !testing::Test::HasFailure(); seed++) {
        // Failures inside the loop carry this text, which gives the environment settings that
        // repeat this battle alone.
        SCOPED_TRACE("SEED=" + std::to_string(seed) + " BATTLES=1");
        // Seeding comes before BeginBattle so that random choices made while the battle is set up
        // follow the seed too.
        RandomUtils::Seed(static_cast<uint32_t>(seed));
        program.BeginBattle({.BattleTime = Seconds, .VillagerCount = 10});
        try {
            // Both helpers live inside the try block, so they are destroyed, and their handlers
            // removed, before EndBattle below.
            BattleAccounting accounting(*program.Battle);
            RandomCommands commands(*program.Battle);
            program.RunUntil(Seconds, [&] {
                commands.SendRandomCommand();
                // Never asks to stop, so the battle runs for its full time.
                return false;
            });
            accounting.Check();
            deaths += accounting.Deaths();
        } catch (...) {
            // An exception becomes a failure with the seed in its trace, and the battle is still
            // ended properly.
            ADD_FAILURE() << base::ErrorText(std::current_exception());
        }
        program.EndBattle();
        EXPECT_THAT(program.Errors, testing::IsEmpty());
        EXPECT_THAT(program.LoggedErrors, testing::IsEmpty());
    }
    // Without a single death the comparisons of kills and deaths would only match zero with zero
    // and prove little.
    EXPECT_GT(deaths, 0);
}

/// Changes the arena as scenarios may do at any time.
void DisturbArena(SingleBattleSession& session) {
    ::BattleController& battle = *session.BattleController;
    const auto& humans = battle.CharacterManager->Objects;
    // The cast gives access to the scenario, which the session's own type of scene controller does
    // not offer here.
    auto& scenario = static_cast<Vevozu::Engine::SceneController&>(*session.SceneController).Scenario();
    switch (RandomUtils::GetRandomNumber(0, 4)) {
    case 0: return scenario.ResetAllBuildings();
    case 1: return InteractivObjectManagerExtensions::OpenAllGates(*battle.InteractivObjectManager);
    case 2:
        // The battle may be without any characters at this moment, and then there is nobody to
        // draw.
        if (!humans.empty())
            battle.CharacterManager->Despawn(*RandomUtils::GetRandomElement(humans), /*forceDespawn*/ true);
        return;
    default:
        const RespawnPoint& point = *RandomUtils::GetRandomElement(scenario.Settings->_respawnPoints);
        // Points for players are passed over, so some calls change nothing.
        if (point.IsForPlayers()) return;
        CharacterRespawnData villager = point.ToRespawnData();
        session.RespawnControllerServer()->RespawnNPC(villager);
    }
}

/// Runs the complete game, with all screens. LENGTH in the environment sets the number of seconds.
struct RandomGameTest : WholeBattle {};
TEST_F(RandomGameTest, SurvivesRandomCommands) {
    WaitUntilLoaded();
    // Commands make sense once the battle itself has begun, so the test allows 10 seconds for that
    // state to be reached.
    EXPECT_TRUE(RunUntil(10, [] { return IsBattleInState(BattleSessionState::Battle); }));
    // A cast to a reference throws if the program runs another kind of session, so the test ends
    // here instead of going on with a wrong object.
    auto& session = dynamic_cast<SingleBattleSession&>(*GameProgram().Session());
    RandomCommands commands(session);
    RunUntil(EnvironmentNumber("LENGTH", 30), [&] {
        commands.SendRandomCommand();
        // About one call in fifty changes the arena, in between the commands.
        if (Chance(0.02)) DisturbArena(session);
        // Stops early when the battle is over. That is no failure, so the result of RunUntil is
        // not checked.
        return !IsBattleInState(BattleSessionState::Battle);
    });
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
