/*
 * Applies the messages of a fight to the characters of the running battle. A handler finds its
 * target by UID and passes the message's values on to the character, its health controller or its
 * mode. Depending on the message, an unknown UID is either ignored or treated as an error.
 * Abilities and glyphs are different: players send them, so their handlers check the request, and
 * the host rebuilds its data before activating it. RegisterFightingHandlers at the end connects
 * the handlers to the senders they accept.
 */
#include "game/battle/session/AccountGameplayInfo.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/FightingCommands.h"

namespace ZR_MultiplayerCore {

namespace {

PunchInfo HitFrom(const ZR_Core::SyncData::PunchInfoSyncData& data) {
    PunchInfo hit;
    hit.ApplySyncData(data);
    return hit;
}

// ---- Health

void CmdIncreaseHealth(const CmdIncreaseHealthDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    if (!human) return;
    // This has to come before the increase, because the message holds the health from before the
    // change. With 80 health and a HealthCount of 20, checking afterwards would compare 100 with
    // 80 and throw.
    command.ValidateHealth(*human);
    human->HealthController->IncreaseHealth(command.HealthCount);
}

void CmdLoggingHealthCallstacks(const CmdLoggingHealthCallstacksDesc& command) {
    if (const auto human = TryHuman(command.CharacterUID)) human->LogHealthCallstacksBattleHost(command.Callstack);
}

void CmdAbsorbChanged(const CmdAbsorbChangedDesc& command) {
    if (const auto human = TryHuman(command.CharacterUid))
        human->ModifyAbsorb(command.DeltaAbsorb, command.FinalAbsorb);
}

// ---- Hits

void CmdPunchableTakeHit(const CmdPunchableTakeHitDesc& command) {
    const auto victim = TryTarget<Punchable>(command.PunchableUID);
    if (!victim) return;
    // As with healing, the comparison must precede TakeHit. For a target that is not a Character,
    // ValidateHealth returns without comparing anything.
    command.ValidateHealth(*victim);
    victim->TakeHit(HitFrom(command.PunchInfoSyncData));
}

void CmdCharacterDead(const CmdCharacterDeadDesc& command) {
    // The lookup gives a reference, so in contrast to a hit or a miss there is no branch here that
    // skips an unknown character.
    GetHumanOrDisconnect(command.CharacterUID).OnDead(HitFrom(command.PunchInfoSyncData));
}

void CmdAttackMissed(const CmdAttackMissedDesc& command) {
    if (const auto human = TryHuman(command.CharacterUID)) human->OnAttackMissed(command.MissType);
}

void CmdSetHitImmunity(const CmdSetHitImmunityDesc& command) {
    const auto human = TryHuman(command.CharacterUID);
    // A missing character is an error here, not ignored as in CmdAttackMissed. The throw also
    // protects the dereference below.
    if (!human)
        throw ValidateException(
            command, base::Format("Failed to find character  {0} to set hit immunity!", command.CharacterUID));
    // Both ends of the interval are overwritten, not merged with the previous one. If 10 to 15 is
    // followed by a message with 12 to 13, the immunity ends at 13.
    auto& state = *human->Locomotion().State;
    state.m_hitImmuneTimeStart = command.StartTime;
    state.m_hitImmuneTimeEnd = command.EndTime;
}

// ---- Combos

void CmdProcessNextCombo(const CmdProcessNextComboDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID, "No Target with id ");
    auto& mode = ModeOf(human);
    // The order matters: the controller first takes over the received index, and GetNextAction is
    // asked only if that succeeded. If either yields nothing, no attack is queued.
    if (mode.MPSetComboControllerProcess(command.ActionProcessIndex) && human.ComboController().GetNextAction())
        mode.QueueNextCombo(/*sync*/ false, /*force*/ true); // the host has already decided this attack
}

void CmdResetCombo(const CmdResetComboDesc& command) {
    ModeOf(RequireHuman(command, command.CharacterUID, "No Target with id ")).MPResetCombo(command.IsPenalized);
}

// ---- Throws

void CmdCharacterThrowWeaponStart(const CmdCharacterThrowWeaponStartDesc& command) {
    ModeOf(RequireHuman(command, command.CharacterUID)).OnThrowStart(false); // not by an ability
}

void CmdCharacterThrowWeapon(const CmdCharacterThrowWeaponDesc& command) {
    ModeOf(RequireHuman(command, command.CharacterUID)).OnThrowedWeapon(command.IsSuccess, command.EndReason);
}

void CmdCharacterSetStateThrow(const CmdCharacterSetStateThrowDesc& command) {
    CharacterHuman& human = RequireHuman(command, command.CharacterUID);
    ModeOf(human).OnSetStateThrow(human);
}

// ---- Abilities and glyphs

// The host determines the start time and the target itself, whatever the player has sent.

void CmdAbilityActivate(CmdAbilityActivateDesc& command) {
    // The parameter is not const because the host replaces Desc below. The checks run from the
    // cheapest to the most specific: range of the type, presence of the ability, and whether it
    // can be activated now.
    const AbilityType type = command.Desc.AbilityType;
    const CharacterHuman& human = RequireHuman(command, command.Desc.OwnerUID);
    // The type comes from the message, so it can hold a number outside the enum's range. Abilities
    // added before Primary or after Fatality would be rejected here.
    if (type < AbilityType::Primary || type > AbilityType::Fatality)
        throw ValidateException(command, "Unknown ability type: " + base::EnumText(type));
    const auto* ability = human.AbilitiesByAbilityType.Find(type);
    // Find returns a pointer to the entry, so two cases are tested: no entry for this type, and an
    // entry that holds no ability.
    if (!ability || !*ability)
        throw ValidateException(command, "Character doesn't have ability: " + base::EnumText(type));
    Require(command, (*ability)->CanActivate(), "The ability can't be activated now");
    // This must happen before Activate, so that the host activates its own data. As command is a
    // reference, the caller sees the replaced Desc too. On a client, Desc is used as received.
    if (GameProgram().IsHost()) command.Desc = {(*ability)->EffectDesc(), human, type};
    (*ability)->Activate(command.Desc);
}

void CmdGlyphActivate(CmdGlyphActivateDesc& command) {
    const CharacterHuman& human = RequireHuman(command, command.Desc.OwnerUID, "Can't get CharacterHuman with uid ");
    // The account is looked up through the character found above, not through the account ID in
    // the message.
    const auto* account = Session().PlayersGameplayInfo.Find(human.AccountID());
    const int32_t index = command.Desc.GlyphIndex;
    // The tests depend on their order: the account must exist before its Locket is read, and the
    // index must be in range before the slot is read. With a Count of 3, the indices 0 to 2 pass,
    // and then an empty slot is still refused.
    if (!account || index < 0 || index >= (*account)->Locket.Count() || !(*account)->Locket[index])
        throw ValidateException(command, "There is no glyph with index " + std::to_string(index));
    ZR_Core::Glyph& glyph = *(*account)->Locket[index];
    Require(command, glyph.CanActivate(), "The glyph can't be activated now");
    // As with abilities, the host rebuilds Desc before activation, here from the glyph's effect,
    // the character and the checked index.
    if (GameProgram().IsHost()) command.Desc = {*glyph.Effect, human, index};
    glyph.Activate(command.Desc);
}

// The character that uses the ability or glyph, and its account. Both must belong to the sender.
template <class M> uint32_t OwnerOf(const M& command) { return command.Desc.OwnerUID; }
template <class M> int32_t AccountOf(const M& command) { return command.Desc.OwnerAccountID; }

}

// A handler takes effect only once it is listed here, in the group that matches who may send its
// message.
void RegisterFightingHandlers(CmdHandlerContainer& handlers) {
    FromFightersToAll<CmdAbilityActivate, OwnerOf<CmdAbilityActivateDesc>, AccountOf<CmdAbilityActivateDesc>>(handlers);
    FromFightersToAll<CmdGlyphActivate, OwnerOf<CmdGlyphActivateDesc>, AccountOf<CmdGlyphActivateDesc>>(handlers);

    // These handlers need no owner or account functions, because their messages come from the host
    // and not from a player acting for a character.
    FromHost<CmdIncreaseHealth, CmdLoggingHealthCallstacks, CmdAbsorbChanged, CmdPunchableTakeHit, CmdCharacterDead,
             CmdAttackMissed, CmdSetHitImmunity, CmdProcessNextCombo, CmdResetCombo, CmdCharacterThrowWeaponStart,
             CmdCharacterThrowWeapon, CmdCharacterSetStateThrow>(handlers);
}

}
