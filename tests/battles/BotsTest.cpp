/*
 * Tests how bots, companions and NPCs behave in a small simulated battle without a client. The
 * fixture builds the battle, starts the managers and passes the decisions of the bots through a
 * listener straight back into the session and the characters. Tests add characters, ships and
 * fires with the helpers, then let time pass with RunUntil until something expected happens or the
 * time is over. Bots must be initialised before they tick, and they are shut down before the
 * distributor that was started ahead of them.
 */
#include "arena/bots/SessionController.h"
#include "engine/Headless.h"
#include "game/battle/Fight.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/targeting/Distributor.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/characters/TargetTerrain.h"

#include <gmock/gmock.h>

namespace Vevozu::Engine::AI {
namespace {

/// Immediately does what bots decide, like the session of a local battle.
struct DirectBehaviourListener : ICharacterBehaviourListener {
    void OnRespawnPlayer(SessionInfoPlayer&, DrakarCharacter&, int32_t) override {}
    void OnChangeSoul(SessionInfoPlayer&, SessionInfoAI&) override {}
    void OnMoveToRobBuilding(CharacterHuman&, RobBuilding&) override {}
    void OnActivateAbility(CharacterHuman& character, Ability& ability) override {
        // The count covers the requests of all bots in the test, not those of one character.
        UsedAbilityCount++;
        GameProgram().Session()->ActivateAbility(character, ability);
    }
    void OnActivateGlyph(CharacterHuman&, Glyph&, int32_t) override {}
    void OnSetState(CharacterHuman& character, CharacterAction action, float value) override {
        // A value of 0 releases an action, so only other values count as pressed. The set only
        // grows, and thus tells what was pressed at any time in the test.
        if (value != 0) PressedActions.insert(action);
        character.StateController().SetState(action, value);
    }
    void OnSetTarget(CharacterHuman& character, const base::Ref<ITarget>& target, Vector3f point, bool run) override {
        // The session takes the last two arguments in the opposite order.
        GameProgram().Session()->SetTarget(character, target, run, point);
    }
    void OnSetIsRunToTarget(CharacterHuman& character, bool run) override {
        character.Locomotion().ModeNormal->RunToTarget(run, /*hostTime*/ -1, /*isResetTarget*/ false);
    }
    void OnSetMove(CharacterHuman&, float, float, bool) override {} // bots move the character themselves
    void OnCharacterNeedRotateToTarget(CharacterHuman& character, bool isNeeded) override {
        character.Locomotion().ModeNormal->NeedRotateToTargetInStand = isNeeded;
    }
    void OnSetMovementSpeedCoef(CharacterHuman& character, float coefficient) override {
        character.Locomotion().SetMovementSpeedCoef(coefficient);
    }
    void OnDropGrail(CharacterHuman&) override {}
    void OnCharacterEnabled(Character& character, bool isEnabled) override { character.SetActive(isEnabled); }
    void OnHitImmunityChanged(CharacterHuman&, float, float) override {}

