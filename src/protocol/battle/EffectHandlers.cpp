/*
 * Carries out the messages about effects by calling the matching method of the effect. Most
 * handlers follow one pattern: TryGetCharacterEffect finds the effect as the class or capability
 * that has the method, further UIDs are resolved to characters or targets, and the method is
 * called. They differ in what happens if something is missing: many do nothing, while others throw
 * or insist on the characters first. RegisterEffectHandlers accepts the redirection of a throw
 * from players and everything else from the host.
 */
#include "game/battle/world/Fires.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/kinds/Deflects.h"
#include "game/effects/kinds/Dodging.h"
#include "game/effects/kinds/Healing.h"
#include "game/effects/kinds/Jerk.h"
#include "game/effects/kinds/Provocation.h"
#include "game/effects/kinds/Spear.h"
#include "game/effects/kinds/Spirits.h"
#include "game/effects/kinds/Strikes.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/EffectCommands.h"

namespace ZR_MultiplayerCore {

namespace {

// An unknown UID gives an empty reference instead of an error. The effects that receive the result
// therefore have to cope with having no target.
base::Ref<ITarget> TargetOrNone(uint32_t uid) { return base::Ref(TryTarget<ITarget>(uid).Get()); }

// ---- All effects

void CmdCharacterEffectFinished(const CmdCharacterEffectFinishedDesc& command) {
    // The effect may be gone already, in which case there is nothing left to finish.
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffect>())
        effect->OnFinished(command.Mode, command.FinishTime);
}

void CmdCharacterEffectSecondaryEffectTriggered(const CmdCharacterEffectSecondaryEffectTriggeredDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<ICharacterEffectSecondaryEffect>())
        effect->OnSecondaryEffectTriggered();
}

/// The ability's cooldown starts even if its effect has ended in the meantime.
void CmdCharacterEffectLateCooldownStarted(const CmdCharacterEffectLateCooldownStartedDesc& command) {
    const auto effect = command.TryGetCharacterEffect<CharacterEffect>();
    // There are two ways to the same cooldown: through the effect, or through the character with
    // the category and type from the message. The second is also taken if an effect was found but
    // doesn't offer a late cooldown. Without the character, nothing happens.
    if (effect && effect->Offers<ICharacterEffectLateCooldown>())
        CharacterEffectExtensions::CooldownStart(*effect, command.CooldownStartTime);
    else if (const auto target = command.GetEffectTarget())
        CharacterEffectExtensions::CooldownStart(*target, command.CharacterEffectCategory, command.CharacterEffectType,
                                                 command.CooldownStartTime);
}

void CmdCharacterEffectSyncRotation(const CmdCharacterEffectSyncRotationDesc& command) {
    const auto effect = command.TryGetCharacterEffect<CharacterEffect>();
    auto* const turning = effect ? effect->As<ICharacterEffectSyncRotation>() : nullptr;
    // Also covers a missing effect, so the effect can be used without a check from here on.
    if (!turning) return;
    // The first message turns the owner at once. After later messages, the effect turns the owner smoothly.
    if (!turning->SyncDirection) effect->Owner()->SetRotation(command.Rotation);
    // SyncDirection is both the direction to turn to and the sign that a message has arrived, so
    // it must be set after the check above. It is the forward vector turned by the rotation: the
    // identity rotation gives forward itself.
    turning->SyncDirection = command.Rotation * Vector3f::forward;
}

void CmdCharacterEffectCast(const CmdCharacterEffectCastDesc& command) {
    // The description of the attacker's effect is looked up by category, type and level. From it,
    // DirectBalanceDesc derives the description of the effect to create on the victim.
    const auto desc = CharacterEffectManager::GetBalanceDesc(command.PrimaryEffectCategory, command.PrimaryEffectType,
                                                             command.PrimaryEffectLevel);
    const auto cast = desc ? EffectDescTypeInfo::Of(*desc).DirectBalanceDesc : nullptr;
    // Reached in two cases: the balance data has no such effect, or the effect has no function
    // that gives a cast one.
    if (!cast) throw base::InvalidCastException("The effect doesn't cast another effect.");
    // The UIDs are passed on unresolved, together with the activation time from the message.
    CharacterEffectExtensions::CreateEffect(cast(*desc), command.AttackerUID, command.TargetUID, command.ActivateTime);
}

// ---- Groups of effects

