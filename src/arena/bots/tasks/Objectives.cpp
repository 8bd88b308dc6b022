/*
 * Conditions in a bot's behaviour tree that look for something to do besides attacking, such as
 * fetching a torch, burning a ship, picking up loot, opening a gate or robbing a building. An
 * objective condition filters the battle's objects, settles on one candidate and succeeds with
 * that candidate claimed, so that later tasks can walk to it and use it. Claims kept in tree
 * variables are cleared when the tree completes. The conditions at the end claim no objective of
 * this kind: they report on a player's orders, the companion mode, the team's gate and the control
 * points.
 */
#include "arena/bots/BotTasks.h"
#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/BotManager.h"
#include "game/characters/TargetTerrain.h"

// The objectives besides the fight. A task that has found an objective stores its UID in a tree variable, from which
// another task reads it. -1 means none.

namespace Vevozu::Engine::AI {

using BX::Core::RandomUtils;

// Common ground of the objective searches: claiming, range and path tests, and the choice of the
// nearest object. It has no fields of its own; each derived condition owns the variable that it
// passes in.
class ObjectiveConditional : public CharacterConditional {
protected:
    static constexpr int32_t Nothing = -1;
    // Writes the variable only if something was found. A failed search leaves the previous value
    // in place, so clearing is a separate step, done by the derived classes in OnTreeComplete.
    static TreeStatus Claim(SharedInt::Field& variable, base::Ptr<const ITarget> found) {
        if (found) variable.Set(int32_t(found->UID()));
        return SuccessIf(bool(found));
    }
    /// For conditions that have already claimed an objective. Succeeds, unless another task is running now (see
    /// DirectlyEvaluating): then this releases the claim and fails.
    TreeStatus KeepOrReleaseClaim(SharedInt::Field& variable) const {
        // Only the running state is asked here. The claimed object isn't examined again, so a
        // condition that needs fresh checks has to make them before this call.
        if (DirectlyEvaluating()) return TreeStatus::Success;
        variable.Set(Nothing);
        return TreeStatus::Failure;
    }
    /// 0 and negative values mean no limit.
    bool IsInRange(float maxRange, const ITarget& target) const {
        // Measures the straight line and includes the limit itself: with maxRange 5, a target at
        // distance 5 passes and one at 5.1 doesn't. With -1, the distance isn't even computed.
        return maxRange <= 0 || Vector3f::Distance(Character().Position(), target.Position()) <= maxRange;
    }
    // The result is the reachability; the length of the way comes back through the reference and
    // should be used only after a true.
    bool HasPath(Vector3f to, float& length) const {
        return Scenario().Zones().LengthPathToTarget(Character().Position(), to, length);
    }
    // The way on foot can be much longer than the straight line: loot 4 away behind a wall, with a
    // path of 9, fails a limit of 6. Unlike in IsInRange, a limit of 0 or less doesn't mean "no
    // limit" here.
    bool HasShortPath(Vector3f to, float maxLength) const {
        float length = 0;
        return HasPath(to, length) && length <= maxLength;
    }
    static const BXList<base::Ref<InteractiveObject>>& Objects() { return Battle().InteractivObjectManager->Objects; }
    template <class T> static BXList<base::Ptr<T>> AllOf() { return Battle().InteractivObjectManager->GetObjects<T>(); }
    /// The nearest object that fits; the first one, if several are equally near.
    template <class List, class Fits> auto Nearest(const List& list, Vector3f position, Fits fits) const {
        using T = std::remove_cvref_t<decltype(*list[0])>;
        // Stays null if the list is empty or nothing fits, so callers must test the result. The
        // list[0] in the alias above is inside decltype and is never evaluated, which makes an
        // empty list harmless.
        base::Ptr<T> best;
        float bestRange = std::numeric_limits<float>::max();
        for (const auto& candidate : list) {
            // Squared distances give the same order as real ones and need no square root. They
            // must not be compared with a plain distance.
            const float range = (candidate->Position() - position).sqrMagnitude();
            // The range is compared first, so `fits` runs only for candidates that would win. With
            // squared ranges 9, 4 and 4, the second wins if it fits, and the third is then skipped
            // without a call.
            if (range >= bestRange || !fits(*candidate)) continue;
            best = candidate.Get();
            bestRange = range;
        }
        return best;
    }
};

// ---- Torches and fires

/// Finds torches: at a burning fireplace, or on the ground if the bot can get there in time.
class TorchConditional : public ObjectiveConditional {
public:
    // Fireplaces are listed once, when the tree loads, whereas FindTorch lists the torches on the
    // ground anew in each search. An override has to call this one, or no fireplace is ever
    // considered.
    void OnLoad() override { _fireplaces = AllOf<Fireplace>(); }
    void OnTreeComplete() override { _targetFireplaceId.Set(Nothing); }

protected:
    // Puts both kinds of source into one list of their common base, so that a fireplace and a
    // dropped torch compete by distance alone.
    base::Ptr<InteractiveObject> FindTorch() const {
        const Vector3f position = Character().Position();
        BXList<base::Ptr<InteractiveObject>> sources;
        for (const auto& fireplace : _fireplaces) sources.Add(fireplace);
        for (const auto& torch : AllOf<Torch>()) sources.Add(torch);
        return Nearest(sources, position, [&](const InteractiveObject& source) {
            // A source at which this character would have to wait is left out, whatever its kind.
            if (WaitTimeAt(source, Character()) > 0) return false;
            // A fireplace needs no reach test, since only its fire matters. An unlit one gives no
            // torch and is skipped.
            if (const auto* fireplace = dynamic_cast<const Fireplace*>(&source)) return fireplace->IsBurning;
            // How far the bot gets before the torch on the ground expires. At speed 4 with 3 left
            // to live, the reach is 12: a torch 10 away counts, one 13 away doesn't. The cast to a
            // reference would throw for a third kind of source, so a new kind needs its own branch
            // above.
            const float reach =
                _assumedCharacterLinearSpeedToTorch.Get() * dynamic_cast<const Torch&>(source).AliveTimeLeft;
            return reach >= Vector3f::Distance(position, source.Position());
        });
    }

