/*
 * Implements the nodes of the scenario's behaviour tree: actions that change the battle, and
 * conditions that test it. An action returns Running to be updated again later, and Success once
 * it is done; conditions answer with Success or Failure at once. Nodes pass data to each other
 * through shared variables: an assault's start time, for example, becomes a team's score in
 * SetAssaultTimeScore, and ConcludeAssault compares the two scores. Many actions only report what
 * should happen to the listener, and they succeed even if there is none.
 */
#include "arena/scenario/ScenarioTasks.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/RandomLoot.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/respawn/RespawnController.h"
#include "logging/Logger.h"

namespace Vevozu::Engine::Scenario {

// DespawnCharacters and RespawnCharacters name PointsTask as their base, which gives both the same
// lists of points and groups.
DESCRIBE(ScenarioRuleSet, Base<engine::TreeDecorator>)
DESCRIBE(AssaultRuleSet, Base<ScenarioRuleSet>, _defendingTeam)
DESCRIBE(TrackDominationConditions, Base<engine::TreeAction>, _dominatingTeam, _dominationTime, _dominationTimeLeft,
         _dominationContested)
DESCRIBE(CaptureControlPoint, Base<engine::TreeAction>, _captureTeam, _controlPoint)
DESCRIBE(ChangeBattleState, Base<engine::TreeAction>, _state)
DESCRIBE(ChangeControlPointState, Base<engine::TreeAction>, _enable, _controlPoint)
DESCRIBE(ChangeDefenderTarget, Base<engine::TreeAction>, _newDefenderTargetPoint, _respawnPoints)
DESCRIBE(ConcludeAssault, Base<engine::TreeAction>, _team1Score, _team2Score)
DESCRIBE(PointsTask, Base<engine::TreeAction>, _respawnPoints, _respawnGroups)
DESCRIBE(DespawnCharacters, Base<PointsTask>, _despawnAll)
DESCRIBE(RespawnCharacters, Base<PointsTask>)
DESCRIBE(OpenKeyGate, Base<engine::TreeAction>, _respawnPoint)
DESCRIBE(InteractiveObjectGroup, _countToEnable, _points)
DESCRIBE(RespawnInteractiveGroups, Base<engine::TreeAction>, _interactiveGroups)
DESCRIBE(RespawnInteractives, Base<engine::TreeAction>, _respawnPoints)
DESCRIBE(RespawnRandomInteractive, Base<engine::TreeAction>, _respawnPoints)
DESCRIBE(RestoreAllBuildings, Base<engine::TreeAction>)
DESCRIBE(SaveCurrentBattleTime, Base<engine::TreeAction>, _time)
DESCRIBE(SetActiveSceneObject, Base<engine::TreeAction>, _sceneObject, _enable)
DESCRIBE(SetAssaultRespawnGroups, Base<engine::TreeAction>, _attackingTeam, _defendingTeam, _assaultGroups,
         _defenseGroups)
DESCRIBE(SetAssaultTimeScore, Base<engine::TreeAction>, _attackingTeam, _roundStartTime, _roundDuration, _team1Score,
         _team2Score)
DESCRIBE(SwapTeams, Base<engine::TreeAction>, _team1, _team2)
DESCRIBE(TeleportPlayersToSpawn, Base<engine::TreeAction>)
DESCRIBE(HasServerLogic, Base<engine::TreeConditional>)
DESCRIBE(InBattleMode, Base<engine::TreeConditional>, _battleMode)
DESCRIBE(InBattleState, Base<engine::TreeConditional>, _battleState)
DESCRIBE(IsControlPointCapturedByTeam, Base<engine::TreeConditional>, _controlPoint, _team)
DESCRIBE(IsItTime, Base<engine::TreeConditional>, _startTime, _duration)
DESCRIBE(IsKeyGateOpened, Base<engine::TreeConditional>, _spawnPoint)
DESCRIBE(IsNoOneRobbing, Base<engine::TreeConditional>)
DESCRIBE(IsTriggerActivated, Base<engine::TreeConditional>, _trigger)

static TreeStatus SuccessIf(bool condition) { return condition ? TreeStatus::Success : TreeStatus::Failure; }

bool AssaultRuleSet::AreTeamsAllied(TeamType team, TeamType other) const {
    const TeamType defenders = _defendingTeam.Get();
    // The defenders and the neutral side are allies in either order of the arguments. If Team2
    // defends, Team2 with Neutral is allied, while Team1 with Neutral is left to the base rule.
    const bool isDefence =
        (team == defenders && other == TeamType::Neutral) || (other == defenders && team == TeamType::Neutral);
    return isDefence || ScenarioRuleSet::AreTeamsAllied(team, other);
}

// ---- Domination

TreeStatus TrackDominationConditions::OnUpdate() {
    // This also protects UpdateHost, which reads the first control point without checking that
    // there is one.
    if (Manager().Settings->_controlPoints.empty()) return TreeStatus::Failure;
    if (Session().SessionState() != BattleSessionState::Battle) return TreeStatus::Running;
    // Only the side with the battle logic starts, ends or wins a domination. Clients just count
    // the time down between its updates, so for them the task keeps running.
    if (GameProgram().IsLocalBattleLogic()) return UpdateHost();
    UpdateClient();
    return TreeStatus::Running;
}

// True if the team owns every point. A point that it owns but that is being contested doesn't
// break the control; it only sets `isContested`, which stays false whenever the result is false.
bool TrackDominationConditions::HasTotalControl(TeamType team, bool& isContested) const {
    isContested = false;
    for (const auto& point : Manager().Settings->_controlPoints) {
        // Neutral never has control, even if all points are neutral. Otherwise an untouched map
        // would start a domination.
        if (team == TeamType::Neutral || point->ControllingTeam() != team) {
            isContested = false;
            return false;
        }
        isContested |= point->State().CurrentState() != ControlPointState::UnderControl || point->State().IsContested();
    }
    return true;
}

// Used both to start a domination and, with Neutral, to end one. Either way the countdown goes
// back to its full length, so an interrupted domination doesn't keep its progress.
void TrackDominationConditions::SetDomination(TeamType team, bool isContested) {
    _dominationTimeLeft.Set(_dominationTime.Get());
    _dominatingTeam.Set(team);
    _dominationContested.Set(isContested);
    Controller->SyncVariables(
        {_dominationTimeLeft.Variable.Get(), _dominatingTeam.Variable.Get(), _dominationContested.Variable.Get()});
}

/// A domination only starts if the battle lasts long enough to complete it.
TreeStatus TrackDominationConditions::UpdateHost() {
    const ZR_Core::BattleSettingsDesc& settings = Session().BattleSettings();
    // BattleTime is in seconds and TimeToStartBattle in milliseconds. With 600, 30000 and a
    // current time of 580, there are 600 + 30 - 580 = 50 seconds left, too few to start a
    // domination of 60 seconds but enough for one of 40.
    const float timeLeft = float(settings.BattleTime) + float(settings.TimeToStartBattle) / 1000 -
                           GameProgram().BattleController()->CurrBattleTime();
    bool isContested = false;
    if (_dominatingTeam.Get() == TeamType::Neutral) {
        // Total control means that all points have the same owner, so the owner of the first point
        // is the only possible candidate.
        const TeamType candidate = Manager().Settings->_controlPoints[0]->ControllingTeam();
        // The time left is checked only at the start; a domination that is already running isn't
        // stopped by it.
        if (timeLeft >= _dominationTime.Get() && HasTotalControl(candidate, isContested))
            SetDomination(candidate, isContested);
        return TreeStatus::Running;
    }
    if (!HasTotalControl(_dominatingTeam.Get(), isContested)) {
        // Losing a single point ends the domination. Another team can start its own in the next
        // update at the earliest.
        SetDomination(TeamType::Neutral, /*isContested*/ false);
        return TreeStatus::Running;
    }
    // Sent only when it changes, not in every frame. The time left goes along, which brings the
    // clients' own countdowns back in line with the host's.
    if (isContested != _dominationContested.Get()) {
        _dominationContested.Set(isContested);
        Controller->SyncVariables({_dominationTimeLeft.Variable.Get(), _dominationContested.Variable.Get()});
    }
    // A contest pauses the countdown but doesn't reset it: with 20 seconds left, it goes on from
    // 20 afterwards.
    if (isContested) return TreeStatus::Running;
    _dominationTimeLeft.Set(_dominationTimeLeft.Get() - TimeManager::DeltaTime);
    if (_dominationTimeLeft.Get() > 0) return TreeStatus::Running;
    Session().SessionController->SetTeamWin(_dominatingTeam.Get(), BattleEndReason::Domination);
    return TreeStatus::Success;
}

void TrackDominationConditions::UpdateClient() {
    // Follows the host's rules for when the countdown stands still, so that both sides show about
    // the same time.
    if (_dominatingTeam.Get() == TeamType::Neutral || _dominationContested.Get()) return;
    const float timeLeft = _dominationTimeLeft.Get() - TimeManager::DeltaTime;
    // A client that runs slightly ahead stops at 0 and waits there, since the victory is decided
    // by the host.
    _dominationTimeLeft.Set(std::clamp(timeLeft, 0.f, _dominationTime.Get()));
}

// ---- Control points and states

TreeStatus CaptureControlPoint::OnUpdate() {
    _controlPoint->Capture(_captureTeam.Get());
    return TreeStatus::Success;
}
TreeStatus ChangeBattleState::OnUpdate() {
    if (Listener()) Listener()->OnBattleStateChanged(_state);
    return TreeStatus::Success;
}
TreeStatus ChangeControlPointState::OnUpdate() {
    // The point stores the opposite flag, hence the negation.
    _controlPoint->SetDisabled(!_enable.Get());
    return TreeStatus::Success;
}
TreeStatus ChangeDefenderTarget::OnUpdate() {
    // NPCs are addressed by the group number from AssignDefenceGroupIds, so the change applies to
    // everyone in the group of each listed point.
    for (const auto& point : _respawnPoints)
        GameProgram().SceneController()->BehaviourManager()->ChangeDefenseTarget(point->NPCRespawn().DefenseGroupId,
                                                                                 _newDefenderTargetPoint->Position());
    return TreeStatus::Success;
}

// ---- Assaults

TreeStatus ConcludeAssault::OnUpdate() {
    ::SessionController& session = *Session().SessionController;
    const ::ScoreController& scores = *GameProgram().BattleController()->ScoreController;
    // Negated so that the larger value wins, as with the points below. With times of 95 and 120
    // seconds, -95 > -120 and Team1 wins.
    float first = -_team1Score.Get(), second = -_team2Score.Get(); // in seconds: fewer are better
    // Times that are practically equal, for instance if both teams used up the whole round, are
    // replaced by the team scores. With 40 to 35, Team1 wins.
    if (Mathf::IsNear(first, second)) {
        first = float(scores.GetScoresByTeam(TeamType::Team1));
        second = float(scores.GetScoresByTeam(TeamType::Team2));
    }
    // An exact comparison is enough: times that reach this line aren't near each other, and the
    // scores came from the score controller's totals. A draw therefore needs equal scores as well.
    if (first == second)
        session.SetDraw();
    else
        session.SetTeamWin(first > second ? TeamType::Team1 : TeamType::Team2, BattleEndReason::TimeLeftScore);
    return TreeStatus::Success;
}

TreeStatus SetAssaultRespawnGroups::OnUpdate() {
    // All player points are switched off first, so that those from the previous round don't stay
    // enabled. NPC points are left alone here.
    for (const auto& point : Manager().Settings->_respawnPoints)
        if (point->IsForPlayers()) point->SetEnabled(false);
    const auto enablePoints = [](const SharedRespawnGroupList::Field& groups, TeamType team) {
        for (const auto& group : groups.Get())
            for (const auto& point : group->RespawnPoints()) point->SetEnabled(point->Team() == team);
    };
    enablePoints(_assaultGroups, _attackingTeam.Get());
    // Runs second, so a point that is in both lists ends up as the defence needs it.
    enablePoints(_defenseGroups, _defendingTeam.Get());
    return TreeStatus::Success;
}

TreeStatus SetAssaultTimeScore::OnUpdate() {
    const float elapsed = TimeManager::BattleHostTime() - _roundStartTime.Get();
    // The score is the time the attack took, limited to the round. With a start at 100 and a
    // duration of 120, finishing at 175 gives 75, while 250 gives 120 rather than 150.
    const float score = std::clamp(elapsed, 0.f, _roundDuration.Get());
    switch (_attackingTeam.Get()) {
    // Only the attacker's score is written; the other team keeps the one from its own attack. A
    // neutral attacker is an error in the scenario and throws.
    case TeamType::Team1: _team1Score.Set(score); break;
    case TeamType::Team2: _team2Score.Set(score); break;
    default: throw base::ArgumentOutOfRangeException("_attackingTeam");
    }
    return TreeStatus::Success;
}

TreeStatus SwapTeams::OnUpdate() {
    const TeamType first = _team1.Get();
    _team1.Set(_team2.Get());
    _team2.Set(first);
    // Both variables are sent in one call, after the swap is complete, so that no half-swapped
    // pair goes out.
    Controller->SyncVariables({_team1.Variable.Get(), _team2.Variable.Get()});
    return TreeStatus::Success;
}

// ---- Characters

std::vector<engine::Handle<RespawnPoint>> PointsTask::Points() const {
    // Individually listed points come first, then those of the groups. Duplicates stay: a point
    // that is listed and also in a group is handled twice by RespawnCharacters.
    std::vector points(_respawnPoints.begin(), _respawnPoints.end());
    for (const auto& group : _respawnGroups)
        points.insert(points.end(), group->RespawnPoints().begin(), group->RespawnPoints().end());
    return points;
}

TreeStatus DespawnCharacters::OnUpdate() {
    ::CharacterManager& characters = *GameProgram().BattleController()->CharacterManager;
    // With this flag, every living NPC goes, and the lists of points are ignored.
    if (_despawnAll) {
        // Despawning can shorten the list, perhaps by more than one entry, so the loop runs
        // backwards and checks the index again. If 5 objects drop to 2 at index 4, indexes 3 and 2
        // are skipped and the loop goes on at 1.
        for (int32_t i = characters.Objects.Count() - 1; i >= 0; --i)
            if (i < characters.Objects.Count() && characters.Objects[i]->Alive && characters.Objects[i]->IsNPC())
                characters.Despawn(*characters.Objects[i], /*forceDespawn*/ true);
        return TreeStatus::Success;
    }
    for (const auto& point : Points())
        if (const auto human = characters.TryGetCharacterHuman(point->SpawnedCharacterId))
            characters.Despawn(*human, /*forceDespawn*/ true);
    return TreeStatus::Success;
}

TreeStatus RespawnCharacters::OnUpdate() {
    // Tries again in later updates until the teams are loaded; nothing is spawned before that.
    if (!Session().TeamsLoaded) return TreeStatus::Running;
    for (const auto& point : Points()) {
        // Only NPC points are accepted. The check is made point by point, so those earlier in the
        // list have already been spawned when it fails.
        BX::Core::BooleanGuard::ShouldBeFalse(point->IsForPlayers(), "IsForPlayers");
        CharacterRespawnData data = point->ToRespawnData();
        Session().RespawnControllerServer()->RespawnNPC(data);
    }
    return TreeStatus::Success;
}

TreeStatus TeleportPlayersToSpawn::OnUpdate() {
    BXList<ZR_Core::IScenarioListener::Teleport> teleports;
    const auto& characters = GameProgram().BattleController()->CharacterManager->Objects;
    for (int32_t i = 0; i < characters.Count(); ++i) {
        CharacterHuman& human = *characters[i];
        // Dead players stay where they are, and NPCs aren't moved at all.
        if (!human.Alive || human.IsNPC()) continue;
        // Prefers free points and the player's own ship, and throws if the player's team has no
        // enabled point.
        const RespawnPoint& point = Manager().SpawnController->FindEmptyPoint(human.AccountID());
        teleports.Add({human.UID(), point.Position(), point.Rotation()});
        // Each player is moved before the next one's point is chosen, so that the search can see
        // the new position and avoid giving out the same point again.
        human.Teleport(point.Position(), point.Rotation());
    }
    // All moves are reported together in one message, and none is sent if nobody was moved.
    if (!teleports.empty() && Listener()) Listener()->OnPlayersTeleported(teleports);
    return TreeStatus::Success;
}

// ---- Objects

TreeStatus OpenKeyGate::OnUpdate() {
    if (Listener()) Listener()->OnOpenGate(_respawnPoint->ScenarioInteractivePointId());
    return TreeStatus::Success;
}

BXList<base::Ref<LootRespawnData>> InteractiveObjectGroup::Spawn() const {
    // Gives one flag per point, and _countToEnable sets how many are chosen. The result is only
    // data: the caller still has to fill the bags and report them.
    const auto isSelected = BX::Core::RandomUtils::GetRandomSelectDistribution(_points.Count(), _countToEnable);
    BXList<base::Ref<LootRespawnData>> loot;
    for (int32_t i = 0; i < _points.Count(); ++i)
        if (isSelected[size_t(i)]) loot.Add(base::As<LootRespawnData>(_points[i]->ToRespawnData()));
    return loot;
}

TreeStatus RespawnInteractiveGroups::OnUpdate() {
    // Counts as success, so the tree carries on in battles without loot.
    if (Session().BattleSettings().LootDropsDisabled) return TreeStatus::Success;
    using ZR_Core::Utils::RandomLootUtils;
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    BXList<base::Ref<LootRespawnData>> bags;
    std::deque<ZR_Core::LootMinMaxCount> weights; // of the bags; a deque, since `ranges` points to its elements
    RandomLootUtils::Ranges ranges;
    for (const InteractiveObjectGroup& group : _interactiveGroups)
        for (const auto& bag : group.Spawn()) {
            // The type of a bag decides its weights, which are its share when the silver and gold
            // are handed out.
            const ZR_Core::LootMinMaxCurrency& kind = balance.LootObjectTypes[bag->LootType]->LootRandomizingWeights;
            // `ranges` refers to the bags by plain pointers, so this list has to keep them alive
            // until the loot is distributed.
            bags.Add(bag);
            ranges.Add(bag.Get(),
                       &weights.emplace_back(ZR_Core::LootMinMaxCount{.Silver = kind.Silver, .Gold = kind.Gold}));
        }
    // The amount of loot depends on the arena type and the battle level, and is then adjusted for
    // the number of bots.
    const auto& goods = balance.LevelGoods[Session().ArenaType()][Session().BattleLevel]->LootInLootObjectsCount;
    const int32_t bots = Session().BotsCount;
    // With no bags there is nothing to hand the loot to. Silver and gold are distributed
    // separately, so a bag can get one without the other.
    if (!bags.empty()) {
        RandomLootUtils::RandomizeSilver(
            RandomLootUtils::GetLootWithSilverWeights(ranges),
            RandomLootUtils::GetTotalCount(goods.Silver, balance.GetSilverLootCoefficient(bots)));
        RandomLootUtils::RandomizeGold(
            RandomLootUtils::GetLootWithGoldWeights(ranges),
            RandomLootUtils::GetTotalCount(goods.Gold, balance.GetGoldLootCoefficient(bots)));
    }
    for (const auto& bag : bags) {
        // Checked after the distribution, since a bag can come away with nothing. One with no
        // silver or gold but a single rune still counts as filled and is spawned.
        const bool isEmpty =
            bag->SilverCount == 0 && bag->GoldCount == 0 && bag->Materials.empty() && bag->Runes.empty();
        if (!isEmpty && Listener()) Listener()->OnRespawnInteractivObject(*bag);
    }
    return TreeStatus::Success;
}

TreeStatus RespawnInteractives::OnUpdate() {
    for (const auto& point : _respawnPoints) {
        const bool isLoot = point->InteractiveType() == InteractiveType::Loot;
        // Only loot is held back by this setting; other interactives on the list still appear.
        if (isLoot && Session().BattleSettings().LootDropsDisabled) continue;
        if (Listener()) Listener()->OnRespawnInteractivObject(*point->ToRespawnData());
    }
    return TreeStatus::Success;
}

TreeStatus RespawnRandomInteractive::OnUpdate() {
    // Tested before the cancellation, so that a cancelled task which is then executed from outside
    // finishes instead of running on.
    if (_executed) return TreeStatus::Success;
    if (_cancelled) return TreeStatus::Running; // until Execute is called
    Execute();
    return TreeStatus::Success;
}
void RespawnRandomInteractive::Execute() {
    // Needs at least one point to choose from. The task counts as executed even without a
    // listener, so OnUpdate won't try again.
    if (Listener())
        Listener()->OnRespawnInteractivObject(
            *BX::Core::RandomUtils::GetRandomElement(_respawnPoints)->ToRespawnData());
    _executed = true;
}
bool RespawnRandomInteractive::MaySpawnInteractiveType(InteractiveType type) const {
    // Tells what is possible, not what will come: one matching point out of four is enough, and
    // Execute may still pick another.
    return std::ranges::any_of(_respawnPoints, [&](const auto& point) { return point->InteractiveType() == type; });
}

TreeStatus RestoreAllBuildings::OnUpdate() {
    if (Listener()) Listener()->OnResetAllBuildings();
    return TreeStatus::Success;
}
TreeStatus SaveCurrentBattleTime::OnUpdate() {
    // Uses the same clock as SetAssaultTimeScore and IsItTime, so they can subtract or compare the
    // saved value directly.
    _time.Set(TimeManager::BattleHostTime());
    return TreeStatus::Success;
}
TreeStatus SetActiveSceneObject::OnUpdate() {
    const auto& objects = Manager().Settings->_sceneObjects;
    // The listener gets the position in the list, because that is how the host and the clients
    // identify the object.
    const int32_t index = objects.IndexOf(_sceneObject);
    // An object that isn't in the list has no index to send, so it stays unchanged. The task logs
    // this and still succeeds, and the tree goes on.
    if (index < 0)
        BX::Core::Logger::LogError("The scenario activates or hides \"" + _sceneObject->Name() +
                                   "\", which isn't in its list of objects.");
    else if (Listener())
        Listener()->OnSetActiveSceneObject(index, _enable);
    return TreeStatus::Success;
}

// ---- Conditions

TreeStatus HasServerLogic::OnUpdate() { return SuccessIf(GameProgram().IsLocalBattleLogic()); }
TreeStatus InBattleMode::OnUpdate() { return SuccessIf(Session().BattleMode() == _battleMode); }
TreeStatus InBattleState::OnUpdate() { return SuccessIf(Session().SessionState() == _battleState); }
TreeStatus IsControlPointCapturedByTeam::OnUpdate() {
    // Looks only at the owner, so a point that is being contested still counts as captured by the
    // team.
    return SuccessIf(_controlPoint->ControllingTeam() == _team.Get());
}
TreeStatus IsItTime::OnUpdate() {
    // True from the end of the period onwards, not during it. With a start of 100 and a duration
    // of 30, it fails at 129 and succeeds at 130 and later.
    return SuccessIf(TimeManager::BattleHostTime() >= _startTime.Get() + _duration.Get());
}
TreeStatus IsKeyGateOpened::OnUpdate() {
    const auto& objects = GameProgram().BattleController()->InteractivObjectManager->Objects;
    // The gate is found by its scenario id among all interactive objects. If it hasn't been
    // created yet, the condition fails just as for a closed gate.
    return SuccessIf(std::ranges::any_of(objects, [&](const auto& object) {
        const auto* gate = dynamic_cast<const KeyGate*>(object.Get());
        return gate && gate->ScenarioInteractivePointId == _spawnPoint->ScenarioInteractivePointId() && gate->IsOpened;
    }));
}
TreeStatus IsNoOneRobbing::OnUpdate() {
    // Also succeeds if the list is empty. A building in the list counts only while its robbery is
    // still going on.
    return SuccessIf(std::ranges::none_of(GameProgram().BattleController()->RobBuildingController->RobbedBuildings(),
                                          [](const auto& building) { return building->IsRobbing(); }));
}
TreeStatus IsTriggerActivated::OnUpdate() { return SuccessIf(_trigger->Activated); }

}
