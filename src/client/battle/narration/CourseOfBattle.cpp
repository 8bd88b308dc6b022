/*
 * Queues the lines about the start, the time left, gains and losses, leaving players and the
 * result. Lines that depend on the clock are tested in ProcessNarration, which also counts down
 * delays by the frame time and so expects one call per frame. Lines that depend on a happening are
 * queued by event handlers, and two classes combine both: the handler stores what happened, and
 * ProcessNarration queues the line later. Setting AlreadyStarted is the common way to silence a
 * line, for late joiners as well as for other reasons.
 */
#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "client/battle/narration/BattleNarration.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/score/ScoreItem.h"
#include "game/battle/session/Team.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/world/Keys.h"

// The announcer's lines about the course of a battle and the state of its teams. Times are in seconds.
//
// If players join too late for a line, SubscribeToEvents sets AlreadyStarted, so that they don't hear it any more.

namespace {
using Vevozu::Engine::ControlPoint;
using Vevozu::Engine::ScenarioManager;
using PlayerState = SessionInfoPlayer::State;

// The cast isn't checked: the scene's scenario manager has to be a
// Vevozu::Engine::ScenarioManager, and the scene has to exist, whenever a line here asks for it.
ScenarioManager& Scenario() {
    return static_cast<ScenarioManager&>(*GameProgram().SceneController()->ScenarioManager());
}
}

// ---- The start

class NarrationBattleBegins final : public BattleNarration {
    // The same comparison as in ProcessNarration: if it already holds while subscribing, the
    // player has missed the start.
    void SubscribeToEvents() override { AlreadyStarted = Now() > StartTime(); }
    void ProcessNarration() override {
        if (Now() > StartTime()) EnqueueNarration();
    }
    RECORD(NarrationBattleBegins)
};
DESCRIBE(NarrationBattleBegins, Base<BattleNarration>)

class NarrationPrepareForBattle final : public BattleNarration {
    // With a start at 30 seconds and the default times, the line is due from second 20. Someone
    // who joins at 22 still hears it at once, but someone who joins at 26 doesn't, as fewer than 5
    // seconds are left.
    void SubscribeToEvents() override { AlreadyStarted = Now() > StartTime() - _minTimeBeforeBattle; }
    void ProcessNarration() override {
        if (Now() > StartTime() - _timeBeforeBattle) EnqueueNarration();
    }
    RECORD(NarrationPrepareForBattle)

    float _timeBeforeBattle = 10, _minTimeBeforeBattle = 5;
};
DESCRIBE(NarrationPrepareForBattle, Base<BattleNarration>, _timeBeforeBattle, _minTimeBeforeBattle)

class NarrationWelcomeToLocation final : public BattleNarration {
public:
    // Pairs an arena with its possible welcome sounds. The type is written with a leading ::
    // because the member has the same name.
    struct ArenaTypeWelcomeSoundName {
        ::ArenaType ArenaType{};
        BXList<std::string> SoundNames;
        RECORD(ArenaTypeWelcomeSoundName)
    };
    std::string SoundName() const override {
        // Arenas without an entry of their own fall back to the general welcome.
        return _welcomeSound.empty() ? BattleNarration::SoundName() : _welcomeSound;
    }
    RECORD(NarrationWelcomeToLocation)

private:
    void SubscribeToEvents() override {
        const auto sounds =
            std::ranges::find(_locationSounds, Session()->ArenaType(), &ArenaTypeWelcomeSoundName::ArenaType);
        // Chosen once here and kept, so SoundName gives the same name at each call. An arena that
        // is listed needs at least one sound, or PickRandom throws.
        if (sounds != _locationSounds.end()) _welcomeSound = PickRandom(sounds->SoundNames);
        _delayTimeLeft = _delayAfterLoadingScreen;
    }
    void Reset() override {
        BattleNarration::Reset();
        // Without this, the sound of one arena could be played in the next one, if that has no
        // entry.
        _welcomeSound.clear();
    }
    void ProcessNarration() override {
        // Counts down from the delay set in SubscribeToEvents: with 0.5 seconds and frames of 0.2,
        // the line is queued in the third frame.
        _delayTimeLeft -= engine::Time::FrameTime();
        if (_delayTimeLeft <= 0) EnqueueNarration();
    }

