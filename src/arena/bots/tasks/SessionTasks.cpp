/*
 * Tasks for a participant of the session rather than for a single character on the field. A
 * command passes through three of them: one delays it, one checks whether its point can be reached
 * and answers the sender, and one watches over its execution; CommandController holds the command
 * between these steps. Two more tasks bring waiting heroes back into the battle, and the last two
 * select a companion and request the switch to it. Time limits count down in HandleInactiveUpdate,
 * so they go on while their task isn't running.
 */
#include "arena/bots/BotTasks.h"
#include "base/Describe.h"
#include "base/Errors.h"
#include "engine/navigation/Navigation.h"
#include "engine/physics/Physics.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHelper.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"
#include "game/effects/Abilities.h"

// Decisions of a participant outside the fight.

namespace Vevozu::Engine::AI {

using BX::Core::RandomUtils;
using engine::Navigation;
using ZR_Core::MessageRecipientType;

// ---- Commands of other players

/// Reacts to a command after a moment, and starts the cooldown in which CommandController ignores further ones.
class HandlePendingCommands final : public SessionAction {
public:
    // Takes three kinds of update: picking up a command, waiting out the delay, and handing the
    // command over. Without a command it keeps running, so the tree waits here until one arrives.
    TreeStatus OnUpdate() override {
        CommandController& commands = *Controller->Commands;
        if (!_currentCommand) {
            _currentCommand = commands.PendingCommand;
            // The random delay is drawn once per command. With limits of 1 and 2, a bot may answer
            // after 1.4 seconds, another after 1.9.
            if (_currentCommand)
                _pendingResponseTimeLeft = RandomUtils::GetRandomNumber(_responseTimeMin.Get(), _responseTimeMax.Get());
            return TreeStatus::Running;
        }
        if (_pendingResponseTimeLeft > 0) return TreeStatus::Running;
        // Starts at the handover, not at the arrival of the command, so the response delay isn't
        // part of the cooldown.
        _cooldownTimeLeft.Set(_cooldownTime.Get());
        // Passes the command on and empties the field in one step; ValidateNextCommand reads it
        // from NextCommand.
        commands.NextCommand = std::exchange(_currentCommand, nullptr);
        // Without this, the next run would find the same command still pending and handle it
        // twice.
        commands.PendingCommand = nullptr;
        return TreeStatus::Success;
    }
    // After an interruption the command is forgotten here but remains in PendingCommand, so the
    // next run can pick it up again with a new delay.
    void OnEnd() override {
        _currentCommand = nullptr;
        _pendingResponseTimeLeft = 0;
    }
    RECORD(HandlePendingCommands)

private:
    /// Called in each tick, even while the task isn't running.
    void HandleInactiveUpdate() override {
        // CountDown changes a plain float, so the shared value is copied out and written back. The
        // cooldown has to pass here, because it begins only when the task has finished.
        float timeLeft = _cooldownTimeLeft.Get();
        CountDown(timeLeft);
        _cooldownTimeLeft.Set(timeLeft);
        CountDown(_pendingResponseTimeLeft);
    }

