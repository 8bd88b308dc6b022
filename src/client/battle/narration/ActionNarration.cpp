/*
 * Queues the announcer's lines when a kill, a death, some loot or a deed at the ships meets the
 * conditions of a line. The concrete classes subscribe in SubscribeToEvents through the helpers of
 * BattleNarration, filter the events by who took part, and call EnqueueNarration. Classes whose
 * sound depends on the event store its kind in a field first, and SoundName reads that field when
 * it is asked for the name. Fields missing from a DESCRIBE list hold such state of the current
 * battle, and where a class overrides Reset, it sets them back there.
 */
#include "base/Describe.h"
#include "client/battle/narration/BattleNarration.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterHelper.h"

// The announcer's lines about the actions of single players. Actions from before this client joined the battle have
// `isSynced`, and aren't announced.

using ZR_Core::Interactive::Grail;
using ZR_Core::Interactive::Key;
using ZR_Core::Interactive::ThorHammer;

// ---- Kills and deaths

/// The base of announcements that depend on a player's previous kills and deaths.
class NarrationStreak : public BattleNarration {
public:
    RECORD(NarrationStreak)

protected:
    // The reference points into the controller's own logs, so it shows the counts as they are now.
    // In a kill handler the current kill is already in them: a required count of 1 is met by the
    // first kill, not by the second.
    static const CharacterLogController::AccountLogItem& LogOf(const Character& character) {
        return BattleController()->CharacterLogController->AccountLogs()[character.AccountID()];
    }
    /// True when the count reaches the required one. If the announcement is repeated, also true after every `offset`
    /// more: -1 means after each one, and 0 never.
    static bool IsReached(int32_t count, int32_t requiredCount, bool isRepeated, int32_t offset) {
        // Up to the required count only equality counts, so the difference used below is above 0.
        if (count <= requiredCount || !isRepeated) return count == requiredCount;
        // With a required count of 3 and an offset of 2, this is true at 5 and 7, but not at 4 or
        // 6. The test for 0 has to come before the remainder, which would otherwise divide by
        // zero.
        return offset == -1 || (offset != 0 && (count - requiredCount) % offset == 0);
    }
};
DESCRIBE(NarrationStreak, Base<BattleNarration>)

class NarrationKillStreak final : public NarrationStreak {
    void SubscribeToEvents() override {
        SubscribeToKills([this](Character& target, Character& attacker, const PunchInfo& punch) {
            // IsLocal compares only account IDs, so IsPlayer is asked as well. The gore has to
            // match the setting exactly, so a bloody and a plain kill with the same count can have
            // different lines.
            if (IsLocal(attacker) && IsGore(punch) == _goreRequired && attacker.IsPlayer() &&
                target.IsPlayerOrCompanion() &&
                IsReached(LogOf(attacker).KillsWithoutDeath, _killCount, _cycleOnMoreKills, _cycleOnMoreKillsOffset))
                EnqueueNarration();
        });
    }
    RECORD(NarrationKillStreak)

    int32_t _killCount = 1;
    bool _goreRequired = false; // true: announces only bloody kills; false: only the others
    // While this is false, the offset has no effect and only the exact count is announced.
    bool _cycleOnMoreKills = false;
    int32_t _cycleOnMoreKillsOffset = 0;
};
DESCRIBE(NarrationKillStreak, Base<NarrationStreak>, _killCount, _goreRequired, _cycleOnMoreKills,
         _cycleOnMoreKillsOffset)

class NarrationDeathStreak final : public NarrationStreak {
    void SubscribeToEvents() override {
        // The killer isn't looked at, so a death by a neutral character counts like one by a
        // player. Suicides don't arrive here, because SubscribeToKills drops them.
        SubscribeToKills([this](Character& target, Character&, const PunchInfo&) {
            if (IsLocal(target) &&
                IsReached(LogOf(target).DeathsWithoutKill, _deathCount, _cycleOnMoreDeaths, _cycleOnMoreDeathOffset))
                EnqueueNarration();
        });
    }
    RECORD(NarrationDeathStreak)

    int32_t _deathCount = 3;
    bool _cycleOnMoreDeaths = false;
    // Used only together with _cycleOnMoreDeaths: with 3 deaths required and an offset of 3, the
    // line comes at 3, 6 and 9 deaths.
    int32_t _cycleOnMoreDeathOffset = 0;
};
DESCRIBE(NarrationDeathStreak, Base<NarrationStreak>, _deathCount, _cycleOnMoreDeaths, _cycleOnMoreDeathOffset)

