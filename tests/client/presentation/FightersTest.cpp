/*
 * Runs a battle of bots through the fixture's frames and compares what is drawn with the battle's
 * logic: poses, feet, gore, thrown weapons, dead bodies, shock chains, a hawk, target outlines and
 * flags. A test usually finds a visible character first, then changes the logic or raises one of
 * its events, runs frames and inspects the renderer. Objects that the frame loop doesn't drive
 * here, such as the hawk, the target outline and the input renderer, are ticked by the tests
 * themselves. Time limits are counted in frames of 1/30 s.
 */
#include "client/presentation/FightersTest.h"

#include "client/presentation/characters/HawkController.h"
#include "client/presentation/objects/shock/CharacterShockRenderer.h"
#include "client/presentation/selection/InputRenderer.h"
#include "client/presentation/weapons/WeaponsRenderer.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"

#include <gmock/gmock.h>

namespace {

TEST_F(FightersTest, FollowThePositionAndActionsOfTheirLogic) {
    FindVisibleCharacter();
    // Two seconds of battle, so that characters are in the middle of their actions rather than in
    // their first pose.
    RunFrames(60);
    int32_t visible = 0, clips = 0;
    for (const auto& character : Battle->BattleController->CharacterManager->Objects) {
        const CharacterRenderer& view = ShownCharacters->GetControllerItem(*character);
        if (!view.IsRenderVisible()) continue;
        visible++;
        EXPECT_LT(Vector3f::Distance(view.GetTransform().Position(), character->Position()), 0.01f);
        const CharacterTask& task = *character->Locomotion().TaskDispatcher().GetCurrentTask();
        const auto clip = view.Animation()->State(AnyStreamAsset::ExtractAssetName(task.CurrentArrow->AnimName()));
        // A task whose clip the animation doesn't have can't be compared. The counter below makes
        // sure that some clips were.
        if (!clip) continue;
        clips++;
        EXPECT_TRUE(clip->IsPlaying());
        // Clip and task may be on different rounds of a loop, so whole lengths are removed from
        // the difference. With a length of 1 s, a clip at 0.02 and a task at 0.98 differ by -0.96,
        // which becomes a delay of 0.04.
        const float delay = std::remainder(clip->Time - task.Time(), task.Length());
        EXPECT_LT(std::abs(delay), 0.1f) << task.GetName();
        const Vector3f hand = view.GetPositionByTag(CharacterTags::WeaponRight) - character->Position();
        EXPECT_LT(hand.magnitude(), 2.5f) << "the hand is near the body";
        EXPECT_GT(view.TagHead->Position().Y - view.GetTransform().Position().Y, 0.5f);
    }
    // Without these two checks, the test would pass if the loop had skipped every character.
    EXPECT_GT(visible, 0);
    EXPECT_GT(clips, 0);
}

/// Players watch others after they have lost their own hero.
TEST_F(FightersTest, ACharacterIsNotWatchedOnceItHasBeenRemoved) {
    // A handle becomes false once its object is destroyed, so it can be tested after the removal,
    // when a plain reference would dangle.
    const engine::Handle<CharacterRenderer> body(FindVisibleCharacter());
    CharacterHuman& watched = body->Character();
    CameraManager& cameras = BattleRenderer::Instance().CameraManager();
    cameras.SetTargetCharacter(base::Make<HumanCharacterCameraTarget>(watched));
    RunFrames(10);
    const auto& follow = *cameras.IntellectualCameraController();
    EXPECT_EQ(engine::As<CharacterRenderer>(follow.RenderPlayer()), body);
    Battle->DeregisterCharacter(watched, /*forceDespawn*/ true);
    EXPECT_TRUE(body) << "the body exists until the end of the frame";
    // The camera has to let go at once, while the body still exists, and not when the body is
    // destroyed.
    EXPECT_FALSE(follow.RenderPlayer());
    // The cameras are updated in the same frame, right after their target has left the battle,
    // which must work without a target.
    BattleRenderer::Instance().LateTick();
    RunFrames(10);
    EXPECT_FALSE(body);
}

/// A battle continues even if its rendering or its sounds fail.
TEST_F(FightersTest, RenderingErrorsDoNotEndTheBattle) {
    std::vector<bool> endsGame;
    // Records for each unhandled error whether its kind is fatal, that is, whether it would end
    // the game.
    const auto errors =
        base::Unhandled::Subscribe([&](auto kind, const auto&) { endsGame.push_back(base::IsFatal(kind)); });
    CharacterRenderer& fighter = FindVisibleCharacter();
    // With a delay of 0, the action is due in the next frame, where its exception comes from the
    // rendering and not from the battle.
    BattleRenderer::Instance().DelayRendererController.AddAction(0, [] { throw base::Exception("blood"); });
    RunFrames(1);
    // Without head and spine, the renderer can't show the death properly. The old pointers are
    // kept so that the fighter can be repaired before the fixture is torn down.
    const auto head = std::exchange(fighter.TagHead, nullptr);
    const auto spine = std::exchange(fighter.SpineBone, nullptr);
    Kill(fighter.Character());
    RunFrames(30);
    fighter.TagHead = head;
    fighter.SpineBone = spine;
    // Each(false) also holds for an empty list, so at least one error must have been recorded.
    EXPECT_GT(endsGame.size(), 0);
    EXPECT_THAT(endsGame, testing::Each(false));
    // The errors were intended. The fixture's destructor expects this list to be empty.
    Errors.clear();
}

// A planted foot hardly moves along the ground while the body runs on. If the animation didn't
// match the running speed, the foot would slide and have no slow frames at all.
TEST_F(FightersTest, PlaceTheirFeetOnTheGroundWithoutSliding) {
    struct FootTrack {
        Vector3f FootPosition;
        std::vector<float> Speeds; // along the ground, while the character runs
    };
    // The pointers serve only as keys and are never followed, so a renderer may disappear while
    // the frames are running.
    std::map<const CharacterRenderer*, FootTrack> feet;
    engine::SceneObject& camera = BattleRenderer::Instance().CameraManager().MainCamera->GetObject();
    camera.SetPosition({0, 14, -16}); // close enough to see characters that are still running to the fight
    camera.LookAt({});
    FindVisibleCharacter();
    for (int32_t i = 0; i < 300; i++) {
        RunFrames(1);
        for (const auto& renderer : ShownCharacters->CharacterRenderers) {
            const CharacterHuman& fighter = renderer->Character();
            const Vector3f position = renderer->LeftFootTag()->Position();
            FootTrack& foot = feet[renderer.Get()];
            // The exchange stores the new position and returns the one before. It happens even for
            // hidden or standing characters, so that the next offset still spans a single frame.
            const Vector3f offset = position - std::exchange(foot.FootPosition, position);
            if (renderer->IsRenderVisible() && fighter.Locomotion().State->IsMove())
                foot.Speeds.push_back(Vector3f(offset.X, 0, offset.Z).magnitude() / Step);
        }
    }
    int32_t runners = 0;
    for (auto& [renderer, foot] : feet) {
        // Forty frames are 1.3 s of running, enough for the foot to have touched the ground.
        // Shorter runs prove nothing.
        if (foot.Speeds.size() < 40) continue;
        runners++;
        std::ranges::sort(foot.Speeds);
        // The speed that 5 % of the frames stay below: of 100 sorted speeds, the one at index 5.
        // Taking the very slowest would let a single lucky frame pass the test.
        EXPECT_LT(foot.Speeds[foot.Speeds.size() / 20], 1) << "metres per second while the foot is on the ground";
    }
    EXPECT_GT(runners, 0);
}

// The solid mesh is taken away while the body shows gore and comes back when it is assembled, so
// the presence of Mesh tells which of the two is shown.
TEST_F(FightersTest, LoseTheirPartsAndAreWholeAgain) {
    CharacterRenderer& fighter = FindVisibleCharacter();
    CharacterMeshController& body = fighter.MeshController();
    ASSERT_FALSE(body.IsCharacterWithoutGore());
    const auto& solid = body.GetSolidMeshRenderers()[0];
    const auto countFlyingParts = [&] { return ShownCharacters->PartsHolder->ChildCount(); };
    EXPECT_TRUE(solid.SkinnedMeshRenderer->Mesh);
    EXPECT_LT(solid.SkinnedMeshRenderer->SimpleMesh->Vertices.size(), solid.SkinnedMeshRenderer->Mesh->Vertices.size());

    // Neither call may change the body: the first names a known gore but no part, the second a
    // part but an unknown gore.
    body.Disassemble("generic", CharacterPart::None, CharacterPart::None, CharacterPart::None);
    body.Disassemble("unknown", CharacterPart::Head, CharacterPart::None, CharacterPart::None);
    EXPECT_TRUE(!body.IsGore() && solid.SkinnedMeshRenderer->Mesh) << "no part was hit, or the body has no such gore";
    // Head and left arm are both cut off, but the arm is also hidden, so the head is the only part
    // that flies.
    body.Disassemble("generic", /*cutoff*/ CharacterPart::Head | CharacterPart::LeftArm,
                     /*precut*/ CharacterPart::None, /*hide*/ CharacterPart::LeftArm);
    EXPECT_TRUE(body.IsGore() && !solid.SkinnedMeshRenderer->Mesh);
    EXPECT_EQ(countFlyingParts(), 1) << "hidden parts don't fly";
    const float start = ShownCharacters->PartsHolder->Child(0).Position().Y;
    RunFrames(4);
    EXPECT_GT(ShownCharacters->PartsHolder->Child(0).Position().Y, start) << "the part flies up first";
    // The height is sampled in each of 90 frames, or 3 s, because a leap after the impact could be
    // over by the last one.
    float highest = start;
    for (int32_t i = 0; i < 90; i++) {
        RunFrames(1);
        highest = std::max(highest, ShownCharacters->PartsHolder->Child(0).Position().Y);
    }
    EXPECT_LT(highest, start + 1.5f) << "the part doesn't leap high when it hits the ground";

    // Assembling must also remove the part that is lying around, not just restore the mesh.
    body.Assemble();
    EXPECT_TRUE(!body.IsGore() && solid.SkinnedMeshRenderer->Mesh);
    EXPECT_EQ(countFlyingParts(), 0);
}

TEST_F(FightersTest, JavelinsStickInTheirTargetAndTorchesFallDown) {
    CharacterRenderer& fighter = FindVisibleCharacter();
    const auto& characters = Battle->BattleController->CharacterManager->Objects;
    // Any fighter except the target can throw. This needs at least two characters in the battle.
    CharacterHuman& thrower = *(characters[0].Get() == &fighter.Character() ? characters[1] : characters[0]);
    WeaponManager& weapons = *Battle->BattleController->WeaponManager;
    for (const auto type : {WeaponType::Javelin, WeaponType::Torch}) {
        // The reference keeps the weapon alive for the whole round, even after the battle has
        // removed it.
        const base::Ref<Weapon> weapon(
            weapons.CreateWeapon(EquipmentItemType::RightWeapon, WeaponInfo(NoUID, type), CharacterViewType::Strider)
                .Get());
        const auto view = BattleRenderer::Instance().WeaponsRenderer->GetRenderer(*weapon);
        const engine::SceneObject& object = view->GetObject();
        const auto opacity = [&] { return *view->Renderer()->Block().Find<float>("_Alpha"); };
        CharacterRenderer& throwerView = ShownCharacters->GetControllerItem(thrower);
        // Current and target value are the same, so the thrower's opacity doesn't drift while it
        // is being compared.
        throwerView.CurrentInvisibilityAlpha = throwerView.TargetInvisibilityAlpha = 0.4f;
        view->Attach(throwerView);
        EXPECT_EQ(opacity(), 0.4f);
        const Vector3f start = object.Position();

        const base::Ref<ITarget> target(&fighter.Character());
        weapon->ThrowingInfo =
            base::Make<ThrowingInfo>(*weapon, thrower, target, /*height*/ 1.f, /*throwDamage*/ 0.f, /*flyTime*/ 0.5f);
        // The throw is set up before the view is detached, so that the view leaves the hand as a
        // thrown weapon.
        weapon->SetThrowing(true);
        view->Detach();
        EXPECT_EQ(opacity(), 1) << "thrown weapons are visible, even if the character isn't";
        // Five frames are a third of the flight time of 0.5 s: the weapon has left the hand but
        // hasn't arrived. Its drawn object must stay close to the position in the logic.
        RunFrames(5);
        EXPECT_GT(Vector3f::Distance(object.Position(), start), 0.1f);
        EXPECT_LT(Vector3f::Distance(object.Position(), weapon->Position()), 0.5f);
        bool hasLanded = false;
        weapon->EventThrowingEnd += [&](ThrowingInfo&) { // before the thrown weapon is removed
            hasLanded = true;
            // A javelin becomes a child of the target's tag and moves along with it; a torch must
            // do neither.
            EXPECT_EQ(view->IsStuck(), type == WeaponType::Javelin);
            EXPECT_EQ(object.Parent() == fighter.TagTarget, type == WeaponType::Javelin);
        };
        // The handler's checks run only if the weapon lands, so the flag is tested as well. Sixty
        // frames are four times the flight time.
        for (int32_t i = 0; i < 60 && !hasLanded; i++) RunFrames(1);
        EXPECT_TRUE(hasLanded);
    }
}

// Follows a dead fighter through three stages: it falls, its character leaves the battle while the
// body remains, and at last the body is destroyed. Listeners must be told of every renderer that
// comes or goes.
TEST_F(FightersTest, BodiesStayForAWhile) {
    int32_t rendererCount = 0;
    const Handler<CharacterRenderer&> add = [&](CharacterRenderer&) { rendererCount++; },
                                      remove = [&](CharacterRenderer&) { rendererCount--; };
    CharacterRenderer& fighter = FindVisibleCharacter();
    ShownCharacters->StartCollection(add, remove);
    // No frame has run since the listeners were added, so the count comes from the renderers that
    // existed already. It is compared at the end, when StopCollection must have reported the
    // remaining ones as removed.
    const int32_t initialCount = rendererCount;
    CharacterHuman& victim = fighter.Character();
    const engine::Handle<CharacterRenderer> body(fighter);
    Kill(victim);
    EXPECT_TRUE(victim.Dead());
    const Vector3f position = fighter.GetTransform().Position();
    RunFrames(int32_t(0.7f / Step));
    EXPECT_LT(fighter.TagHead->Position().Y - position.Y, 0.6f) << "the fighter has fallen";
    // From here on, the victim is used only to look up its renderer, while the body is followed
    // through its handle.
    for (int32_t i = 0; i < 300 && ShownCharacters->GetRenderer<CharacterRenderer>(victim); i++) RunFrames(1);
    EXPECT_FALSE(ShownCharacters->GetRenderer<CharacterRenderer>(victim))
        << "the character was removed from the battle";
    ASSERT_TRUE(body);
    EXPECT_TRUE(body->PreparedForDeregister());
    EXPECT_LT(Vector3f::Distance(body->GetTransform().Position(), position), 3)
        << "the body stays where the character fell";
    // Chains are inactive unless there is a shock, so a search among active objects would miss
    // them.
    const auto chains = body->GetObject().GetInChildren<CharacterShockRendererVariant>(engine::Inactive::Included);
    ASSERT_TRUE(chains);
    chains->ActivateChains(/*isInstant*/ true, dynamic_cast<CharacterRendererHuman&>(*body));
    RunFrames(1);
    EXPECT_FALSE(chains->GetObject().IsActive()) << "dead characters have no chains";
    for (int32_t i = 0; i < 600 && body; i++) RunFrames(1);
    EXPECT_FALSE(body) << "with the default DeadPoolSize of 0, the body soon disappears";
    ShownCharacters->StopCollection(add, remove);
    EXPECT_EQ(rendererCount, 0);
    EXPECT_GT(initialCount, 0);
}

TEST_F(FightersTest, ChainsAreCompleteIfTheShockBeganOutOfSight) {
    CharacterRenderer& fighter = FindVisibleCharacter();
    const auto chains = fighter.GetObject().GetInChildren<CharacterShockRendererVariant>(engine::Inactive::Included);
    ASSERT_TRUE(chains);
    engine::SceneObject& camera = BattleRenderer::Instance().CameraManager().MainCamera->GetObject();
    const Quaternion view = camera.Rotation();
    // Twice its own position is a point straight behind the camera when it faces the origin: from
    // (0, 12, -25) it now looks towards (0, 24, -50), away from the fight.
    camera.LookAt(camera.Position() * 2);
    RunFrames(2);
    ASSERT_FALSE(fighter.IsRenderVisible());
    auto& state = *fighter.Character().Locomotion().State;
    // The shock is written directly into the state and lasts for another second. Only three
    // frames, 0.1 s, follow until the check, so it is still going on when the fighter comes into
    // view.
    state.m_shockTimeEnd = TimeManager::BattleHostTime() + 1;
    state.m_hitImmuneTimeEnd = -1;
    RunFrames(2);
    camera.SetRotation(view);
    RunFrames(1);
    ASSERT_TRUE(fighter.IsRenderVisible());
    // One visible frame is too short for the chains to wind around the fighter, so they must go
    // straight to their idle clip.
    EXPECT_TRUE(chains->GetObject().Get<engine::Animation>()->IsPlaying("Idle"));
}

/// A hawk on the shoulder of a fighter. Only the hawk moves.
struct HawkTest : FightersTest {
    using HawkState = HawkController::HawkState;

