/*
 * Turns the use of an ability or a glyph into a battle effect and keeps its cooldown. An
 * activation description names the owner, the target and the time; Activate passes it on to the
 * battle's CharacterEffectManager, which can reject it. Cooldowns aren't counted down: the time of
 * the last activation plus the length is compared with Now(). An ability's cooldown can be
 * postponed until its effect starts it or ends, which AbilitySlot learns from the manager's event
 * between Connect and Disconnect. The functions at the end create effects directly and pass late
 * cooldown times back to the ability or glyph.
 */
#include "game/effects/Abilities.h"

#include "base/DescribeWire.h"
#include "core/diagnostics/Assert.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/characters/BotManager.h"
#include "game/characters/CharacterHuman.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/InBattle.h"
#include "logging/Logger.h"

namespace ZR_Core {

using namespace effects;
using BX::Core::Assert;
using Managers::BalanceManager;

DESCRIBE_WIRE(AbilityActivateDesc, As<uint8_t>(AbilityType), OwnerUID, OwnerAccountID, TargetUID, ActivateTime)
DESCRIBE_WIRE(GlyphActivateDesc, GlyphIndex, OwnerUID, OwnerAccountID, TargetUID, ActivateTime)

// ---- Activation requests

namespace {

template <class Desc> void InitActivateDesc(Desc& activate, const EffectBalanceDesc& desc, const Character& owner) {
    activate.OwnerUID = owner.UID();
    activate.OwnerAccountID = owner.AccountID();
    activate.ActivateTime = Now();
    activate.TargetUID = 0; // stays 0 for effects without a target
    switch (EffectTypeInfo::Of(desc).TargetSelectionType) {
    case TargetSelectionType::None: return;
    case TargetSelectionType::Target:
        if (owner.Target()) {
            activate.TargetUID = owner.Target()->UID();
            return;
        }
        // With no target selected, an owner with UID 7 targets itself after the assertion:
        // TargetUID becomes 7.
        Assert::Throw("Targeted effect has no target! EffectType: " + base::EnumText(desc.CharacterEffectType));
        [[fallthrough]]; // Throw only logs
    case TargetSelectionType::Owner: activate.TargetUID = activate.OwnerUID; return;
    }
    Assert::Throw("Unknown target selection in AbilityActivateDesc! EffectType: " +
                  base::EnumText(desc.CharacterEffectType));
}

/// Requests the effect from the battle. The request can be rejected.
template <class Desc>
base::Ptr<CharacterEffect> RequestEffect(const Desc& request, CharacterEffectCategory category,
                                         CharacterEffectType type, int32_t level) {
    const auto activate = base::Make<EffectActivateDesc>();
    // Abilities pass None here; glyphs pass the category of their effect type.
    activate->ManualCategory = category;
    activate->EffectType = type;
    activate->EffectLevel = level;
    activate->OwnerUID = request.OwnerUID;
    activate->OwnerAccountID = request.OwnerAccountID;
    activate->TargetUID = request.TargetUID;
    activate->ActivateTime = request.ActivateTime;
    return Battle().CharacterEffectManager->Create(*activate);
}

/// True if the effect would be useful now. Its button pulses then.
bool IsPulsing(const EffectBalanceDesc& desc, const Character& owner) {
    const auto isActive = EffectTypeInfo::Of(desc).IsPulsationActive;
    return isActive && isActive(desc, owner);
}

}

AbilityActivateDesc::AbilityActivateDesc(const EffectBalanceDesc& balanceDesc, const Character& owner,
                                         ::AbilityType abilityType)
    : AbilityType(abilityType) {
    InitActivateDesc(*this, balanceDesc, owner);
}

GlyphActivateDesc::GlyphActivateDesc(const EffectBalanceDesc& balanceDesc, const Character& owner, int32_t glyphIndex)
    : GlyphIndex(glyphIndex) {
    InitActivateDesc(*this, balanceDesc, owner);
}

// ---- Abilities

ActivationFailReason AbilitySlot::CantActivateReason() const {
    using enum ActivationFailReason;
    const CharacterHuman& user = User();
    // Death hides the other reasons. All later ones are combined, so a silenced owner with a
    // running cooldown gets both flags.
    if (user.Dead()) return OwnerDead;
    ActivationFailReason reasons{};
    if (user.IsBotAccountCharacter() &&
        !Session().BotManager->IsAbilityUsageAllowed(user.ViewType, EffectDesc().CharacterEffectType))
        reasons |= BlockedByBotSettings;
    if (CooldownLeft() > 0) reasons |= Cooldown;
    // An Ability that waits for its cooldown reports the full length in CooldownLeft, so Cooldown
    // is usually set as well.
    if (IsWaitingForCooldown()) reasons |= DelayedCooldown;
    // An effect can outlast its animation. From then on it no longer blocks, and a new activation
    // replaces it in Start.
    const bool isAnimationOver = IsAnimatedAbilityInProcess() && !IsAnimatedAbilityAnimate();
    if (m_effect && !isAnimationOver) reasons |= PerformingAnimatedAbility; // also for effects without an animation
    for (const auto& effect : user.CharacterEffects) {
        const auto* silence = effect->As<ICharacterEffectSilence>();
        if (silence && silence->IsActive()) reasons |= Silenced;
        const auto* blocker = effect->As<ICharacterEffectBlocker>();
        if (blocker && !blocker->CanUseAbilities()) reasons |= BlockedByEffect;
    }
    const EffectTypeInfo& info = EffectTypeInfo::Of(EffectDesc());
    if (!info.Has(EffectRules::CanActivateInInteraction) && user.Locomotion().IsIntercatWithSomeThing())
        reasons |= Interaction;
    return reasons | info.CantActivateReason(EffectDesc(), user);
}

void AbilitySlot::Connect() {
    Battle().CharacterEffectManager->EventEffectFinished += Method<&AbilitySlot::OnEffectFinished>(this);
}

void AbilitySlot::Disconnect() {
    Battle().CharacterEffectManager->EventEffectFinished -= Method<&AbilitySlot::OnEffectFinished>(this);
    m_effect = nullptr;
}

// Returns true if the cooldown starts now, and false if the new effect offers a late cooldown.
// Without a running effect, because it was rejected or is already over, the result is true.
bool AbilitySlot::Start(const AbilityActivateDesc& activateDesc, int32_t level) {
    // The copy keeps the effect alive: if its end raises EventEffectFinished during this call,
    // OnEffectFinished clears m_effect.
    if (const auto previous = m_effect) previous->DeregisterImmediately(FinishMode::Duplicated);
    m_effect = RequestEffect(activateDesc, CharacterEffectCategory::None, EffectType(), level);
    // OnEffectFinished can't recognise an effect that ends inside Create, because m_effect isn't
    // assigned yet; without this line the slot would hold on to it.
    if (m_effect && m_effect->Finished()) m_effect = nullptr; // the effect can end while it is being started
    IsDelayCooldown = m_effect && m_effect->Offers<ICharacterEffectLateCooldown>();
    IsCooldownTriggered = !IsDelayCooldown;
    return !IsDelayCooldown;
}

void AbilitySlot::OnEffectFinished(CharacterEffect& effect, FinishMode, float) {
    if (m_effect != &effect) return;
    m_effect = nullptr;
    // Still waiting means that the effect ended without starting its cooldown. It starts now, or
    // the ability would stay blocked.
    if (!IsWaitingForCooldown()) return;
    IsDelayCooldown = false;
    IsCooldownTriggered = true;
    OnEndedWithoutCooldown();
}

bool AbilitySlot::IsAnimatedAbilityAnimate() const {
    return IsAnimatedAbilityInProcess() && m_effect->As<ICharacterEffectAnimated>()->AnimationInProcess();
}

bool AbilitySlot::IsFireplaceInteractionAllowed() const {
    const auto* modifier = m_effect ? m_effect->As<ICharacterEffectFireplaceInteractionModifier>() : nullptr;
    // Without a modifier, an animated effect refuses the interaction until it ends, even if its
    // animation is over.
    return modifier ? modifier->AllowFireplaceInteraction() : !IsAnimatedAbilityInProcess();
}

bool AbilitySlot::IsUsefulActivate() const { return IsPulsing(EffectDesc(), User()); }

void Ability::Init(CharacterHuman& owner, int32_t level) {
    Owner = &owner;
    Level = level;
    Desc = BalanceManager::Instance().GetAbility(m_effectType, level);
    // The handlers call GetCooldownDecrease without a check, so they are connected only if it
    // exists.
    if (EffectDescTypeInfo::Of(EffectDesc()).GetCooldownDecrease) {
        owner.EventCharacterPunch += Method<&Ability::OnCharacterPunch>(this);
        owner.EventCharacterPunched += Method<&Ability::OnCharacterPunched>(this);
    }
    IsCooldownTriggered = true;
    Connect();
}

void Ability::DeInit() {
    // Needs an earlier Init, as Owner is used to disconnect and is cleared only afterwards.
    Disconnect();
    Owner->EventCharacterPunch -= Method<&Ability::OnCharacterPunch>(this);
    Owner->EventCharacterPunched -= Method<&Ability::OnCharacterPunched>(this);
    Owner = nullptr;
    Desc = nullptr;
}

float Ability::CooldownLeft() const {
    if (CooldownsIgnored) return 0;
    // The start isn't known yet, so the full length is reported until the effect ends or starts
    // the cooldown.
    if (IsWaitingForCooldown()) return Cooldown();
    // The lowest float means never activated. Activated at 100 with a cooldown of 8, the result is
    // 5 at 103 and -2 at 110, so callers test for values above 0.
    return LastActivateTime == std::numeric_limits<float>::lowest() ? 0 : LastActivateTime + Cooldown() - Now();
}

void Ability::Activate(const AbilityActivateDesc& activateDesc) {
    // If Start returns false, the old time stays until SetCooldownStartTime is called.
    if (Start(activateDesc, Level)) LastActivateTime = Now();
    EventActivated.SafeInvoke(*this);
}

void Ability::OnEndedWithoutCooldown() { SetCooldownStartTime(Now()); }

void Ability::SetCooldownStartTime(float cooldownTime) {
    LastActivateTime = cooldownTime;
    IsCooldownTriggered = true;
    EventCooldownChanged.SafeInvoke(*this);
}

void Ability::OnCharacterPunch(Character&, Character&, PunchInfo& punch) {
    // Attacks by abilities are excluded, so the hits of an ability don't shorten its own cooldown.
    if (!punch.m_beBlocked && !punch.m_isAbilityAttack && IsAbilityCooldownDecrease(punch.m_type))
        DecreaseCooldown(EffectDescTypeInfo::Of(EffectDesc()).GetCooldownDecrease(EffectDesc()).Hit);
}

void Ability::OnCharacterPunched(Character&, Character&, PunchInfo& punch) {
    if (punch.m_beBlocked && IsAbilityCooldownDecrease(punch.m_type))
        DecreaseCooldown(EffectDescTypeInfo::Of(EffectDesc()).GetCooldownDecrease(EffectDesc()).BlockedHit);
}

void Ability::DecreaseCooldown(float seconds) {
    if (CooldownLeft() <= 0) return;
    // Moving the start back shortens the rest: started at 100 with length 10, 6 seconds are left
    // at 104; a decrease of 2 sets the start to 98 and leaves 4. During the wait for a late
    // cooldown this has no lasting effect, since the start is set again later.
    LastActivateTime -= seconds;
    EventCooldownChanged.SafeInvoke(*this);
}

void Ability::Log(const std::string& msg) const {
    BX::Core::Logger::Log("Ability." + base::EnumText(m_effectType) + ". " + msg);
}

// ---- Glyphs

Glyph::Glyph(const ZR_Core::GlyphDesc& desc, int32_t glyphLevel)
    : Level(glyphLevel), EffectType(desc.CharacterEffectType()), GlyphDesc(desc), InitialCount(desc.Count) {
    const auto& balance = BalanceManager::Instance();
    Cooldown = balance.GetGlyphCooldown(EffectType);
    Effect = balance.GetGlyphEffect(EffectType, Level);
}

void Glyph::SetOwner(CharacterHuman& owner) {
    // Disconnects first, because setting the same owner twice would otherwise count each punch
    // twice.
    RemoveOwner();
    Owner = &owner;
    if (EffectDescTypeInfo::Of(*Effect).GetCooldownDecrease)
        owner.EventCharacterPunch += Method<&Glyph::OnCharacterPunch>(this);
}

void Glyph::RemoveOwner() {
    if (Owner) Owner->EventCharacterPunch -= Method<&Glyph::OnCharacterPunch>(this);
    Owner = nullptr;
}

// Unlike for abilities, a time of 0 or less means never activated.
float Glyph::CooldownLeft() const { return LastActivateTime <= 0 ? 0 : LastActivateTime + Cooldown - Now(); }

GlyphSyncData Glyph::ToSync() const { return {LastActivateTime}; }
void Glyph::ApplySync(const GlyphSyncData& data) { LastActivateTime = data.LastActivateTime; }

void Glyph::OnCharacterPunch(Character&, Character&, PunchInfo& punch) {
    // Unlike Ability, this counts hits of every punch type and of ability attacks, and raises no
    // event.
    if (!punch.m_beBlocked && CooldownLeft() > 0)
        LastActivateTime -= EffectDescTypeInfo::Of(*Effect).GetCooldownDecrease(*Effect).Hit;
}

ActivationFailReason Glyph::CantActivateReason() const {
    using enum ActivationFailReason;
    ActivationFailReason reasons{};
    if (GlyphDesc.Count < 1) reasons |= EmptyStack;
    // The checks below need a character, so without an owner only an empty stack is reported in
    // addition.
    if (!Owner) return reasons | OwnerDoesNotExist;
    if (Owner->Dead()) return reasons | OwnerDead;
    if (Owner->IsBotAccountCharacter() && !Session().BotManager->IsGlyphUsageAllowed()) reasons |= BlockedByBotSettings;
    if (Session().BattleSettings().GlyphUsageDisabled) reasons |= BlockedByMapSettings;
    if (CooldownLeft() > 0) reasons |= ActivationFailReason::Cooldown;
    return reasons | EffectTypeInfo::Of(*Effect).CantActivateReason(*Effect, *Owner);
}

void Glyph::Activate(const GlyphActivateDesc& activateDesc) {
    // The cooldown and the count don't depend on whether the battle accepts the effect. The count
    // isn't checked, so the caller must ask CantActivateReason first.
    LastActivateTime = Now();
    RequestEffect(activateDesc, EffectTypeInfo::Of(*Effect).Category, EffectType, Level);
    GlyphDesc.Count--;
    // The host sends LocketDescs to players who join later.
    auto& account = *Session().PlayersGameplayInfo[activateDesc.OwnerAccountID];
    // Locket and LocketDescs run in parallel. Comparing pointers rather than types finds this very
    // glyph, even if another slot has the same type.
    for (size_t i = 0; i < account.Locket.size() && i < account.LocketDescs.size(); i++)
        if (account.Locket[i] == this) account.LocketDescs[i].Count--;
    EventActivated.SafeInvoke(*this);
}

/// Only these four glyphs show when they would be useful.
bool Glyph::IsUsefulActivate() const {
    using enum CharacterEffectType;
    return (EffectType == Viscosity01 || EffectType == Doctor || EffectType == Lightning01 || EffectType == Dew) &&
           Owner && IsPulsing(*Effect, *Owner);
}

bool Glyph::IsWasted() const {
    if (!Owner) return false;
    const EffectTypeInfo& info = EffectTypeInfo::Of(*Effect);
    // A type's own rule wins. Otherwise a glyph is wasted if its type can pulse but doesn't now; a
    // type with neither function is never wasted. This covers all glyphs, not just the four above.
    return info.IsWasted ? info.IsWasted(*Owner) : info.IsPulsationActive && !IsPulsing(*Effect, *Owner);
}

// ---- Interaction of effects and abilities

base::Ptr<CharacterEffect> CharacterEffectExtensions::CreateEffect(base::Ref<EffectBalanceDesc> directBalanceDesc,
                                                                   uint32_t attackerUID, uint32_t targetUID,
                                                                   float activateTime, int32_t attackerAccountID) {
    const auto activate = base::Make<EffectActivateDesc>();
    activate->SetDirectBalanceDesc(std::move(directBalanceDesc));
    activate->OwnerUID = attackerUID;
    activate->OwnerAccountID = attackerAccountID;
    activate->TargetUID = targetUID;
    activate->ActivateTime = activateTime;
    return Battle().CharacterEffectManager->Create(*activate);
}

base::Ptr<CharacterEffect> CharacterEffectExtensions::CreateSecondary(const CharacterEffect& effect,
                                                                      uint32_t attackerUID, uint32_t targetUID,
                                                                      float activateTime) {
    const EffectBalanceDesc& desc = effect.Desc();
    return CreateEffect(EffectDescTypeInfo::Of(desc).DirectBalanceDesc(desc), attackerUID, targetUID, activateTime);
}

void CharacterEffectExtensions::CooldownStart(CharacterEffect& effect, float cooldownStartTime) {
    // The effect must offer ICharacterEffectLateCooldown, as the result of the cast isn't checked.
    effect.As<ICharacterEffectLateCooldown>()->SyncCooldownTime(cooldownStartTime);
    if (effect.Owner())
        CooldownStart(*effect.Owner(), effect.CharacterEffectCategory(), effect.CharacterEffectType(),
                      cooldownStartTime);
}

void CharacterEffectExtensions::CooldownStart(CharacterHuman& human, CharacterEffectCategory category,
                                              CharacterEffectType type, float cooldownStartTime) {
    // Nothing happens if the character has no such ability or glyph.
    if (IsAbility(category)) {
        if (const auto* ability = human.AbilitiesByEffectType.Find(type))
            (*ability)->SetCooldownStartTime(cooldownStartTime);
    } else if (const auto glyph = FindGlyph(human, type)) {
        glyph->SetCooldownStartTime(cooldownStartTime);
    }
}

base::Ptr<Glyph> CharacterEffectExtensions::FindGlyph(const CharacterHuman& human, CharacterEffectType effectType) {
    const auto* account = Session().PlayersGameplayInfo.Find(human.AccountID());
    if (!account) return nullptr;
    // Slots can be empty. If two contain the same effect type, the first one is returned.
    const auto* glyph =
        (*account)->Locket.Find([=](const auto& slot) { return slot && slot->EffectType == effectType; });
    return glyph ? glyph->Get() : nullptr;
}

}