class NarrationPlayerAvenged final : public NarrationStreak {
    void SubscribeToEvents() override {
        // The attacker's log names the account that killed it last, and the line comes when the
        // victim has that account. Because accounts are compared and not characters, it makes no
        // difference whether the killer has got a new character since.
        SubscribeToKills([this](Character& target, Character& attacker, const PunchInfo&) {
            if (IsLocal(attacker) && target.IsPlayer() && attacker.IsPlayer() &&
                LogOf(attacker).LastKillerAccountID == target.AccountID())
                EnqueueNarration();
        });
    }
    RECORD(NarrationPlayerAvenged)
};
DESCRIBE(NarrationPlayerAvenged, Base<NarrationStreak>)

/// A player has killed the attacker of an ally.
class NarrationCharacterSaved final : public BattleNarration {
public:
    // Tells which part the local player has: the one who was saved, or the one who saved an ally.
    INNER_ENUM(CharacterSavedType, int32_t, AllySavedPlayer, PlayerSavedAlly)
    RECORD(NarrationCharacterSaved)

private:
    void SubscribeToEvents() override {
        SubscribeToKills([this](Character& target, Character& attacker, const PunchInfo&) {
            if (!attacker.IsPlayer() || !target.IsPlayer()) return;
            // The character in danger is taken to be the one that the killed player targeted last.
            // If it can't be found any more, nobody was saved.
            const auto saved = BattleController()->CharacterManager->TryGetCharacterHuman(target.LastTargetId);
            // The saved character must be alive and weak: with a threshold of 0.25, one at a
            // quarter of its health counts and one at a third doesn't. It must also be an ally of
            // the killer, or the kill was no rescue.
            if (!saved || saved->Dead() || saved->HealthController->HealthRatio() > _healthThreshold ||
                !CharacterHelper::CharactersAreAlly(attacker, *saved))
                return;
            // The player's companions don't count as saved.
            const bool isAnnounced = _saveType == CharacterSavedType::PlayerSavedAlly
                                         ? IsLocal(attacker) && !IsLocal(*saved)
                                         : !IsLocal(attacker) && saved->UID() == LocalPlayerInfo().CharacterUID();
            // The killer and the saved character are already known to be allies, so only the local
            // player's part in it was left to test.
            if (isAnnounced) EnqueueNarration();
        });
    }

    CharacterSavedType _saveType{};
    float _healthThreshold = 0; // as a fraction of the saved character's health
};
DESCRIBE(NarrationCharacterSaved, Base<BattleNarration>, _saveType, _healthThreshold)

class NarrationKnightKilled final : public BattleNarration {
public:
    INNER_ENUM(KnightKillType, int32_t, Player, Ally, Enemy)

    std::string SoundName() const override {
        // The sound of the base class serves the local player's own kill; the other two sides have
        // names of their own.
        switch (_knightKillType) {
        case KnightKillType::Player: return BattleNarration::SoundName();
        case KnightKillType::Ally: return _allySoundName;
        case KnightKillType::Enemy: return _enemySoundName;
        }
        throw base::ArgumentOutOfRangeException("_knightKillType", "Unhandled knight kill type in narration!");
    }
    RECORD(NarrationKnightKilled)

private:
    void SubscribeToEvents() override {
        SubscribeToKills([this](Character& target, Character& attacker, const PunchInfo&) {
            // While this announcement is waiting, its sound mustn't change.
            if (NarrationState() != State::Idle || !attacker.IsPlayer() || !IsLancelot(target.ViewType)) return;
            // Has to be set before the line is queued, since SoundName depends on it. A knight
            // killed while an earlier line isn't finished gets no line at all, because the test
            // above returns first.
            _knightKillType = ChooseBySide(attacker.AccountID(), attacker.TeamUID(), KnightKillType::Player,
                                           KnightKillType::Ally, KnightKillType::Enemy);
            EnqueueNarration();
        });
    }
    void Reset() override {
        BattleNarration::Reset();
        // Until the next knight is killed, SoundName gives the base class's sound again.
        _knightKillType = KnightKillType::Player;
    }

    std::string _allySoundName, _enemySoundName;
    // Set by the kill handler, not by the settings.
    KnightKillType _knightKillType{};
};
DESCRIBE(NarrationKnightKilled, Base<BattleNarration>, _allySoundName, _enemySoundName)