    SharedInt::Field _targetFireplaceId{{{}, Nothing}};
    // Used only to estimate the reach. A higher value makes the bot accept torches that are
    // farther away or closer to expiring; it doesn't change how fast the bot moves.
    SharedFloat::Field _assumedCharacterLinearSpeedToTorch;

private:
    BXList<base::Ptr<Fireplace>> _fireplaces;
};

// Sends a bot without a torch to the nearest source, provided that it has a main weapon and isn't
// shut in behind key gates.
class ShouldTakeTorch final : public TorchConditional {
public:
    void OnLoad() override {
        TorchConditional::OnLoad();
        _gates = AllOf<KeyGate>();
        // Decided once at load and not revised during the battle.
        _allowedToTake = IsAllowedDueToPlayerBattleCount();
    }
    TreeStatus OnUpdate() override {
        if (!_allowedToTake) return TreeStatus::Failure;
        // A held claim is settled before the other tests, so these apply only to a new search.
        if (_targetFireplaceId.Get() != Nothing) return KeepOrReleaseClaim(_targetFireplaceId);
        // Locked in means that the map has key gates and none of them is open. A single open gate
        // is enough to go out, and a map without key gates never blocks.
        const bool isLockedIn = !_gates.empty() && !_gates.Exists([](const auto& gate) { return gate->IsOpened; });
        if (!Character().MainWeapon() || HasTorch() || isLockedIn) return TreeStatus::Failure;
        return Claim(_targetFireplaceId, FindTorch());
    }
    RECORD(ShouldTakeTorch)

private:
    /// In battles of beginners, bots don't burn ships.
    static bool IsAllowedDueToPlayerBattleCount() {
        // The upper bound of the last novice league, in battles played. If it is 10, humans with 3
        // and 12 battles allow burning because of the second one; a human with 3 among bots
        // forbids it.
        const int64_t noviceBattles = ZR_Core::Managers::BalanceManager::Instance().LastNoviceLeague->Value.MaxCount;
        bool hasPlayer = false;
        for (const auto& player : Session().SessionInfoPlayers) {
            if (player->IsBot()) continue;
            hasPlayer = true;
            if (Session().PlayersGameplayInfo[player->AccountID]->PlayerTotalBattles >= noviceBattles) return true;
        }
        // Reached when no experienced human was found. If there was no human at all, the battle
        // consists of bots and burning is allowed.
        return !hasPlayer;
    }