    SharedFloat::Field _responseTimeMin, _responseTimeMax, _cooldownTime, _cooldownTimeLeft;
    float _pendingResponseTimeLeft = 0;
    // Set only while the response delay of a command is passing; null means that OnUpdate looks
    // for a new one.
    base::Ref<Command> _currentCommand;
};
DESCRIBE(HandlePendingCommands, Base<SessionAction>, _responseTimeMin, _responseTimeMax, _cooldownTime,
         _cooldownTimeLeft)

/// Accepts the command if the point can be reached, and answers the sender.
class ValidateNextCommand final : public SessionAction {
public:
    // Success means that a command was processed, even if the answer was No. Failure means only
    // that there was none.
    TreeStatus OnUpdate() override {
        CommandController& commands = *Controller->Commands;
        const base::Ref<Command> command = commands.NextCommand;
        if (!command) return TreeStatus::Failure;
        const auto point = FindPoint(*command);
        // The sender gets an answer in both cases, and it goes to that player alone.
        Controller->SendCommand(point ? CommandType::Ok : CommandType::No, SessionInfo().AccountID,
                                command->CommanderInfo->AccountID, MessageRecipientType::Player);
        if (point) {
            // The point must be stored before the command becomes active, since
            // ExecuteActiveCommand measures distances from SampledPoint.
            command->SampledPoint = *point;
            commands.ChangeActiveCommand(command);
        }
        // Cleared after a refusal too, so that a command is answered only once.
        commands.NextCommand = nullptr;
        return TreeStatus::Success;
    }
    RECORD(ValidateNextCommand)

private:
    /// The position on the ground, or nullopt if it can't be reached.
    std::optional<Vector3f> FindPoint(const Command& command) const {
        const auto drakar = Battle().DrakarManager->GetCharacterDrakar(SessionInfo().AccountID);
        // Without a ship, or with all of its characters dead, there is nobody left to carry out
        // the command.
        if (!drakar || drakar->IsAllCharactersDead()) return {};
        const auto ground = FindGround(command.Target);
        // The ground may lie beside the walkable area, so the point is moved to the nearest
        // position on the mesh within the sample distance. If there is none, the command is
        // refused.
        const auto point = ground ? Navigation::NearestPoint(*ground, _sampleDistance.Get()) : std::nullopt;
        const float range = RangeOf(command.Type);
        const auto start = point ? FindStart(*point) : std::nullopt;
        float distance = 0;
        // The straight line is tested first, because a path can't be shorter and the search is
        // then unnecessary. The path has to fit the same range: with range 30, a point 20 away
        // with a path of 35 is refused.
        const bool isReachable = start && Vector3f::Distance(*start, *point) <= range &&
                                 Scenario().Zones().LengthPathToTarget(*start, *point, distance) && distance <= range;
        return isReachable ? point : std::nullopt;
    }
    std::optional<Vector3f> FindGround(Vector3f point) const {
        // Searches from far above to far below the point, since the height in a command may not
        // match the ground. With _raycastHeight 100 and Y 5, this covers Y from 105 down to -95.
        const Vector3f top = point + Vector3f::up * _raycastHeight, bottom = point - Vector3f::up * _raycastHeight;
        // FindBlock returns `top` if that isn't close to the mesh.
        if (const auto mesh = Navigation::FindBlock(top, bottom); mesh && *mesh != top)
            return Vector3f{point.X, mesh->Y, point.Z};
        // The second attempt, if the navigation mesh has no hit: a ray against the terrain, which
        // passes through triggers. Like the first, it corrects only the height and leaves X and Z
        // as commanded.
        auto cast = engine::Physics::Cast::Between(top, bottom, engine::LayerMask::Of({"Terrain"}));
        cast.Triggers = engine::Triggers::Skipped;
        const auto hit = engine::Physics::CastRay(cast);
        return hit ? std::optional(Vector3f{point.X, hit->Point.Y, point.Z}) : std::nullopt;
    }
    /// The position of the bot's character, otherwise of the companion nearest to `point`, otherwise of a spawn point.
    std::optional<Vector3f> FindStart(Vector3f point) const {
        // A living character decides alone, even if a companion is closer to the point, because
        // the command is meant for the participant's own character.
        if (const auto player = Controller->Player()) return player->Character().Position();
        std::optional<Vector3f> nearest;
        for (const auto& follower : Controller->Followers()) {
            const Vector3f position = follower->Character().Position();
            if (!nearest || Vector3f::Distance(position, point) < Vector3f::Distance(*nearest, point))
                nearest = position;
        }
        // The spawn point is asked for only if neither a character nor a companion is on the
        // field. If there is none either, nullopt makes FindPoint refuse.
        if (nearest) return nearest;
        const auto spawn = Scenario().Respawn().FindAnySpawnPoint(SessionInfo().AccountID);
        return spawn ? std::optional(spawn->Position) : std::nullopt;
    }
    // The limit applies to the straight line as well as to the path. A new type of command needs a
    // case here, or its validation throws.
    float RangeOf(BattleCommandType commandType) const {
        switch (commandType) {
        case BattleCommandType::Attack: return _maxAttackRange.Get();
        case BattleCommandType::Defend: return _maxDefenseRange.Get();
        case BattleCommandType::Move: return _maxMoveRange.Get();
        case BattleCommandType::Attention: return _maxAttentionRange.Get();
        default: throw base::ArgumentOutOfRangeException("commandType");
        }
    }

