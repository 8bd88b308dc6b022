/*
 * Defines how the messages about health, hits, combos, throws and abilities are described and
 * serialized, and implements the health check that damage and healing messages share. The sender
 * stores the target's health with FillFrom before changing it, and the receiver runs
 * ValidateHealth before applying the same change. A difference ends in an exception whose text
 * GetAdditionalInfo builds from both sets of values.
 */
#include "protocol/battle/FightingCommands.h"

#include "base/DescribeWire.h"
#include "game/characters/CharacterHuman.h"

namespace ZR_MultiplayerCore {

// ---- Health

DESCRIBE_WIRE(CmdChangeHealthDesc, Base<CmdDesc>, CurrentHealth, MaxHealth, Callstack)
DESCRIBE_WIRE(CmdIncreaseHealthDesc, Base<CmdChangeHealthDesc>, CharacterUID, HealthCount)
DESCRIBE_WIRE(CmdLoggingHealthCallstacksDesc, Base<CmdDesc>, CharacterUID, Callstack)
DESCRIBE_WIRE(CmdAbsorbChangedDesc, Base<CmdDesc>, CharacterUid, DeltaAbsorb, FinalAbsorb)

void CmdChangeHealthDesc::FillFrom(const Punchable& punchable) {
    // The pointer form of dynamic_cast gives null for a Punchable that is not a Character. The
    // message then keeps its default values of 0 and an empty Callstack.
    const auto* character = dynamic_cast<const Character*>(&punchable);
    if (!Character::NeedValidateHealthEquality || !character) return;
    CurrentHealth = character->HealthController->CurrentHealth();
    MaxHealth = character->HealthController->MaxHealth();
    // The stack is captured under a second switch, and only if the first is on as well, so
    // Callstack can be empty in a message with valid health values.
    if (Character::NeedLoggingHealthCallstacks) Callstack = base::StackTrace::Capture(1).ToString();
}

// The switch must have the same value on both sides. If it was off while the message was filled,
// both fields are still 0, and a character with 100 health would fail the first comparison here.
void CmdChangeHealthDesc::ValidateHealth(const Punchable& punchable) const {
    const auto* character = dynamic_cast<const Character*>(&punchable);
    if (!Character::NeedValidateHealthEquality || !character) return;
    const auto& health = *character->HealthController;
    if (!Mathf::IsNear(health.CurrentHealth(), CurrentHealth))
        throw base::Exception("CurrentHealth not equal " + GetAdditionalInfo(*character));
    if (!Mathf::IsNear(health.MaxHealth(), MaxHealth))
        throw base::Exception("MaxHealth not equal " + GetAdditionalInfo(*character));
}

// The values labelled Client are read from the live character, those labelled BH from this
// message. The text is meant for the receiving side; called on the sender, the labels would be
// misleading.
std::string CmdChangeHealthDesc::GetAdditionalInfo(const Character& character) const {
    // This is only printed. The comparison uses the tolerance inside Mathf::IsNear, so changing
    // the number here alters the report but not the check.
    constexpr float Tolerance = 0.000001f; // of Mathf::IsNear
    const auto& health = *character.HealthController;
    return base::Format("Account {0}; character.UID = {1}; character.ViewType = {2}; Mathf.Epsilon = {3}; "
                        "Client.CurrentHealth = {4}; BH.CurrentHealth = {5}\r\n"
                        "Client.MaxHealth = {6}; BH.MaxHealth = {7}\r\n; Current Callstack:\r\n",
                        character.AccountID(), character.UID(), character.ViewType, Tolerance, health.CurrentHealth(),
                        CurrentHealth, health.MaxHealth(), MaxHealth) +
           Callstack + "\r\n------------- end Current Callstack\r\n" + character.GetLoggingCallstacks();
}

// ---- Hits

DESCRIBE_WIRE(CmdPunchableTakeHitDesc, Base<CmdChangeHealthDesc>, As<uint16_t>(PunchableUID), PunchInfoSyncData)
DESCRIBE_WIRE(CmdCharacterDeadDesc, Base<CmdDesc>, As<uint16_t>(CharacterUID), PunchInfoSyncData)
DESCRIBE_WIRE(CmdAttackMissedDesc, Base<CmdDesc>, As<uint16_t>(CharacterUID), MissType)
DESCRIBE_WIRE(CmdSetHitImmunityDesc, Base<CmdDesc>, CharacterUID, StartTime, EndTime)

// ---- Combos

DESCRIBE_WIRE(CmdProcessNextComboDesc, Base<CmdDesc>, CharacterUID, ActionProcessIndex)
DESCRIBE_WIRE(CmdResetComboDesc, Base<CmdDesc>, As<uint16_t>(CharacterUID), IsPenalized)

// ---- Throws

DESCRIBE_WIRE(CmdCharacterThrowWeaponStartDesc, Base<CmdDesc>, CharacterUID)
DESCRIBE_WIRE(CmdCharacterThrowWeaponDesc, Base<CmdDesc>, CharacterUID, IsSuccess, EndReason)
DESCRIBE_WIRE(CmdCharacterSetStateThrowDesc, Base<CmdDesc>, CharacterUID)

// ---- Abilities and glyphs

DESCRIBE_WIRE(CmdAbilityActivateDesc, Base<CmdDesc>, Desc)
DESCRIBE_WIRE(CmdGlyphActivateDesc, Base<CmdDesc>, Desc)

}