    BXList<base::Ptr<KeyGate>> _gates;
    bool _allowedToTake = false;
};
// Names CharacterConditional as the base and therefore lists the two fields inherited from
// TorchConditional here as well. A new shared field in TorchConditional must be added to both of
// its descendants.
DESCRIBE(ShouldTakeTorch, Base<CharacterConditional>, _targetFireplaceId, _assumedCharacterLinearSpeedToTorch)

struct ShouldMoveToFireplaceOffCooldown final : TorchConditional {
    // Differs from ShouldTakeTorch in that it doesn't ask whether the bot already has a torch, a
    // weapon or an open gate.
    TreeStatus OnUpdate() override {
        // Another task is running now, so this releases the claim.
        if (_targetFireplaceId.Get() != Nothing && !DirectlyEvaluating()) return KeepOrReleaseClaim(_targetFireplaceId);
        // Also runs when a claim is held and this condition is evaluated directly, so a source
        // that has become the nearest replaces the earlier claim.
        const auto found = FindTorch();
        // Gives null both if nothing was found and if the source has no cooldown; either way the
        // condition fails. Only the nearest source is examined, not the next one behind it.
        const auto* cooldown = dynamic_cast<const ZR_Core::Interactive::IInteractivObjectCooldown*>(found.Get());
        return cooldown && cooldown->CooldownTimeLeft() <= 0 ? Claim(_targetFireplaceId, found) : TreeStatus::Failure;
    }
    RECORD(ShouldMoveToFireplaceOffCooldown)
};
DESCRIBE(ShouldMoveToFireplaceOffCooldown, Base<CharacterConditional>, _targetFireplaceId,
         _assumedCharacterLinearSpeedToTorch)

class ShouldBurnFireplace final : public ObjectiveConditional {
public:
    void OnTreeComplete() override { _targetFireplaceId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        // The fireplace was chosen earlier, so whatever may have changed since is tested at each
        // update: the torch in hand, the fire and the distance.
        if (!HasTorch() || !_closestFireplace || _closestFireplace->IsBurning ||
            !IsInRange(_maxRange.Get(), *_closestFireplace))
            return TreeStatus::Failure;
        return Claim(_targetFireplaceId, _closestFireplace);
    }
    RECORD(ShouldBurnFireplace)

private:
    // The choice is made once per registered character, because it depends on that character's
    // team. It is dropped on unregistration, so that it isn't carried over to another character.
    void HandleCharacterRegistration(bool registered) override {
        _closestFireplace = registered ? ChooseFireplace() : nullptr;
    }
    /// The fireplace in front of the enemy's ships, or any unlit one if the enemy has no ships.
    base::Ptr<Fireplace> ChooseFireplace() const {
        // Lighting fireplaces serves the burning of ships, so without that win condition nothing
        // is chosen and OnUpdate keeps failing.
        if (!HasAnyFlag(Session().BattleSettings().WinCondition, ZR_Core::WinCondition::AllDrakkarsDead))
            return nullptr;
        const auto fireplaces = AllOf<Fireplace>();
        const auto drakars = Battle().DrakarManager->GetEnemyDrakars(Character().TeamUID());
        if (drakars.empty()) {
            const auto unlit = fireplaces.FindAll([](const auto& fireplace) { return !fireplace->IsBurning; });
            return unlit.empty() ? nullptr : RandomUtils::GetRandomElement(unlit);
        }
        Vector3f middle;
        // The centre of the enemy's ships, as the sum of each position's share. Ships at X 10 and
        // X 20 contribute 5 and 10, which gives 15. The list isn't empty here, so the count is
        // never 0.
        for (const auto& drakar : drakars) middle += drakar->Position() / float(drakars.Count());
        // The filter accepts burning fireplaces too. If the one in front of the ships is already
        // lit, the result is null rather than a fireplace elsewhere.
        const auto nearest = Nearest(fireplaces, middle, [](const Fireplace&) { return true; });
        return nearest && !nearest->IsBurning ? nearest : nullptr;
    }