    SharedFloat::Field _sampleDistance, _maxAttackRange, _maxDefenseRange, _maxMoveRange, _maxAttentionRange;
    float _raycastHeight = 100;
};
DESCRIBE(ValidateNextCommand, Base<SessionAction>, _sampleDistance, _maxAttackRange, _maxDefenseRange, _maxMoveRange,
         _maxAttentionRange, _raycastHeight)

/// Executes the Attention command: watches a point, and attacks enemies that come near it. Other commands are executed
/// by the character's tree.
class ExecuteActiveCommand final : public SessionAction {
public:
    // Returns Running on every path, so the task ends only from outside. Each update first adopts
    // a changed command, then handles the current one according to its type.
    TreeStatus OnUpdate() override {
        const auto& active = Controller->Commands->ActiveCommand();
        // A change is recognized by comparing references. Everything left from the previous
        // command, including a prepared attack, is dropped before the time limit of the new one is
        // set.
        if (active != _currentCommand) {
            ResetCommand();
            _currentCommand = active;
            const bool isDirect = active && BehaviourUtils::IsExecutedDirectlyByPlayer(active->Type);
            _executionTimeLeft = isDirect ? DirectCommandTime : _attentionTime.Get();
        }
        if (!_currentCommand || _currentCommand->Type == BattleCommandType::None) return TreeStatus::Running;
        // The character's tree does the work for these types; only the time limit is kept here.
        // Once the active command has been cleared, the next update finds null and goes idle.
        if (BehaviourUtils::IsExecutedDirectlyByPlayer(_currentCommand->Type)) {
            if (_executionTimeLeft <= 0) Controller->Commands->ChangeActiveCommand(nullptr);
            return TreeStatus::Running;
        }
        // Of the types that the character's tree doesn't execute, only Attention has an
        // implementation below. A new type of this kind must be added before this test.
        if (_currentCommand->Type != BattleCommandType::Attention)
            throw base::NotImplementedException("Indirect execution for " + base::EnumText(_currentCommand->Type) +
                                                " not implemented!");
        // Once an enemy has been noticed, only the reaction time counts. The attack follows even
        // if the watch would have ended in the meantime.
        if (_attentionCommand) {
            if (_responseTimeLeft <= 0) Attack();
        } else if (_executionTimeLeft <= 0) {
            ResetCommand();
            Controller->Commands->ChangeActiveCommand(nullptr);
        } else if (const auto enemy = FindEnemy()) {
            // The attack is prepared now but becomes active only after the reaction time. It keeps
            // the commander of the original command, who is thus the recipient named in the
            // message.
            _attentionCommand = base::Make<Command>(BattleCommandType::Attack, _currentCommand->Target,
                                                    *_currentCommand->CommanderInfo);
            // The place where the enemy was noticed. It isn't updated during the delay, so the bot
            // goes there even if the enemy has moved on.
            _attentionCommand->SampledPoint = enemy->Position();
            _responseTimeLeft = RandomUtils::GetRandomNumber(_minResponseTime.Get(), _maxResponseTime.Get());
        }
        return TreeStatus::Running;
    }
    // Only the state of this task is dropped; the active command stays with the controller. If the
    // task starts again, that command counts as new and gets its full time.
    void OnEnd() override { ResetCommand(); }
    RECORD(ExecuteActiveCommand)

private:
    // Each timer is used only while its command exists, so both can run down without a condition.
    void HandleInactiveUpdate() override {
        CountDown(_executionTimeLeft);
        CountDown(_responseTimeLeft);
    }
    void ResetCommand() {
        _currentCommand = _attentionCommand = nullptr;
        _executionTimeLeft = _responseTimeLeft = 0;
    }
    // Returns the first match in the manager's order, not the nearest. An enemy counts only if it
    // belongs to a team other than Neutral, has been detected by the bot's team, and is nearer to
    // the watched point than _attentionRange.
    base::Ptr<CharacterHuman> FindEnemy() const {
        const TeamType team = SessionInfo().TeamUID;
        for (const auto& character : Battle().CharacterManager->Objects)
            if (character->TeamUID() != TeamType::Neutral && character->TeamUID() != team &&
                HasAnyFlag(character->Detected(), team) &&
                Vector3f::Distance(character->Position(), _currentCommand->SampledPoint) < _attentionRange.Get())
                return character;
        return nullptr;
    }
    void Attack() {
        const int32_t account = SessionInfo().AccountID;
        // Replaces the Attention command. The next update sees a different active command and sets
        // up its limit afresh.
        Controller->Commands->ChangeActiveCommand(_attentionCommand);
        Controller->SendCommand(CommandType::AttackingPoint, account, _attentionCommand->CommanderInfo->AccountID,
                                MessageRecipientType::Team);
        Battle().MapActionController->DoMapAction(MapActionType::Attack, ZR_Core::MessageIntentKind::Self,
                                                  _currentCommand->Target, account, /*targetID*/ -1);
        // Must come last, because the message and the map action above still read both commands.
        ResetCommand();
    }

