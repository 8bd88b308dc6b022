#include "arena/bots/BotTasks.h"
#include "base/Describe.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"

// How a bot keeps fire away from its team's ships. Burning ships can't be extinguished, so torchbearers have to be
// stopped.

namespace Vevozu::Engine::AI {

/// True if an enemy is carrying a torch to a ship, or is within throwing distance of a ship even without a torch, and
/// the bot is among the nearest that can stop the enemy. Selects the next target: the point where the bot meets the
/// enemy, or the enemy if it is near.
class IsDrakkarInDanger final : public CharacterConditional {
public:
    TreeStatus OnUpdate() override {
        // The last answer is valid for a while. But if the bot is about to defend the ship, it needs a target now.
        if (IsOnCooldown() && !(_isNeeded && DirectlyEvaluating())) return SuccessIf(_isNeeded);
        StartCooldown();
        const base::Ref<ITarget> next = FindNextTarget();
        _isNeeded = bool(next);
        if (DirectlyEvaluating()) Controller->NextTarget = next;
        return SuccessIf(_isNeeded);
    }
    void OnTreeComplete() override { _isNeeded = false; }
    RECORD(IsDrakkarInDanger)

private:
    static constexpr float FightDistance = 5;
    static constexpr float GuardDistance = 3; // between the enemy and a guard that waits in its way

    base::Ref<ITarget> FindNextTarget() const {
        const CharacterHuman& bot = Character();
        if (!Session().CanSetTarget(bot)) return nullptr;
        base::Ptr<CharacterHuman> nearest;
        Vector3f position;
        float shortest = std::numeric_limits<float>::max();
        for (const auto& enemy : Battle().CharacterManager->Humans()) {
            const auto ship = IsThreat(*enemy) ? FindShip(*enemy) : nullptr;
            if (!ship) continue;
            const Vector3f meeting = MeetingPoint(bot, *enemy, *ship);
            const float distance = Vector3f::Distance(bot.Position(), meeting);
            if (distance >= shortest || !IsNeeded(*enemy, *ship, distance)) continue;
            nearest = enemy;
            position = meeting;
            shortest = distance;
        }
        // Once the enemy is the target, the normal fight follows.
        if (!nearest || Target() == nearest.Get()) return nullptr;
        if (Vector3f::Distance(bot.Position(), nearest->Position()) > FightDistance)
            return base::Make<TargetTerrain>(position);
        return base::Ref<ITarget>(nearest.Get());
    }
    bool IsThreat(const CharacterHuman& other) const {
        return !other.IsNPC() && other.IsAliveHuman() && !CharacterHelper::CharactersAreAlly(Character(), other) &&
               HasAnyFlag(other.Detected(), Character().TeamUID());
    }
    static float ThrowDistance() {
        return Session().BattleSettings().InteractDistances.CharacterDrakar + Weapon::TorchThrowDistance();
    }
    /// The nearest ship in danger. An enemy without a torch must already be within throwing distance.
    base::Ptr<Drakar> FindShip(const CharacterHuman& enemy) const {
        base::Ptr<Drakar> nearest;
        float range = enemy.HasTorch() ? _alarmRange.Get() : std::min(_alarmRange.Get(), ThrowDistance());
        for (const auto& ship : Battle().DrakarManager->Objects) {
            const float distance = Vector3f::Distance(ship->Position(), enemy.Position());
            if (ship->TeamType != Character().TeamUID() || distance >= range || ship->IsDestroyed || ship->IsOnFire())
                continue;
            nearest = ship.Get();
            range = distance;
        }
        return nearest;
    }
    /// A point on the enemy's path where the guard arrives a few steps ahead. A guard that would be too late goes to
    /// where the enemy throws the torch.
    static Vector3f MeetingPoint(const CharacterHuman& guard, const CharacterHuman& enemy, const Drakar& ship) {
        const Vector3f start = enemy.Position();
        const Vector3f toShip = ship.Position() - start, toGuard = guard.Position() - start;
        const Vector3f direction = toShip.normalized();
        const float ahead = Vector3f::Dot(direction, toGuard) - GuardDistance;
        const float pathLength = std::max(toShip.magnitude() - ThrowDistance(), 0.0f);
        const float distance =
            ahead > 0 ? (toGuard.sqrMagnitude() - GuardDistance * GuardDistance) / (2 * ahead) : pathLength;
        return start + direction * std::clamp(distance, 0.0f, pathLength);
    }
    /// True if fewer than _maxGuards allies are nearer. Companions (IsPlayerAI) don't count: they never defend ships.
    bool IsNeeded(const CharacterHuman& enemy, const Drakar& ship, float distance) const {
        const auto isNearer = [&](const base::Ptr<CharacterHuman>& ally) {
            return ally != &Character() && ally->TeamUID() == Character().TeamUID() && !ally->IsNPC() &&
                   !ally->IsPlayerAI() && ally->IsAliveHuman() &&
                   Vector3f::Distance(ally->Position(), MeetingPoint(*ally, enemy, ship)) < distance;
        };
        return std::ranges::count_if(Battle().CharacterManager->Humans(), isNearer) < _maxGuards;
    }

    SharedFloat::Field _alarmRange; // between the torch and a ship
    int32_t _maxGuards = 2;
    bool _isNeeded = false;
};
DESCRIBE(IsDrakkarInDanger, Base<CharacterConditional>, _alarmRange, _maxGuards)

}
