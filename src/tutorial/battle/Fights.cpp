/*
 * Drives scripted fights: steps here make a character attack, cancel its attack, set or clear its
 * target, or wait until someone has been hit often enough. Attack1 on a character's
 * StateController requests the attack, while the LockManager holds whom it is aimed at, so
 * stopping a fighter means dealing with both. The waiting steps reset their counters in OnShown,
 * so a repeated showing starts afresh, and then run until an event handler calls StartHide or
 * IsDone returns true.
 */
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/Tutorial3dClikerBehaviour.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"

// Steps that control attacks.

/// Clears the target, and stops moving towards it.
static void ReleaseTarget(CharacterHuman& fighter) { Battle().LockManager->UnLock(fighter, /*resetRunToTarget*/ true); }

/// Makes a character hit another one a given number of times. If the step's object has a Tutorial3dClikerBehaviour, the
/// attack starts when the player presses the target: the control on m_collider's object calls OnClick.
class AttackTutorialAction final : public TutorialAction {
    void OnShown() override {
        // These resets must come before StartAttack, which may run a few lines below and fills the
        // same fields.
        m_needAttack = m_attacking = false;
        m_currentCountHits = 0;
        m_clickerBehaviour = GetObject().Get<Tutorial3dClikerBehaviour>();
        m_clickerBehaviour ? WaitForPress() : StartAttack();

        CharacterHuman& attacker = Attacker();
        // Other methods only raise m_needAttack; the request is handed over here, during the
        // attacker's own tick. The exchange clears the flag, so one request leads to one SetState
        // call.
        m_shownSubscriptions.Add(attacker.StateController().EventTick, [this] {
            if (std::exchange(m_needAttack, false))
                Attacker().StateController().SetState(CharacterAction::Attack1, true);
        });
        m_shownSubscriptions.Add(attacker.Locomotion().EventTaskStartedAction,
                                 [this](CharacterTask&, CharacterAction) { OnTaskStarted(); });
        // Ends the step even if the last attack doesn't hit the defender, in which case no punch
        // event arrives from it.
        m_shownSubscriptions.Add(attacker.Locomotion().EventTaskEnded, [this](CharacterHuman&, CharacterTask&) {
            if (Attacker().Locomotion().State->IsAttack()) EndAfterLastHit();
        });
        // Others may hit the defender too, so only punches by this attacker count.
        m_shownSubscriptions.Add(Defender().EventCharacterPunched, [this](Character&, Character& enemy, PunchInfo&) {
            if (&enemy == &Attacker()) EndAfterLastHit();
        });
        // With m_countHits at 0, a death is what ends a started attack, because the remaining
        // count never drops to 0.
        for (CharacterHuman* fighter : {&attacker, &Defender()})
            m_shownSubscriptions.Add(fighter->EventDead, [this](Character&, const PunchInfo&) { StartHide(); });
    }
    void TickShown() override {
        // Covers an attacker that started out of reach: it runs to the target, and the first
        // attack is requested once it is near. m_attacking then stays true, so this happens once
        // per StartAttack. Before a press the count is 0, which keeps the attacker waiting.
        if (m_currentCountHits > 0 && !m_attacking && IsNear()) m_needAttack = m_attacking = true;
    }
    void Release() override {
        // Without a clicker, WaitForPress never ran and m_collider wasn't moved. Otherwise the
        // click area is taken back out of the defender's hierarchy.
        if (!m_clickerBehaviour) return;
        m_clickerBehaviour->DeInit();
        m_collider->GetObject().SetParent(GetObject());
    }

    void OnClick() {
        // StartAttack refills the hit count, so the click area is switched off first to keep
        // another press from restarting the attack.
        m_collider->GetObject().SetActive(false);
        StartAttack();
    }
    RECORD(AttackTutorialAction)

private:
    // Looked up anew on each call and dereferenced unchecked, so both containers need a character
    // for as long as the step is shown.
    CharacterHuman& Attacker() const { return *m_attackerContainer->CharacterHuman(); }
    CharacterHuman& Defender() const { return *m_defenderContainer->CharacterHuman(); }
    bool IsNear() const { return CharacterHelper::IsCanInteract(Attacker(), &Defender(), 0); }