    /// The seconds after which a command for the character's tree ends. The bot may never reach the point, or be unable
    /// to stay there.
    static constexpr float DirectCommandTime = 40;

    SharedFloat::Field _attentionTime, _attentionRange, _minResponseTime, _maxResponseTime;
    base::Ref<Command> _currentCommand;
    base::Ref<Command> _attentionCommand; // the attack on an enemy who came near the watched point
    float _executionTimeLeft = 0, _responseTimeLeft = 0;
};
DESCRIBE(ExecuteActiveCommand, Base<SessionAction>, _attentionTime, _attentionRange, _minResponseTime, _maxResponseTime)

// ---- Respawns

/// True if the player or a companion needs a hero, one is waiting in the ship, and a respawn slot is free.
static bool ShouldRespawn(const SessionInfoPlayer& player) {
    // The state that stands for needing a hero. It is enough that the participant or one of the
    // companions is in it.
    constexpr auto Equip = ::SessionInfo::GameState::Equip;
    if (player.CurrentGameState != Equip &&
        !player.AIs().Exists([](const auto& companion) { return companion->CurrentGameState == Equip; }))
        return false;
    // May be null, so it is tested before the list of heroes is read.
    const auto drakar = Battle().DrakarManager->GetCharacterDrakar(player.AccountID);
    return Session().IsAnyRespawnSlotAvailable(player.AccountID) && drakar &&
           drakar->Characters.Exists([](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; });
}

// Uses the same rule as RespawnCharacterWhenAvailable, so the condition and the action can't
// disagree about who needs a hero.
struct ShouldRespawnCharacter final : SessionConditional {
    TreeStatus OnUpdate() override { return SuccessIf(ShouldRespawn(SessionInfo())); }
    RECORD(ShouldRespawnCharacter)
};
DESCRIBE(ShouldRespawnCharacter, Base<SessionConditional>)

class RespawnCharacterWhenAvailable final : public SessionAction {
public:
    // Requests one hero at a time and runs until that hero appears. The update after that starts
    // over: it requests the next one if somebody still needs a hero, and otherwise fails, which is
    // how the task normally ends.
    TreeStatus OnUpdate() override {
        // Without this, each update during the wait would request another respawn.
        if (_expectedCharacterToSpawn) return TreeStatus::Running;
        const int32_t account = SessionInfo().AccountID;
        // The rule is tested again, as slots may have been taken since the condition ran. The free
        // spawn point is an additional demand that ShouldRespawn doesn't make.
        if (!ShouldRespawn(SessionInfo()) || !Scenario().Respawn().HasAvailableSpawnPoint(account))
            return TreeStatus::Failure;
        // Remembered before the listener is told, so that a character registered during that call
        // is already recognized.
        _expectedCharacterToSpawn = &RespawnControllerServer::GetRandomDrakarCharacter(SessionInfo());
        if (const auto listener = Controller->Listener())
            listener->OnRespawnPlayer(SessionInfo(), *_expectedCharacterToSpawn, Session().GetFreeRespawnSlot(account));
        return TreeStatus::Running;
    }
    // Ends the wait if the tree completes before the hero has appeared; a later run may then make
    // a new request.
    void OnTreeComplete() override { _expectedCharacterToSpawn = nullptr; }
    RECORD(RespawnCharacterWhenAvailable)

private:
    void HandleSessionRegistration(bool registered) override {
        // Cleared in both cases: a repeated registration doesn't subscribe twice, and after
        // unregistration no event reaches this task.
        m_subscriptions.Clear();
        if (registered)
            m_subscriptions.Add(Battle().CharacterManager->EventObjectRegistered,
                                Method<&RespawnCharacterWhenAvailable::OnCharacterRegistered>(this));
    }
    void OnCharacterRegistered(CharacterHuman& character) {
        // The hero in the ship and the character on the field are different objects, so they are
        // matched by DBID. Other characters that register in the meantime don't end the wait.
        if (_expectedCharacterToSpawn && character.DBID == _expectedCharacterToSpawn->DBID())
            _expectedCharacterToSpawn = nullptr;
    }
    base::Ptr<DrakarCharacter> _expectedCharacterToSpawn;
    Subscriptions m_subscriptions;
};
DESCRIBE(RespawnCharacterWhenAvailable, Base<SessionAction>)

// ---- Changes of soul: the participant switches to a companion

/// True if it is better to switch to a companion, and selects that companion.
class ShouldChangeSoul final : public SessionConditional {
public:
    // Always means that any available companion will do; Maybe means that a companion must also
    // offer an advantage, either a torchbearer nearby or a ready ability.
    INNER_ENUM(SoulChangeDecision, int32_t, Never, Always, Maybe)

