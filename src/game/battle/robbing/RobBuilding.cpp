#include "game/battle/robbing/RobBuilding.h"

#include "base/DescribeWire.h"
#include "base/WireType.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffect.h"

namespace ZR_Core::Rob {

DESCRIBE(RobBuildingInfo, ID, StartRobbingTime, RobbingTime, CharacterUID, RobCharacterUID, RobbingEvent, RobberyType,
         CurrentState)
void RobBuildingInfo::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, ID, StartRobbingTime, RobbingTime, CharacterUID, RobCharacterUID);
    writer.Write(static_cast<bool>(RobbingEvent));
    if (RobbingEvent) {
        base::wire::WriteFields(writer, this, RobbingEvent->Type);
        RobbingEvent->WriteTo(writer);
    }
    base::wire::WriteFields(writer, this, base::wire::As<uint8_t>(RobberyType), base::wire::As<uint8_t>(CurrentState));
}
void RobBuildingInfo::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, ID, StartRobbingTime, RobbingTime, CharacterUID, RobCharacterUID);
    RobbingEvent = nullptr;
    if (reader.Read<bool>()) {
        const auto type = static_cast<RobbingEventType>(reader.Read<int32_t>());
        RobbingEvent = Rob::RobbingEvent::CreateRobbingEvent(type);
        if (!RobbingEvent) throw base::FormatException("Unknown robbing event type: " + base::ToText(type));
        RobbingEvent->ReadFrom(reader);
        base::wire::RequireType(type, RobbingEvent->Type);
    }
    base::wire::ReadFields(reader, this, base::wire::As<uint8_t>(RobberyType), base::wire::As<uint8_t>(CurrentState));
}

namespace {

/// Characters that appear farther than this from the house's spawn point aren't its guards.
constexpr float GuardianSqrDistance = 1;

/// The time inside, reduced by the robber's effects.
float RobbingTimeOf(const CharacterHuman& robber) {
    const float time = GameProgram().BattleSettings()->RobbingTime;
    float fraction = 0;
    for (const auto& effect : robber.CharacterEffects)
        if (const auto* reduce = effect->As<ICharacterEffectRobReduce>())
            fraction = reduce->IsSummable() ? fraction + reduce->RobReduceFraction()
                                            : Mathf::Max(fraction, reduce->RobReduceFraction());
    return Mathf::Clamp(time - fraction * time, 0, time);
}

void MakeKey(RobbingEvent& event) {
    if (!event.IsKeyPresented) return;
    const auto key = GameProgram().BattleController()->InteractivObjectManager->Create(event.KeyRespawnData);
    event.Key = dynamic_cast<Key*>(key.Get());
}

}

RobBuilding::RobBuilding(IRobBuildingPoint& desc, RobbingState state)
    : CurrentState(state), Desc(&desc), RobbingTime(GameProgram().BattleSettings()->RobbingTime) {
    if (state == RobbingState::Robbed) RobbingEvent = base::Make<EmptyRobbingEvent>();
}

void RobBuilding::Init(IConfigurationPoint&) {
    GameProgram().BattleController()->CharacterManager->StartObjectCollection(
        Method<&RobBuilding::OnCharacterRegistered>(this), Method<&RobBuilding::OnCharacterDeregistered>(this));
}

void RobBuilding::DeInit() {
    GameProgram().BattleController()->CharacterManager->StopObjectCollection(
        Method<&RobBuilding::OnCharacterRegistered>(this), Method<&RobBuilding::OnCharacterDeregistered>(this));
    if (Character) UnsetRobbingCharacter();
}

std::string RobBuilding::ToString() const { return "RobBuilding_" + base::ToText(Desc->ID()); }

bool RobBuilding::IsRobbing() const {
    return CurrentState == RobbingState::RobbingBeforeActivePhase || CurrentState == RobbingState::Robbing ||
           CurrentState == RobbingState::RobbingActivePhaseFinished;
}

// ---- A robbery

