/*
 * Moves characters to places or enemies and decides whether the tutorial or their own AI controls
 * them. Steps with a destination share a trigger: it is armed when the step is shown, and the step
 * ends when the right character enters it. How the character gets there is up to the derived
 * steps, which send the player's hero on input or give orders to an AI character and renew them in
 * TickShown. The fighting step works without a trigger and hands its bot a new target whenever the
 * current one is gone. The remaining steps set a tutorial mode flag once and end.
 */
#include "app/utils/SceneBehaviourExtensions.h"
#include "arena/bots/BehaviourManager.h"
#include "arena/bridge/PhysicCharactersController.h"
#include "arena/scenario/TriggerDetecter.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "core/utils/RandomUtils.h"
#include "engine/input/Input.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Terrain.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "tutorial/battle/Markers.h"
#include "tutorial/steps/Tutorial3dClikerBehaviour.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

// Steps in which characters move, and steps that control the AI of characters.

/// Waits until a character has reached a marker, which has a trigger on the ground.
class MoveTutorialAction : public TutorialAction {
public:
    void Init() override {
        // Keeps the trigger from reporting anyone who walks through it before the step is shown.
        TriggerCollider().SetOn(false);
        TutorialAction::Init();
    }
    RECORD(MoveTutorialAction)

protected:
    virtual base::Ptr<CharacterHuman> GetCharacterHuman() const = 0;
    void OnShown() override {
        m_shownSubscriptions.Add(m_triggerDetecter->EventTriggerEnter, [this](engine::Collider& other) {
            // Colliders that don't belong to a character give null. Without the null test, such a
            // collider would match whenever GetCharacterHuman is null too. The expected character
            // is asked for at each entry, so a switch of the hero is taken into account.
            const auto character = Vevozu::Engine::PhysicCharactersController::CharacterOf(other);
            if (character && character == GetCharacterHuman()) StartHide();
        });
        // Switched on after the subscription, so an entry that is reported right away isn't
        // missed.
        TriggerCollider().SetOn(true);
    }
    // Read from the marker on each call, so callers see where it is now. The marker needs a tag
    // here, although GetTag may be null for other uses.
    Vector3f Goal() const { return m_marker->GetTag()->Position(); }

private:
    // The collider has to be on the same object as the detecter.
    engine::Collider& TriggerCollider() const { return *m_triggerDetecter->GetObject().Get<engine::Collider>(); }

    engine::Handle<BattleMarkerTutorialAction> m_marker;
    engine::Handle<TriggerDetecter> m_triggerDetecter;
};
DESCRIBE(MoveTutorialAction, Base<TutorialAction>, m_marker, m_triggerDetecter)

/// Waits until the player's hero has reached the marker. If the step's object has a Tutorial3dClikerBehaviour, pressing
/// the destination or a key moves the hero there.
class MoveToPointTutorialAction final : public MoveTutorialAction {
    base::Ptr<CharacterHuman> GetCharacterHuman() const override { return PlayerInput().Player(); }
    // The base call arms the trigger that ends the step; without it the hero could arrive and
    // nothing would happen. The clicker behaviour is optional, and without it the step only waits.
    void OnShown() override {
        MoveTutorialAction::OnShown();
        m_clickerBehaviour = GetObject().Get<Tutorial3dClikerBehaviour>();
        if (m_clickerBehaviour) m_clickerBehaviour->Init();
    }
    void TickShown() override {
        if (!m_clickerBehaviour || !m_useMovementHotkeys) return;
        const auto& keys = engine::Input::Current().Keys();
        // Reacts to the moment of pressing and of releasing, so the destination is set once per
        // press and not on every frame.
        if (keys.WentDown(engine::Key::W)) MoveToTarget();
        if (keys.WentUp(engine::Key::W)) Stop();
    }
    void Release() override {
        // Stops the hero before movement is locked, so that it doesn't keep running toward the old
        // destination.
        Stop();
        if (m_lockMovementOnFinish) {
            PlayerInput().LockMove = true;
            // The input controller is looked up again when this runs, because it may no longer
            // exist at the end of the tutorial screen.
            RestoreAtEnd([] {
                if (const auto input = MainManager::Instance()->InputController()) input->LockMove = false;
            });
        }
        if (m_clickerBehaviour) m_clickerBehaviour->DeInit();
    }
    void OnClick() { MoveToTarget(); }
    RECORD(MoveToPointTutorialAction)

private:
    void MoveToTarget() const {
        Vector3f goal = Goal();
        // The marker may hang above the ground. A goal of (10, 3, 5) over ground at height 1.2
        // becomes (10, 1.2, 5); without an active terrain the marker's own height is kept.
        if (const auto* const ground = engine::Terrain::Active()) goal.Y = ground->HeightAt(goal);
        PlayerInput().SetPointTarget(goal, /*spawnTerrainFlag*/ true);
    }
    static void Stop() {
        if (const auto player = PlayerInput().Player()) player->Locomotion().ModeNormal->RunToTarget(/*run*/ false);
    }