    void OnLoad() override {
        // The timers start full, so with the default intervals no switch for a torch or an ability
        // happens in the first 3 seconds.
        _torchTargetHandlingTimer = _torchUpdateInterval;
        _abilityTargetHandlingTimer = _abilityUpdateInterval;
        _targetCompanionIndex.Set(-1);
    }
    void OnTreeComplete() override { _targetCompanionIndex.Set(-1); }
    TreeStatus OnUpdate() override {
        // The selection stands until ChangeSoul consumes it or the tree completes. It isn't
        // weighed against other companions again.
        if (_targetCompanionIndex.Get() != -1) return TreeStatus::Success;
        if (_updateCooldownLeft > 0) return TreeStatus::Failure;
        // Set before the decision, so a Never uses up the interval too. With 0.5, the next
        // evaluation comes after 0.5 to 0.6 seconds, which keeps several bots from deciding in
        // step.
        _updateCooldownLeft = RandomUtils::GetRandomNumber(_updateCooldown, 1.2f * _updateCooldown);
        const SoulChangeDecision decision = Decide();
        if (decision == SoulChangeDecision::Never) return TreeStatus::Failure;
        // May be null, for example while the participant has no hero on the field. IsBetter
        // accepts that only if the decision is Always.
        const auto player = Battle().CharacterManager->TryGetCharacterHuman(SessionInfo().CharacterUID());
        const auto& companions = SessionInfo().AIs();
        // The first companion that passes is taken, so the order of AIs() decides. The index
        // refers to that same list, from which ChangeSoul reads it.
        for (int32_t i = 0; i < companions.Count(); i++) {
            if (!IsBetter(player, *companions[i], decision)) continue;
            _targetCompanionIndex.Set(i);
            return TreeStatus::Success;
        }
        return TreeStatus::Failure;
    }
    RECORD(ShouldChangeSoul)

private:
    using GameState = ::SessionInfo::GameState;