    SharedInt::Field _targetFireplaceId{{{}, Nothing}};
    SharedFloat::Field _maxRange{{{}, -1}};
    base::Ptr<Fireplace> _closestFireplace;
};
DESCRIBE(ShouldBurnFireplace, Base<CharacterConditional>, _targetFireplaceId, _maxRange)

static bool IsWorthATorch(const Drakar& drakar) { return !drakar.IsDestroyed && !drakar.IsOnFire(); }

// Draws an enemy ship that can still be set on fire, and prefers ships that nobody is attacking,
// which spreads the bots over several targets.
struct ShouldBurnDrakkar final : ObjectiveConditional {
    SharedInt::Field _targetDrakkarId{{{}, Nothing}};
    SharedFloat::Field _maxRange{{{}, -1}};

    void OnTreeComplete() override { _targetDrakkarId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        if (!HasTorch()) return TreeStatus::Failure;
        auto drakars = Battle().DrakarManager->GetEnemyDrakars(Character().TeamUID());
        drakars.RemoveAll([](const auto& drakar) { return !IsWorthATorch(*drakar); });
        const auto unattacked = drakars.FindAll([](const auto& drakar) { return !drakar->IsUnderAttack(); });
        if (drakars.empty()) return TreeStatus::Failure;
        // Falls back to ships under attack if there are no others. With A untouched, B under
        // attack and C on fire, the lists are {A, B} and {A}, so A is chosen. The test for an
        // empty list above must stay before this draw, which needs at least one element.
        const auto chosen = RandomUtils::GetRandomElement(unattacked.empty() ? drakars : unattacked);
        // The range applies to the drawn ship alone. A failure here says nothing about the other
        // ships, and the next evaluation draws again.
        return IsInRange(_maxRange.Get(), *chosen) ? Claim(_targetDrakkarId, chosen) : TreeStatus::Failure;
    }
    RECORD(ShouldBurnDrakkar)
};
DESCRIBE(ShouldBurnDrakkar, Base<CharacterConditional>, _targetDrakkarId, _maxRange)

/// True if another character is already throwing torches at the target, and another enemy ship isn't attacked yet.
struct HasBetterDrakkarTarget final : ObjectiveConditional {
    SharedInt::Field _targetDrakkarId{{{}, Nothing}};

    void OnTreeComplete() override { _targetDrakkarId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        const auto* current = TargetAs<Drakar>();
        // The bot stays with its ship if that already burns, if nobody is attacking it, or if the
        // bot is in the middle of a throw.
        if (!current || current->IsOnFire() || Character().StateIsThrowing() || !current->IsUnderAttack())
            return TreeStatus::Failure;
        // Takes the first suitable ship in the manager's order, without regard to distance. The
        // current target can't be found again, since it is under attack. The result points to a
        // list element, hence the second dereference in Claim.
        const auto* better = Battle().DrakarManager->Objects.Find([&](const auto& drakar) {
            return drakar->TeamType != Character().TeamUID() && IsWorthATorch(*drakar) && !drakar->IsUnderAttack();
        });
        return better ? Claim(_targetDrakkarId, *better) : TreeStatus::Failure;
    }
    RECORD(HasBetterDrakkarTarget)
};
DESCRIBE(HasBetterDrakkarTarget, Base<CharacterConditional>, _targetDrakkarId)

// ---- Hammer, loot, keys and buildings

/// Despite the name, the hammer's cooldown doesn't matter.
struct ShouldMoveToThorHammerOffCooldown final : ObjectiveConditional {
    SharedInt::Field _targetLootId{{{}, Nothing}};

    void OnTreeComplete() override { _targetLootId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        // Another task is running now, so this releases the claim.
        if (_targetLootId.Get() != Nothing && !DirectlyEvaluating()) return KeepOrReleaseClaim(_targetLootId);
        // Only the hammer's presence counts: neither its distance nor the permission of BotManager
        // is asked, unlike in ShouldPickupThorHammer. Without a hammer the result is null and
        // Claim fails.
        return Claim(_targetLootId, Battle().InteractivObjectManager->FindByType(InteractiveType::ThorHammer));
    }
    RECORD(ShouldMoveToThorHammerOffCooldown)
};
DESCRIBE(ShouldMoveToThorHammerOffCooldown, Base<CharacterConditional>, _targetLootId)

struct ShouldPickupThorHammer final : ObjectiveConditional {
    SharedInt::Field _targetLootId{{{}, Nothing}};
    // If true, a hammer that is still on cooldown is treated as if it weren't there. If false, the
    // bot may go to it and wait.
    SharedBool::Field _ignoreWhenOnCooldown;
    SharedFloat::Field _maxRange;

