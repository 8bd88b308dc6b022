#pragma once

#include "arena/bots/SessionController.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleSessionBase.h"

// The common parts of the tasks in the bots' behaviour trees. The tasks are in tasks/; designers' files refer to them
// by name.

namespace Vevozu::Engine {
class ControlPoint;
}

namespace Vevozu::Engine::AI {

using engine::SharedBool;
using engine::SharedFloat;
using engine::SharedInt;
using engine::SharedVector3;
using engine::TreeStatus;
using SharedVectorList = engine::SharedVector3List;

SHARED_VARIABLE(SharedBattleCommandType, BattleCommandType)
SHARED_VARIABLE(SharedBreakableGate, base::Ptr<BreakableGate>)
SHARED_VARIABLE(SharedCharacter, base::Ptr<CharacterHuman>)
SHARED_VARIABLE(SharedCharacterEffectType, CharacterEffectType)
SHARED_VARIABLE(SharedCharacterViewType, CharacterViewType)
SHARED_VARIABLE(SharedCompanionMode, CompanionMode)

/// A task of a character's tree. It is ticked with the battle, whether or not the tree is running it.
struct ICharacterBehaviour {
    virtual ~ICharacterBehaviour() = default;
    virtual float CooldownLeft() const = 0;
    virtual void OnCharacterRegistered(CharacterController& controller) = 0;
    virtual void OnCharacterDeregistered(CharacterController& controller) = 0;
    virtual void OnFollowerRegistered(IFormationUnit& follower, bool registered) = 0;
    virtual void Tick() = 0;
};

/// Like ICharacterBehaviour, but for a participant's tree.
struct ISessionBehaviour {
    virtual ~ISessionBehaviour() = default;
    virtual void OnSessionRegistered(SessionController& controller) = 0;
    virtual void OnSessionDeregistered(SessionController& controller) = 0;
    virtual void Tick() = 0;
};

inline TreeStatus SuccessIf(bool condition) { return condition ? TreeStatus::Success : TreeStatus::Failure; }
/// Decreases a timer while it is above 0.
inline void CountDown(float& secondsLeft) {
    if (secondsLeft > 0) secondsLeft -= TimeManager::DeltaTime;
}
/// All control points of the arena; empty if it has no scene.
const BXList<engine::Handle<ControlPoint>>& ControlPoints();
inline ZR_Core::Interfaces::IScenarioManager& Scenario() { return *GameProgram().SceneController()->ScenarioManager(); }

/// The seconds that the character would have to wait for an object that others have just used. Negative if it is ready
/// before the character arrives.
float WaitTimeAt(const ITarget& target, const ::Character& character);

/// The first wanted ability that the character can use now, or null.
Ability* FindUsableAbility(
    const CharacterHuman& character,
    const std::function<bool(const Ability&)>& isWanted = [](const Ability&) { return true; });

/// True if another character has hit the victim. Wounds and reflected damage don't count.
bool IsDirectHit(const ::Character& victim, base::Ptr<const PunchInfo> hit);

/// The common base of a character's tasks. TaskBase is the type of tree task.
template <class TaskBase> class CharacterTaskOf : public TaskBase, public ICharacterBehaviour {
public:
    base::Ptr<CharacterController> Controller; ///< set while a character uses the tree

    void OnCharacterRegistered(CharacterController& controller) final {
        Controller = &controller;
        HandleCharacterRegistration(true);
    }
    void OnCharacterDeregistered(CharacterController& controller) final {
        HandleCharacterRegistration(false);
        m_subscriptions.Clear();
        Controller = nullptr;
    }
    void OnFollowerRegistered(IFormationUnit& follower, bool registered) final {
        HandleFollowerRegistration(follower, registered);
    }

protected:
    CharacterHuman& Character() const { return Controller->Character(); }
    base::Ptr<CharacterHuman> Master() const { return Controller->Master; }
    base::Ref<ITarget>& Focus() const { return Controller->Focus; }
    /// The character's target, or null.
    const base::Ref<ITarget>& Target() const { return Character().Target(); }
    template <class T> T* TargetAs() const { return dynamic_cast<T*>(Target().Get()); }
    /// Notifies the listener, if there is one.
    template <class... P, class... A> void Report(void (ICharacterBehaviourListener::*what)(P...), A&&... arguments) {
        if (const auto listener = Controller->Listener()) (listener.Get()->*what)(std::forward<A>(arguments)...);
    }
    bool HasTorch() const {
        const auto weapon = Character().MainWeapon();
        return weapon && weapon->IsTorch();
    }

    virtual void HandleCharacterRegistration(bool registered) {}
    virtual void HandleFollowerRegistration(IFormationUnit& follower, bool registered) {}
    Subscriptions m_subscriptions; ///< cleared when the character leaves the tree
};

/// A task with a cooldown after its work.
template <class TaskBase> class CooldownTaskOf : public CharacterTaskOf<TaskBase> {
public:
    float ExecutionCooldownLeft = 0;
    float CooldownLeft() const final { return ExecutionCooldownLeft; }
    bool IsOnCooldown() const { return ExecutionCooldownLeft > 0; }
    void StartCooldown() {
        ExecutionCooldownLeft = BX::Core::RandomUtils::GetRandomNumber(_executionCooldownMin, _executionCooldownMax);
    }
    void ResetCooldown() { ExecutionCooldownLeft = 0; }

protected:
    float _executionCooldownMin = 0, _executionCooldownMax = 0;
};

class CharacterAction : public CooldownTaskOf<engine::TreeAction> {
public:
    /// Fails during the cooldown. Otherwise, keeps running.
    TreeStatus OnUpdate() override { return IsOnCooldown() ? TreeStatus::Failure : TreeStatus::Running; }
    void Tick() final {
        CountDown(ExecutionCooldownLeft);
        HandleInactiveUpdate();
    }
    RECORD(CharacterAction)

protected:
    virtual void HandleInactiveUpdate() {} ///< called in every tick, even while the task is running
};

class CharacterConditional : public CooldownTaskOf<engine::TreeConditional> {
public:
    /// False if another task is running, and the tree only checks whether the condition has changed.
    bool DirectlyEvaluating() const noexcept { return IsRunning(); }
    void OnBegin() override {
        if (_resetCooldownOnStart) ResetCooldown();
    }
    TreeStatus OnUpdate() override { return SuccessIf(!IsOnCooldown()); }
    void Tick() final { CountDown(ExecutionCooldownLeft); }
    RECORD(CharacterConditional)

private:
    bool _resetCooldownOnStart = false;
};

class CharacterDecorator : public CharacterTaskOf<engine::TreeDecorator> {
public:
    TreeStatus ExecutionStatus = TreeStatus::Inactive; ///< of its child
    bool Evaluating() const noexcept { return IsRunning(); }
    virtual bool Activated() const { return Evaluating(); }
    float CooldownLeft() const final { return 0; }
    void Tick() final { HandleInactiveUpdate(); }
    void OnEnd() override { ExecutionStatus = TreeStatus::Inactive; }
    RECORD(CharacterDecorator)

protected:
    bool CanExecute() const override {
        return ExecutionStatus == TreeStatus::Inactive || ExecutionStatus == TreeStatus::Running;
    }
    void OnChildExecuted(TreeStatus status) override { ExecutionStatus = status; }
    virtual void HandleInactiveUpdate() {}
};

template <class TaskBase> class SessionTaskOf : public TaskBase, public ISessionBehaviour {
public:
    base::Ptr<SessionController> Controller; ///< set while a participant uses the tree

    void OnSessionRegistered(SessionController& controller) final {
        Controller = &controller;
        HandleSessionRegistration(true);
    }
    void OnSessionDeregistered(SessionController& controller) final {
        HandleSessionRegistration(false);
        Controller = nullptr;
    }
    void Tick() final { HandleInactiveUpdate(); }

protected:
    SessionInfoPlayer& SessionInfo() const { return *Controller->SessionInfo; }
    virtual void HandleSessionRegistration(bool registered) {}
    virtual void HandleInactiveUpdate() {}
};
class SessionAction : public SessionTaskOf<engine::TreeAction> {
    RECORD(SessionAction)
};
class SessionConditional : public SessionTaskOf<engine::TreeConditional> {
    RECORD(SessionConditional)
};

}
