/*
 * Drives a living character by offering each tick to a list of processes in order of priority
 * until one accepts it. Tick first updates the direction, the shared hit and step logic, automatic
 * attacks and the magnet, and then walks the list; SwitchTo ends the old process and starts the
 * new one when the winner changes. Effects come first, and while one blocks combos, combo changes
 * from the battle host wait in a queue that is replayed when the effect gives up the animation.
 * Snapshots turn the robbing stage into flags and back.
 */
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/EngineCharacter.h"
#include "game/characters/CharacterHuman.h"
#include "game/effects/CharacterEffectManager.h"

// The order of the calls below is the priority, so moving a line changes which action wins.
// Standing has to stay last, because OnActivate starts with the last process.
CharacterModeControllerHumanNormal::CharacterModeControllerHumanNormal()
    : CharacterModeControllerHuman(CharacterModeControllerHuman::Normal),
      m_autoAttackController(base::Make<AutoAttackController>()) {
    const auto add = [this](auto step, Handler<> onBreaked = {}) {
        m_processes.Add(base::Make<ModeControllerProcess>(std::move(step), std::move(onBreaked)));
    };
    // The first process that uses the tick wins.
    add([this] { return ProcessCharacterEffect(); });
    m_processes.Add(base::Make<::ProcessRobbing>([this] { return ProcessRobbingStart(); },
                                                 [this] { return ProcessRobbingEnd(); },
                                                 [this] { return ProcessRobbing(); }));
    add([this] { return ProcessHit(/*forced*/ false); });
    add([this] { return ProcessThrowing(/*isAbilityThrowing*/ false); },
        [this] { ThrowWeaponBreaked(ThrowEndReason::Broken); });
    add([this] { return ProcessInteract(); }, [this] { BreakProcessInteract(); });
    add([this] { return ProcessBlock(); });
    add([this] { return ProcessAttack(/*sync*/ false); });
    add([this] { return ProcessMoveTask(); });
    add([this] { return ProcessStandTask(); });
}

void CharacterModeControllerHumanNormal::Init(CharacterLocomotion& locomotion) {
    CharacterModeControllerHuman::Init(locomotion);
    m_springboardController = base::Make<::SpringboardController>(*m_character);
    m_comboController = &m_character->ComboController();
    // The automatic attack controller is set up only where the battle logic runs locally, which is
    // why Tick and the forwarding methods below check the same condition.
    if (GameProgram().IsLocalBattleLogic()) {
        m_autoAttackController->Init(*m_character);
        m_subscriptions.Add(m_autoAttackController->EventWantLock,
                            Method<&CharacterModeControllerHumanNormal::OnWantLock>(this));
        m_subscriptions.Add(m_autoAttackController->EventNeedMoveToTarget,
                            Method<&CharacterModeControllerHumanNormal::OnNeedMoveToTarget>(this));
    }
    NeedRotateToTargetInStand = false;
    GamepadLockActive = false;
    m_subscriptions.Add(m_character->EventChangeTarget,
                        Method<&CharacterModeControllerHumanNormal::OnChangeTarget>(this));
    ThrowingTaskID = m_id->Throw;
}

void CharacterModeControllerHumanNormal::DeInit() {
    m_subscriptions.Clear();
    m_curCharacterEffects.Clear();
    m_curCharacterEffect = nullptr;
    m_springboardController->Dispose();
    m_autoAttackController->DeInit();
    CharacterModeControllerHuman::DeInit();
}

void CharacterModeControllerHumanNormal::OnActivate() {
    // The processes get their character before the first one starts, and OnDeactivate takes it
    // away only after the current one has ended.
    for (const auto& process : m_processes) process->Character = m_character;
    SwitchTo(*m_processes.Last());
    m_lastFrameAgentApplied = -1;
}

void CharacterModeControllerHumanNormal::OnDeactivate() {
    if (m_curProcess) m_curProcess->EndProcess();
    m_curProcess = nullptr;
    for (const auto& process : m_processes) process->Character = nullptr;
}

void CharacterModeControllerHumanNormal::SwitchTo(ModeControllerProcess& process) {
    if (m_curProcess) m_curProcess->EndProcess();
    m_curProcess = &process;
    process.StartProcess();
}

void CharacterModeControllerHumanNormal::Tick() {
    UpdateDirection();
    CharacterModeControllerHuman::Tick();
    if (GameProgram().IsLocalBattleLogic()) m_autoAttackController->Tick();
    ProcessMagnet();
    ProcessDropFire();
    for (const auto& process : m_processes) {
        // A process has already run when it wins, so its StartProcess comes after its first
        // successful Process call. If the same process wins again, it isn't restarted.
        if (!process->Process()) continue;
        if (m_curProcess != process.Get()) SwitchTo(*process);
        break;
    }
}