    void OnTreeComplete() override { _targetLootId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        if (!Session().BotManager->IsInteractionAllowed(InteractiveType::ThorHammer)) return TreeStatus::Failure;
        const auto hammers = AllOf<ThorHammer>();
        // Looks at the first hammer only. The test for an empty list has to come first, because
        // the two others read hammers[0].
        if (hammers.empty() || (_ignoreWhenOnCooldown.Get() && hammers[0]->CooldownTimeLeft() > 0) ||
            !IsInRange(_maxRange.Get(), *hammers[0]))
            return TreeStatus::Failure;
        return Claim(_targetLootId, hammers[0]);
    }
    RECORD(ShouldPickupThorHammer)
};
DESCRIBE(ShouldPickupThorHammer, Base<CharacterConditional>, _targetLootId, _ignoreWhenOnCooldown, _maxRange)

struct ShouldPickupLoot final : ObjectiveConditional {
    SharedInt::Field _targetLootId{{{}, Nothing}};
    // Two different limits: _maxDistance is handed to MayChangeTarget, while _maxPathLength bounds
    // the way on foot to the loot.
    float _maxDistance = 4.5f, _maxPathLength = 6;

    void OnTreeComplete() override { _targetLootId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        if (_targetLootId.Get() != Nothing) return KeepOrReleaseClaim(_targetLootId);
        // Asked only before a new claim. Once loot has been claimed, neither a cooldown nor
        // MayChangeTarget takes it away.
        if (IsOnCooldown() || !Controller->MayChangeTarget(_maxDistance)) return TreeStatus::Failure;
        // Searches all interactive objects in a single pass, so that loot and the hammer compete
        // by distance.
        const auto loot = Nearest(Objects(), Character().Position(), [&](const InteractiveObject& object) {
            const bool isLoot = object.InteractiveType == InteractiveType::Loot ||
                                object.InteractiveType == InteractiveType::ThorHammer;
            return isLoot && object.IsInteractableBy(Character());
        });
        // The path is computed for the nearest object alone, not for each candidate.
        if (!loot || !HasShortPath(loot->Position(), _maxPathLength)) return TreeStatus::Failure;
        return Claim(_targetLootId, loot);
    }
    RECORD(ShouldPickupLoot)
};
DESCRIBE(ShouldPickupLoot, Base<CharacterConditional>, _targetLootId, _maxDistance, _maxPathLength)

class ShouldOpenKeyGate final : public ObjectiveConditional {
public:
    void OnTreeComplete() override { _targetGateId.Set(Nothing); }
    TreeStatus OnUpdate() override {
        // One open gate is enough for the whole map: afterwards no key has to be brought to the
        // others.
        if (_keyGates.empty() || _keyGates.Exists([](const auto& gate) { return gate->IsOpened; }) || !HasKey())
            return TreeStatus::Failure;
        base::Ptr<KeyGate> best;
        float bestLength = std::numeric_limits<float>::max(), length = 0;
        for (const auto& gate : _keyGates) {
            // Compares paths instead of straight lines, since a gate may be close but reachable
            // only by a detour. With lengths 20, unreachable and 15, the third gate wins. If none
            // can be reached, best stays null and the claim fails.
            if (!HasPath(gate->Position(), length) || length >= bestLength) continue;
            best = gate;
            bestLength = length;
        }
        return Claim(_targetGateId, best);
    }
    RECORD(ShouldOpenKeyGate)

private:
    void HandleCharacterRegistration(bool registered) override {
        if (registered) _keyGates = AllOf<KeyGate>();
    }
    /// Always false for NPCs.
    bool HasKey() const {
        // The participant is looked up first, so that LootController is asked for keys only for
        // accounts that take part in the session.
        const int32_t account = Character().AccountID();
        return Session().SessionInfoPlayersByAccountID.ContainsKey(account) &&
               !Battle().LootController->GetCollectedKeys(account).empty();
    }