    BXList<ArenaTypeWelcomeSoundName> _locationSounds;
    float _delayAfterLoadingScreen = 0.5f;
    std::string _welcomeSound;
    float _delayTimeLeft = 0;
};
DESCRIBE(NarrationWelcomeToLocation::ArenaTypeWelcomeSoundName, ArenaType, SoundNames)
DESCRIBE(NarrationWelcomeToLocation, Base<BattleNarration>, _locationSounds, _delayAfterLoadingScreen)

// ---- The time left

/// Announces the time left. Replaces earlier announcements of the same type that are still waiting or playing.
class NarrationTimeLeft : public BattleNarration {
public:
    RECORD(NarrationTimeLeft)

protected:
    void Announce() {
        const auto isOlder = [this](const NarrationItem& other) {
            // Equal types make the static_cast valid and keep the battle's lines apart from those
            // of a domination. The comparison is strict, so a line never removes itself. When the
            // line for 30 seconds is due, the one for 60 matches, but not the one for 10.
            return typeid(other) == typeid(*this) && static_cast<const NarrationTimeLeft&>(other)._timeLeft > _timeLeft;
        };
        // Both calls come before the new line is queued. Otherwise an outdated time could still be
        // heard before or over the current one.
        NarrationQueue->DequeueNarrations(isOlder);
        NarrationQueue->CancelNarrations(isOlder);
        EnqueueNarration();
    }
    static bool IsBattle() { return Session()->SessionState() == BattleSessionState::Battle; }

    // The line is played when less than this time is left. TimeLeft() is the time left in the battle.
    float _timeLeft = 0;
};
DESCRIBE(NarrationTimeLeft, Base<BattleNarration>, _timeLeft)

class NarrationBattleTimeLeft final : public NarrationTimeLeft {
    // A player who joins with 50 seconds left doesn't hear the line for 60, but does hear the one
    // for 30.
    void SubscribeToEvents() override { AlreadyStarted = _timeLeft > TimeLeft(); }
    void ProcessNarration() override {
        if (!IsBattle() || TimeLeft() >= _timeLeft) return;
        // In these arenas the line is marked as started instead of being played, once its time has
        // come.
        if (_ignoredArenas.Contains(GameProgram().BattleSettings()->ArenaType))
            AlreadyStarted = true;
        else
            Announce();
    }
    RECORD(NarrationBattleTimeLeft)

    BXList<ArenaType> _ignoredArenas;
};
DESCRIBE(NarrationBattleTimeLeft, Base<NarrationTimeLeft>, _ignoredArenas)

/// Silent near the end of the battle, when the battle's own time left is announced.
class NarrationDominationTimeLeft final : public NarrationTimeLeft {
    void SubscribeToEvents() override {
        // Null while no team is dominating.
        const auto domination = Scenario().DominationInProcess();
        // Silences the line if its moment has passed in the running domination, or if the battle
        // itself ends sooner than the line's time.
        AlreadyStarted = TimeLeft() < _timeLeft || (domination && domination->SecondsLeft < _timeLeft);
    }
    /// After an interrupted domination, announces the next one again.
    void Tick() override {
        // Worked out anew at each tick, before the base class's Tick uses it. Once set, the mark
        // lasts only while a domination is in process: when that ends, the mark falls and the next
        // domination can be announced. Near the battle's end the first part keeps it set: for a
        // line at 30 seconds, from the moment when fewer than 30 are left.
        AlreadyStarted = TimeLeft() < _timeLeft || (AlreadyStarted && Scenario().DominationInProcess());
        NarrationTimeLeft::Tick();
    }
    void ProcessNarration() override {
        const auto domination = Scenario().DominationInProcess();
        if (IsBattle() && domination && domination->SecondsLeft < _timeLeft) Announce();
    }
    RECORD(NarrationDominationTimeLeft)
};
DESCRIBE(NarrationDominationTimeLeft, Base<NarrationTimeLeft>)

