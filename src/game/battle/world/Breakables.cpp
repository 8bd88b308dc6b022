/*
 * Runs barrels, boxes and gates from their setup to the last hit, and passes their state to
 * players who join. Init takes position and durability from the configuration point; hits then
 * count the durability down until the object breaks and its controller is disabled. Gates also
 * offer attack positions, which characters reserve with their UID. The manager creates the objects
 * by type, packs their state into records and applies such records to its own objects.
 */
#include "game/battle/world/Breakables.h"

#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/SceneServices.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::World {

DESCRIBE_WIRE(BreakableTargetPoint, Position, CharacterUID)

void BreakableBase::Init(IConfigurationPoint& configPoint) {
    Desc = &PointAs<IBreakablePoint>(configPoint);
    // Controller is used on the next lines, so this callback has to be set before Init runs and
    // has to fill in Controller.
    CreateControllerFunc.Invoke(*this, *Desc);
    Controller->SetPosition(Desc->Position());
    Controller->SetRotation(Desc->Rotation());
    Durability = MaxHealth = Desc->Durability();
    BreakableTargetPoints = Controller->CreateBreakableTargetPoints();
    GameProgram().BattleController()->CharacterManager->StartObjectCollection(
        Method<&BreakableBase::OnCharacterRegistered>(this), Method<&BreakableBase::OnCharacterDeregistered>(this));
}

void BreakableBase::DeInit() {
    GameProgram().BattleController()->CharacterManager->StopObjectCollection(
        Method<&BreakableBase::OnCharacterRegistered>(this), Method<&BreakableBase::OnCharacterDeregistered>(this));
    // Desc is cleared only after this call, so the callback can still read it.
    DestroyControllerFunc.Invoke(*this);
    Desc = nullptr;
}

/// Each hit that does damage removes one point of durability, no matter how much damage it does. Such a hit raises
/// EventTakeHit twice: here, and in TakeHit after this function.
void BreakableBase::OnTakeHit() {
    // A broken object ignores further hits. With durability 3, two hits leave 2 and 1, the third
    // reaches 0 and breaks it, and a fourth returns here without a second EventBreak.
    if (ReceivePunch.m_damageDone == 0 || IsDestroy()) return;
    Durability--;
    EventTakeHit.SafeInvoke(*this, &ReceivePunch);
    if (!IsDestroy()) return;
    EventDefenseTriggered.SafeInvoke(*this);
    EventBreak.SafeInvoke(*this, ReceivePunch);
    // Comes after the events, so their listeners run before the controller is disabled. IsValid is
    // already false by then, because the durability is 0.
    Controller->SetEnabled(false);
}

void BreakableBase::ApplyRespawnData(int32_t durability) {
    Durability = durability;
    // The null hit shows listeners that no punch caused this change. Unlike OnTakeHit, this
    // function doesn't raise EventDefenseTriggered.
    EventTakeHit.SafeInvoke(*this, nullptr);
    if (!IsDestroy()) return;
    EventBreak.SafeInvoke(*this, ReceivePunch);
    Controller->SetEnabled(false);
}

std::string BreakableBase::ToString() const { return base::TypeName(typeid(*this)) + "_" + base::ToText(m_uid); }

// ---- Positions from which characters attack

void BreakableBase::OnCharacterRegistered(CharacterHuman& character) {
    character.EventChangeTarget += Method<&BreakableBase::OnMPChangeTarget>(this);
}

void BreakableBase::OnCharacterDeregistered(CharacterHuman& character) {
    character.EventChangeTarget -= Method<&BreakableBase::OnMPChangeTarget>(this);
}

void BreakableBase::OnMPChangeTarget(Character& character, base::Ptr<ITarget> oldTarget, base::Ptr<ITarget>) {
    // Gives up the position as soon as an AI character turns from this object to another target or
    // to none.
    if (oldTarget.Get() == this && character.IsControlledByAI()) UnlockBreakableTargetPoint(character);
}

void BreakableBase::UnlockBreakableTargetPoint(const Character& character) {
    for (const auto& row : BreakableTargetPoints)
        for (const auto& point : row)
            if (point->CharacterUID == character.UID()) {
                point->CharacterUID = 0;
                return;
            }
}

BXList<base::Ref<BreakableTargetPoint>> BreakableBase::GetBusyBreakableTargetPoints() const {
    BXList<base::Ref<BreakableTargetPoint>> busyPoints;
    for (const auto& row : BreakableTargetPoints)
        for (const auto& point : row)
            if (point->CharacterUID != 0) busyPoints.Add(point);
    return busyPoints;
}