    std::set<CharacterAction> PressedActions;
    int32_t UsedAbilityCount = 0;
};

struct NoPhysics : ZR_Core::Interactive::IPhysicInteractiv {
    void Init() override {}
    void DeInit() override {}
};

struct BotsTest : engine::Headless {
    BotsTest() {
        Field.Session()->SetSessionState(BattleSessionState::Battle);
        ChooseBots(ZR_Core::BotDifficultyType::Normal);
        // Both factories are subscribed before any test adds a fireplace or a ship, so that these
        // get the simple bodies of this fixture.
        Factories.Add(InteractiveObject::CreateControllerFunc,
                      [this](InteractiveObject& object, auto&) { object.Controller = &Body; });
        Factories.Add(Drakar::CreateControllerFunc, [this](Drakar& ship, auto&) { ship.Controller = &Hull; });
        Field.Battle().ChangeSoulController->Init(Field.Battle());
        Field.Battle().Distributor->Init(Field.Battle());
        Bots->Init(Field.Battle());
        Bots->SetListener(Listener);
    }
    ~BotsTest() override {
        // The shutdown goes in reverse order: first the bots, then the distributor.
        Bots->DeInit();
        Field.Battle().Distributor->DeInit();
    }
    /// Sets the difficulty of the bots in this battle's league.
    void ChooseBots(ZR_Core::BotDifficultyType difficulty) {
        // The level comes from a shared manager, so a change may outlast the test that made it.
        // The constructor therefore sets the normal difficulty each time, and tests that need
        // harder bots choose them afterwards.
        const auto level = ZR_Core::Managers::BalanceManager::Instance().GetBattleLevel(Field.Session()->BattleLevel);
        const_cast<ZR_Core::BattleLevelDesc&>(*level).DifficultyType = difficulty;
    }
    /// Adds a bot that does little damage, so that its fights last for a while.
    CharacterHuman& AddBot(TeamType team, Vector3f position) {
        CharacterRespawnData data =
            Field.MakeRespawnData(CharacterViewType::Swordsman, team, position, Vector3f::forward, 30);
        // The number grows with the players in the session, so each new bot gets its own account:
        // 1 in an empty session, 2 after one ship or bot was added.
        data.AccountID = 1 + Field.Session()->SessionInfoPlayers.Count();
        data.ControlType = CharacterControlType::Bot;
        const auto player = base::Make<SessionInfoPlayer>(/*isBot*/ true, data.AccountID, team, /*maxSlots*/ 1);
        // The session's entry is linked to the UID and registered first, and only then is the
        // character spawned with the same data.
        player->SetCharacterUID(data.UID);
        Field.Session()->AddSessionInfoPlayer(player, base::Make<AccountGameplayInfo>());
        return Field.Spawn(data);
    }
    /// Adds another hero of the player who controls `master`.
    CharacterHuman& AddCompanion(CharacterHuman& master, Vector3f position, CompanionMode mode) {
        CharacterRespawnData data =
            Field.MakeRespawnData(CharacterViewType::Swordsman, master.TeamUID(), position, Vector3f::forward);
        data.ControlType = CharacterControlType::PlayerAI;
        // The shared account is what ties the companion to its master. It is registered as an AI
        // entry and not as a further player.
        data.AccountID = master.AccountID();
        data.SelectedAIMode = mode;
        const auto info = base::Make<SessionInfoAI>();
        info->AccountID = data.AccountID;
        info->TeamUID = data.TeamUID;
        info->SetCharacterUID(data.UID);
        Field.Session()->AddSessionInfoAI(info);
        return Field.Spawn(data);
    }
    /// The player continues as their companion, and their hero becomes the companion.
    void SwitchHero(const CharacterHuman& hero, const CharacterHuman& companion) {
        // The casts to references throw if the roles are confused: the first hero must be the
        // player's own, the second one led by the AI.
        Field.Battle().ChangeSoulController->ChangeSoul(dynamic_cast<SessionInfoPlayer&>(*hero.SessionInfo),
                                                        dynamic_cast<SessionInfoAI&>(*companion.SessionInfo));
    }
    /// Adds a knight. Most other NPCs would do nothing until a team sees them.
    CharacterHuman& AddNpc(Vector3f position, const NPCConfigurationData& config) {
        CharacterRespawnData data =
            Field.MakeRespawnData(CharacterViewType::Lancelot, TeamType::Neutral, position, Vector3f::forward);
        data.ControlType = CharacterControlType::NPC;
        data.NPCConfig = config;
        return Field.Spawn(data);
    }
    static float Distance(const CharacterHuman& character, Vector3f point) {
        return Vector3f::Distance(character.Position(), point);
    }
    Fireplace& AddFireplace(Vector3f position) {
        ZR_Core::Interactive::FireplaceRespawnData data;
        data.UID = NoUID;
        data.Position = position;
        // The fire has to burn, as bots come to it for a torch.
        data.IsBurning = true;
        return dynamic_cast<Fireplace&>(*Field.Battle().InteractivObjectManager->Create(data));
    }
    /// Adds the ship of a bot that never joins.
    Drakar& AddShip(TeamType team, Vector3f position) {
        // Account 900 is far above the small numbers that AddBot hands out, so they don't collide.
        // It is fixed, so a second ship in the same test would have the same owner account.
        const auto owner = base::Make<SessionInfoPlayer>(/*isBot*/ true, 900, team, /*maxSlots*/ 1);
        Field.Session()->AddSessionInfoPlayer(owner, base::Make<AccountGameplayInfo>());
        DrakarRespawnData data;
        data.UID = NoUID;
        data.Position = position;
        data.AccountID = owner->AccountID;
        Drakar& ship = *Field.Battle().DrakarManager->Create(data);
        // Hits on the ship are announced by this event, and the fixture applies them at once.
        ship.EventMPTakeHit += [](Punchable& victim, PunchInfo& hit) { victim.TakeHit(hit); };
        return ship;
    }
    /// Fire harms ships as bleeding harms characters.
    static bool IsBurning(const Drakar& ship) { return ship.HealthController->IsBleeding(); }
    template <class Until> bool RunUntil(float seconds, Until condition) {
        // The condition is tested before the first step, so nothing runs if it already holds. It
        // is evaluated again for the result, which includes the effect of the very last step, and
        // so it should have no side effects.
        for (float end = Field.Now + seconds; Field.Now < end && !condition();) {
            Field.Run(Fight::Step);
            Field.Battle().InteractivObjectManager->Tick();
            Field.Battle().DrakarManager->Tick();
            Field.Battle().Distributor->Tick();
            // Bots think last, on the basis of the state that the fight and the managers have just
            // reached. What they decide takes effect from the next step on.
            Bots->Tick();
        }
        return condition();
    }