    SharedInt::Field _targetGateId{{{}, Nothing}};
    BXList<base::Ptr<KeyGate>> _keyGates;
};
DESCRIBE(ShouldOpenKeyGate, Base<CharacterConditional>, _targetGateId)

struct ShouldRobBuilding final : ObjectiveConditional {
    // As in ShouldPickupLoot, the first value goes to MayChangeTarget and the second limits the
    // path, here to the building's waypoint.
    float _maxDistance = 8, _maxPathLength = 12;

    TreeStatus OnUpdate() override {
        // A reference into the controller: the claim is this pointer instead of a UID in a tree
        // variable. Assigning to it below changes what the controller sees, and no OnTreeComplete
        // clears it.
        base::Ptr<RobBuilding>& next = Controller->NextBuilding;
        const bool isAllowed = Scenario().CanRobBuildings(Character().TeamUID());
        if (next && isAllowed && DirectlyEvaluating()) return TreeStatus::Success;
        // A building chosen earlier is given up if another task is running now or if robbing is no
        // longer allowed. The search below therefore always starts without a claim.
        if (next || !isAllowed) {
            next = nullptr;
            return TreeStatus::Failure;
        }
        if (IsOnCooldown() || !Controller->MayChangeTarget(_maxDistance)) return TreeStatus::Failure;
        const base::Ptr<RobBuilding> nearest = FindNearest();
        if (!nearest || !HasShortPath(nearest->Desc->WayPointPosition(), _maxPathLength)) return TreeStatus::Failure;
        next = nearest;
        return TreeStatus::Success;
    }
    RECORD(ShouldRobBuilding)

private:
    /// True if the bot would turn back on its way to the building, to stay near its master.
    bool IsFarFromMaster(const RobBuilding& building) const {
        constexpr float MaxDistance = 12;
        // A bot without a master is never too far away. The distance is measured from the master
        // to the waypoint, not from the bot.
        return Master() && Vector3f::Distance(building.Desc->WayPointPosition(), Master()->Position()) > MaxDistance;
    }
    base::Ptr<RobBuilding> FindNearest() const {
        const auto& controller = *Battle().RobBuildingController;
        base::Ptr<RobBuilding> best;
        float bestRange = std::numeric_limits<float>::max();
        for (const auto& building : controller.RobBuildings()) {
            // Measures to the waypoint at which the bot will stand. Nearest can't be used for
            // this, as it compares Position().
            const float range = (building->Desc->WayPointPosition() - Character().Position()).sqrMagnitude();
            // Ordered like the test in Nearest: a building that isn't closer than the best so far
            // is skipped before the master and the controller are asked.
            if (range >= bestRange || IsFarFromMaster(*building) ||
                !controller.IsCanRobBuilding(Character(), *building))
                continue;
            best = building;
            bestRange = range;
        }
        return best;
    }
};
DESCRIBE(ShouldRobBuilding, Base<CharacterConditional>, _maxDistance, _maxPathLength)

// ---- Companions

/// True while the character continues the orders that a player has given it.
struct ShouldPreserveHumanTask final : CharacterConditional {
    TreeStatus OnUpdate() override {
        // The target is tested for null before it is dereferenced, so an order without a target
        // isn't preserved.
        return SuccessIf(Controller->MayPreserveHumanTasks && Target() && IsWorthContinuing(*Target()));
    }
    RECORD(ShouldPreserveHumanTask)

private:
    bool IsWorthContinuing(const ITarget& target) const {
        const CharacterHuman& bot = Character();
        // A human target is judged by this test alone: alive, visible to the bot's team and not
        // the bot's own master. The rules for objects below don't apply to it.
        if (const auto* human = dynamic_cast<const CharacterHuman*>(&target))
            return human->IsValid() && human->Alive && Master() != human &&
                   HasAnyFlag(human->Detected(), bot.TeamUID());
        // For an object, the order holds only while the bot is still running there and could
        // interact with it on arrival.
        if (!bot.StateController().IsRunToTarget || !target.IsPossibleToInteractBy(bot)) return false;
        if (const auto* drakar = dynamic_cast<const Drakar*>(&target)) return HasTorch() && !drakar->IsOnFire();
        if (dynamic_cast<const LootObject*>(&target) || dynamic_cast<const Grail*>(&target)) return target.IsValid();
        // Doors to rob and fireplaces need nothing further. A target of a type that isn't named in
        // this method ends the order.
        return dynamic_cast<const RobDoorTarget*>(&target) || dynamic_cast<const Fireplace*>(&target);
    }
};
DESCRIBE(ShouldPreserveHumanTask, Base<CharacterConditional>)

struct ShouldUpdateCompanionMode final : CharacterConditional {
    SharedCompanionMode::Field _activeCompanionMode;
    // Only compares. It keeps succeeding until another task has written the new mode into the
    // variable.
    TreeStatus OnUpdate() override { return SuccessIf(_activeCompanionMode.Get() != Character().CompanionMode); }
    RECORD(ShouldUpdateCompanionMode)
};
DESCRIBE(ShouldUpdateCompanionMode, Base<CharacterConditional>, _activeCompanionMode)

// ---- Gates and control points

class TeamGateExists final : public CharacterConditional {
public:
    // The gate is looked up once per run; OnUpdate then only checks whether it still stands.
    void OnBegin() override {
        CharacterConditional::OnBegin();
        SetGate(Battle().BreakableManager->GetTeamGate(Character().TeamUID()));
    }
    TreeStatus OnUpdate() override { return SuccessIf(_teamGate && _teamGate->IsValid() && !_teamGate->IsDestroy()); }
    void OnTreeComplete() override { SetGate(nullptr); }
    RECORD(TeamGateExists)

private:
    // The sole place that changes the gate, which keeps the private pointer and the tree variable
    // equal. Clearing both at the end of the tree leaves no old gate for other tasks to read.
    void SetGate(base::Ptr<BreakableGate> gate) {
        _teamGate = gate;
        _targetGate.Set(gate);
    }
    SharedBreakableGate::Field _targetGate;
    base::Ptr<BreakableGate> _teamGate;
};
DESCRIBE(TeamGateExists, Base<CharacterConditional>, _targetGate)

struct ControlPointsCapturedEverywhere final : CharacterConditional {
    bool _onlyByPlayersTeam = false; // true: all by the bot's own team; false: each by any team