/// The player has killed a neutral character bloodily, without ever being hit by it.
class NarrationFlawlessNeutralGore final : public BattleNarration {
    void SubscribeToEvents() override {
        // Each human character gets two subscriptions: one remembers who has hit the local player,
        // and the other looks this up when a character is killed. Neutral characters are among the
        // humans too, which is why both work for them.
        const auto follow = [this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            subscriptions.Add(character.EventCharacterPunched,
                              [this](Character& target, Character& attacker, PunchInfo&) {
                                  // A set, so that further hits by the same attacker change
                                  // nothing. One hit is enough to spoil the line for that
                                  // attacker.
                                  if (IsLocal(target)) _playerTaggedBy.insert(attacker.UID());
                              });
            subscriptions.Add(
                character.EventCharacterKilled, [this](Character& target, Character& attacker, const PunchInfo& punch) {
                    // The victim's UID is looked up, not the attacker's: the question is whether
                    // this victim ever hit the player.
                    if (IsLocal(attacker) && target.IsNPC() && IsGore(punch) && !_playerTaggedBy.contains(target.UID()))
                        EnqueueNarration();
                });
        };
        // Characters that leave are forgotten, so the set doesn't grow through the battle and an
        // old entry can't be held against a later character with the same UID.
        SubscribeToHumans(follow, [this](CharacterHuman& removed) { _playerTaggedBy.erase(removed.UID()); });
    }
    void Reset() override {
        BattleNarration::Reset();
        // Hits from before the reset mustn't count against characters that come after it.
        _playerTaggedBy.clear();
    }
    RECORD(NarrationFlawlessNeutralGore)

    std::set<uint32_t> _playerTaggedBy; // the characters that have hit the player
};
DESCRIBE(NarrationFlawlessNeutralGore, Base<BattleNarration>)

// ---- Houses, torches and ships

class NarrationBuildingRobberyEscape final : public BattleNarration {
    void SubscribeToEvents() override {
        SubscribeToHumans([this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            subscriptions.Add(character.Locomotion().ModeNormal->EventRobbingStart, [this](CharacterHuman& robber) {
                // The health limit is inclusive: with 0.5, a robber at exactly half its health
                // qualifies. The condition passed to HasPursuer accepts everyone, because
                // HasPursuer itself already demands a living enemy player who has the robber as
                // target.
                if (IsLocal(robber) && robber.HealthController->HealthRatio() <= _healthThreshold &&
                    HasPursuer(robber, _maxEnemyRange, [](const Character&) { return true; }))
                    EnqueueNarration();
            });
        });
    }
    RECORD(NarrationBuildingRobberyEscape)

    float _healthThreshold = 0.5f; // as a fraction of the robber's health
    // The distance has to be smaller than this, so a pursuer exactly 3 away doesn't count.
    float _maxEnemyRange = 3;
};
DESCRIBE(NarrationBuildingRobberyEscape, Base<BattleNarration>, _healthThreshold, _maxEnemyRange)

class NarrationTorchDropped final : public BattleNarration {
public:
    INNER_ENUM(TorchDropType, int32_t, Player, Enemy)
    RECORD(NarrationTorchDropped)

private:
    void SubscribeToEvents() override {
        SubscribeToHumans([this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            subscriptions.Add(character.Locomotion().ModeNormal->EventDropFire, [this](CharacterHuman& dropper) {
                // Captured by reference in the condition below. This works because HasPursuer
                // calls the condition before it returns and doesn't keep it.
                const bool isPlayer = _torchDropType == TorchDropType::Player;
                // For Player, the local player drops the torch and any enemy may be the pursuer.
                // For Enemy, someone outside the local team drops it, and the pursuer must be the
                // local player. Pursuing means having the dropper as target within the range, not
                // merely standing near.
                if ((isPlayer ? IsLocal(dropper) : !IsLocalTeam(dropper.TeamUID())) &&
                    HasPursuer(dropper, _maxEnemyRange,
                               [&](const Character& pursuer) { return isPlayer || IsLocal(pursuer); }))
                    EnqueueNarration();
            });
        });
    }

    TorchDropType _torchDropType{}; // by the player, or by an enemy that the player chased
    float _maxEnemyRange = 3;
};
DESCRIBE(NarrationTorchDropped, Base<BattleNarration>, _torchDropType, _maxEnemyRange)

