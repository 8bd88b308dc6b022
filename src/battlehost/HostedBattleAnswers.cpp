/*
 * Tells the players' devices what characters, buildings, scores and the scenario do, usually with
 * one message per notification. A typical handler fills a message with UIDs and plain values, then
 * passes its own arguments on to LocalBattleSession, which carries out the change. Values read
 * from the battle while the message is filled are therefore those from before the change, and
 * several handlers depend on this. OnResetAllBuildings works the other way round because it
 * reports a result. Messages go to everyone, to one team or to one account through m_clients, and
 * lookups of players, characters and UIDs go through the session and its BattleController.
 */
#include "battlehost/HostedBattle.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/ArenaCommands.h"
#include "protocol/battle/BuildingsReset.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/FightingCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"
#include "protocol/core/MultiplayerCommands.h"

// Notifies players of what happens in the battle. Most notifications about effects are in HostedBattleEffects.cpp.
// Messages are serialised on another thread, so those that refer to objects of the battle are copied first. Functions
// that don't call the base class have nothing to change on the host.

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using BX::Network::DeliveryMethod;
using Local = LocalBattleSession;

/// Lets a message overtake earlier ones that were lost and have to be resent. Receivers recognise outdated ones by
/// their time.
template <class M> static void SetUnordered(M& message, BattleSequenceChannel channel) {
    // Delivery stays reliable, and only the order of arrival is given up. This suits messages
    // where a newer one replaces an older one, not those that build on each other.
    message.DeliveryMethod = DeliveryMethod::ReliableUnordered;
    message.SequenceChannel = int32_t(channel);
}

// Shared by the messages for breaking a door, entering, leaving and finishing a robbery. They
// carry the same two IDs, so the type of the message alone tells which step it was. The building
// needs a Desc, since its ID is read from there.
static void FillRobbery(CmdCharacterAndBuildingDesc& message, const CharacterHuman& human,
                        const RobBuilding& building) {
    message.CharacterUID = human.UID();
    message.BuildingID = building.Desc->ID();
}

// ---- Actions of bots. Messages from players are handled in protocol/battle/