    TreeStatus OnUpdate() override {
        // Searches for a counterexample, so disabled points are ignored, and a map without points
        // succeeds too. MapContainsControlPoints tells that case apart. With one own and one enemy
        // point, the result is success if _onlyByPlayersTeam is false, and failure if it is true.
        return SuccessIf(!ControlPoints().Exists([&](const auto& point) {
            const TeamType team = point->ControllingTeam();
            return !point->State().IsDisabled() &&
                   (_onlyByPlayersTeam ? team != Character().TeamUID() : team == TeamType::Neutral);
        }));
    }
    RECORD(ControlPointsCapturedEverywhere)
};
DESCRIBE(ControlPointsCapturedEverywhere, Base<CharacterConditional>, _onlyByPlayersTeam)

struct MapContainsControlPoints final : CharacterConditional {
    // Counts disabled points as well, unlike the two conditions around it.
    TreeStatus OnUpdate() override { return SuccessIf(!ControlPoints().empty()); }
    RECORD(MapContainsControlPoints)
};
DESCRIBE(MapContainsControlPoints, Base<CharacterConditional>)

/// True while the character is at a control point that its team doesn't own yet.
struct IsCapturingControlPoint final : CharacterConditional {
    TreeStatus OnUpdate() override {
        const CharacterHuman& bot = Character();
        // Neutral points and those of the enemy both count, as long as the scenario lets this team
        // capture at all.
        return SuccessIf(Scenario().CanCaptureControlPoints(bot.TeamUID()) &&
                         ControlPoints().Exists([&](const auto& point) {
                             return !point->State().IsDisabled() && point->ControllingTeam() != bot.TeamUID() &&
                                    point->InCaptureRange(bot.Position());
                         }));
    }
    RECORD(IsCapturingControlPoint)
};
DESCRIBE(IsCapturingControlPoint, Base<CharacterConditional>)

}