// ---- Gains and losses

class NarrationTeamDomination final : public BattleNarration {
public:
    INNER_ENUM(DominationType, int32_t, Player, Enemy)
    RECORD(NarrationTeamDomination)

private:
    void SubscribeToEvents() override {
        Subscribe(BattleController()->ScoreController->EventDominationTriggered, [this](TeamType team) {
            // True for the local team with Player and for any other team with Enemy.
            if (IsLocalTeam(team) == (_dominationType == DominationType::Player)) EnqueueNarration();
        });
    }

    DominationType _dominationType{};
};
DESCRIBE(NarrationTeamDomination, Base<BattleNarration>, _dominationType)

class NarrationControlPointCaptured final : public BattleNarration {
public:
    INNER_ENUM(CaptureType, int32_t, CapturedByAllies, CapturedByEnemy, CapturedByPlayer)
    /// How many control points the team must have: just enough to score, or all.
    INNER_ENUM(CaptureScoreType, int32_t, MinimumScore, TotalCapture)
    RECORD(NarrationControlPointCaptured)

private:
    void SubscribeToEvents() override {
        // Each control point reports its own changes, so all of them are subscribed to. The
        // scenario's settings must therefore be there when the battle's announcements are
        // initialised.
        for (const auto& point : Scenario().Settings->_controlPoints)
            Subscribe(point->EventControllingTeamChanged, [this](ControlPoint& changed) {
                // Neutral means that a point was lost without a new owner, which isn't a capture.
                // The count below belongs to the team that has just taken the point.
                const TeamType team = changed.ControllingTeam();
                if (team != TeamType::Neutral && HasRequiredCount(changed, Scenario().PointsUnderControl(team)) &&
                    HasRequiredCapturer(changed, team))
                    EnqueueNarration();
            });
    }
    bool HasRequiredCount(const ControlPoint& point, int32_t count) const {
        switch (_captureScoreType) {
        case CaptureScoreType::TotalCapture: return count == Scenario().Settings->_controlPoints.Count();
        case CaptureScoreType::MinimumScore:
            // The count must be equal, not just sufficient: with a minimum of 2, the second point
            // is announced and the third isn't. If the team falls to one point and takes a second
            // again, the line is due again. Points with a minimum below 1 never match.
            return point.MinControlPointToEnableScoring() >= 1 && point.MinControlPointToEnableScoring() == count;
        }
        throw base::ArgumentOutOfRangeException("_captureScoreType");
    }
    bool HasRequiredCapturer(const ControlPoint& point, TeamType team) const {
        // For the enemy it doesn't matter who captured the point, so this is decided before the
        // local player is looked up.
        if (_captureType == CaptureType::CapturedByEnemy) return !IsLocalTeam(team);
        const auto player = Session()->GetLocalPlayer();
        // The player counts as a capturer by standing in range of the point at the moment when it
        // changes hands. Without a local player this is false, and the capture falls to the
        // allies.
        const bool isPlayer = player && point.InCaptureRange(player->Position());
        if (_captureType == CaptureType::CapturedByPlayer) return IsLocalTeam(team) && isPlayer;
        // If the player captures the last of all points, the allies' line is played: the player has no such line.
        return IsLocalTeam(team) && (_captureScoreType == CaptureScoreType::TotalCapture || !isPlayer);
    }

    CaptureType _captureType{};
    CaptureScoreType _captureScoreType{};
};
DESCRIBE(NarrationControlPointCaptured, Base<BattleNarration>, _captureType, _captureScoreType)