bool CharacterModeControllerHumanNormal::ProcessHit(bool forced) {
    const bool isProcessed = CharacterModeControllerHuman::ProcessHit(forced);
    // A remembered attack is dropped when a hit takes over, so it doesn't follow the hit reaction.
    if (isProcessed) m_lateAttack = CharacterAction::Number; // Number means none
    m_character->NavMeshAgent->SetStopped(m_ls->IsHit());
    return isProcessed;
}

void CharacterModeControllerHumanNormal::OnTaskStarted(CharacterHuman&, CharacterTask& task) {
    if (m_id->IsAttack(task.GetID())) {
        // Each new attack has to look for its target again.
        m_isAttackTargetFound = false;
        m_foundFirstOnStartAttack = true;
    }
    // The blocking flag survives only a change from one blocking task to another.
    if (!m_id->IsBlocking(task.GetID())) m_ls->m_hitImmuneIsBlocking = false;
    if (m_id->IsMove(task.GetID())) m_character->NavMeshAgent->SetStopped(false);
    UpdateProcessRobbingEndState(/*onStartTask*/ true);
}

// ---- Effects that animate the character

bool CharacterModeControllerHumanNormal::ProcessCharacterEffect() {
    // The current effect keeps its turn for as long as it animates. Only then is the list rebuilt
    // and tried in order: if A and B decline and C animates, C becomes current, and A and B are
    // told that they are overlapped unless they have finished. The count is read again in that
    // loop, which keeps it in range if the list has been cleared meanwhile, as DeInit does.
    if (ProcessCurrentCharacterEffect()) return true;
    m_curCharacterEffects.Clear();
    for (const auto& effect : m_character->CharacterEffects)
        if (effect->Offers<ICharacterEffectAnimated>() && !effect->Finished())
            m_curCharacterEffects.Add(base::Ref<CharacterEffect>(effect.Get()));
    for (int32_t i = 0; i < m_curCharacterEffects.Count(); ++i) {
        m_curCharacterEffect = m_curCharacterEffects[i];
        if (!ProcessCurrentCharacterEffect()) continue;
        m_lateAttack = CharacterAction::Number; // the character does something else now
        for (int32_t previous = 0; previous < i && previous < m_curCharacterEffects.Count(); ++previous)
            if (const auto overlapped = m_curCharacterEffects[previous]; !overlapped->Finished())
                overlapped->As<ICharacterEffectAnimated>()->OverlapByOtherEffect();
        return true;
    }
    return false;
}

bool CharacterModeControllerHumanNormal::ProcessCurrentCharacterEffect() {
    m_isCharacterEffectPresent = false;
    // The local reference keeps the effect alive even if m_curCharacterEffect is replaced or
    // cleared during Animate. Finished is checked again afterwards because animating can end the
    // effect.
    const base::Ref<CharacterEffect> effect = m_curCharacterEffect;
    if (!effect) return false;
    if (!effect->Finished() && CharacterEffectManager::Animate(*effect) && !effect->Finished())
        return m_isCharacterEffectPresent = true;
    ProcessActionQueue();
    m_curCharacterEffect = nullptr;
    return false;
}

bool CharacterModeControllerHumanNormal::IsComboBlocked() const {
    return m_curCharacterEffects.Exists([this](const auto& effect) {
        const auto* animated = effect->template As<ICharacterEffectAnimated>();
        return animated->IsBlockCombo() && (effect == m_curCharacterEffect || animated->AnimationInProcess());
    });
}

namespace {
constexpr int32_t ComboReset = -1; // in m_actionProcessQueue: a reset, always with a penalty
}

bool CharacterModeControllerHumanNormal::MPSetComboControllerProcess(int32_t attack) {
    // False means that the attack was queued, and true that it was passed on, whether or not the
    // combo controller accepted it.
    if (IsComboBlocked()) {
        m_actionProcessQueue.Add(attack);
        return false;
    }
    m_comboController->Process(attack);
    return true;
}

void CharacterModeControllerHumanNormal::MPResetCombo(bool isPenalized) {
    if (IsComboBlocked())
        m_actionProcessQueue.Add(ComboReset);
    else
        m_comboController->ForceReset(isPenalized);
}