    bool m_lockMovementOnFinish = true; // until a later step unlocks movement, or the tutorial screen ends
    bool m_useMovementHotkeys = true;
    engine::Handle<Tutorial3dClikerBehaviour> m_clickerBehaviour;
};
DESCRIBE(MoveToPointTutorialAction, Base<MoveTutorialAction>, m_lockMovementOnFinish, m_useMovementHotkeys,
         OPERATION(OnClick))

/// Moves an AI-controlled character. If that takes too long, the character is teleported.
class MoveAIToPointTutorialAction final : public MoveTutorialAction {
    base::Ptr<CharacterHuman> GetCharacterHuman() const override { return m_container->CharacterHuman().Get(); }
    // Restarts the time limit, then ends the step at once if the character isn't in battle, before
    // anything uses it. In that case the trigger is never armed. Point movement gets no order
    // here; the first TickShown gives it.
    void OnShown() override {
        m_timeLeft = m_timeLimitHack;
        if (!IsCharacterInBattle()) {
            GameProgram().SaveClientCrashLog("ZR-15733: NPC not found in " +
                                             SceneBehaviourExtensions::GetFullName(*this));
            return StartHide();
        }
        if (!m_isPointMovement) {
            // Kept in a field because KeepTarget compares the character's target with it and sets
            // it again. It holds the goal as it is now, so in this mode a marker that moves later
            // isn't followed.
            m_targetTerrain = base::Make<TargetTerrain>(Goal());
            Session().SetTarget(GetCharacter(), m_targetTerrain, /*runToTarget*/ true);
        }
        MoveTutorialAction::OnShown();
    }
    void TickShown() override {
        // Death is checked first, so a dead character is neither teleported nor given new orders.
        if (GetCharacter().Dead()) return StartHide();
        // The time runs only if there is a limit. With a limit of 5 seconds and frames of 0.02
        // seconds, the character is teleported after about 250 frames.
        if (m_timeLimitHack > 0 && (m_timeLeft -= engine::Time::FrameTime()) <= 0) return TeleportToGoal();
        m_isPointMovement ? MoveToMarker() : KeepTarget();
    }
    // Withdraws the order that belongs to the mode in use, so the character doesn't go on toward
    // the goal after the step. By now the character may have left the battle, and then there is
    // nothing to withdraw.
    void Release() override {
        if (!IsCharacterInBattle()) return;
        if (m_isPointMovement) return GetCharacter().StateController().SetMoveToPoint(false, nullptr);
        if (GetCharacter().Target()) Battle().LockManager->UnLock(GetCharacter(), /*resetRunToTarget*/ true);
    }
    RECORD(MoveAIToPointTutorialAction)

private:
    CharacterHuman& GetCharacter() const { return *m_container->CharacterHuman(); }
    // The null test has to come first, because GetCharacter dereferences the same pointer.
    bool IsCharacterInBattle() const { return m_container->CharacterHuman() && GetCharacter().IsRegistered(); }

