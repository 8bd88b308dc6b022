/*
 * Defines the wire format of the messages about effects and finds the effect that a message refers
 * to. Populate stores the effect's UID together with its owner, target, type and category. On the
 * receiving side, TryGetCharacterEffect calls Find, which tries the UID first and then searches
 * the effects of the character for the same category and type. The second way is reported once
 * through a flag that all these messages share.
 */
#include "protocol/battle/EffectCommands.h"

#include "base/DescribeWire.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/CharacterEffectManager.h"

namespace ZR_MultiplayerCore {

// The messages that name this one as their Base inherit these fields, so a change to this list
// changes the format of all of them.
DESCRIBE_WIRE(CmdCharacterEffectDesc, Base<CmdDesc>, EffectUid, OwnerUid, TargetUid, CharacterEffectType,
              CharacterEffectCategory, TargetSelectionType)

void CmdCharacterEffectDesc::Populate(const CharacterEffect& effect) {
    // An effect may lack an owner or a target. The UID is then 0.
    const auto uidOf = [](base::Ptr<CharacterHuman> human) { return human ? human->UID() : 0; };
    EffectUid = effect.UID();
    OwnerUid = uidOf(effect.Owner());
    TargetUid = uidOf(effect.Target());
    CharacterEffectType = effect.CharacterEffectType();
    CharacterEffectCategory = effect.CharacterEffectCategory();
    TargetSelectionType = effect.TargetSelectionType();
}

base::Ptr<CharacterHuman> CmdCharacterEffectDesc::GetEffectTarget() const {
    // For example, with OwnerUid 7 and TargetUid 9, the selection type Owner gives character 7.
    // Every other selection type gives character 9.
    const uint32_t uid = TargetSelectionType == ::TargetSelectionType::Owner ? OwnerUid : TargetUid;
    return Battle().TargetController->TryGetUidTarget<CharacterHuman>(uid);
}

base::Ptr<CharacterEffect> CmdCharacterEffectDesc::GetCharacterEffectTry() const {
    const auto target = GetEffectTarget();
    // Remembers the first finished match while the search for an active one goes on. If the
    // character has a finished and then an active effect of this kind, the active one is returned;
    // if both are finished, the first.
    base::Ptr<CharacterEffect> finished;
    if (!target) return finished;
    for (const auto& effect : target->CharacterEffects) {
        if (effect->CharacterEffectCategory() != CharacterEffectCategory ||
            effect->CharacterEffectType() != CharacterEffectType)
            continue;
        // An active match ends the search at once, wherever it is in the list.
        if (!effect->Finished()) return effect;
        if (!finished) finished = effect;
    }
    return finished;
}

// Works on void* so that this code exists once and not for each T. The pointer from `as` must be
// returned unchanged: TryGetCharacterEffect casts it straight back to T*, and a T can have another
// address than the CharacterEffect it belongs to.
void* CmdCharacterEffectDesc::Find(void* (*as)(CharacterEffect&), const std::type_info& type) const {
    // An effect with the right UID that isn't of the wanted type doesn't end the search. The
    // fallback gets its chance then, too.
    if (const auto registered = Battle().CharacterEffectManager->TryGetCharacterEffect(EffectUid))
        if (void* const found = as(*registered)) return found;
    const auto fallback = GetCharacterEffectTry();
    void* const found = fallback ? as(*fallback) : nullptr;
    // The order of the conditions matters: the flag is exchanged only if the fallback has found
    // something. A failed search thus doesn't use up the single report.
    if (found && !std::exchange(ReportAlreadySaved, true))
        GameProgram().SaveClientCrashLog(
            base::Format("GetCharacterEffectTry HACK is working ID: {0} Type: {1} {2} {3} Target "
                         "Type: {4} OwnerUID: {5} TargetUID: {6}",
                         EffectUid, CharacterEffectType, CharacterEffectCategory, base::TypeName(type),
                         TargetSelectionType, OwnerUid, TargetUid));
    return found;
}

// ---- All effects

DESCRIBE_WIRE(CmdCharacterEffectFinishedDesc, Base<CmdCharacterEffectDesc>, FinishTime, Mode)
DESCRIBE_WIRE(CmdCharacterEffectSecondaryEffectTriggeredDesc, Base<CmdCharacterEffectDesc>)
DESCRIBE_WIRE(CmdCharacterEffectLateCooldownStartedDesc, Base<CmdCharacterEffectDesc>, CooldownStartTime)
DESCRIBE_WIRE(CmdCharacterEffectSyncRotationDesc, Base<CmdCharacterEffectDesc>, Rotation)
DESCRIBE_WIRE(CmdCharacterEffectCastDesc, Base<CmdDesc>, AttackerUID, TargetUID, PrimaryEffectLevel, PrimaryEffectType,
              PrimaryEffectCategory, ActivateTime)

// ---- Groups of effects

DESCRIBE_WIRE(CmdCharacterEffectInvisibilityStateChangedDesc, Base<CmdCharacterEffectDesc>, State)
DESCRIBE_WIRE(CmdCharEffectSyncInvisibilityEffectPositionDesc, Base<CmdCharacterEffectDesc>, Position)
DESCRIBE_WIRE(CmdCharacterEffectAuraAppliedDesc, Base<CmdCharacterEffectDesc>, Targets)
DESCRIBE_WIRE(CmdCharacterEffectAuraEffectPlayedDesc, Base<CmdCharacterEffectDesc>, Position)
DESCRIBE_WIRE(CmdCharacterEffectAreaTargetsSelectedDesc, Base<CmdCharacterEffectDesc>, TargetsUID)
DESCRIBE_WIRE(CmdCharacterEffectSpiritReachedTargetDesc, Base<CmdCharacterEffectDesc>, TargetIndex)
DESCRIBE_WIRE(CmdCharacterEffectSpearTargetedDesc, Base<CmdCharacterEffectDesc>, TargetUID)
DESCRIBE_WIRE(CmdCharacterEffectLightningMissedDesc, Base<CmdCharacterEffectDesc>, Position)
DESCRIBE_WIRE(CmdCharacterEffectTargetRedirectionDesc, Base<CmdCharacterEffectDesc>, ThrowTargetUid)

// ---- Individual effects

DESCRIBE_WIRE(CmdCharacterEffectJerkTargetedDesc, Base<CmdCharacterEffectDesc>, JerkTargetUid, TargetPosition,
              AttackWithoutRun)
DESCRIBE_WIRE(CmdCharacterEffectJerkStartedDesc, Base<CmdCharacterEffectDesc>, FirstAnimStartTime)
DESCRIBE_WIRE(CmdCharacterEffectFearWaveDesc, Base<CmdCharacterEffectDesc>, ActivateTime, CharacterUids)
DESCRIBE_WIRE(CmdCharacterEffectProvocationTargetedDesc, Base<CmdCharacterEffectDesc>, TargetsUID)
DESCRIBE_WIRE(CmdCharacterEffectTargetFireplaceSelectedDesc, Base<CmdCharacterEffectDesc>, TargetFireplaceUID)
DESCRIBE_WIRE(CmdCounterblowTriggeredDesc, Base<CmdCharacterEffectDesc>, CounterAttackerUID, CounterOldTargetUID,
              CounterTargetUID, CounterTime)
DESCRIBE_WIRE(CmdParryTriggeredDesc, Base<CmdCharacterEffectDesc>, ParryAttackerUID, ParryOldTargetUID, ParryTargetUID,
              ParryTime)
DESCRIBE_WIRE(CmdDodgeTriggeredDesc, Base<CmdCharacterEffectDesc>, DodgeAttackerUID, DodgeTargetUID, DodgeTime)

}