    /// Moves m_collider onto the defender, so that pressing the defender calls OnClick.
    void WaitForPress() {
        const auto body = m_defenderContainer->CharacterRenderer()->LockCollider()->Get<engine::CapsuleCollider>();
        engine::SceneObject& clickArea = m_collider->GetObject();
        // Sharing the parent of the defender's lock collider makes the click area move along with
        // it. The position and rotation are set after the parent, so that they hold under the new
        // one.
        clickArea.SetParent(body->GetObject().Parent());
        clickArea.SetPosition(body->GetObject().Position());
        clickArea.SetRotation(body->GetObject().Rotation());
        m_collider->SetCenter(body->Center());
        m_collider->SetRadius(body->Radius());
        m_collider->SetHeight(body->Height());
        clickArea.SetActive(true);
        m_clickerBehaviour->Init();
    }
    void StartAttack() {
        // A setting of 0 becomes 1 here, and OnTaskStarted doesn't decrement it, so the attack
        // goes on without a limit.
        m_currentCountHits = std::max(m_countHits, 1);
        Battle().LockManager->Lock(Attacker(), base::Ref<ITarget>(&Defender()));
        // If the defender is out of reach, both flags stay false and TickShown raises them later.
        m_needAttack = m_attacking = IsNear();
        if (!m_attacking) Attacker().Locomotion().ModeNormal->RunToTarget(/*run*/ true);
    }
    /// Each attack requests the next one, so that there is no pause between them.
    void OnTaskStarted() {
        if (!m_attacking) return;
        // Hits are counted when an attack starts, not when it lands. With m_countHits at 2, the
        // first start leaves 1 and requests another attack; the second leaves 0 and requests none.
        // A task that isn't an attack uses up no hit, but still renews the request while hits
        // remain.
        if (m_countHits > 0 && m_currentCountHits > 0 && Attacker().Locomotion().State->IsAttack())
            m_currentCountHits--;
        if (m_currentCountHits > 0) m_needAttack = true;
    }
    void EndAfterLastHit() {
        // Zero means that the last attack has already started, so the punch or task end being
        // handled can close the step.
        if (m_currentCountHits != 0) return;
        ReleaseTarget(Attacker());
        StartHide();
    }

    TutorialCharacter m_attackerContainer, m_defenderContainer;
    int32_t m_countHits = 5; // 0: until one of them dies
    engine::Handle<engine::CapsuleCollider> m_collider;

    engine::Handle<Tutorial3dClikerBehaviour> m_clickerBehaviour;
    int32_t m_currentCountHits = 0; // remaining hits
    // m_needAttack is a request not yet passed to the attacker; m_attacking tells that the first
    // one has been made.
    bool m_needAttack = false, m_attacking = false;
};
DESCRIBE(AttackTutorialAction, Base<TutorialAction>, m_attackerContainer, m_defenderContainer, m_countHits, m_collider,
         OPERATION(OnClick))

/// Makes a character stop attacking, and prevents it from choosing a new target for a while.
class CancelAttackTutorialAction final : public WaitUntilStep {
    void OnShown() override {
        _cancellationTimeLeft = _cancellationTime;
        CharacterHuman& fighter = *_characterContainer->CharacterHuman();
        auto& mode = *fighter.Locomotion().ModeNormal;
        // Stays off until Release, so the fighter doesn't pick a new target through a change of
        // attack direction during the wait.
        mode.CanChangeTargetWhileChangingAttackDirection = false;
        mode.CancelAttack();
        fighter.SetTarget(nullptr);
    }
    // The check itself counts down, so it has to run exactly once per frame: at 0.1 s per frame, 3
    // seconds take about 30 calls.
    bool IsDone() override { return (_cancellationTimeLeft -= engine::Time::FrameTime()) <= 0; }
    void Release() override {
        // The character may be gone by now, hence the null check that OnShown does without.
        if (const auto fighter = _characterContainer->CharacterHuman())
            fighter->Locomotion().ModeNormal->CanChangeTargetWhileChangingAttackDirection = true;
    }
    RECORD(CancelAttackTutorialAction)

private:
    TutorialCharacter _characterContainer;
    float _cancellationTime = 3, _cancellationTimeLeft = 0; // seconds
};
DESCRIBE(CancelAttackTutorialAction, Base<WaitUntilStep>, _characterContainer, _cancellationTime)