class NarrationGatesOpened final : public BattleNarration {
public:
    // Begins at 1, so the initial value of _gateOpeningType is none of these, and SoundName throws
    // if it is asked before Announce has set a type.
    INNER_ENUM(GateOpeningType, int32_t, Enemy = 1, Ally, Player, Timeout)

    std::string SoundName() const override {
        switch (_gateOpeningType) {
        case GateOpeningType::Enemy: return _enemySoundName;
        case GateOpeningType::Ally: return _allySoundName;
        case GateOpeningType::Player: return _playerSoundName;
        case GateOpeningType::Timeout: return BattleNarration::SoundName();
        }
        throw base::ArgumentOutOfRangeException("_gateOpeningType", "Unhandled gate opening type in narration!");
    }
    RECORD(NarrationGatesOpened)

private:
    void SubscribeToEvents() override {
        // This event belongs to no object of the battle, so it can outlast the battle; the
        // subscription ends only because DeInit clears it.
        Subscribe(InteractivObjectManagerExtensions::EventOpenAllGates, [this] { Announce(GateOpeningType::Timeout); });
        SubscribeToHumans([this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            subscriptions.Add(character.EventKeyGateOpened, [this](Character& opener, Key&, KeyGate&) {
                Announce(ChooseBySide(opener.AccountID(), opener.TeamUID(), GateOpeningType::Player,
                                      GateOpeningType::Ally, GateOpeningType::Enemy));
            });
        });
    }
    void Announce(GateOpeningType type) {
        // Tested before the type is stored, so that a later opening, such as the timeout after a
        // gate was opened with a key, doesn't change the sound of a line that has already started.
        if (AlreadyStarted) return;
        _gateOpeningType = type;
        EnqueueNarration();
    }

    std::string _enemySoundName, _allySoundName, _playerSoundName;
    GateOpeningType _gateOpeningType{};
};
DESCRIBE(NarrationGatesOpened, Base<BattleNarration>, _enemySoundName, _allySoundName, _playerSoundName)

class NarrationFirstBlood final : public BattleNarration {
    void SubscribeToEvents() override {
        ScoreController& scores = *BattleController()->ScoreController;
        // Looks through the scores that exist when the client subscribes. If one of them already
        // comes from a kill, the first blood was shed before this player joined.
        AlreadyStarted = std::ranges::any_of(scores.Scores(), [](const auto& item) {
            return std::ranges::any_of(item->ScoresByType,
                                       [](const auto& score) { return IsBlood(score.Key, score.Value); });
        });
        // Holds a reference to the controller, so the subscription has to end before the
        // controller is destroyed.
        Subscribe(scores.EventScoreChanged, [this, &scores](int32_t, int32_t score, ActionType type) {
            if (AlreadyStarted || !IsBlood(type, score)) return;
            // Scores that arrive during synchronisation are from earlier kills. They use up the
            // first blood without a line, so that the next kill isn't announced as the first.
            if (scores.IsSyncingScores)
                AlreadyStarted = true;
            else
                EnqueueNarration();
        });
    }
    /// DrakkarProtected is the kill of a player who was about to burn the killer's ships.
    static bool IsBlood(ActionType type, int32_t score) {
        // An entry with a score of 0 is no kill yet.
        return score >= 1 && (type == ActionType::KillPlayer || type == ActionType::DrakkarProtected);
    }
    RECORD(NarrationFirstBlood)
};
DESCRIBE(NarrationFirstBlood, Base<BattleNarration>)

