/*
 * Overrides the battle session's effect events so that clients learn of each one. A handler
 * typically fills a message with what the event adds to the effect, sends it, and then passes the
 * same arguments to LocalBattleSession, which applies the event on the host. Sending first means
 * that messages caused by the local handling follow the event that led to them. The handlers for
 * rotation and for the aura's position only send. Characters and other objects travel as UIDs,
 * with NoUID for a missing target.
 */
#include "battlehost/HostedBattle.h"
#include "game/battle/world/Fires.h"
#include "game/effects/CharacterEffectArea.h"
#include "game/effects/kinds/Healing.h"
#include "game/effects/kinds/Jerk.h"
#include "game/effects/kinds/Provocation.h"
#include "game/effects/kinds/Spear.h"
#include "game/effects/kinds/Spirits.h"
#include "game/effects/kinds/Strikes.h"
#include "protocol/battle/EffectCommands.h"
#include "protocol/core/MultiplayerCommands.h"

// Notifies players of what happens to effects.

using namespace ZR_MultiplayerCore;
using Local = LocalBattleSession;

// Keeps the order and any duplicates, and turns an empty list into an empty list. The pointers
// must not be null.
static BXList<uint32_t> UidsOf(const BXList<base::Ptr<CharacterHuman>>& humans) {
    BXList<uint32_t> uids;
    for (const auto& human : humans) uids.Add(human->UID());
    return uids;
}
// Works for raw and smart pointers alike. Use it wherever a target may be missing, since calling
// UID() directly would dereference null.
template <class T> static uint32_t UidOf(const T& target) { return target ? target->UID() : NoUID; }

// ---- Triggered by characters

void HostedBattle::OnDodgeTriggered(CharacterEffect& effect, Character& attacker, CharacterHuman& human) {
    // SendEffect receives the effect itself, so the lambda adds just the fields that are specific
    // to this event. The other handlers that use it follow the same pattern.
    SendEffect<CmdDodgeTriggeredDesc>(effect, [&](auto& message) {
        message.DodgeAttackerUID = attacker.UID();
        message.DodgeTargetUID = human.UID();
        // The time is the host's, taken when the message is filled.
        message.DodgeTime = Now();
    });
    Local::OnDodgeTriggered(effect, attacker, human);
}
void HostedBattle::OnCounterblowTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                          CharacterHuman& human) {
    SendEffect<CmdCounterblowTriggeredDesc>(effect, [&](auto& message) {
        const auto* old = dynamic_cast<const CharacterHuman*>(oldTarget.Get()); // the message supports no other targets
        message.CounterAttackerUID = attacker.UID();
        // The cast gives null both for a missing old target and for one that isn't a
        // CharacterHuman, so either case is sent as NoUID.
        message.CounterOldTargetUID = UidOf(old);
        message.CounterTargetUID = human.UID();
        message.CounterTime = Now();
    });
    // The base class gets the original oldTarget, including kinds that the message had to drop.
    Local::OnCounterblowTriggered(effect, attacker, oldTarget, human);
}
void HostedBattle::OnParryTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                    CharacterHuman& human) {
    SendEffect<CmdParryTriggeredDesc>(effect, [&](auto& message) {
        message.ParryAttackerUID = attacker.UID();
        // Unlike the counterblow message, this one takes the UID of any ITarget, so no cast is
        // needed. A null target becomes NoUID.
        message.ParryOldTargetUID = UidOf(oldTarget);
        message.ParryTargetUID = human.UID();
        message.ParryTime = Now();
    });
    Local::OnParryTriggered(effect, attacker, oldTarget, human);
}
void HostedBattle::OnCastCharacterEffect(Character& attacker, Character& target, CharacterEffect& effect) {
    // Uses Send and not SendEffect, so the message has to describe the effect on its own through
    // its level, type and category.
    Send<CmdCharacterEffectCastDesc>([&](auto& message) {
        message.AttackerUID = attacker.UID();
        message.TargetUID = target.UID();
        // Read from the activation description that is current at the moment of the cast.
        message.PrimaryEffectLevel = effect.CurActivateDesc().EffectLevel;
        message.PrimaryEffectType = effect.CharacterEffectType();
        message.PrimaryEffectCategory = effect.CharacterEffectCategory();
        message.ActivateTime = Now();
    });
    Local::OnCastCharacterEffect(attacker, target, effect);
}