    /// The marker can move. Doesn't send the character to the same position twice, even if the step is restarted.
    void MoveToMarker() {
        if (m_position == Goal()) return;
        // Stored before the order is given, so the following frames return early. If the marker
        // moves from X = 4 to X = 6, the character gets one new order and not one per frame.
        m_position = Goal();
        // Ends the previous order before the new one begins.
        GetCharacter().StateController().SetMoveToPoint(false, nullptr);
        GetCharacter().StateController().SetMoveToPoint(true, base::Make<TargetTerrain>(m_position));
    }
    // Gives the order again only if the character has lost its target, has another one or has
    // stopped running. Repeating it on every frame would keep restarting a movement that is going
    // well.
    void KeepTarget() const {
        const auto& target = GetCharacter().Target();
        const bool isOnTheWay =
            target && target->Equals(*m_targetTerrain) && GetCharacter().StateController().IsRunToTarget;
        if (!isOnTheWay) Session().SetTarget(GetCharacter(), m_targetTerrain, /*runToTarget*/ true);
    }
    void TeleportToGoal() {
        // Looks for a walkable place within 1 of the goal, so that the character doesn't end up
        // where it can't walk. If there is none, the goal itself is used.
        const Vector3f position = engine::Navigation::NearestPoint(Goal(), 1).value_or(Goal());
        const auto& target = GetCharacter().Target();
        // Logged before the teleport, while the position and target still show where the character
        // got stuck.
        GameProgram().SaveClientCrashLog(base::Format(
            "Character failed to reach target destination: {0} Character: {1} Position: {2} Direction: {3} Target: {4} "
            "Teleporting to: {5}",
            Goal().ToString(), GetCharacter().Name, GetCharacter().Position().ToString(),
            GetCharacter().Direction().ToString(),
            target ? target->ToString() + " " + target->Position().ToString() : " None", position.ToString()));
        GetCharacter().Teleport(position, GetCharacter().Rotation());
        // The step ends itself here and doesn't depend on the trigger noticing a teleported
        // character.
        StartHide();
    }

    TutorialCharacter m_container;
    bool m_isPointMovement = true; // only move; otherwise the position becomes the character's target
    float m_timeLimitHack = 0;     // seconds; 0: no limit

    float m_timeLeft = 0;
    Vector3f m_position; // the last destination
    base::Ref<TargetTerrain> m_targetTerrain;
};
DESCRIBE(MoveAIToPointTutorialAction, Base<MoveTutorialAction>, m_container, m_isPointMovement, m_timeLimitHack)