void HostedBattle::OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) {
    // Describes the side that takes control, with the character it reports before the base class
    // makes the change. The previous side isn't in the message and is only passed on.
    Send<CmdChangeControlTypeDesc>([&](auto& message) {
        message.AccountID = to.AccountID;
        message.SessionInfoIndex = to.SessionInfoIndex;
        message.CharacterUID = to.CharacterUID();
    });
    Local::OnChangeSoul(from, to);
}
/// The other players are notified when the character appears.
void HostedBattle::OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) {
    // Goes to the one player whose next character is being chosen. It bypasses Send and with it
    // the check whether the battle has begun. The character is named by its DBID, as it has yet to
    // appear in the battle.
    m_clients->SendToPlayer(player.AccountID, Make<CmdReservePlayerRespawnByBotDesc>([&](auto& message) {
                                message.CharacterDBID = character.DBID();
                                message.Slot = slot;
                            }));
    Local::OnSetNextPlayerToSpawn(character, slot, player);
}
void HostedBattle::OnSetState(CharacterHuman& human, CharacterAction action, float value) {
    // The comparison has to come before the base class applies the value, as afterwards both would
    // be equal and nothing would be sent. Setting a state that is 1 to 1 again causes no message,
    // but setting it to 0 does. The base class is called in both cases.
    if (human.StateController().State(action) != value)
        Send<CmdSetStateDesc>([&](auto& message) {
            message.CharacterUID = human.UID();
            message.Action = action;
            message.Value = value;
        });
    Local::OnSetState(human, action, value);
}
// The target must not be null, because its UID is sent. Callers that may have no target, or only a
// place on the ground, use the overload without a point.
void HostedBattle::OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point, bool run) {
    Send<CmdSetTargetDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.TargetUID = target->UID();
        message.TargetPoint = point;
        message.RunToTarget = run;
    });
    Local::OnSetTarget(human, target, point, run);
}
void HostedBattle::OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) {
    Send<CmdMoveToRobBuildingDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.RobBuildingID = building.Desc->ID();
    });
    Local::OnMoveToRobBuilding(human, building);
}
void HostedBattle::OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) {
    Send<CmdAbilityActivateDesc>([&](auto& message) {
        // Combines the effect, the character who uses it and the kind of ability. For a glyph, the
        // message below has the slot in place of the kind.
        message.Desc = {ability.EffectDesc(), human, ability.AbilityType()};
    });
    Local::OnActivateAbility(human, ability);
}
void HostedBattle::OnActivateGlyph(CharacterHuman& human, ZR_Core::Glyph& glyph, int32_t slot) {
    // Dereferences the glyph's effect, so the glyph must have one.
    Send<CmdGlyphActivateDesc>([&](auto& message) { message.Desc = {*glyph.Effect, human, slot}; });
    Local::OnActivateGlyph(human, glyph, slot);
}
void HostedBattle::OnSetIsRunToTarget(CharacterHuman& human, bool run) {
    Send<CmdSetIsRunToTargetDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.IsRunToTarget = run;
        // OnBreakMoveToTarget sends the same type of message with a time as well, so receivers can
        // tell which of the two is more recent.
        message.Time = Now();
    });
    Local::OnSetIsRunToTarget(human, run);
}
void HostedBattle::OnCharacterNeedRotateToTarget(CharacterHuman& human, bool isNeeded) {
    // As in OnSetState, the current flag is compared before the base class changes it, and
    // repeating the same flag sends nothing. The message holds a list, to which this adds a single
    // entry.
    if (human.Locomotion().ModeNormal->NeedRotateToTargetInStand != isNeeded)
        Send<CmdAiNeedRotateToTargetDesc>([&](auto& message) { message.Flags.Add({human.UID(), isNeeded}); });
    Local::OnCharacterNeedRotateToTarget(human, isNeeded);
}
void HostedBattle::OnSetMovementSpeedCoef(CharacterHuman& human, float coefficient) {
    Send<CmdSetCharacterMovementSpeedCoefDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.TargetMovementSpeedCoef = coefficient;
    });
    Local::OnSetMovementSpeedCoef(human, coefficient);
}
void HostedBattle::OnDropGrail(CharacterHuman& human) {
    // Sends the place instead of the character. It is read before the base class carries out the
    // drop.
    Send<CmdDropGrailDesc>([&](auto& message) { message.Position = human.Position(); });
    Local::OnDropGrail(human);
}
void HostedBattle::OnCharacterEnabled(Character& character, bool isEnabled) {
    Send<CmdSetCharacterEnabledDesc>([&](auto& message) {
        message.CharacterUID = character.UID();
        message.Enabled = isEnabled;
    });
    Local::OnCharacterEnabled(character, isEnabled);
}
void HostedBattle::OnHitImmunityChanged(CharacterHuman& human, float startTime, float endTime) {
    Send<CmdSetHitImmunityDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.StartTime = startTime;
        message.EndTime = endTime;
    });
    Local::OnHitImmunityChanged(human, startTime, endTime);
}

// ---- Characters

