/*
 * Connects one character to its behaviour tree. The constructor registers the tree's tasks and
 * fills in the tree's variables; Tick then ticks the tasks and, less often, updates the tree.
 * Tasks act through Move and SetTarget, which pass the action on to the listener while the
 * character is registered. The formation callbacks keep Master and Focus in step, so that the
 * character goes to its master or, when that isn't possible, to a point on the ground. Dispose
 * undoes the registrations and clears the shared state.
 */
#include "arena/bots/CharacterController.h"

#include "arena/bots/BotTasks.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/TargetTerrain.h"

namespace Vevozu::Engine::AI {

using BX::Core::RandomUtils;
using ZR_Core::Utils::DistanceHelper;

static std::string TreeName(const CharacterHuman& character, BehaviourType type) {
    // UID 17 with account 42 gives "17 - type - 42", where the middle part is the text of the
    // behaviour type. Without an account, the last part is left out.
    std::string name = std::to_string(character.UID()) + " - " + base::EnumText(type);
    if (character.AccountID() != 0) name += " - " + std::to_string(character.AccountID());
    return name;
}

CharacterController::CharacterController(engine::BehaviourTree& tree, CharacterHuman& character, BehaviourType type,
                                         const CharacterRespawnData& point, AI::BehaviourManager& behaviourManager)
    : BehaviourManager(behaviourManager), BehaviourTree(tree), Type(type), m_character(&character),
      _behaviours(tree.FindTasks<ICharacterBehaviour>()),
      _updateFrameCounter(RandomUtils::GetRandomNumber(0, UpdateFrameInterval)) {
    // Focus is set before the tasks are registered, so their registration handlers can already use
    // it.
    FocusPoint(character.Position());
    tree.GetObject().SetName(TreeName(character, type));
    // The way points, patrol radius and formation are only set up further down, so a task can't
    // rely on them in its registration handler.
    for (ICharacterBehaviour* behaviour : _behaviours) behaviour->OnCharacterRegistered(*this);

    const ZR_Core::NPCConfigurationData& npc = point.NPCConfig;
    // A tree without this variable is left alone. The points are added to those that the variable
    // already holds.
    if (auto* wayPoints = tree.Variable<SharedVectorList>(BehaviourUtils::WayPoints))
        wayPoints->Value.AddRange(npc.WayPoints);
    // Guards that come out of a building patrol the area in front of them.
    BehaviourUtils::SetVariable(tree, BehaviourUtils::FrontalPatrol, point.NeedMoveToPointAfterSpawn);
    if (!character.IsNPC()) return; // PlayerController enables the controllers of heroes
    // With a radius of 0 or less, the tree keeps its own value.
    if (npc.MaxPatrolRadius > 0) BehaviourUtils::SetVariable(tree, BehaviourUtils::PatrolRadius, npc.MaxPatrolRadius);
    behaviourManager.NpcFormations.AddToNpcFormation(*this, npc.OwnerGroupId, npc.OwnerProtector);
    behaviourManager.DefenseGroups.AddGroupTarget(character, npc.DefenseGroupId, npc.DefendersGroupIds);
    // Comes last, so that the tree starts with its variables set and its groups joined.
    Enable();
}

// The order matters: the tree stops first, and the tasks are deregistered while Focus, Master and
// the other shared fields are still set, because their handlers may read them through Controller.
void CharacterController::Dispose() {
    Disable();
    m_isDisposed = true;
    BehaviourTree->GetObject().SetName("");
    // Only NPCs were added to these groups by the constructor.
    if (m_character->IsNPC()) {
        BehaviourManager.DefenseGroups.RemoveGroupTarget(*m_character);
        BehaviourManager.NpcFormations.RemoveFromNpcFormation(*this);
    }
    for (ICharacterBehaviour* behaviour : _behaviours) behaviour->OnCharacterDeregistered(*this);
    // The tasks are plain pointers into the tree. Without them, a later Tick has no tasks to call.
    _behaviours.clear();
    m_masterEvents.Clear();
    ActiveCommand = nullptr;
    Focus = NextTarget = nullptr;
    NextBuilding = nullptr;
    Master = nullptr;
}

void CharacterController::Enable() {
    // The object is active for as long as its tree is enabled: it is activated first here and
    // deactivated last in Disable.
    BehaviourTree->GetObject().SetActive(true);
    BehaviourTree->Enable();
}
void CharacterController::Disable() {
    BehaviourTree->Disable();
    BehaviourTree->GetObject().SetActive(false);
}

void CharacterController::StopFighting() {
    // The tree is disabled before the target is replaced, so that its tasks don't go on choosing
    // targets.
    Disable();
    if (const auto listener = Listener(); listener && m_character->IsAliveHuman()) {
        listener->OnSetState(*m_character, ::CharacterAction::Block, 0); // stops blocking
        SetTarget(base::Make<TargetTerrain>(m_character->Position()), /*runToTarget*/ false);
    }
}

// ---- Ticks

void CharacterController::Tick() {
    // Tasks are ticked in every call, even if the tree isn't updated, because their cooldowns
    // count down by the time of a single tick.
    for (ICharacterBehaviour* behaviour : _behaviours) behaviour->Tick();
    // From 3, the counter goes to 2, 1 and 0, so the tree is updated on the third tick. A
    // character that starts with 2 gets its first update on the second tick.
    if (--_updateFrameCounter > 0) return;
    _updateFrameCounter = UpdateFrameInterval;
    // The counter has already restarted, so an NPC that is skipped here is checked again three
    // ticks later.
    if (!MaySkipTick()) BehaviourTree->Update();
}

/// NPCs wait until a team sees them, except for followers, priests and knights (Lancelots).
bool CharacterController::MaySkipTick() const {
    // Being detected by either team is enough to keep the tree updated.
    return m_character->IsNPC() && !Master && !IsLancelot(m_character->ViewType) &&
           m_character->ViewType != CharacterViewType::Priest &&
           !HasAnyFlag(m_character->Detected(), TeamType::Team1 | TeamType::Team2);
}

// ---- Operations for tasks

base::Ptr<ICharacterBehaviourListener> CharacterController::Listener() const {
    return m_character->IsRegistered() ? BehaviourManager.Listener : nullptr;
}

void CharacterController::Move(float moveY, float moveX, bool moveByStick) {
    // The parameters are Y before X, but the listener and the state controller take X first.
    if (const auto listener = Listener()) listener->OnSetMove(*m_character, moveX, moveY, moveByStick);
    m_character->StateController().SetNextMove(moveX, moveY, moveByStick, /*needResetRunToTarget*/ false,
                                               /*hostTime*/ -1);
}

void CharacterController::SetTarget(const base::Ref<ITarget>& target, bool runToTarget) {
    const auto listener = Listener();
    // Setting the same target again can only switch running on. With runToTarget false, nothing
    // changes, and a character that is already running goes on running.
    if (const auto& current = m_character->Target(); current && current->Equals(*target)) {
        if (runToTarget && !m_character->StateController().IsRunToTarget && listener)
            listener->OnSetIsRunToTarget(*m_character, /*isRunToTarget*/ true);
    } else if (target->IsTerrain()) { // the listener's OnSetTarget is only for targets with a UID
        // Works without a listener, and ignores runToTarget: the character doesn't run to a place
        // on the ground.
        m_character->Locomotion().ModeNormal->EventSetTarget.SafeInvoke(*m_character, target, /*runToTarget*/ false);
    } else {
        Vector3f point;
        // Only a gate gets the chance to choose a point; other targets are sent with the default
        // one.
        if (auto* gate = dynamic_cast<BreakableGate*>(target.Get()))
            gate->LockBreakableTargetPoint(*m_character, point);
        if (listener) listener->OnSetTarget(*m_character, target, point, runToTarget);
    }
}

bool CharacterController::MayChangeTarget(float maxDistance) const {
    // The null check comes first, as the other tests use the target. With a maxDistance of 10, a
    // target at 10 may be replaced, but one at 9 may not, if the character can still interact with
    // it.
    const auto& target = m_character->Target();
    return !target || !target->IsInteractableBy(*m_character) || target->IsTerrain() ||
           DistanceHelper::Distance(*m_character, *target) >= maxDistance;
}

base::Ref<ITarget> CharacterController::SelectReference(TargetReferenceType type) const {
    // The result can be null, for example for both master cases when there is no master, so
    // callers must check it.
    switch (type) {
    case TargetReferenceType::Character: return base::Ref<ITarget>(m_character.Get());
    case TargetReferenceType::CharacterTarget: return m_character->Target();
    case TargetReferenceType::Master: return base::Ref<ITarget>(Master.Get());
    case TargetReferenceType::MasterTarget: return Master ? Master->Target() : nullptr;
    case TargetReferenceType::FocusTarget: return Focus;
    }
    return nullptr;
}

void CharacterController::FocusPoint(Vector3f point) { Focus = base::Make<TargetTerrain>(point); }

// ---- Formations

void CharacterController::ResetMasterFocus() {
    // A point counts like a focus on the master, because an earlier call may have put it there
    // when the master became inactive.
    const bool isFocusPoint = Focus && Focus->IsTerrain();
    if (Focus != Master.Get() && !isFocusPoint) return; // the character has another focus
    if (IsDefending() && isFocusPoint) return;          // the point is the post that it defends
    // If the master is dead, inactive or gone, the character stays where it is. Otherwise, it goes
    // to the master's last known place, which no longer moves with the master.
    const bool hasActiveMaster = Master && Master->IsRegistered() && Master->Active() && Master->IsAliveHuman();
    FocusPoint(hasActiveMaster ? Master->Position() : m_character->Position());
}

void CharacterController::OnFollowerRegistered(IFormationUnit& follower, bool registered) {
    for (ICharacterBehaviour* behaviour : _behaviours) behaviour->OnFollowerRegistered(follower, registered);
}

void CharacterController::OnMasterRegistered(IFormationUnit& master, bool registered) {
    // Drops the events of the previous master, which could otherwise still change the focus.
    m_masterEvents.Clear();
    if (!registered) {
        // Must run before Master is cleared, as it compares Focus with Master and may use the
        // master's position.
        ResetMasterFocus();
        Master = nullptr;
        return;
    }
    Master = &master.Character();
    FollowMaster();
    // These events only change the focus. Master stays set until the formation reports the change
    // or the controller is disposed of.
    m_masterEvents.Add(Master->EventCharacterDeInit, Method<&CharacterController::OnMasterDeregistered>(this));
    m_masterEvents.Add(Master->EventDead, Method<&CharacterController::OnMasterDead>(this));
    m_masterEvents.Add(Master->EventActivated, Method<&CharacterController::OnMasterActiveStateChanged>(this));
}

void CharacterController::FollowMaster() {
    // A defending character keeps its post, but Master is set all the same.
    if (!IsDefending()) Focus = base::Ref<ITarget>(Master.Get());
}

/// Heroes are inactive while they are inside a house.
void CharacterController::OnMasterActiveStateChanged(::Character&, bool active) {
    active ? FollowMaster() : ResetMasterFocus();
}

}