/// Sets or clears the character's target.
class CharacterLockTutorialAction final : public InstantStep {
    void Do() override {
        CharacterHuman& attacker = *m_attackerContainer->CharacterHuman();
        // When unlocking, m_defenderContainer isn't read and may be left unset.
        if (!m_lock) return ReleaseTarget(attacker);
        Battle().LockManager->Lock(attacker, base::Ref<ITarget>(m_defenderContainer->Character().Get()));
    }
    RECORD(CharacterLockTutorialAction)

private:
    TutorialCharacter m_attackerContainer, m_defenderContainer;
    bool m_lock = true;
};
DESCRIBE(CharacterLockTutorialAction, Base<InstantStep>, m_attackerContainer, m_defenderContainer, m_lock)

// ---- Waiting until a character has taken a number of hits, from anyone. Then the attackers stop.

class WaitCharacterPunchedTutorialAction : public TutorialAction {
public:
    RECORD(WaitCharacterPunchedTutorialAction)

protected:
    using Fighters = BXList<base::Ptr<CharacterHuman>>;
    /// The attackers to stop.
    virtual Fighters GetCharacterHumans() const = 0;

private:
    void OnShown() override {
        m_currentPunchCount = 0;
        m_shownSubscriptions.Add(m_defenderContainer->CharacterHuman()->EventCharacterPunched,
                                 [this](Character&, Character&, PunchInfo&) {
                                     // Comparing for equality makes End run once, on the exact
                                     // hit: with m_punchCount at 3, the third punch triggers it
                                     // and a fourth doesn't. The count must be at least 1, since
                                     // the first punch already gives 1.
                                     if (++m_currentPunchCount == m_punchCount) End();
                                 });
    }
    void End() {
        // The list is requested only now, so it reflects the fighters present at the last hit. Its
        // entries are dereferenced and must not be null. Attack1 is switched off as well as the
        // target released, since the lock alone doesn't hold the attack request.
        for (const auto& fighter : GetCharacterHumans()) {
            fighter->StateController().SetState(CharacterAction::Attack1, false);
            ReleaseTarget(*fighter);
        }
        StartHide();
    }

    TutorialCharacter m_defenderContainer;
    int32_t m_punchCount = 1, m_currentPunchCount = 0;
};
DESCRIBE(WaitCharacterPunchedTutorialAction, Base<TutorialAction>, m_defenderContainer, m_punchCount)

class WaitCharacterPunchedByCharacterTutorialAction final : public WaitCharacterPunchedTutorialAction {
    Fighters GetCharacterHumans() const override { return {m_attackerContainer->CharacterHuman().Get()}; }
    RECORD(WaitCharacterPunchedByCharacterTutorialAction)

private:
    TutorialCharacter m_attackerContainer;
};
DESCRIBE(WaitCharacterPunchedByCharacterTutorialAction, Base<WaitCharacterPunchedTutorialAction>, m_attackerContainer)

/// Stops the player's hero and all companions.
class WaitCharacterPunchedByPlayerTutorialAction final : public WaitCharacterPunchedTutorialAction {
    Fighters GetCharacterHumans() const override {
        const SessionInfoPlayer& player = LocalPlayerInfo();
        // With an empty list, End stops nobody and just hides the step. Companions are then left
        // out as well, even if they exist.
        if (!player.CharacterExist()) return {};
        const CharacterManager& characters = *Battle().CharacterManager;
        Fighters fighters{characters.GetCharacterHuman(player.CharacterUID())};
        for (const auto& companion : player.AIs())
            if (companion->CharacterExist()) fighters.Add(characters.GetCharacterHuman(companion->CharacterUID()));
        return fighters;
    }
    RECORD(WaitCharacterPunchedByPlayerTutorialAction)
};
DESCRIBE(WaitCharacterPunchedByPlayerTutorialAction, Base<WaitCharacterPunchedTutorialAction>)