void HostedBattle::OnSignificantChangeMove(CharacterHuman& human, Vector2f move, bool byStick, bool resetsRun) {
    Send<CmdSignificantChangeMoveDesc>([&](auto& message) {
        message.Populate(human, move, byStick, resetsRun);
        // A change of movement makes earlier ones obsolete, so a lost one shouldn't hold up its
        // successors. If change 1 is lost and change 2 arrives, players can act on 2 at once. When
        // 1 is resent and arrives after it, its time shows that it is outdated.
        SetUnordered(message, BattleSequenceChannel::CharacterMovementChange);
    });
}
void HostedBattle::OnReachMovePoint(CharacterHuman& human) {
    Send<CmdReachMovePointDesc>([&](auto& message) { message.CharacterUid = human.UID(); });
    Local::OnReachMovePoint(human);
}
void HostedBattle::OnProcessNextAction(CharacterHuman& human, int32_t action) {
    Send<CmdProcessNextComboDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        // The message has one byte for the index, so action has to be from 0 to 255. A value of
        // 256 would arrive as 0.
        message.ActionProcessIndex = uint8_t(action);
    });
}
void HostedBattle::OnComboReset(CharacterHuman& human) {
    Send<CmdResetComboDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        // Reads the penalty as it is at this moment, so the combo controller has to decide on it
        // before it reports the reset.
        message.IsPenalized = human.ComboController().IsPenalty();
    });
}
void HostedBattle::OnBeginProcessInteract(CharacterHuman& human, InteractiveObject& object) {
    Send<CmdBeginProcessInteractDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.InteractivObjectUID = object.UID();
    });
    Local::OnBeginProcessInteract(human, object);
}
void HostedBattle::OnEndProcessInteract(CharacterHuman& human, InteractiveObject& object, bool isSuccess) {
    Send<CmdEndProcessInteractDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.InteractivObjectUID = object.UID();
        message.IsSuccess = isSuccess;
    });
    Local::OnEndProcessInteract(human, object, isSuccess);
}
void HostedBattle::OnDropFire(CharacterHuman& human) {
    Send<CmdDropFireDesc>([&](auto& message) { message.CharacterUid = human.UID(); });
    Local::OnDropFire(human);
}
// Uses the message of OnSetIsRunToTarget without setting IsRunToTarget, and so relies on the
// initial value of that field to mean that the character stops running. The time is set, so that
// receivers can compare it with an earlier order to run.
void HostedBattle::OnBreakMoveToTarget(Character& character) {
    Send<CmdSetIsRunToTargetDesc>([&](auto& message) {
        message.CharacterUID = character.UID();
        message.Time = Now();
    });
}
void HostedBattle::OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, bool run) {
    // An ordinary target is sent by its UID, and the overload called here also informs the base
    // class, hence the return. The point is left at its default because the target itself says
    // where to go.
    if (target && !target->IsTerrain()) return OnSetTarget(human, target, {}, run);
    // Terrain is sent as a position instead of a UID. With a null target, players get no message,
    // and the base class alone handles it.
    if (target)
        Send<CmdSetPointTargetDesc>([&](auto& message) {
            message.CharacterUID = human.UID();
            message.TargetPoint = target->Position();
            message.RunToTarget = run;
        });
    Local::OnSetTarget(human, target, run);
}
void HostedBattle::OnIncreaseHealth(Character& character, float count) {
    Send<CmdIncreaseHealthDesc>([&](auto& message) {
        // The base class hasn't added the health yet, so FillFrom sees the character before the
        // change, and HealthCount holds the change itself. OnTakeHit follows the same pattern with
        // the punch.
        message.FillFrom(character);
        message.CharacterUID = character.UID();
        message.HealthCount = count;
    });
    Local::OnIncreaseHealth(character, count);
}
void HostedBattle::OnTakeHit(Punchable& victim, PunchInfo& punch) {
    Send<CmdPunchableTakeHitDesc>([&](auto& message) {
        message.FillFrom(victim);
        message.PunchableUID = victim.UID();
        // The base class gets the punch by non-const reference and can still modify it. The
        // message holds it as it was before that.
        message.PunchInfoSyncData = punch.ToSyncData();
    });
    Local::OnTakeHit(victim, punch);
}
void HostedBattle::OnDrakkarBreak(Drakar& ship, const PunchInfo& punch) {
    Send<CmdDrakkarBreakDesc>([&](auto& message) {
        message.DrakkarId = ship.UID();
        message.PunchInfoSyncData = punch.ToSyncData();
    });
    Local::OnDrakkarBreak(ship, punch);
}
// Contains both the change and the result, so a receiver can take over the final value without
// having to add up the changes.
void HostedBattle::OnAbsorbChanged(Character& target, float delta, float final) {
    Send<CmdAbsorbChangedDesc>([&](auto& message) {
        message.CharacterUid = target.UID();
        message.DeltaAbsorb = delta;
        message.FinalAbsorb = final;
    });
    Local::OnAbsorbChanged(target, delta, final);
}
void HostedBattle::OnCharacterDead(Character& target, const PunchInfo& punch) {
    Send<CmdCharacterDeadDesc>([&](auto& message) {
        message.CharacterUID = target.UID();
        message.PunchInfoSyncData = punch.ToSyncData();
    });
    Local::OnCharacterDead(target, punch);
}
void HostedBattle::OnSpringboardJump(CharacterHuman& human) {
    // The jump has to be fully worked out before this is called, since its values are read from
    // the controller here. Players receive the end point, times and height rather than having to
    // calculate them. The reference is used only until Send returns.
    const auto& jump = human.Locomotion().ModeNormal->SpringboardController();
    Send<CmdSpringboardJumpDesc>([&](auto& message) {
        message.CharacterId = human.UID();
        message.End = jump.EndPosition;
        message.StartTime = jump.StartTime;
        message.EndTime = jump.EndTime;
        message.MinTime = jump.MinTime;
        message.Height = jump.Height;
        message.IsSliding = jump.IsSliding;
    });
}
void HostedBattle::OnThrowStart(CharacterHuman& human) {
    Send<CmdCharacterThrowWeaponStartDesc>([&](auto& message) { message.CharacterUID = human.UID(); });
    Local::OnThrowStart(human);
}
void HostedBattle::OnThrowWeapon(CharacterHuman& human, ThrowEndReason reason, bool isSuccess) {
    Send<CmdCharacterThrowWeaponDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.IsSuccess = isSuccess;
        message.EndReason = reason;
    });
    Local::OnThrowWeapon(human, reason, isSuccess);
}
void HostedBattle::OnSetStateThrow(CharacterHuman& human) {
    Send<CmdCharacterSetStateThrowDesc>([&](auto& message) { message.CharacterUID = human.UID(); });
    Local::OnSetStateThrow(human);
}
void HostedBattle::OnAutoRunToTarget(CharacterHuman& human) {
    Send<CmdAutoRunToTargetDesc>([&](auto& message) { message.CharacterUID = human.UID(); });
    Local::OnAutoRunToTarget(human);
}
void HostedBattle::OnRobbingStart(CharacterHuman& human, RobBuilding& building) {
    // Send would pass on the message itself, but the building info can refer to objects of the
    // battle. CopyOf makes the message independent of them, on this thread and before the base
    // class starts the robbery. As Send isn't involved, the check whether the battle has begun is
    // made here.
    if (m_clients->HasBegun())
        m_clients->SendToPlayers(BattleClients::CopyOf(*Make<CmdStartRobbingBuildingDesc>([&](auto& message) {
            message.CharacterUID = human.UID();
            message.BuildingInfo = building.ToSyncInfo(/*copyEvent*/ true);
        })));
    Local::OnRobbingStart(human, building);
}
void HostedBattle::OnRobbingDoorBreak(CharacterHuman& human, RobBuilding& building) {
    Send<CmdCharacterRobbingDoorBreakDesc>([&](auto& message) { FillRobbery(message, human, building); });
    Local::OnRobbingDoorBreak(human, building);
}
void HostedBattle::OnRobbingHouseEnter(CharacterHuman& human, RobBuilding& building) {
    Send<CmdCharacterRobbingHouseEnterDesc>([&](auto& message) { FillRobbery(message, human, building); });
    Local::OnRobbingHouseEnter(human, building);
}
void HostedBattle::OnRobbingHouseLeave(CharacterHuman& human, RobBuilding& building) {
    Send<CmdCharacterRobbingHouseLeaveDesc>([&](auto& message) { FillRobbery(message, human, building); });
    Local::OnRobbingHouseLeave(human, building);
}
void HostedBattle::OnLoggingHealthCallstacks(Character& character,
                                             const CharacterHealthController::HealthLogInfo& info) {
    // Leaves before any text is formatted unless this logging is switched on. The base class isn't
    // called in either case.
    if (!Character::NeedLoggingHealthCallstacks) return;
    Send<CmdLoggingHealthCallstacksDesc>([&](auto& message) {
        message.CharacterUID = character.UID();
        // Despite the name of the field, it holds one line of text about the change. A current
        // health of 80, a maximum of 100 and a delta of -20 give "80 of 100, changed by -20".
        message.Callstack =
            base::Format("{0} of {1}, changed by {2}\r\n", info.CurrentHealth, info.MaxHealth, info.CalculatedDelta);
    });
}
/// Only the attacker is notified.
void HostedBattle::OnAttackMissed(Character& attacker, Character& target, MissType type) {
    // Bots are left out, as they have no device to notify. The message names only the target,
    // because the recipient is the attacker.
    if (attacker.IsPlayer())
        m_clients->SendToPlayer(attacker.AccountID(), Make<CmdAttackMissedDesc>([&](auto& message) {
                                    message.CharacterUID = target.UID();
                                    message.MissType = type;
                                }));
}