class NarrationTorchInterrupted final : public BattleNarration {
public:
    INNER_ENUM(TorchInterruptType, int32_t, Player, Enemy)
    RECORD(NarrationTorchInterrupted)

private:
    void SubscribeToEvents() override {
        SubscribeToHumans([this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            const auto onBreak = [this](CharacterHuman& thrower, ThrowEndReason reason) {
                // Looked up when the throw breaks off, so the torch must still be the main weapon
                // at that moment. There may be no weapon at all, hence the null test below.
                const auto weapon = thrower.MainWeapon();
                // The event also comes with other reasons and for other weapons; only a torch
                // throw that ended as Broken matters here.
                if (reason == ThrowEndReason::Broken && weapon && weapon->IsTorch() && IsAnnounced(thrower))
                    EnqueueNarration();
            };
            subscriptions.Add(character.Locomotion().ModeNormal->EventThrowBreak, onBreak);
        });
    }
    bool IsAnnounced(const CharacterHuman& thrower) const {
        if (_torchDropType == TorchInterruptType::Player) return IsLocal(thrower);
        const auto player = Session()->GetLocalPlayer();
        // Without a local player nobody can have interrupted an enemy's throw for this line.
        if (!player) return false;
        // The local player must have been aiming at the thrower. Target() tells this while the
        // thrower lives; if the interruption killed it, LastTargetId still does.
        return (!IsLocalTeam(thrower.TeamUID()) && player->Target() == &thrower) ||
               (thrower.Dead() && player->LastTargetId == thrower.UID()); // dead targets are released
    }

    TorchInterruptType _torchDropType{};
};
DESCRIBE(NarrationTorchInterrupted, Base<BattleNarration>, _torchDropType)

class NarrationDrakkarBurned final : public BattleNarration {
public:
    // Names who burned whose ship. Several configured lines can react to the same ship, each one
    // with its own type.
    INNER_ENUM(DrakkarBurnType, int32_t, AllyBurnedEnemy, PlayerBurnedEnemy, EnemyBurnedAlly, EnemyBurnedPlayer)
    RECORD(NarrationDrakkarBurned)

private:
    void SubscribeToEvents() override {
        SubscribeToDrakkars([this](Drakar& drakkar, ViewSubscriptions& subscriptions) {
            subscriptions.Add(drakkar.EventBreak, [this](Drakar& burned, const PunchInfo& punch, bool isSynced) {
                if (!isSynced && IsAnnounced(burned, punch)) EnqueueNarration();
            });
        });
    }
    // Decides from the owner of the ship and from the account stored in the punch whether this
    // line's type fits.
    bool IsAnnounced(const Drakar& drakkar, const PunchInfo& punch) const {
        const int32_t local = LocalPlayerInfo().AccountID;
        // Comes before the search for the burner, because this type needs only the owner: the loss
        // of the player's own ship is announced even if the burner isn't found in the session.
        if (_drakkarBurnType == DrakkarBurnType::EnemyBurnedPlayer) return drakkar.AccountID == local;
        const auto burner = Session()->GetSessionInfoPlayerByAccount(punch.m_enemyAccountID);
        // The remaining types depend on the burner's side, so they stay silent if it is unknown.
        if (!burner) return false;
        // These cases judge by the burner's account and team; the team of the ship's owner isn't
        // looked up.
        switch (_drakkarBurnType) {
        case DrakkarBurnType::AllyBurnedEnemy: return burner->AccountID != local && IsLocalTeam(burner->TeamUID);
        case DrakkarBurnType::PlayerBurnedEnemy: return burner->AccountID == local;
        // EnemyBurnedAlly. The player's own ship is left out, since EnemyBurnedPlayer has a line
        // for it.
        default: return drakkar.AccountID != local && !IsLocalTeam(burner->TeamUID);
        }
    }

    DrakkarBurnType _drakkarBurnType{};
};
DESCRIBE(NarrationDrakkarBurned, Base<BattleNarration>, _drakkarBurnType)

class NarrationDrakkarProtected final : public BattleNarration {
public:
    INNER_ENUM(DrakkarProtectedType, int32_t, Player, Ally)
    RECORD(NarrationDrakkarProtected)

private:
    void SubscribeToEvents() override {
        // The scores are used as the source because the scoring has already worked out that a kill
        // protected a ship; the victim's situation needn't be examined again here.
        Subscribe(BattleController()->ScoreController->EventScoringActionHappened,
                  [this](int32_t, int32_t, Character& owner, base::Ptr<Character>, ActionType type) {
                      // `owner` earns the points: the character that protected the ship.
                      const bool isPlayer = _drakkarProtectedType == DrakkarProtectedType::Player;
                      // For Ally, the local account has to be excluded explicitly, since the
                      // player belongs to the local team too.
                      if (type == ActionType::DrakkarProtected &&
                          (isPlayer ? IsLocal(owner) : !IsLocal(owner) && IsLocalTeam(owner.TeamUID())))
                          EnqueueNarration();
                  });
    }