// ---- All effects

void HostedBattle::OnCharacterEffectFinished(CharacterEffect& effect, FinishMode mode, float finishTime) {
    // Sends the finish time it was given and not Now(), so that clients and the base class work
    // with the same value.
    SendEffect<CmdCharacterEffectFinishedDesc>(effect, [&](auto& message) {
        message.Mode = mode;
        message.FinishTime = finishTime;
    });
    Local::OnCharacterEffectFinished(effect, mode, finishTime);
}
void HostedBattle::OnCharacterEffectSecondaryEffectTriggered(CharacterEffect& effect) {
    // Needs no lambda, because knowing which effect was triggered is all the message has to
    // convey.
    SendEffect<CmdCharacterEffectSecondaryEffectTriggeredDesc>(effect);
    Local::OnCharacterEffectSecondaryEffectTriggered(effect);
}
void HostedBattle::OnCharacterEffectCooldownStart(CharacterEffect& effect) {
    SendEffect<CmdCharacterEffectLateCooldownStartedDesc>(effect, [&](auto& message) {
        // The start time comes from the late cooldown interface and not from the clock. The result
        // of As is used unchecked, so this event may be raised only for effects that implement
        // that interface.
        message.CooldownStartTime = effect.As<ICharacterEffectLateCooldown>()->CooldownStartTime();
    });
    Local::OnCharacterEffectCooldownStart(effect);
}
/// Sent unreliably, since the next one follows soon.
void HostedBattle::OnCharacterEffectSyncRotation(CharacterEffect& effect) {
    SendEffect<CmdCharacterEffectSyncRotationDesc>(effect, [&](auto& message) {
        // The rotation is read from the owner at sending time. Nothing is passed to the base
        // class, because the owner on the host already has this rotation.
        message.Rotation = effect.Owner()->Rotation();
        message.DeliveryMethod = BX::Network::DeliveryMethod::Unreliable;
        // Names the sequence channel for effect rotations, so their order is tracked under that
        // channel.
        message.SequenceChannel = int32_t(BattleSequenceChannel::CharacterEffectRotation);
    });
}

// ---- Groups of effects

void HostedBattle::OnCharacterEffectInvisibilityChanged(CharacterEffect& effect, bool state) {
    // One message type covers both directions, with state telling clients whether the invisibility
    // goes on or off.
    SendEffect<CmdCharacterEffectInvisibilityStateChangedDesc>(effect, [&](auto& message) { message.State = state; });
    Local::OnCharacterEffectInvisibilityChanged(effect, state);
}
void HostedBattle::OnCharacterEffectSyncInvisibilityEffectPosition(CharacterEffect& effect, Vector3f position) {
    SendEffect<CmdCharEffectSyncInvisibilityEffectPositionDesc>(effect,
                                                                [&](auto& message) { message.Position = position; });
    Local::OnCharacterEffectSyncInvisibilityEffectPosition(effect, position);
}
void HostedBattle::OnCharacterEffectAuraApplied(CharacterEffect& effect, const BXList<uint32_t>& targets) {
    // The targets already arrive as UIDs here, so they are copied into the message without UidsOf.
    SendEffect<CmdCharacterEffectAuraAppliedDesc>(effect, [&](auto& message) { message.Targets = targets; });
    Local::OnCharacterEffectAuraApplied(effect, targets);
}
/// Shows the other team where an invisible owner is. Allies see the owner anyway.
void HostedBattle::OnCharacterEffectAuraEffectPlayed(CharacterEffect& effect, Vector3f position) {
    // An owner in Team1 leads to a message for Team2, and any other owner to one for Team1.
    const TeamType others = IsTeam1(effect.Owner()->TeamUID()) ? TeamType::Team2 : TeamType::Team1;
    SendToTeam<CmdCharacterEffectAuraEffectPlayedDesc>(others, [&](auto& message) {
        // SendToTeam isn't given the effect, so the message must be told here which effect it
        // belongs to.
        message.Populate(effect);
        message.Position = position;
    });
}
void HostedBattle::OnCharacterEffectAreaTargetsSelected(CharacterEffectArea& effect,
                                                        const BXList<base::Ptr<CharacterHuman>>& targets) {
    // The message carries UIDs, while the base class below receives the characters themselves.
    SendEffect<CmdCharacterEffectAreaTargetsSelectedDesc>(effect,
                                                          [&](auto& message) { message.TargetsUID = UidsOf(targets); });
    Local::OnCharacterEffectAreaTargetsSelected(effect, targets);
}
void HostedBattle::OnCharacterEffectSpiritReachedTarget(CharacterEffectSpirit& effect, int32_t targetIndex) {
    SendEffect<CmdCharacterEffectSpiritReachedTargetDesc>(effect,
                                                          [&](auto& message) { message.TargetIndex = targetIndex; });
    Local::OnCharacterEffectSpiritReachedTarget(effect, targetIndex);
}
// A spear without a ThrowTarget is still announced, with NoUID as its target.
void HostedBattle::OnCharacterEffectSpearTargeted(CharacterEffectSpearBase& effect) {
    // TargetUID is what the spear flies to. The message also has a TargetUid, which identifies the effect.
    SendEffect<CmdCharacterEffectSpearTargetedDesc>(
        effect, [&](auto& message) { message.TargetUID = UidOf(effect.ThrowTarget); });
    Local::OnCharacterEffectSpearTargeted(effect);
}
void HostedBattle::OnCharacterEffectLightningMissed(CharacterEffectLightningBase& effect, Vector3f position) {
    // A miss has no target to refer to, so clients are told the position instead.
    SendEffect<CmdCharacterEffectLightningMissedDesc>(effect, [&](auto& message) { message.Position = position; });
    Local::OnCharacterEffectLightningMissed(effect, position);
}