// ---- Battle controllers

/// Forwards a player's message to its recipients.
template <class M> void HostedBattle::Forward(const ZR_Core::BattleMessageDesc& message, base::Ref<M> command) {
    using ZR_Core::MessageRecipientType;
    // The sender must belong to this battle, otherwise the message is dropped. The session info
    // found here also provides the team, so the message can't name a different one.
    const auto sender = GetSessionInfoPlayerByAccount(message.SenderAccountID);
    if (!sender) return;
    if (message.RecipientType == MessageRecipientType::Player) {
        m_clients->SendToPlayer(message.ReceiverAccountID, command);
        // The sender gets the message too, so that it shows on their own device. A message from
        // account 7 to account 9 goes to both. One from 7 to 7 has already been sent above, and
        // without this condition it would arrive twice.
        if (message.ReceiverAccountID != message.SenderAccountID)
            m_clients->SendToPlayer(message.SenderAccountID, command);
    } else if (message.RecipientType == MessageRecipientType::Team) {
        m_clients->SendToTeam(sender->TeamUID, command);
    } else {
        // Handles all recipient types other than Player and Team, including those added to the
        // enum later.
        m_clients->SendToPlayers(command);
    }
}
void HostedBattle::OnSelectSmiley(const ZR_Core::BattleSmileyDesc& message) {
    Forward(message, Make<CmdSelectBattleSmileyDesc>([&](auto& command) { command.SmileyInfo = message; }));
}
void HostedBattle::OnSelectCommand(const ZR_Core::BattleCommandDesc& message) {
    Forward(message, Make<CmdSelectBattleCommandDesc>([&](auto& command) { command.CommandInfo = message; }));
}
void HostedBattle::OnLootObjectDropped(ZR_Core::Interactive::LootRespawnData& data) {
    Send<CmdCreateLootDesc>([&](auto& message) { message.LootRespawnData = data; });
    Local::OnLootObjectDropped(data);
}
void HostedBattle::OnStartFinishingRobbingBuilding(RobBuilding& building) {
    // The building knows its robber only by UID, and that character may no longer be found.
    // Players then get no message, but the base class still finishes the robbery.
    if (const auto robber = BattleController->CharacterManager->TryGetCharacterHuman(building.RobCharacterUID))
        Send<CmdFinishRobbingBuildingDesc>([&](auto& message) { FillRobbery(message, *robber, building); });
    Local::OnStartFinishingRobbingBuilding(building);
}
void HostedBattle::OnAutoUnLock(Character& character) {
    Send<CmdAutoUnLockDesc>([&](auto& message) { message.CharacterUID = character.UID(); });
    Local::OnAutoUnLock(character);
}
/// Sends the team a marker that was already added to the map.
void HostedBattle::OnMapActionRegister(MapAction& mapAction) {
    // The marker holds only an account, so the team has to be looked up. If the account isn't in
    // the battle, nobody is told. The marker stays on the host's map in that case, because it was
    // added before this call.
    const auto sender = GetSessionInfoPlayerByAccount(mapAction.AccountID);
    if (!sender) return;
    SendToTeam<CmdDoMapActionDesc>(sender->TeamUID, [&](auto& message) {
        message.Type = mapAction.MapActionType;
        message.IntentKind = mapAction.IntentKind;
        message.Point = mapAction.Position;
        message.AccountID = mapAction.AccountID;
        message.TargetID = mapAction.TargetID;
    });
}
void HostedBattle::OnCurrentScoresChanged(int32_t team1Score, int32_t team2Score,
                                          const BXDictionary<int32_t, int32_t>& accountScores) {
    // Sends the scores of both teams even if only one has changed, together with the scores per
    // account. Players can replace what they have.
    Send<CmdSyncTeamScoresDesc>([&](auto& message) {
        message.Team1Score = team1Score;
        message.Team2Score = team2Score;
        message.AccountScores = accountScores;
    });
}
void HostedBattle::OnScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                           base::Ptr<Character> target, ActionType actionType) {
    // The message needs the UID of a target, so an action without one isn't announced. The base
    // class is still told about it, with the null target.
    if (target)
        Send<CmdScoringActionHappenedDesc>([&](auto& message) {
            message.AccountId = item.AccountID;
            message.Score = score;
            message.BonusScore = bonusScore;
            message.ItemCharacterDBID = item.CharacterDBID;
            message.OwnerCharacterId = owner.UID();
            message.TargetCharacterId = target->UID();
            message.ActionType = actionType;
        });
    Local::OnScoringActionHappened(item, score, bonusScore, owner, target, actionType);
}
void HostedBattle::OnDominationHappened(TeamType team) {
    Send<CmdDominationHappenedDesc>([&](auto& message) { message.Team = team; });
    Local::OnDominationHappened(team);
}