    void HandleInactiveUpdate() override {
        CountDown(_torchTargetHandlingTimer);
        CountDown(_abilityTargetHandlingTimer);
        CountDown(_uniqueSoulSwapTimer);
        CountDown(_updateCooldownLeft);
    }
    // The order matters: the controller's ban outweighs everything, and a participant without a
    // hero switches before robbing is considered. One whose respawn is under way never switches.
    SoulChangeDecision Decide() const {
        if (!Battle().ChangeSoulController->CanChangeSoul(SessionInfo())) return SoulChangeDecision::Never;
        if (SessionInfo().CurrentGameState == GameState::Equip) return SoulChangeDecision::Always;
        if (SessionInfo().CurrentGameState == GameState::Respawn) return SoulChangeDecision::Never;
        const auto player = Battle().CharacterManager->TryGetCharacterHuman(SessionInfo().CharacterUID());
        return player && Battle().RobBuildingController->IsRobbing(*player) ? SoulChangeDecision::Always
                                                                            : SoulChangeDecision::Maybe;
    }
    // Not a pure test: it restarts timers, so calling it twice for the same companion can give
    // different results.
    bool IsBetter(base::Ptr<CharacterHuman> player, const SessionInfoAI& info, SoulChangeDecision decision) {
        const auto companion = Battle().CharacterManager->TryGetCharacterHuman(info.CharacterUID());
        // These demands hold for Always as well: the companion must be on the field, fighting,
        // allowed to switch and not busy robbing.
        if (!companion || info.CurrentGameState != GameState::Fight ||
            !Battle().ChangeSoulController->CanChangeSoul(info) ||
            Battle().RobBuildingController->IsRobbing(*companion))
            return false;
        if (decision == SoulChangeDecision::Always) return true;
        // From here on, the two characters are compared, so the player's must exist. A recent
        // switch for a torch or an ability blocks both reasons.
        if (!player || _uniqueSoulSwapTimer > 0) return false;
        if (_torchTargetHandlingTimer <= 0 && IsNearTorchbearer(*player, *companion)) {
            _torchTargetHandlingTimer = _torchUpdateInterval;
            // With the default of 6, neither reason can cause another switch for 6 seconds after
            // this one. A decision of Always isn't held back by it.
            _uniqueSoulSwapTimer = _torchSoulCooldown;
            return true;
        }
        if (_abilityTargetHandlingTimer <= 0 && HasBetterAbilities(*player, *companion)) {
            _abilityTargetHandlingTimer = _abilityUpdateInterval;
            _uniqueSoulSwapTimer = _abilitySoulCooldown;
            return true;
        }
        // For each of the two reasons, only one companion is considered per interval.
        if (_torchTargetHandlingTimer <= 0) _torchTargetHandlingTimer = _torchUpdateInterval;
        // With two companions and both timers at 0, the first one to fail both tests sets them to
        // 3. The second then finds them running and isn't compared in this pass.
        if (_abilityTargetHandlingTimer <= 0) _abilityTargetHandlingTimer = _abilityUpdateInterval;
        return false;
    }