void CmdCharacterEffectInvisibilityStateChanged(const CmdCharacterEffectInvisibilityStateChangedDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<ICharacterEffectInvisibility>())
        effect->OnPartialInvisibilityFromEffectChanged(command.State);
}

void CmdCharacterEffectSyncInvisibilityEffectPosition(const CmdCharEffectSyncInvisibilityEffectPositionDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<ICharacterEffectInvisibility>())
        effect->OnSyncInvisibilityEffectPosition(command.Position);
}

void CmdCharacterEffectAuraApplied(const CmdCharacterEffectAuraAppliedDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<ICharacterEffectAura>())
        effect->OnAuraApplied(command.Targets);
}

/// Shows where an invisible enemy is.
void CmdCharacterEffectAuraEffectPlayed(const CmdCharacterEffectAuraEffectPlayedDesc& command) {
    // Raises a static event instead of calling a method of the effect. The aura is still needed,
    // because it supplies the visual effect to show.
    if (const auto effect = command.TryGetCharacterEffect<ICharacterEffectAura>())
        ICharacterEffectAura::EventInvisibleEffectShown.SafeInvoke(effect->InvisibleEffect(), command.Position);
}

void CmdCharacterEffectAreaTargetsSelected(const CmdCharacterEffectAreaTargetsSelectedDesc& command) {
    const auto effect = command.TryGetCharacterEffect<CharacterEffectArea>();
    // Unlike most handlers here, this one treats a missing effect as an error.
    if (!effect) {
        // Looked up only for the text of the exception. If the character is missing as well, the
        // part after "Alive:" stays empty.
        const auto target = command.GetEffectTarget();
        throw base::Exception(base::Format("ZR-12621: Missing effect! Type: {0} Alive: {1}",
                                           command.CharacterEffectType,
                                           target ? base::ToText(target->Alive) : std::string()));
    }
    // The message carries UIDs, but the effect expects characters.
    effect->OnAreaTargetsSelected(HumansOf(command.TargetsUID));
}

void CmdCharacterEffectSpiritReachedTarget(const CmdCharacterEffectSpiritReachedTargetDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectSpirit>())
        effect->OnSpiritReachedTarget(command.TargetIndex);
}

void CmdCharacterEffectSpearTargeted(const CmdCharacterEffectSpearTargetedDesc& command) {
    // The effect is told even if the spear's target is unknown. It then gets an empty reference.
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectSpearBase>())
        effect->OnTargetFound(TargetOrNone(command.TargetUID));
}

void CmdCharacterEffectLightningMissed(const CmdCharacterEffectLightningMissedDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectLightningBase>())
        effect->OnMissed(command.Position);
}

void CmdCharacterEffectTargetRedirection(const CmdCharacterEffectTargetRedirectionDesc& command) {
    const auto effect = command.TryGetCharacterEffect<CharacterEffect>();
    const auto target = TryTarget<ITarget>(command.ThrowTargetUid);
    // The capability is fetched before the ownership check but used only after it. A missing
    // effect fails that check as well, with the same message.
    auto* const redirectable = effect ? effect->As<ICharacterEffectTargetRedirection>() : nullptr;
    // Until here, only OwnerUid is known to belong to the sender. The effect could be another player's.
    Require(command, effect && effect->Owner() && effect->Owner()->UID() == command.OwnerUid,
            "The effect belongs to another character");
    // The remaining conditions don't count as errors: if the target is gone or the effect doesn't
    // allow the redirection, the request is dropped. IsRedirectionAllowed asks about the effect as
    // a whole, CanRedirectTargetTo about this target.
    if (redirectable && target && redirectable->IsRedirectionAllowed() && redirectable->CanRedirectTargetTo(*target))
        redirectable->OnTargetRedirected(*target);
}

// ---- Individual effects

void CmdCharacterEffectJerkTargeted(const CmdCharacterEffectJerkTargetedDesc& command) {
    // Resolved before the effect, so the owner has to exist even if the effect has already gone.
    // The jerk's target may be missing.
    CharacterHuman& owner = GetHumanOrDisconnect(command.OwnerUid);
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectJerk>())
        effect->OnJerkTargeted(owner, TargetOrNone(command.JerkTargetUid), command.TargetPosition,
                               command.AttackWithoutRun);
}

void CmdCharacterEffectJerkStarted(const CmdCharacterEffectJerkStartedDesc& command) {
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectJerk>())
        effect->StartTask(command.FirstAnimStartTime);
}