    Fight Field;
    NoPhysics Body;
    // Hull is constructed from Water, so Water must stay in front of it. Factories follows both
    // bodies and is therefore destroyed before the objects its functions refer to.
    FlatGround Water;
    FlatBody Hull{Water, {}, Quaternion::identity};
    Subscriptions Factories;
    DirectBehaviourListener Listener;
    base::Ref<BehaviourManager> Bots = base::Make<BehaviourManager>();
};

TEST_F(BotsTest, FindEachOtherAndFightUntilOneIsDead) {
    ChooseBots(ZR_Core::BotDifficultyType::Hard); // easier bots seldom block
    CharacterHuman& firstBot = AddBot(TeamType::Team1, {});
    CharacterHuman& secondBot = AddBot(TeamType::Team2, {0, 0, 9});
    // Each bot is made visible to the other's team, so the test is about fighting and not about
    // scouting.
    firstBot.SetDetected(TeamType::Team2);
    secondBot.SetDetected(TeamType::Team1);
    EXPECT_TRUE(RunUntil(10, [&] { return firstBot.Target() == &secondBot && secondBot.Target() == &firstBot; }));
    EXPECT_TRUE(RunUntil(120, [&] { return firstBot.Dead() || secondBot.Dead(); }));
    // The actions of both bots are collected together, so one of them alone may have done the
    // blocking or strafing.
    EXPECT_THAT(Listener.PressedActions,
                testing::IsSupersetOf({CharacterAction::Attack1, CharacterAction::Block, CharacterAction::Strafe}));
    EXPECT_GT(Listener.UsedAbilityCount, 0);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(BotsTest, BringFireToTheShipsOfTheEnemy) {
    Fireplace& fire = AddFireplace({8, 0, 0});
    Drakar& ship = AddShip(TeamType::Team2, {0, 0, 25});
    CharacterHuman& bot = AddBot(TeamType::Team1, {});
    // The errand is checked in two stages, so a failure tells whether the bot never got a torch or
    // never reached the ship. The distance to the current goal is printed to show how far it came.
    EXPECT_TRUE(RunUntil(20, [&] { return bot.MainWeapon() && bot.MainWeapon()->IsTorch(); }))
        << Distance(bot, fire.Position());
    EXPECT_TRUE(RunUntil(60, [&] { return IsBurning(ship); })) << Distance(bot, ship.Position());
}

TEST_F(BotsTest, ProtectTheirShipsFromEnemiesWithTorches) {
    ChooseBots(ZR_Core::BotDifficultyType::Hard); // only the best bots notice the torch in time
    const Drakar& ship = AddShip(TeamType::Team1, {0, 0, -40});
    AddFireplace({0, 0, 15});
    CharacterHuman& enemy = AddBot(TeamType::Team2, {0, 0, 18});
    // This has to stop the test on failure: without a torch in the enemy's hands, the wait for its
    // loss below would succeed at once. The guard is added only afterwards, so it can't disturb
    // the enemy at the fire.
    ASSERT_TRUE(RunUntil(20, [&] { return enemy.HasTorch(); }));
    CharacterHuman& guard = AddBot(TeamType::Team1, {20, 0, -15}); // too far away to meet the enemy by chance
    EXPECT_TRUE(RunUntil(20, [&] { return !enemy.HasTorch(); }));
    // The guard must be close when the torch is lost, which shows that it went to meet the enemy.
    EXPECT_LT(Distance(guard, enemy.Position()), 4);
    // Here the wait is expected to run out: for 3 more seconds the ship must not catch fire.
    EXPECT_FALSE(RunUntil(3, [&] { return IsBurning(ship); }));
}

TEST_F(BotsTest, CompanionsFollowOrStayAsTheirModeSays) {
    CharacterHuman& master = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    // Both companions start 10 away from the master and differ only in direction and mode, so the
    // mode decides who comes.
    CharacterHuman& follower = AddCompanion(master, {0, 0, 10}, CompanionMode::Aggressive);
    CharacterHuman& guard = AddCompanion(master, {10, 0, 0}, CompanionMode::Defensive);
    EXPECT_TRUE(RunUntil(10, [&] { return Distance(follower, {}) < 4; })) << Distance(follower, {});
    // This is checked after the follower has arrived, so the guard had just as much time to leave
    // its place.
    EXPECT_LT(Distance(guard, {10, 0, 0}), 1);
}

/// The companion starts between its master and the camera, which is behind the master.
TEST_F(BotsTest, CompanionsDontHideTheirMaster) {
    CharacterHuman& master = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& companion = AddCompanion(master, {0, 0, -2}, CompanionMode::Aggressive);
    // The companion starts at X = 0, exactly behind the master, and may step aside to either side.
    EXPECT_TRUE(RunUntil(10, [&] { return std::abs(companion.Position().X) > 1; })) << companion.Position().ToString();
}

TEST_F(BotsTest, OthersCanAttackAnEnemyWhenThePlayerLeadsACompanionAway) {
    const auto& attackers = *Field.Battle().Distributor;
    // With a single place for attackers, one companion is enough to keep everybody else from the
    // enemy.
    Field.Battle().Distributor->OverrideMaxActiveOpponents(1);
    CharacterHuman& master = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& companion = AddCompanion(master, {2, 0, 2}, CompanionMode::Aggressive);
    CharacterHuman& enemy = Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 6}, -Vector3f::forward);
    Field.Session()->SetTarget(companion, base::Ref<ITarget>(&enemy), /*runToTarget*/ true);
    EXPECT_FALSE(attackers.CanBeActive(enemy)); // the companion is already attacking it
    SwitchHero(master, companion);
    // The player now leads the former companion and sends it to a point on the ground behind. No
    // time passes before the next check, so the place must become free through these calls alone
    // and not through a later tick.
    Field.Session()->SetTarget(companion, base::Make<TargetTerrain>(Vector3f(0, 0, -20)), /*runToTarget*/ true);
    EXPECT_TRUE(attackers.CanBeActive(enemy));
}

/// The player holds the aim key while switching to the other hero.
TEST_F(BotsTest, AHeroWhoWasAimingRunsToEnemiesAsACompanion) {
    CharacterHuman& master = Field.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    const CharacterHuman& companion = AddCompanion(master, {3, 0, 0}, CompanionMode::Aggressive);
    CharacterHuman& enemy = Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 6}, -Vector3f::forward);
    enemy.SetDetected(TeamType::Team1);
    // Aiming is switched on before the change of heroes and never switched off by the test, so the
    // old hero becomes a companion with the key still held.
    Field.Session()->GamepadLockMode(master, /*lockModeActive*/ true);
    Field.Session()->SetTarget(master, base::Ref<ITarget>(&enemy), /*runToTarget*/ true);
    SwitchHero(master, companion);
    // The former hero starts 6 away from the enemy, so getting closer than 3 requires it to run
    // there by itself.
    EXPECT_TRUE(RunUntil(10, [&] { return Distance(master, enemy.Position()) < 3; }))
        << Distance(master, enemy.Position());
}

TEST_F(BotsTest, NpcsFollowTheirPathAndRunOnceToDefend) {
    const Vector3f wayEnd{6, 0, 6}, attackedPlace{-5, 0, 0};
    NPCConfigurationData config;
    // The path has a corner: 6 along X, then 6 along Z.
    config.WayPoints = {{}, {6, 0, 0}, wayEnd};
    config.DefenseGroupId = 7;
    CharacterHuman& guard = AddNpc({}, config);
    EXPECT_TRUE(RunUntil(30, [&] { return Distance(guard, wayEnd) < 1.5f; })) << guard.Position().ToString();
    // The number must equal the guard's DefenseGroupId, which is how the call finds the guard.
    Bots->ChangeDefenseTarget(7, attackedPlace);
    // The second alarm must be ignored. It lies far off in the opposite direction, so a guard that
    // obeyed it would move away from the first place, about 12.5 from the end of the path, and the
    // last check would fail.
    Bots->ChangeDefenseTarget(7, {50, 0, 0});
    EXPECT_TRUE(RunUntil(30, [&] { return Distance(guard, attackedPlace) < 4.5f; })) << guard.Position().ToString();
}

}
}