    static bool CarriesTorch(const CharacterHuman& character) {
        const auto weapon = character.MainWeapon();
        return weapon && weapon->IsTorch();
    }
    template <class F> static bool AnyCharacterIs(F matches) {
        return Battle().CharacterManager->Humans().Exists([&](const auto& human) { return matches(*human); });
    }
    // The torchbearer is an opponent of the player, and the distance is measured from the
    // companion, who could intercept it. If the player carries a torch, switching would abandon
    // it, so the answer is false.
    bool IsNearTorchbearer(const CharacterHuman& player, const CharacterHuman& companion) const {
        return !CarriesTorch(player) && AnyCharacterIs([&](const CharacterHuman& other) {
            return !other.Dead() && CarriesTorch(other) && other.TeamUID() != player.TeamUID() &&
                   Vector3f::Distance(other.Position(), companion.Position()) < _torchLookupRange;
        });
    }
    /// True if the companion has an ability that is ready, and the player's character has none. False if either
    /// carries a torch, or if the companion is too far from the player's fight.
    bool HasBetterAbilities(const CharacterHuman& player, const CharacterHuman& companion) const {
        constexpr auto Resting = ActivationFailReason::Cooldown | ActivationFailReason::DelayedCooldown;
        // Ready means neither on cooldown nor in use. Other reasons that prevent activation are
        // not considered for the player's character.
        const auto isReady = [](const base::Ref<Ability>& ability) {
            return !HasAnyFlag(ability->CantActivateReason(), Resting) && !ability->IsAbilityInProcess();
        };
        if (CarriesTorch(player) || CarriesTorch(companion) || player.Abilities.Exists(isReady) ||
            !FindUsableAbility(companion))
            return false;
        // A fight is assumed if a living enemy that the player's team has detected is within
        // _abilitySwapEnemyRange of the player.
        const bool isInFight = AnyCharacterIs([&](const CharacterHuman& other) {
            return other.IsAliveHuman() && !CharacterHelper::CharactersAreAlly(player, other) &&
                   HasAnyFlag(other.Detected(), player.TeamUID()) &&
                   Vector3f::Distance(other.Position(), player.Position()) < _abilitySwapEnemyRange;
        });
        // Outside a fight, the companion's distance doesn't matter. With an enemy 4 away from the
        // player and the default ranges, a companion 8 away qualifies and one 12 away doesn't.
        return !isInFight || Vector3f::Distance(companion.Position(), player.Position()) < _abilitySwapAllyRange;
    }

    SharedInt::Field _targetCompanionIndex{{{}, -1}};
    float _abilitySwapEnemyRange = 5, _abilitySwapAllyRange = 10;
    float _torchUpdateInterval = 3, _abilityUpdateInterval = 3;
    float _torchLookupRange = 9;
    float _torchSoulCooldown = 6, _abilitySoulCooldown = 3, _updateCooldown = 0.5f;
    // Remaining seconds. _uniqueSoulSwapTimer: until a torch or an ability can cause another switch.
    float _torchTargetHandlingTimer = 0, _abilityTargetHandlingTimer = 0, _uniqueSoulSwapTimer = 0;
    float _updateCooldownLeft = 0;
};
DESCRIBE(ShouldChangeSoul, Base<SessionConditional>, _targetCompanionIndex, _abilitySwapEnemyRange,
         _abilitySwapAllyRange, _torchUpdateInterval, _abilityUpdateInterval, _torchLookupRange, _torchSoulCooldown,
         _abilitySoulCooldown, _updateCooldown)

struct ChangeSoul final : SessionAction {
    SharedInt::Field _targetCompanionIndex{{{}, -1}};

    TreeStatus OnUpdate() override {
        const int32_t index = _targetCompanionIndex.Get();
        // Consumed before the tests, so that a failed switch doesn't leave an old index behind and
        // ShouldChangeSoul has to select anew.
        _targetCompanionIndex.Set(-1);
        const auto& companions = SessionInfo().AIs();
        // The situation may have changed since the selection, so the permission and the companion
        // are tested again. The index must be checked against the list before it is used to read
        // from it.
        if (!Battle().ChangeSoulController->CanChangeSoul(SessionInfo()) || index < 0 || index >= companions.Count() ||
            !companions[index]->CharacterValid())
            return TreeStatus::Failure;
        // The switch itself is left to the listener; this task only passes on who should change to
        // whom.
        if (const auto listener = Controller->Listener()) listener->OnChangeSoul(SessionInfo(), *companions[index]);
        return TreeStatus::Success;
    }
    RECORD(ChangeSoul)
};
DESCRIBE(ChangeSoul, Base<SessionAction>, _targetCompanionIndex)

}