// ---- The scenario

/// Doesn't call the base class: it would apply the state to the control point that has reported it, and mark the point
/// as changed again.
void HostedBattle::OnControlPointStateChanged(const ZR_Core::ControlPointSyncData& data) {
    Send<CmdControlPointStateChangedDesc>([&](auto& message) { message.SyncData = data; });
}
void HostedBattle::OnSetActiveSceneObject(int32_t index, bool state) {
    Send<CmdSetActiveSceneObjectDesc>([&](auto& message) {
        message.Index = index;
        message.State = state;
    });
    Local::OnSetActiveSceneObject(index, state);
}
void HostedBattle::OnOpenGate(uint32_t scenarioPointId) {
    Send<CmdOpenGateDesc>([&](auto& message) { message.BreakableScenarioId = scenarioPointId; });
    Local::OnOpenGate(scenarioPointId);
}
void HostedBattle::OnEnableZone(BattleZone zone) {
    Send<CmdEnableZoneDesc>([&](auto& message) { message.ZoneForEnable = zone; });
    Local::OnEnableZone(zone);
}
void HostedBattle::OnBattleStateChanged(BattleSessionState state) {
    Send<CmdBattleStateChangedDesc>([&](auto& message) { message.State = state; });
    Local::OnBattleStateChanged(state);
}
void HostedBattle::OnPlayersTeleported(const BXList<Teleport>& players) {
    // Puts all teleported characters into one message, so that players learn of them together. An
    // empty list still sends a message, with no entries.
    Send<CmdTeleportPlayersDesc>([&](auto& message) {
        for (const Teleport& player : players)
            message.TeleportEntries.Add({player.CharacterUID, player.Position, player.Rotation});
    });
}
void HostedBattle::OnScenarioVariablesSynced(const ZR_Core::SyncVariablesData& data) {
    Send<CmdSyncScenarioVariablesDesc>([&](auto& message) { message.VariableData = data; });
}
/// Sent after the reset, since that determines what the houses contain.
void HostedBattle::OnResetAllBuildings() {
    Local::OnResetAllBuildings();
    // The reset above takes place even before the battle has begun, and only the message depends
    // on this check. As in OnRobbingStart, the infos can refer to objects of the battle and are
    // copied before they are handed over.
    if (m_clients->HasBegun())
        m_clients->SendToPlayers(BattleClients::CopyOf(*Make<CmdResetAllBuildingsDesc>([&](auto& message) {
            message.RobBuildingInfos = BattleController->RobBuildingController->ToSyncInfos();
        })));
}
void HostedBattle::OnInteractiveExpired(InteractiveObject& object) {
    Send<CmdInteractiveExpiredDesc>([&](auto& message) { message.TargetUID = object.UID(); });
    Local::OnInteractiveExpired(object);
}
void HostedBattle::OnTorchPickedUp(CharacterHuman& human, Torch& torch) {
    Send<CmdTorchPickedUpDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.TorchUID = torch.UID();
    });
    Local::OnTorchPickedUp(human, torch);
}
void HostedBattle::OnThorHammerPickedUp(CharacterHuman& human, ThorHammer& hammer) {
    Send<CmdThorHammerPickedUpDesc>([&](auto& message) {
        message.CharacterUID = human.UID();
        message.HammerUID = hammer.UID();
    });
    Local::OnThorHammerPickedUp(human, hammer);
}
/// The object may not have a UID yet.
void HostedBattle::OnRespawnInteractivObject(ZR_Core::Interactive::InteractiveObjectRespawnData& data) {
    // Done outside the check below because the base class needs the UID even when no message is
    // sent. It is stored in data, so the players and the host use the same UID for the object. One
    // that is already set is kept.
    if (data.UID == NoUID) data.UID = BattleController->TargetController->ReserveTargetUID();
    if (m_clients->HasBegun()) {
        const auto message = CmdDesc::Get<CmdCreateInteractiveDesc>();
        // Refers to the caller's data instead of duplicating it, and the base class receives the
        // same data afterwards. That is why a copy is sent and not this message.
        message->RespawnData = base::Ref(&data);
        m_clients->SendToPlayers(BattleClients::CopyOf(*message));
    }
    Local::OnRespawnInteractivObject(data);
}