class NarrationDrakkarsUnderAttack final : public BattleNarration {
    void SubscribeToEvents() override {
        Subscribe(BattleController()->FireAlertController->EventChangeFireAlert,
                  [this](TeamType attackers, uint8_t zone, uint8_t count) {
                      // Alerts caused by the local team's own torches aren't a threat to its
                      // ships.
                      if (IsLocalTeam(attackers)) return;
                      // The handler only stores the state; ProcessNarration decides about the
                      // line.
                      _currentZone = zone;
                      _updatedEnemyCount = count;
                      // If more enemies get a torch while the line is queued or playing, it isn't repeated.
                      if (NarrationState() != State::Idle || count < _lastEnemyCount) _lastEnemyCount = count;
                  });
    }
    void Reset() override {
        BattleNarration::Reset();
        _lastEnemyCount = _updatedEnemyCount = 0;
        // No zone has been reported, so ProcessNarration stays silent until the next alert.
        _currentZone = -1;
    }
    void ProcessNarration() override {
        // Suppose that one enemy comes and is announced, and a second one follows while the line
        // is playing: the announced count rises to 2 in silence. If the count then falls to 1, the
        // announced count follows it, and a later rise to 2 is announced again. Enemies in other
        // zones wait until zone 0 is reported.
        if (_currentZone != 0 || _updatedEnemyCount <= _lastEnemyCount) return;
        _lastEnemyCount = _updatedEnemyCount;
        EnqueueNarration();
    }
    RECORD(NarrationDrakkarsUnderAttack)

    uint8_t _lastEnemyCount = 0, _updatedEnemyCount = 0; // enemies with torches: already announced, and now
    // Wider than the uint8_t of the event, so that -1 can stand for no zone.
    int32_t _currentZone = -1;                           // 0 is the nearest one to the ships
};
DESCRIBE(NarrationDrakkarsUnderAttack, Base<BattleNarration>)

// ---- Players who leave

class NarrationSessionStateChanged final : public BattleNarration {
public:
    INNER_ENUM(StateChangeType, int32_t, OpponentLeft, OpponentReconnected, AllyLeft, AllyReconnected)
    RECORD(NarrationSessionStateChanged)

private:
    void SubscribeToEvents() override {
        // Covers the players who are in the session's list at this moment.
        for (const auto& player : Session()->SessionInfoPlayers)
            Subscribe(player->EventCurrentStateChanged, [this](SessionInfoPlayer& info, PlayerState state) {
                // Changes outside the battle itself are ignored; otherwise the loading before the
                // start would pass for a reconnection below.
                if (Session()->SessionState() == BattleSessionState::Battle &&
                    info.AccountID != LocalPlayerInfo().AccountID && IsAnnounced(IsLocalTeam(info.TeamUID), state))
                    EnqueueNarration();
            });
    }
    // Compares the side of the player and the new state with what this line is set to. A player
    // who comes back is recognised by loading again.
    bool IsAnnounced(bool isAlly, PlayerState state) const {
        switch (_stateChangeType) {
        case StateChangeType::OpponentLeft: return !isAlly && IsAnyLeave(state);
        case StateChangeType::OpponentReconnected: return !isAlly && state == PlayerState::Loading;
        case StateChangeType::AllyLeft: return isAlly && IsAnyLeave(state);
        case StateChangeType::AllyReconnected: return isAlly && state == PlayerState::Loading;
        }
        return false;
    }

    StateChangeType _stateChangeType{};
};
DESCRIBE(NarrationSessionStateChanged, Base<BattleNarration>, _stateChangeType)

class NarrationSurrenderStateChanged final : public BattleNarration {
public:
    INNER_ENUM(SurrenderType, int32_t, Player, FirstAlly, SecondAlly)
    RECORD(NarrationSurrenderStateChanged)

private:
    void SubscribeToEvents() override {
        Subscribe(Session()->SessionController->EventCharacterSurrenderChange,
                  [this](Team& team, int32_t accountId, bool hasSurrendered) {
                      // The event also reports that a surrender was withdrawn, which has no line.
                      if (hasSurrendered && IsLocalTeam(team.TeamUID) && TypeOf(team, accountId) == _surrenderType)
                          EnqueueNarration();
                  });
    }
    // The number of allies who have surrendered chooses the line, without the local player: if the
    // player and one ally have given up, that ally is still the first. Two or more give
    // SecondAlly. The count is read from the team, so the new surrender must already be marked
    // there.
    static SurrenderType TypeOf(const Team& team, int32_t accountId) {
        const int32_t local = LocalPlayerInfo().AccountID;
        if (accountId == local) return SurrenderType::Player;
        const auto allies = std::ranges::count_if(
            team.Players, [&](const auto& player) { return player.Key != local && player.Value->IsSurrendered; });
        return allies > 1 ? SurrenderType::SecondAlly : SurrenderType::FirstAlly;
    }