void RobBuilding::SetRobbingCharacter(CharacterHuman& character) {
    Character = &character;
    RobCharacterUID = character.UID();
    auto& mode = *character.Locomotion().ModeNormal;
    m_robbery.Add(mode.EventRobbingDoorBreak, Method<&RobBuilding::OnDoorBreak>(this));
    m_robbery.Add(mode.EventRobbingHouseEnter, Method<&RobBuilding::OnHouseEnter>(this));
    m_robbery.Add(mode.EventRobbingHouseLeave, Method<&RobBuilding::OnHouseLeave>(this));
}

void RobBuilding::UnsetRobbingCharacter() {
    m_robbery.Clear();
    Character = nullptr;
}

void RobBuilding::StartRobbing(CharacterHuman& character, const RobBuildingInfo* hostInfo) {
    const bool isRemote = GameProgram().IsRemoteBattleLogic();
    CurrentState = RobbingState::RobbingBeforeActivePhase;
    SetRobbingCharacter(character);
    character.Locomotion().ModeNormal->OnStartRobbing(*this);
    if (isRemote) ApplySyncInfoEvent(*hostInfo);
    if (RobbingEvent->IsKeyPresented) {
        // The host has already reserved the key's UID. Reserve one here too, so that the next UIDs match. Clients that
        // are still loading get the host's UID counter later.
        if (isRemote && GameProgram().Session()->LocalPlayerSessionState() == SessionInfoPlayer::State::Loaded)
            GameProgram().BattleController()->TargetController->ReserveTargetUID();
        MakeKey(*RobbingEvent);
    }
    RobbingTime = RobbingTimeOf(character);
    EventStartRobbingBuilding.SafeInvoke(*this, character);
}

void RobBuilding::OnDoorBreak() { EventDoorBreak.SafeInvoke(); }

void RobBuilding::OnHouseEnter() {
    StartRobbingTime = TimeManager::BattleHostTime();
    CurrentState = RobbingState::Robbing;
    EventRobbingHouseEnter.SafeInvoke(*this);
}

void RobBuilding::OnStartFinishingRobbingBuilding(CharacterHuman&) {
    CurrentState = RobbingState::RobbingActivePhaseFinished;
    EventStartFinishingRobbingBuilding.SafeInvoke();
    if (Character) Character->Locomotion().ModeNormal->OnStartFinishingRobbing(*this);
    GameProgram().BattleController()->RobBuildingController->FinishRobbingBuilding(*this);
}

void RobBuilding::OnHouseLeave() {
    EventHouseLeave.SafeInvoke(*this, *Character);
    FinishRobbing();
}

void RobBuilding::FinishRobbing() {
    UnsetRobbingCharacter();
    CurrentState = RobbingState::Robbed;
    if (GameProgram().IsRemoteBattleLogic()) return; // the host sends the guards like other characters
    if (const auto* guards = dynamic_cast<const GuardsRobbingEvent*>(RobbingEvent.Get())) {
        m_startSpawnGuardians = !guards->Guards.empty();
        m_nextGuardSpawnTime = TimeManager::Time + Desc->TimeBetweenSpawnGuards();
    } else if (dynamic_cast<const LancelotRobbingEvent*>(RobbingEvent.Get())) {
        m_needSpawnLancelot = true;
    }
}

/// Once the battle is decided, robbers come out at once: the final view may follow them.
void RobBuilding::Tick() {
    const BattleController& battle = *GameProgram().BattleController();
    const bool isDone = battle.CurrBattleTime() >= StartRobbingTime + RobbingTime ||
                        IsAnyFinish(GameProgram().Session()->SessionState());
    if (CurrentState == RobbingState::Robbing && isDone)
        battle.RobBuildingController->EventMPStartFinishingRobbingBuilding.SafeInvoke(*this);
    else if (CurrentState == RobbingState::Robbed)
        TickGuardians();
}

// ---- Guards that come out after a robbery

void RobBuilding::TickGuardians() {
    if (m_needSpawnLancelot && SpawnLancelotImmediately) { // the tutorial can delay Lancelot
        m_needSpawnLancelot = false;
        EventRequestSpawnGuardian.SafeInvoke(*this, CharacterViewType::Lancelot);
    }
    if (!m_startSpawnGuardians || m_nextGuardSpawnTime > TimeManager::Time) return;
    const auto& guards = static_cast<const GuardsRobbingEvent&>(*RobbingEvent).Guards;
    EventRequestSpawnGuardian.SafeInvoke(*this, guards[m_currentGuardIndex]);
    m_nextGuardSpawnTime = TimeManager::Time + Desc->TimeBetweenSpawnGuards();
    m_startSpawnGuardians = ++m_currentGuardIndex < guards.Count();
}