// ---- The end

/// Each player gets their own token, which proves that they have fought to the end.
void HostedBattle::OnTeamWin(base::Ptr<Team> team, BattleEndReason reason) {
    // Send would give everyone the same message, but the token differs, so one is made per slot:
    // four slots lead to four messages. Whether the battle has begun isn't checked here.
    for (const PlayerSlot& slot : m_clients->Players())
        m_clients->SendToPlayer(slot.Account, Make<CmdTeamWinDesc>([&](auto& message) {
                                    // Without a winning team, Neutral is sent, so the team may be
                                    // null.
                                    message.TeamUID = team ? team->TeamUID : TeamType::Neutral;
                                    message.Reason = reason;
                                    message.ExitToken = slot.ExitKey;
                                }));
}
void HostedBattle::OnChangeWaitSurrender(TeamType team, bool isWait) {
    // Uses the shared builder instead of Send, so the check whether the battle has begun is
    // repeated here. The base class isn't called.
    if (m_clients->HasBegun()) m_clients->SendToPlayers(MakeSurrenderTimer(team, isWait));
}
// The same message serves for both events: IsStarted is true when the wait begins and false when
// it ends.
base::Ref<CmdDesc> HostedBattle::MakeSurrenderTimer(TeamType team, bool isWait) {
    return Make<CmdSurrenderTimerDesc>([&](auto& message) {
        message.TeamUID = team;
        message.IsStarted = isWait;
    });
}