/// Processes the combo changes that were held back while an effect prevented combos.
void CharacterModeControllerHumanNormal::ProcessActionQueue() {
    // Attacks and resets share one queue, so they are replayed in the order of arrival: for 3, -1,
    // 5, the combo takes 3, is reset and then takes 5. The count is read on each pass, so entries
    // added during the replay are handled before the queue is cleared.
    for (int32_t i = 0; i < m_actionProcessQueue.Count(); ++i) {
        const int32_t action = m_actionProcessQueue[i];
        if (action == ComboReset)
            m_comboController->ForceReset(/*isPenalty*/ true);
        else if (m_comboController->Process(action) && m_comboController->GetNextAction())
            QueueNextCombo(/*sync*/ false, /*force*/ true);
    }
    m_actionProcessQueue.Clear();
}

// ---- Automatic attacks

void CharacterModeControllerHumanNormal::SetEnableAutoAttack(bool value) {
    if (GameProgram().IsLocalBattleLogic()) m_autoAttackController->SetEnableAutoAttack(value);
}
void CharacterModeControllerHumanNormal::BreakAutoAttack() {
    if (GameProgram().IsLocalBattleLogic()) m_autoAttackController->BreakAutoAttack();
}
void CharacterModeControllerHumanNormal::OnLockOnSameTarget() {
    if (GameProgram().IsLocalBattleLogic()) m_autoAttackController->OnLockOnSameTarget();
}
/// In spite of its name, this has nothing to do with blocks: `value` is true while this class changes the target.
void CharacterModeControllerHumanNormal::SetAutoAttackControllerIgnoreBlock(bool value) {
    if (GameProgram().IsLocalBattleLogic()) m_autoAttackController->AutoLockActive = value;
}

// ---- Snapshots

/// The stages of a robbery as sent over the network: one flag for each stage reached, in order.
static constexpr bool ProcessRobbingSyncData::*RobbingStages[] = {&ProcessRobbingSyncData::IsRobbing,
                                                                  &ProcessRobbingSyncData::RobbingStarted,
                                                                  &ProcessRobbingSyncData::RobbingAnimationStarted,
                                                                  &ProcessRobbingSyncData::RobbingDoorBreaked,
                                                                  &ProcessRobbingSyncData::RobbingHouseEntered,
                                                                  &ProcessRobbingSyncData::StartFinishingRobbing,
                                                                  &ProcessRobbingSyncData::RobbingEnded,
                                                                  &ProcessRobbingSyncData::RobbingEndAnimationStarted};

ModeControllerSyncData CharacterModeControllerHumanNormal::ToSyncData() {
    ModeControllerSyncData data = CharacterModeControllerHuman::ToSyncData();
    ProcessRobbingSyncData& robbing = data.ProcessRobbingSyncData;
    // The stage's number is the number of flags set: DoorBroken is 4, so the flags up to
    // RobbingDoorBreaked are true and the rest false. The table and the RobbingStage enum must
    // therefore keep the same order and length.
    for (size_t i = 0; i < std::size(RobbingStages); ++i) robbing.*RobbingStages[i] = size_t(m_robbingStage) > i;
    if (IsRobbing()) robbing.RobbingBuildingID = m_robbingBuilding->Desc->ID();
    data.GamepadLockActive = GamepadLockActive;
    return data;
}

void CharacterModeControllerHumanNormal::ApplySyncData(const ModeControllerSyncData& data) {
    GamepadLockActive = data.GamepadLockActive;
    const ProcessRobbingSyncData& robbing = data.ProcessRobbingSyncData;
    // A snapshot without a robbery, or with an unknown building, leaves the robbing stage as it
    // is.
    if (!robbing.IsRobbing) return;
    const auto& buildings = *GameProgram().BattleController()->RobBuildingController;
    const auto building = buildings.GetRobBuildingByIDTry(robbing.RobbingBuildingID);
    if (!building) return;
    // The stages are replayed in order, so the character and the building go through the same
    // calls as in a robbery seen from its start.
    OnStartRobbing(*building);
    m_input->SetState(CharacterAction::RobbingStart, false);
    if (robbing.RobbingDoorBreaked) OnRobbingDoorBreak(*building);
    if (robbing.RobbingHouseEntered) OnRobbingHouseEnter(*building);
    if (robbing.StartFinishingRobbing) m_character->SetActive(true);
    // Counting the flags reverses ToSyncData: four flags give DoorBroken again. This comes last,
    // so the snapshot's stage replaces whatever the calls above have set.
    m_robbingStage = RobbingStage(std::ranges::count_if(RobbingStages, [&](auto stage) { return robbing.*stage; }));
}