void RobBuilding::OnCharacterRegistered(CharacterHuman& character) {
    const auto* event = RobbingEvent.Get();
    if (CurrentState != RobbingState::Robbed || !event) return;
    if (event->Type != RobbingEventType::Guard && event->Type != RobbingEventType::Lancelot) return;
    if (Vector3f::SqrMagnitude(character.Position() - Desc->SpawnNpcPosition()) > GuardianSqrDistance) return;
    m_requestedNpcUids.Add(character.UID());
    EventGuardianSpawned.SafeInvoke(*this, character);
    if (!character.StateController().IsMoveToPoint()) return DeregisterFromRequestedNpc(character);
    character.EventReachMovePoint += Method<&RobBuilding::OnHumanReachMovePoint>(this);
    character.EventDead += Method<&RobBuilding::OnHumanDead>(this);
}

void RobBuilding::OnCharacterDeregistered(CharacterHuman& character) {
    if (m_requestedNpcUids.Contains(character.UID())) DeregisterFromRequestedNpc(character);
}

void RobBuilding::OnHumanReachMovePoint(CharacterHuman& human) { DeregisterFromRequestedNpc(human); }

void RobBuilding::OnHumanDead(::Character& character, const PunchInfo&) {
    DeregisterFromRequestedNpc(static_cast<CharacterHuman&>(character));
}

void RobBuilding::DeregisterFromRequestedNpc(CharacterHuman& human) {
    human.EventReachMovePoint -= Method<&RobBuilding::OnHumanReachMovePoint>(this);
    human.EventDead -= Method<&RobBuilding::OnHumanDead>(this);
    m_requestedNpcUids.Remove(human.UID());
    EventGuardianDeadOrHouseLeave.SafeInvoke(*this, human);
}

// ---- For players who join the battle

RobBuildingInfo RobBuilding::ToSyncInfo(bool copyEvent) const {
    RobBuildingInfo info;
    info.ID = Desc->ID();
    info.CharacterUID = Character ? Character->UID() : NoUID;
    info.RobCharacterUID = RobCharacterUID;
    info.StartRobbingTime = StartRobbingTime;
    info.RobbingTime = RobbingTime;
    info.RobberyType = RobberyType;
    info.CurrentState = CurrentState;
    if (copyEvent) info.RobbingEvent = RobbingEvent;
    return info;
}

void RobBuilding::ApplySyncInfoEvent(const RobBuildingInfo& info) {
    RobberyType = info.RobberyType;
    RobbingEvent = info.RobbingEvent;
}

/// Raises the same events as for a player who has seen the robbery from the start.
void RobBuilding::ApplySyncInfo(const RobBuildingInfo& info) {
    CurrentState = info.CurrentState;
    if (CurrentState == RobbingState::Idle) return;
    const BattleController& battle = *GameProgram().BattleController();
    if (const auto robber = battle.CharacterManager->TryGetCharacterHuman(info.CharacterUID))
        SetRobbingCharacter(*robber);
    else
        RobCharacterUID = info.RobCharacterUID;
    ApplySyncInfoEvent(info);
    MakeKey(*RobbingEvent);
    RobbingTime = info.RobbingTime;
    if (Character) {
        EventStartRobbingBuilding.SafeInvoke(*this, *Character);
        EventDoorBreak.SafeInvoke();
    }
    if (CurrentState < RobbingState::Robbing) return;
    StartRobbingTime = info.StartRobbingTime;
    if (Character) EventRobbingHouseEnter.SafeInvoke(*this);
    if (CurrentState < RobbingState::RobbingActivePhaseFinished) return;
    EventStartFinishingRobbingBuilding.SafeInvoke();
    battle.RobBuildingController->FinishRobbingBuilding(*this);
    if (CurrentState == RobbingState::Robbed && Character) OnHouseLeave();
}

}