/// Makes a bot fight one enemy after another: first the most important one, then the others in random order.
class MaintainAIPriorityTargetAction final : public TutorialAction {
    // Builds the list of spare enemies and sets the first target. The handlers that drop dead or
    // deregistered characters from the list are added before it is filled, so it doesn't keep an
    // enemy that is lost while the step is shown.
    void OnShown() override {
        m_availableTargets.Clear();
        const auto removeTarget = [this](Character& character) { m_availableTargets.Remove(&character); };
        const auto characters = Battle().CharacterManager;
        m_shownSubscriptions.Add(characters->EventCharacterDead,
                                 [removeTarget](Character& character, const PunchInfo&) { removeTarget(character); });
        m_shownSubscriptions.Add(characters->EventObjectDeregister,
                                 [removeTarget](CharacterHuman& character) { removeTarget(character); });
        const auto fighter = m_container->CharacterHuman();
        if (!fighter || !fighter->IsValid()) return StartHide();
        // Release doesn't restore this, so the bot keeps the mode after the step until something
        // else changes it.
        fighter->TutorialMode = m_isActive;
        const auto first = m_targetContainer->Character();
        // If the first enemy is already dead or gone, no target is set, and TickShown goes on to
        // the others.
        if (first->IsRegistered() && first->Alive)
            Session().SetTarget(*fighter, base::Ref<ITarget>(first.Get()), /*runToTarget*/ true);
        for (const auto& container : m_alternativeTargetContainers)
            if (const auto other = container->Character(); other && other->IsValid() && other->Alive)
                m_availableTargets.Add(other.Get());
    }
    // The current enemy is read from the bot's own target, so a change of target made elsewhere is
    // accepted as long as it is a living character. With B and C as spare enemies, the death of
    // the first leads to a random pick, such as C, then to B, and the step ends once B is dead
    // too.
    void TickShown() override {
        const auto fighter = m_container->CharacterHuman();
        if (!fighter || !fighter->IsValid()) return StartHide();
        const auto* const enemy = dynamic_cast<const CharacterHuman*>(fighter->Target().Get());
        if (enemy && enemy->IsValid() && enemy->Alive) return Fight(*fighter, *enemy);
        if (m_availableTargets.empty()) return StartHide();
        const auto next = BX::Core::RandomUtils::GetRandomElement(m_availableTargets);
        // Removed as soon as it is chosen, so no enemy is picked a second time.
        m_availableTargets.Remove(next);
        Session().SetTarget(*fighter, base::Ref<ITarget>(next.Get()), /*runToTarget*/ true);
    }
    void Release() override { m_availableTargets.Clear(); }
    RECORD(MaintainAIPriorityTargetAction)

private:
    void Fight(CharacterHuman& fighter, const CharacterHuman& enemy) const {
        const bool isNear = Vector3f::Distance(fighter.Position(), enemy.Position()) < m_attackModeRange;
        // Set on every tick with the result of the distance test, so the attack is also released
        // when the enemy gets away. With a range of 1.8, an enemy at 1.5 is attacked, and one at
        // 2.5 is chased.
        fighter.StateController().SetState(CharacterAction::Attack1, isNear);
        // Starts the run again only if it has stopped, since the order may already be active.
        if (!isNear && !fighter.StateController().IsRunToTarget)
            fighter.Locomotion().ModeNormal->RunToTarget(/*run*/ true);
    }

    bool m_isActive = true; // controlled by the tutorial instead of the behaviour tree
    float m_attackModeRange = 1.8f;
    TutorialCharacter m_container, m_targetContainer;
    BXList<TutorialCharacter> m_alternativeTargetContainers;
    BXList<base::Ptr<Character>> m_availableTargets;
};
DESCRIBE(MaintainAIPriorityTargetAction, Base<TutorialAction>, m_isActive, m_attackModeRange, m_container,
         m_targetContainer, m_alternativeTargetContainers)

// ---- Tutorial mode, in which characters do nothing on their own

class SetAIModeTutorialAction final : public InstantStep {
    void Do() override { m_container->CharacterHuman()->TutorialMode = m_inTutorialMode; }
    RECORD(SetAIModeTutorialAction)

private:
    TutorialCharacter m_container;
    bool m_inTutorialMode = true;
};
DESCRIBE(SetAIModeTutorialAction, Base<InstantStep>, m_container, m_inTutorialMode)

class SetAllNPCTutorialModeTutorialAction final : public InstantStep {
    void Do() override {
        // Reaches only the characters that are in the list at this moment.
        for (const auto& character : Battle().CharacterManager->NPCCharacters())
            character->TutorialMode = m_inTutorialMode;
    }
    RECORD(SetAllNPCTutorialModeTutorialAction)

private:
    bool m_inTutorialMode = true;
};
DESCRIBE(SetAllNPCTutorialModeTutorialAction, Base<InstantStep>, m_inTutorialMode)

/// Sets the mode for bots that spawn from now on.
class SetBotTutorialModeTutorialAction final : public InstantStep {
    void Do() override {
        // Writes a session variable and not the TutorialMode of a character.
        // SetAllNPCTutorialModeTutorialAction does that for characters already in battle.
        GameProgram().SceneController()->BehaviourManager()->SetSessionVariableForAll(
            Vevozu::Engine::AI::BehaviourUtils::TutorialMode, m_enableTutorialMode);
    }
    RECORD(SetBotTutorialModeTutorialAction)

private:
    bool m_enableTutorialMode = true;
};
DESCRIBE(SetBotTutorialModeTutorialAction, Base<InstantStep>, m_enableTutorialMode)