// The next three handlers throw NullReferenceException if the effect is missing.

void CmdCharacterEffectFearWave(const CmdCharacterEffectFearWaveDesc& command) {
    // The characters are resolved here, whereas the provocation below receives plain UIDs.
    command.TryGetCharacterEffect<::CharacterEffectFearWave>()->BreakAllEnemyAttacksAndApplyEffect(
        HumansOf(command.CharacterUids), command.ActivateTime);
}

void CmdCharacterEffectProvocationTargeted(const CmdCharacterEffectProvocationTargetedDesc& command) {
    command.TryGetCharacterEffect<CharacterEffectProvocation>()->OnTargetsMagneted(command.TargetsUID);
}

void CmdCharacterEffectTargetFireplaceSelected(const CmdCharacterEffectTargetFireplaceSelectedDesc& command) {
    // The fireplace is resolved first, so a failure there comes before the search for the effect.
    Fireplace& fireplace = *Battle().TargetController->GetUidTarget<Fireplace>(command.TargetFireplaceUID);
    command.TryGetCharacterEffect<CharacterEffectDew>()->OnTargetFireplaceSelected(fireplace);
}

void CmdCounterblowTriggered(const CmdCounterblowTriggeredDesc& command) {
    CharacterHuman& target = RequireHuman(command, command.CounterTargetUID);
    base::Ref<ITarget> oldTarget;
    // NoUID stands for no old target and leaves the reference empty. Any other value has to name a
    // character, which is stricter than in CmdParryTriggered, where an unknown old target simply
    // becomes none.
    if (command.CounterOldTargetUID != NoUID)
        oldTarget = base::Ref(&RequireHuman(command, command.CounterOldTargetUID));
    CharacterHuman& attacker = RequireHuman(command, command.CounterAttackerUID);
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectCounterblow>())
        effect->OnCounterblowTriggered(attacker, oldTarget, target, command.CounterTime);
}

void CmdParryTriggered(const CmdParryTriggeredDesc& command) {
    const auto target = TryHuman(command.ParryTargetUID), attacker = TryHuman(command.ParryAttackerUID);
    const auto effect = command.TryGetCharacterEffect<CharacterEffectParry>();
    // The parry needs both characters and the effect. If one of them is missing, the message is
    // dropped without an error.
    if (target && attacker && effect)
        effect->OnParryTriggered(*attacker, TargetOrNone(command.ParryOldTargetUID), *target, command.ParryTime);
}

void CmdDodgeTriggered(const CmdDodgeTriggeredDesc& command) {
    // Both characters are resolved before the effect is looked for, so they have to exist even if
    // the dodge can't be carried out any more.
    CharacterHuman& target = GetHumanOrDisconnect(command.DodgeTargetUID);
    CharacterHuman& attacker = GetHumanOrDisconnect(command.DodgeAttackerUID);
    if (const auto effect = command.TryGetCharacterEffect<CharacterEffectDodging>())
        effect->OnCharacterDodgeTriggered(attacker, target, command.DodgeTime);
}

}

void RegisterEffectHandlers(CmdHandlerContainer& handlers) {
    // OwnerUid is the field that names the sender's character. The handler builds on this when it
    // compares the owner of the effect it found with OwnerUid.
    FromFighters<CmdCharacterEffectTargetRedirection, &CmdCharacterEffectDesc::OwnerUid>(handlers);

    // A new handler has to be added to one of these two lists to be registered.
    FromHost<CmdCharacterEffectFinished, CmdCharacterEffectSecondaryEffectTriggered,
             CmdCharacterEffectLateCooldownStarted, CmdCharacterEffectSyncRotation, CmdCharacterEffectCast,
             CmdCharacterEffectInvisibilityStateChanged, CmdCharacterEffectSyncInvisibilityEffectPosition,
             CmdCharacterEffectAuraApplied, CmdCharacterEffectAuraEffectPlayed, CmdCharacterEffectAreaTargetsSelected,
             CmdCharacterEffectSpiritReachedTarget, CmdCharacterEffectSpearTargeted, CmdCharacterEffectLightningMissed,
             CmdCharacterEffectJerkTargeted, CmdCharacterEffectJerkStarted, CmdCharacterEffectFearWave,
             CmdCharacterEffectProvocationTargeted, CmdCharacterEffectTargetFireplaceSelected, CmdCounterblowTriggered,
             CmdParryTriggered, CmdDodgeTriggered>(handlers);
}

}