    HawkTest() { Hawk.Init(Fighter); }
    ~HawkTest() override { Hawk.DeInit(); }
    // Raises the event without a real punch, so the owner loses no health and isn't thrown about.
    void HitOwner() {
        CharacterHuman& owner = Fighter.Character();
        const auto& characters = Battle->BattleController->CharacterManager->Objects;
        CharacterHuman& attacker = *(characters[0].Get() == &owner ? characters[1] : characters[0]);
        PunchInfo punch;
        owner.EventCharacterPunched.SafeInvoke(owner, attacker, punch);
    }
    // Steps the program and the hawk but not the battle, so the owner stands still. The condition
    // is tested before the first step and again at the end, so the result is false if 1000 steps
    // weren't enough.
    template <class Until> bool FlyUntil(Until condition) {
        for (int32_t i = 0; i < 1000 && !condition(); i++) {
            Program.Step();
            Hawk.LateTick();
        }
        return condition();
    }
    bool FlyUntil(HawkState state) {
        return FlyUntil([&] { return Hawk.State() == state; });
    }
    Vector3f OffsetFromOwner() const { return Hawk.GetObject().Position() - Hawk.OwnerTag->Position(); }

    // Members are initialised after the fixture has begun the battle and before the constructor's
    // body calls Init, which needs both. The cast throws if the character found isn't drawn by a
    // CharacterRendererHuman.
    CharacterRendererHuman& Fighter = dynamic_cast<CharacterRendererHuman&>(FindVisibleCharacter());
    HawkController& Hawk = engine::Instantiate(*engine::Resources::Load<HawkController>("templates/pets/hawk"));
};

TEST_F(HawkTest, TakesOffWhenItsOwnerIsHit) {
    EXPECT_EQ(Hawk.GetObject().Parent(), Hawk.OwnerTag);
    HitOwner();
    EXPECT_EQ(Hawk.State(), HawkState::TakingOff);
    EXPECT_TRUE(FlyUntil(HawkState::Flying));
    EXPECT_GT(OffsetFromOwner().Y, 1);
    EXPECT_GT(OffsetFromOwner().magnitude(), 3);
}

TEST_F(HawkTest, FliesDownAgainAfterAnInterruptedLanding) {
    Fighter.Character().Relocate({0, 0, 300}); // where no enemy is near
    HitOwner();
    const auto animation = Hawk.GetObject().Get<engine::Animation>();
    ASSERT_TRUE(FlyUntil([&] { return animation->IsPlaying("h_end"); })) << "the hawk touches down";
    // The second hit comes while the touch-down clip is still playing, so the hawk has to break
    // off and climb again.
    HitOwner();
    EXPECT_EQ(Hawk.State(), HawkState::TakingOff);
    // Waiting for both states in turn proves that the hawk lands anew and doesn't just jump back
    // to the shoulder.
    ASSERT_TRUE(FlyUntil(HawkState::Landing));
    ASSERT_TRUE(FlyUntil(HawkState::Stationary));
    EXPECT_LT(OffsetFromOwner().magnitude(), 1);
}

TEST_F(FightersTest, ThePlayersTargetFlashesAndIsOutlined) {
    CharacterRenderer& enemy = FindVisibleCharacter();
    Battle->SceneController->BehaviourManager()->RemoveListener(); // stops the bots
    const auto& characters = Battle->BattleController->CharacterManager->Objects;
    CharacterHuman& hero = *(characters[0].Get() == &enemy.Character() ? characters[1] : characters[0]);
    hero.Relocate({0, 0, 300}); // where no enemy can draw it into a fight
    // The flash replaces the first material, so the original is kept to show that it is put back
    // afterwards.
    const base::Ref<engine::Material> ownMaterial = enemy.Renderers()[0]->Materials[0];
    LockTargetsEffectOutline lock;
    // The outline effect is a local object that the battle doesn't know, so it is ticked here
    // after each frame.
    const auto wait = [&](float seconds) {
        for (; seconds > 0; seconds -= Step) {
            RunFrames(1);
            lock.Tick();
        }
    };
    // An outline counts as shown only if both values are set and neither is zero.
    const auto hasOutline = [&] {
        const auto* color = enemy.Renderers()[0]->Block().Find<engine::Color>("_OutlineColor");
        const auto* width = enemy.Renderers()[0]->Block().Find<float>("_Outline");
        return color && color->Opacity > 0 && width && *width > 0;
    };
    lock.Init(hero);
    lock.ChangeTarget(hero, nullptr, &enemy.Character());
    EXPECT_TRUE(enemy.BlinkActive);
    EXPECT_NE(enemy.Renderers()[0]->Materials[0], ownMaterial);
    // Flash and outline follow each other: the outline waits until the flash is over.
    EXPECT_FALSE(lock.IsOutlineRunned());
    // InvertBlinkTime is one divided by the duration. A value of 4 would mean a flash of 0.25 s,
    // and 0.1 s is added as a margin of three frames.
    wait(1 / enemy.InvertBlinkTime() + 0.1f);
    EXPECT_FALSE(enemy.BlinkActive);
    EXPECT_EQ(enemy.Renderers()[0]->Materials[0], ownMaterial);
    EXPECT_TRUE(lock.IsOutlineRunned());
    wait(0.2f);
    EXPECT_TRUE(hasOutline());
    if (hero.Target().Get() != &enemy.Character()) { // unless the hero was already fighting this enemy
        wait(3.1f);
        EXPECT_FALSE(lock.IsOutlineRunned()) << "the battle has never confirmed the target";
    }
    lock.DeInit();
    EXPECT_FALSE(hasOutline());

    // No change of target is reported this time; Init itself must notice the target that the hero
    // already has.
    hero.SetTarget(base::Ref<ITarget>(&enemy.Character()));
    lock.Init(hero);
    EXPECT_TRUE(enemy.BlinkActive) << "the player's new hero may already be fighting";
    lock.DeInit();
}

TEST_F(FightersTest, FlagsMarkThePlayersDestinationAndTarget) {
    CharacterRenderer& enemy = FindVisibleCharacter();
    InputController& input = *Battle->InputController();
    InputRenderer::Instance().GameBegin(*Battle->BattleController, input);
    // The flags are hidden at first, so inactive objects are included in the search.
    const auto flags = engine::Scene::FindAll<Flag>(engine::Inactive::Included);
    const auto findShownFlag = [&] {
        return flags.Find([](const engine::Handle<Flag>& flag) { return flag->GetObject().IsActive(); });
    };
    const auto wait = [&](float seconds) {
        for (; seconds > 0; seconds -= Step) {
            RunFrames(1);
            InputRenderer::Instance().Tick();
        }
    };
    EXPECT_EQ(flags.Count(), 3);
    EXPECT_FALSE(findShownFlag());
    input.EventSpawnTerrainFlag.SafeInvoke({1, 0, 2});
    ASSERT_TRUE(findShownFlag());
    EXPECT_EQ((*findShownFlag())->GetObject().Position(), Vector3f(1, 0, 2));
    // A flag on the terrain vanishes by itself within 1.1 s, whereas the one on an enemy, below,
    // is still there after 2 s.
    wait(1.1f);
    EXPECT_FALSE(findShownFlag());

    input.EventLockOnTargetRenderer.SafeInvoke(enemy, {});
    wait(2);
    ASSERT_TRUE(findShownFlag());
    EXPECT_EQ((*findShownFlag())->GetObject().Parent(), enemy.TagFlag);
    // The flag hangs on the enemy's tag, so it has to go before the enemy is removed, without
    // waiting for a frame.
    Battle->BattleController->TargetController->EventBeforeObjectDeregister.SafeInvoke(enemy.Character());
    EXPECT_FALSE(findShownFlag());

    // In online battles, the hero releases the previous target after the player has chosen the next one.
    const auto& others = ShownCharacters->CharacterRenderers;
    CharacterHuman& hero = others[others[0].Get() == &enemy ? 1 : 0]->Character();
    auto& locks = *Battle->BattleController->LockManager;
    // Gives the hero a previous target. Locking on the enemy then releases this one while the
    // enemy's flag is already shown, and that release must not hide the flag.
    locks.Lock(hero, base::Make<TargetTerrain>(Vector3f()));
    input.EventPlayerChanged.SafeInvoke(&hero);
    input.EventLockOnTargetRenderer.SafeInvoke(enemy, {});
    locks.Lock(hero, base::Ref<ITarget>(&enemy.Character()));
    EXPECT_TRUE(findShownFlag());
    // Now the enemy itself is released, and its flag must disappear.
    locks.TryUnLock(hero);
    EXPECT_FALSE(findShownFlag());
    // This test created the input renderer, and the fixture's destructor doesn't free it.
    InputRenderer::FreeInstance();
}

}