// ---- Single effects

void HostedBattle::OnCharacterEffectJerkTargeted(CharacterEffectJerk& effect) {
    // All three values are read from the effect's fields, so they must be set before this event is
    // raised.
    SendEffect<CmdCharacterEffectJerkTargetedDesc>(effect, [&](auto& message) {
        // May be NoUID if the jerk has no target. The position below is sent in either case.
        message.JerkTargetUid = UidOf(effect.JerkTarget);
        message.TargetPosition = effect.TargetPosition;
        message.AttackWithoutRun = effect.AttackWithoutRun;
    });
    Local::OnCharacterEffectJerkTargeted(effect);
}
void HostedBattle::OnCharacterEffectJerkStart(CharacterEffectJerk& effect) {
    SendEffect<CmdCharacterEffectJerkStartedDesc>(
        effect, [&](auto& message) { message.FirstAnimStartTime = effect.FirstAnimStartTime; });
    // The start time isn't passed as an argument: the message takes it from the effect, where it
    // must already be stored.
    Local::OnCharacterEffectJerkStart(effect);
}
void HostedBattle::OnNeedBreakAllEnemyAttacksAndApplyEffect(CharacterEffectFearWave& effect,
                                                            const BXList<base::Ptr<CharacterHuman>>& characters) {
    // A single message covers the whole wave, so every affected character shares one activation
    // time.
    SendEffect<CmdCharacterEffectFearWaveDesc>(effect, [&](auto& message) {
        message.ActivateTime = Now();
        message.CharacterUids = UidsOf(characters);
    });
    Local::OnNeedBreakAllEnemyAttacksAndApplyEffect(effect, characters);
}
void HostedBattle::OnCharacterEffectProvocationTargeted(CharacterEffectProvocation& effect,
                                                        const BXList<uint32_t>& targets) {
    // Like the aura, the provocation supplies UIDs, and an empty list is sent as it is.
    SendEffect<CmdCharacterEffectProvocationTargetedDesc>(effect, [&](auto& message) { message.TargetsUID = targets; });
    Local::OnCharacterEffectProvocationTargeted(effect, targets);
}
void HostedBattle::OnCharacterEffectTargetFireplaceSelected(CharacterEffectDew& effect, Fireplace& fireplace) {
    // The fireplace is a reference, so there is always one to name, and the message needs no NoUID
    // case.
    SendEffect<CmdCharacterEffectTargetFireplaceSelectedDesc>(
        effect, [&](auto& message) { message.TargetFireplaceUID = fireplace.UID(); });
    Local::OnCharacterEffectTargetFireplaceSelected(effect, fireplace);
}