    DrakkarProtectedType _drakkarProtectedType{};
};
DESCRIBE(NarrationDrakkarProtected, Base<BattleNarration>, _drakkarProtectedType)

// ---- Objects that are found and lost

class NarrationKeyFound final : public BattleNarration {
    void SubscribeToEvents() override {
        Subscribe(BattleController()->LootController->EventPickUpKey, [this](int32_t, Key& key, bool isSynced) {
            // The finder is read from the key itself; the first argument of the event isn't used.
            if (!isSynced && key.AccountID == LocalPlayerInfo().AccountID) EnqueueNarration();
        });
    }
    RECORD(NarrationKeyFound)
};
DESCRIBE(NarrationKeyFound, Base<BattleNarration>)

/// The grail was dropped, and the local player's character is nearer to it than those of all others.
class NarrationGrailDropped final : public BattleNarration {
    void SubscribeToEvents() override {
        SubscribeToObjects([this](InteractiveObject& object, ViewSubscriptions& subscriptions) {
            // The registry holds interactive objects of all kinds. The cast gives null for those
            // that aren't grails, and they get no subscription.
            if (auto* grail = dynamic_cast<Grail*>(&object))
                subscriptions.Add(grail->EventChangeStatus, [this](Grail& changed) {
                    // The event reports each change of status, so the search is made only if the
                    // grail now lies dropped. The result is null if there are no players among the
                    // humans.
                    const auto nearest = changed.IsDropped() ? NearestTo(changed.Position()) : nullptr;
                    if (nearest && IsLocal(*nearest)) EnqueueNarration();
                });
        });
    }
    // Compares squared distances, which gives the same order as the distances without taking
    // roots: 3 and 5 become 9 and 25.
    static base::Ptr<const Character> NearestTo(Vector3f position) {
        base::Ptr<const Character> nearest;
        // The largest float, so that the first player examined is accepted.
        float minimum = std::numeric_limits<float>::max();
        for (const auto& human : BattleController()->CharacterManager->Humans()) {
            const float distance = (human->Position() - position).sqrMagnitude();
            // Neutral characters can't claim the grail. Because of the >=, the first of two
            // equally near players is kept.
            if (human->IsNPC() || distance >= minimum) continue;
            minimum = distance;
            nearest = human.Get();
        }
        return nearest;
    }
    RECORD(NarrationGrailDropped)
};
DESCRIBE(NarrationGrailDropped, Base<BattleNarration>)

class NarrationThorHammerPickedUp final : public BattleNarration {
public:
    INNER_ENUM(PickupType, int32_t, PickedByLocalPlayer, PickedByAlly, PickedByEnemy)

    std::string SoundName() const override {
        // Each call chooses anew from the list, so two calls may give different names. PickRandom
        // throws for an empty list, so all three lists need at least one sound.
        switch (_pickupType) {
        case PickupType::PickedByLocalPlayer: return PickRandom(_pickedByPlayerSound);
        case PickupType::PickedByAlly: return PickRandom(_pickedByAllySound);
        case PickupType::PickedByEnemy: return PickRandom(_pickedByEnemySound);
        }
        throw base::ArgumentOutOfRangeException("_pickupType", "Unhandled thor hammer pickup type in narration!");
    }
    RECORD(NarrationThorHammerPickedUp)

private:
    void SubscribeToEvents() override {
        SubscribeToObjects([this](InteractiveObject& object, ViewSubscriptions& subscriptions) {
            if (auto* hammer = dynamic_cast<ThorHammer*>(&object))
                subscriptions.Add(hammer->EventPickedUp, [this](Character& picker) {
                    // Set before the line is queued. Each pickup overwrites it, so SoundName
                    // answers for the latest one.
                    _pickupType = ChooseBySide(picker.AccountID(), picker.TeamUID(), PickupType::PickedByLocalPlayer,
                                               PickupType::PickedByAlly, PickupType::PickedByEnemy);
                    EnqueueNarration();
                });
        });
    }
    void Reset() override {
        BattleNarration::Reset();
        // The type of the last pickup mustn't carry over past the reset.
        _pickupType = PickupType::PickedByLocalPlayer;
    }