    SurrenderType _surrenderType{};
};
DESCRIBE(NarrationSurrenderStateChanged, Base<BattleNarration>, _surrenderType)

// ---- The end

class NarrationBattleResult final : public BattleNarration {
public:
    INNER_ENUM(BattleResultType, int32_t, Won, Lost, Draw, PlayerTeamSurrendered, EnemyTeamSurrendered)

    std::string SoundName() const override {
        switch (_resultType) {
        case BattleResultType::Won: return _wonSoundName;
        case BattleResultType::Lost: return _lostSoundName;
        case BattleResultType::PlayerTeamSurrendered: return _playerTeamSurrenderedSoundName;
        case BattleResultType::EnemyTeamSurrendered: return _enemyTeamSurrenderedSoundName;
        // A draw has no name of its own and uses the sound of the base class, which is also the
        // result until a battle has ended.
        case BattleResultType::Draw: break;
        }
        return BattleNarration::SoundName();
    }
    RECORD(NarrationBattleResult)

private:
    void SubscribeToEvents() override {
        Subscribe(Session()->SessionController->EventTeamWin, [this](base::Ptr<Team> team, BattleEndReason reason) {
            // The result is settled at once, while the line waits for _preparationTime in
            // ProcessNarration.
            _resultType = ResultOf(team, reason);
            _preparationTimeLeft = _preparationTime;
        });
    }
    static BattleResultType ResultOf(base::Ptr<Team> winner, BattleEndReason reason) {
        switch (reason) {
        // Decided without touching the winner, so a draw may come without one. The other results
        // read the winner's team and need it.
        case BattleEndReason::Parity: return BattleResultType::Draw;
        case BattleEndReason::TeamSurrendered:
            // The winner is the team that did not surrender, so a win of the local team means that
            // the enemy gave up.
            return IsLocalTeam(winner->TeamUID) ? BattleResultType::EnemyTeamSurrendered
                                                : BattleResultType::PlayerTeamSurrendered;
        default: break;
        }
        // Relies on the order of BattleEndReason: a reason placed after Domination throws until it
        // is handled here, instead of passing for an ordinary win or loss.
        if (reason > BattleEndReason::Domination)
            throw base::ArgumentOutOfRangeException("reason", "Unhandled battle result in narration!");
        return IsLocalTeam(winner->TeamUID) ? BattleResultType::Won : BattleResultType::Lost;
    }
    void Reset() override {
        BattleNarration::Reset();
        _resultType = BattleResultType::Draw;
        // Also cancels a line whose delay is still running.
        _preparationTimeLeft = 0;
    }
    void ProcessNarration() override {
        // 0 means that no result is waiting. The configured time therefore has to be above 0, or
        // the line is never queued.
        if (_preparationTimeLeft <= 0) return;
        _preparationTimeLeft -= engine::Time::FrameTime();
        // True only in the call in which the time runs out, since later calls return above. So the
        // line is queued once for each result.
        if (_preparationTimeLeft <= 0) EnqueueNarration();
    }

    std::string _wonSoundName, _lostSoundName, _playerTeamSurrenderedSoundName, _enemyTeamSurrenderedSoundName;
    float _preparationTime = 1, _preparationTimeLeft = 0;
    BattleResultType _resultType = BattleResultType::Draw;
};
DESCRIBE(NarrationBattleResult, Base<BattleNarration>, _wonSoundName, _lostSoundName, _playerTeamSurrenderedSoundName,
         _enemyTeamSurrenderedSoundName, _preparationTime)