void BreakableBase::SyncBusyBreakableTargetPoints(const BXList<base::Ref<BreakableTargetPoint>>& hostBusyPoints) {
    // Points are matched by position, as they have no id of their own. A point that isn't in the
    // list keeps its holder.
    for (const auto& busyPoint : hostBusyPoints)
        for (const auto& row : BreakableTargetPoints)
            for (const auto& point : row)
                if (point->Position == busyPoint->Position) point->CharacterUID = busyPoint->CharacterUID;
}

// Compares path lengths, not straight lines, to one point of each row. If the length for one side
// can't be determined, the other row is returned.
const BXList<base::Ref<BreakableTargetPoint>>*
BreakableGate::GetBestListBreakableTargetPoints(const Character& character) const {
    const auto& rows = BreakableTargetPoints;
    const int32_t middle = (rows[0].Count() + 1) / 2;
    const auto& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
    float distances[2]{-1, -1};
    for (int32_t side = 0; side < 2; side++)
        if (!zones.LengthPathToTarget(character.Position(), rows[side][middle]->Position, distances[side]))
            return &rows[1 - side];
    // A distance of 0 counts as unknown.
    if (distances[1] > 0 && (distances[0] <= 0 || distances[1] <= distances[0])) return &rows[1];
    // Row 1 wins ties: lengths of 12 and 8, 8 and 8, or 0 and 8 have returned it above. Lengths of
    // 8 and 12 or 8 and 0 give row 0, and so do 0 and 0, with an assertion.
    if (distances[0] <= 0) BX::Core::Assert::Throw("ERROR!!! Equals dist = 0 in physics");
    return &rows[0];
}

// Reserves a position for the character. With holders 7, 0 and 9, character 9 gets the third point
// again, and character 5 takes the second. After that, character 8 finds none, and the result is
// false.
bool BreakableGate::LockBreakableTargetPoint(const Character& character, Vector3f& point) {
    const auto& row = *GetBestListBreakableTargetPoints(character);
    for (const uint32_t holder : {character.UID(), 0u}) { // the character's own position, else a free one
        const auto* found = row.Find([&](const auto& candidate) { return candidate->CharacterUID == holder; });
        if (!found) continue;
        (*found)->CharacterUID = character.UID();
        point = (*found)->Position;
        return true;
    }
    point = {};
    return false;
}

}

namespace ZR_Core::Managers {

base::Ptr<BreakableBase> BreakableManager::Create(IConfigurationPoint& config) {
    const BreakableViewType type = PointAs<IBreakablePoint>(config).BreakableType();
    base::Ref<BreakableBase> breakable;
    switch (type) {
    case BreakableViewType::Barrel: breakable = base::Make<World::BreakableBarrel>(); break;
    case BreakableViewType::Box: breakable = base::Make<World::BreakableBox>(); break;
    case BreakableViewType::Gate: breakable = base::Make<World::BreakableGate>(); break;
    }
    if (!breakable) {
        BX::Core::Assert::Throw("Unknown breakable type " + base::ToText(type));
        return nullptr;
    }
    Register(breakable, config);
    return breakable.Get();
}

base::Ptr<BreakableGate> BreakableManager::GetTeamGate(TeamType teamType) const {
    // The first gate of the team in the order of Objects wins; the cast skips barrels and boxes.
    for (const auto& breakable : Objects)
        if (auto* gate = dynamic_cast<BreakableGate*>(breakable.Get()); gate && gate->Desc->TeamID() == teamType)
            return gate;
    return nullptr;
}

// ---- For players who join the battle

BXList<BreakableInfo> BreakableManager::GetBreakableInfo() const {
    BXList<BreakableInfo> infos;
    for (const auto& breakable : Objects) {
        BreakableInfo info{.UID = breakable->UID(),
                           .Durability = breakable->Durability,
                           .DefenseGroupId = breakable->Desc->DefenseGroupId(),
                           .DefendersGroupIds = breakable->Desc->DefendersGroupIds()};
        for (const auto& point : breakable->GetBusyBreakableTargetPoints())
            info.BusyBreakableTargetPoints.Add({point->Position, point->CharacterUID});
        infos.Add(info);
    }
    return infos;
}

void BreakableManager::SyncBreakableInfo(const BreakableInfo& info) {
    // The object has to be registered here under the same UID already.
    const auto breakable = GetBreakable(info.UID);
    breakable->ApplyRespawnData(info.Durability);
    BXList<base::Ref<World::BreakableTargetPoint>> busyPoints;
    for (const BreakableTargetPointInfo& point : info.BusyBreakableTargetPoints) {
        // These points only carry a position and its holder. The breakable copies the holder into
        // its own points.
        busyPoints.Add(base::Make<World::BreakableTargetPoint>(point.Position));
        busyPoints[busyPoints.Count() - 1]->CharacterUID = point.CharacterUID;
    }
    breakable->SyncBusyBreakableTargetPoints(busyPoints);
}

}