    BXList<std::string> _pickedByPlayerSound, _pickedByAllySound, _pickedByEnemySound;
    PickupType _pickupType{};
};
DESCRIBE(NarrationThorHammerPickedUp, Base<BattleNarration>, _pickedByPlayerSound, _pickedByAllySound,
         _pickedByEnemySound)

/// The hammer has appeared, or was dropped by a character that died.
class NarrationThorHammerSpawned final : public BattleNarration {
public:
    // Normal stands for a hammer that no known player dropped.
    INNER_ENUM(SpawnType, int32_t, Normal, DroppedByLocalPlayer, DroppedByAlly, DroppedByEnemy)

    std::string SoundName() const override {
        switch (_spawnType) {
        // Only this case uses the single sound of the base class; the others choose from their
        // lists.
        case SpawnType::Normal: return BattleNarration::SoundName();
        case SpawnType::DroppedByLocalPlayer: return PickRandom(_droppedByPlayerSound);
        case SpawnType::DroppedByAlly: return PickRandom(_droppedByAllySound);
        case SpawnType::DroppedByEnemy: return PickRandom(_droppedByEnemySound);
        }
        throw base::ArgumentOutOfRangeException("_spawnType", "Unhandled thor hammer spawn type in narration!");
    }
    RECORD(NarrationThorHammerSpawned)

private:
    void SubscribeToEvents() override {
        // The appearance of the hammer is itself the event, so the registry's own event is used,
        // and the object needs no subscriptions of its own.
        Subscribe(BattleController()->InteractivObjectManager->EventObjectRegistered,
                  [this](InteractiveObject& object) {
                      const auto* hammer = dynamic_cast<const ThorHammer*>(&object);
                      // The cast gives null for other kinds of objects, so it has to be tested
                      // before IsSynced is read.
                      if (!hammer || hammer->IsSynced) return;
                      _spawnType = TypeFor(hammer->DroppedByAccountId);
                      EnqueueNarration();
                  });
    }
    // Finds the side of the player who dropped the hammer. An account that isn't in the session
    // means that nobody dropped it.
    static SpawnType TypeFor(int32_t accountId) {
        const auto dropper = Session()->GetSessionInfoPlayerByAccount(accountId);
        if (!dropper) return SpawnType::Normal;
        return ChooseBySide(dropper->AccountID, dropper->TeamUID, SpawnType::DroppedByLocalPlayer,
                            SpawnType::DroppedByAlly, SpawnType::DroppedByEnemy);
    }
    void Reset() override {
        BattleNarration::Reset();
        // Back to the sound of the base class until the next hammer is registered.
        _spawnType = SpawnType::Normal;
    }

    BXList<std::string> _droppedByPlayerSound, _droppedByAllySound, _droppedByEnemySound;
    SpawnType _spawnType{};
};
DESCRIBE(NarrationThorHammerSpawned, Base<BattleNarration>, _droppedByPlayerSound, _droppedByAllySound,
         _droppedByEnemySound)

class NarrationLootingSpree final : public BattleNarration {
    void SubscribeToEvents() override {
        SubscribeToHumans([this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
            subscriptions.Add(character.EventLootObjectCollected, [this](Character& collector, LootObject&) {
                if (!IsLocal(collector)) return;
                const double now = engine::Time::Game();
                // Old times go before the new one is added, so the list holds only loot from the
                // last _timeFrame seconds. A time exactly that old still stays.
                std::erase_if(_lootTimes, [&](double time) { return now - time > _timeFrame; });
                _lootTimes.push_back(now);
                // With the defaults, loot at 0, 2, 5 and 7 seconds makes four entries and triggers
                // the line. If the last one comes at 9 instead, the first has expired and three
                // aren't enough. The list is cleared only if the line was accepted; otherwise the
                // next loot tries again.
                if (std::ssize(_lootTimes) > _lootCount && EnqueueNarration()) _lootTimes.clear();
            });
        });
    }
    RECORD(NarrationLootingSpree)

    int32_t _lootCount = 3; // has to be exceeded
    float _timeFrame = 8;   // seconds
    // When the local player collected loot recently, oldest first, on the game's clock.
    std::vector<double> _lootTimes;
};
DESCRIBE(NarrationLootingSpree, Base<BattleNarration>, _lootCount, _timeFrame)
