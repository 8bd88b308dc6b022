/*
 * Takes one effect from activation to its end and converts its start data to and from network
 * messages. Init looks up the description, owner and target and settles conflicts with effects
 * that are already running. Finish either ends the effect here or raises EventMPFinished as a
 * proposal to the listener; OnFinished carries out the decision, and DeInit undoes the
 * subscription made by Init. The owner can disappear in between, so m_owner and the OwnerUID in
 * the activation data are cleared together.
 */
#include "game/effects/CharacterEffect.h"

#include "base/Describe.h"
#include "base/Wire.h"
#include "core/serialization/JsonSerializer.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/InBattle.h"
#include "logging/Logger.h"

using namespace effects;

// ---- Activation data

namespace ZR_Core {

DESCRIBE(EffectActivateDesc, ManualCategory, EffectType, EffectLevel, EffectUID, OwnerUID, OwnerAccountID, TargetUID,
         ActivateTime)
DESCRIBE(EffectSyncData, Base<EffectActivateDesc>)

void EffectActivateDesc::SetDirectBalanceDesc(base::Ref<EffectBalanceDesc> desc) {
    m_directBalanceDesc = std::move(desc);
    // Tests the member, because desc has been moved from. A null description leaves EffectType
    // alone; ToSyncData depends on this, since it sets the type first and then passes on a direct
    // description that may be null.
    if (m_directBalanceDesc) EffectType = m_directBalanceDesc->CharacterEffectType;
}

/// Doesn't write EffectType: the message contains it before this data, because the receiver needs it to create an
/// object of the right class.
void EffectActivateDesc::WriteTo(base::BinaryWriter& writer) const {
    // Tells ReadFrom which of two forms follows. Category and level are left out beside a direct
    // description, because BalanceDesc doesn't look at them then.
    writer.Write(m_directBalanceDesc != nullptr);
    if (m_directBalanceDesc) {
        CharacterEffectManager::WriteBalanceDesc(writer, *m_directBalanceDesc);
    } else {
        writer.Write(static_cast<int32_t>(ManualCategory));
        writer.Write(EffectLevel);
    }
    writer.Write(EffectUID);
    writer.Write(OwnerUID);
    writer.Write(OwnerAccountID);
    writer.Write(TargetUID);
    writer.Write(ActivateTime);
}

// Has to read the same fields in the same order as WriteTo. Without a direct description,
// EffectType must already be set by the caller, because BalanceDesc looks the effect up by it.
void EffectActivateDesc::ReadFrom(base::BinaryReader& reader) {
    if (reader.Read<bool>()) {
        SetDirectBalanceDesc(CharacterEffectManager::ReadBalanceDesc(reader));
    } else {
        // Drops a description from an earlier use of this object; BalanceDesc would prefer it to
        // the category and level that are read here.
        m_directBalanceDesc = nullptr;
        ManualCategory = static_cast<CharacterEffectCategory>(reader.Read<int32_t>());
        EffectLevel = reader.Read<int32_t>();
    }
    EffectUID = reader.Read<uint32_t>();
    OwnerUID = reader.Read<uint32_t>();
    OwnerAccountID = reader.Read<int32_t>();
    TargetUID = reader.Read<uint32_t>();
    ActivateTime = reader.Read<float>();
}

base::Ref<const EffectBalanceDesc> EffectActivateDesc::BalanceDesc() const {
    if (m_directBalanceDesc) return m_directBalanceDesc;
    const auto& balance = Managers::BalanceManager::Instance();
    if (IsGlyph(ManualCategory)) return balance.GetGlyphEffect(EffectType, EffectLevel);
    // The level has no influence in this category: the lookup takes only the type.
    if (ManualCategory == CharacterEffectCategory::DrakkarHead)
        return balance.GetDrakarHeadMinLevel(EffectType)->Effect;
    return balance.GetAbility(EffectType, EffectLevel)->Effect;
}

}

// ---- Lifecycle

void CharacterEffect::Init(IConfigurationPoint& point) {
    // Keeps the object itself because it is used later: ClearOwner changes its OwnerUID, and IsNew
    // asks it whether it is sync data.
    m_activateDesc = base::Ref(&PointAs<ActivateDesc>(point));
    m_desc = m_activateDesc->BalanceDesc();
    m_typeInfo = &EffectTypeInfo::Of(*m_desc);
    // Null if the owner has left the battle in the meantime.
    m_owner =
        m_activateDesc->OwnerUID ? Battle().CharacterManager->TryGetCharacterHuman(m_activateDesc->OwnerUID) : nullptr;
    // Has to precede the next two steps: FinishDuplicates searches the effects of the target, and
    // IsOnOtherCharacter compares it with the owner.
    m_target = CharacterEffectManager::GetTargetSelection(*m_activateDesc);
    FinishDuplicates();
    if (IsOnOtherCharacter()) m_owner->EventDead += Method<&CharacterEffect::OnOwnerDead>(this);
}

bool CharacterEffect::IsOnOtherCharacter() const {
    // Becomes false once ClearOwner has run, which keeps DeInit from using a null owner.
    return TargetSelectionType() == ::TargetSelectionType::Target && m_owner && m_owner != m_target;
}

// Applies two independent rules. FinishSameEffects ends one running effect of the same type on the
// target, whoever owns it. NotDuplicated compares this effect with those on its owner, and either
// side can lose, so this effect may already be asked to finish during Init.
void CharacterEffect::FinishDuplicates() {
    if (m_typeInfo->Has(EffectRules::FinishSameEffects) && m_target)
        for (const auto& other : m_target->CharacterEffects)
            if (!other->Finished() && other->m_typeInfo == m_typeInfo) {
                other->Finish(FinishMode::Duplicated);
                break;
            }
    if (!m_typeInfo->Has(EffectRules::NotDuplicated) || !m_owner) return;
    // Count is read again on each pass, so the index stays in range even if Finish changes the
    // list.
    for (int32_t i = 0; i < m_owner->CharacterEffects.Count(); i++) {
        CharacterEffect& other = *m_owner->CharacterEffects[i];
        if (other.Finished()) continue; // it will be removed at the next tick
        // 0 for an effect of another type: both stay.
        const int32_t order = ZR_Core::CompareTo(*m_desc, other.Desc());
        // A positive order means that this effect outranks the other one; the search goes on, as
        // it may replace several. With a negative order this effect gives way and the remaining
        // ones aren't compared.
        if (order > 0) other.Finish(FinishMode::Duplicated);
        if (order < 0) return Finish(FinishMode::Duplicated);
    }
}

// Clears the owner first, so handlers of the end event already see the effect without one. The end
// is dated to the deadly punch, not to the current time, and needs no proposal.
void CharacterEffect::OnOwnerDead(Character&, const PunchInfo& punch) {
    ClearOwner();
    if (m_typeInfo->Has(EffectRules::FinishAfterOwnerDied)) OnFinished(FinishMode::Normal, punch.m_punchTime);
}

// Needs a current owner. Unsubscribes before dropping the pointer, because DeInit can't reach the
// character afterwards. The zero OwnerUID passes through ToSyncData, so a copy made from that data
// starts without an owner too.
void CharacterEffect::ClearOwner() {
    m_owner->EventDead -= Method<&CharacterEffect::OnOwnerDead>(this);
    m_owner = nullptr;
    m_activateDesc->OwnerUID = 0;
}

// Doesn't check m_finished, so a second call raises an event again; FinishDuplicates and DeInit
// test it beforehand.
void CharacterEffect::Finish(FinishMode removeMode) {
    if (HasAnyFlag(removeMode, FinishMode::AlreadySyncedAll)) {
        m_finished = true;
        Battle().CharacterEffectManager->EventEffectFinished.SafeInvoke(*this, removeMode, Now());
    } else {
        // Only a proposal: m_finished isn't set here, and the effect counts as running until
        // OnFinished is called.
        EventMPFinished.SafeInvoke(*this, removeMode, Now());
    }
}

void CharacterEffect::OnFinished(FinishMode removeMode, float finishTime) {
    // Set before the event, so that handlers which ask Finished() get the new state.
    m_finished = true;
    Battle().CharacterEffectManager->EventEffectFinished.SafeInvoke(*this, removeMode, finishTime);
}

// Finishes first, so that the end is announced or proposed before the manager removes the effect.
// Other finished effects wait for the next tick.
void CharacterEffect::DeregisterImmediately(FinishMode removeMode) {
    Finish(removeMode);
    Battle().CharacterEffectManager->DeregisterImmediate(*this);
}

void CharacterEffect::DeInit() {
    // An effect that is removed while still running gets its end reported here, with its own mode.
    if (!m_finished) Finish(FinishMode::EffectDeregistered);
    if (IsOnOtherCharacter()) m_owner->EventDead -= Method<&CharacterEffect::OnOwnerDead>(this);
}

// Ignores the parameter, because the absorption of the target has to be recalculated after adding
// as well as after removing.
void CharacterEffect::HandleEffectChange(bool) {
    if (IsLocalBattleLogic() && Offers<ICharacterEffectAbsorbDamage>() && m_target)
        m_target->RecalculateAbsorb(/*sync*/ true);
}

base::Ref<CharacterEffect::SyncData> CharacterEffect::ToSyncData() {
    const auto data = CharacterEffectManager::CreateSyncData(CharacterEffectType());
    const ActivateDesc& desc = *m_activateDesc;
    data->EffectType = desc.EffectType;
    data->EffectLevel = desc.EffectLevel;
    data->SetDirectBalanceDesc(desc.DirectBalanceDesc());
    data->EffectUID = desc.EffectUID;
    data->OwnerUID = desc.OwnerUID;
    data->OwnerAccountID = desc.OwnerAccountID;
    data->TargetUID = desc.TargetUID;
    data->ActivateTime = desc.ActivateTime;
    data->ManualCategory = desc.ManualCategory;
    CopyState(*data, {}); // from this effect to the data
    return data;
}

// ---- The listener that acts on proposals

void CharacterEffect::SetListener(ICharacterEffectListener& listener) {
    // Remove a previous listener first: overwriting the pointer loses the means to unsubscribe it.
    m_listener = &listener;
    ChangeListener(listener, /*isSet*/ true);
}

void CharacterEffect::RemoveListener() {
    if (m_listener) ChangeListener(*m_listener, /*isSet*/ false);
    m_listener = nullptr;
}

// Serves both directions, so each subscription has its matching removal. Events of optional
// interfaces are included only if the effect offers the interface. A new proposal event belongs
// here, not in SetListener.
void CharacterEffect::ChangeListener(ICharacterEffectListener& listener, bool isSet) {
    using L = ICharacterEffectListener;
    SetSubscribed(EventMPFinished, Method<&L::OnCharacterEffectFinished>(&listener), isSet);
    if (auto* secondary = As<ICharacterEffectSecondaryEffect>())
        SetSubscribed(secondary->EventSecondaryEffectTriggered,
                      Method<&L::OnCharacterEffectSecondaryEffectTriggered>(&listener), isSet);
    if (auto* invisibility = As<ICharacterEffectInvisibility>()) {
        SetSubscribed(invisibility->EventPartialInvisibilityFromEffectChanged,
                      Method<&L::OnCharacterEffectInvisibilityChanged>(&listener), isSet);
        SetSubscribed(invisibility->EventSyncInvisibilityEffectPosition,
                      Method<&L::OnCharacterEffectSyncInvisibilityEffectPosition>(&listener), isSet);
    }
    if (auto* aura = As<ICharacterEffectAura>()) {
        SetSubscribed(aura->EventAuraApplied, Method<&L::OnCharacterEffectAuraApplied>(&listener), isSet);
        SetSubscribed(aura->EventAuraEffectPlayed, Method<&L::OnCharacterEffectAuraEffectPlayed>(&listener), isSet);
    }
    if (auto* rotating = As<ICharacterEffectSyncRotation>())
        SetSubscribed(rotating->EventSyncRotation, Method<&L::OnCharacterEffectSyncRotation>(&listener), isSet);
    if (auto* late = As<ICharacterEffectLateCooldown>())
        SetSubscribed(late->EventCooldownStart, Method<&L::OnCharacterEffectCooldownStart>(&listener), isSet);
}

// ---- Queries

float CharacterEffect::GetBonusPower() const {
    if (!m_owner) return 0;
    float power = 0;
    const auto add = [&power](const auto* offer) {
        if (!offer) return;
        // Summable offers of 0.1 and 0.2 give 0.3, while two that aren't summable give 0.2, the
        // larger one.
        power = offer->IsSummable() ? power + offer->PowerFraction() : Mathf::Max(power, offer->PowerFraction());
    };
    for (const auto& effect : m_owner->CharacterEffects) {
        if (CharacterEffectCategory() == ::CharacterEffectCategory::SuperAbility)
            add(effect->As<ICharacterEffectSuperAbilityPower>());
        else if (CharacterEffectCategory() == ::CharacterEffectCategory::Ability)
            add(effect->As<ICharacterEffectAbilityPower>());
    }
    return power;
}

// Collects every reason as a flag instead of stopping at the first; an empty result means that
// activation is allowed. Most rules of the effect type lift exactly one reason.
ActivationFailReason CharacterEffect::CantActivateReason(const EffectBalanceDesc& desc, const CharacterHuman& owner) {
    using enum ActivationFailReason;
    const EffectTypeInfo& info = EffectTypeInfo::Of(desc);
    const CharacterLocomotionHuman& locomotion = owner.Locomotion();
    ActivationFailReason reasons{};
    if (!info.Has(EffectRules::CanActivateInStun) && owner.IsStunned()) reasons |= Stunned;
    if (!info.Has(EffectRules::CanActivateWhileRobbing) && owner.StateIsRobbing()) reasons |= PerformingRobbing;
    if (!info.Has(EffectRules::CanActivateInAttack) && locomotion.State->IsAttack()) reasons |= PerformingAttack;
    // Being hit doesn't block the activation while the immune time after a hit is running.
    if (!info.Has(EffectRules::CanActivateInHit) && locomotion.State->IsHit() &&
        !locomotion.ModeNormal->IsHitImmuneTimeActive())
        reasons |= UnderAttack;
    if (!info.Has(EffectRules::CanActivateInHitDrop) && locomotion.State->IsDustFallDown()) reasons |= HitDrop;
    if (!info.Has(EffectRules::CanActivateInWithAnimatedEffect))
        for (const auto& effect : owner.CharacterEffects)
            if (const auto* animated = effect->As<ICharacterEffectAnimated>();
                animated && animated->PreventsAnimatedEffects())
                reasons |= HasAnimatedEffect;
    if (info.Category != ::CharacterEffectCategory::BattleGlyph && owner.MainWeapon() && owner.MainWeapon()->IsTorch())
        reasons |= UsingTorch;
    if (CharacterEffectManager::IsDispelled(desc, owner)) reasons |= WillBeDispelled;
    return reasons;
}

// ---- Helpers for effect classes

base::Ptr<CharacterEffect> CharacterEffect::Cast(base::Ref<EffectBalanceDesc> desc, uint32_t targetUID,
                                                 float activateTime) const {
    const auto activate = base::Make<ActivateDesc>();
    activate->SetDirectBalanceDesc(std::move(desc));
    // Taken from the activation data, so once ClearOwner has run, the new effect starts without an
    // owner as well.
    activate->OwnerUID = m_activateDesc->OwnerUID;
    activate->OwnerAccountID = m_activateDesc->OwnerAccountID;
    activate->TargetUID = targetUID;
    activate->ActivateTime = activateTime;
    return Battle().CharacterEffectManager->Create(*activate);
}

// The limit is inclusive: an effect activated at 12.5 has passed 3 seconds from 15.5 on.
bool CharacterEffect::HasPassed(float seconds) const { return Now() >= ActivationTime() + seconds; }

// Needs an owner. True means that the hit calls for an end, not that Finished() is already true,
// because Finish may only propose it.
bool CharacterEffect::BreakIfHit() {
    const PunchInfo& hit = m_owner->ReceivePunch;
    if (IsRemoteBattleLogic() || !hit.m_valid || !hit.m_isNeedReactOnAttack) return false;
    Finish(hit.HasAbilityHitReaction() ? FinishMode::BreakedByAbility : FinishMode::BreakedByHit);
    return true;
}

PunchInfo effects::NewHit(PunchType type, base::Ptr<Character> enemy, float damage) {
    PunchInfo hit;
    hit.m_type = type;
    hit.m_enemy = enemy;
    // Without an enemy, the IDs keep their defaults.
    if (enemy) {
        hit.m_enemyDBID = enemy->DBID;
        hit.m_enemyAccountID = enemy->AccountID();
    }
    hit.m_damageDone = damage;
    hit.m_punchTime = Now();
    // BreakIfHit ignores hits that lack this mark.
    hit.m_valid = true;
    return hit;
}

// ---- Logging

void CharacterEffect::Log(const std::string& msg) const {
    if (DebugEffects) BX::Core::Logger::Log("CharacterEffect." + base::EnumText(CharacterEffectType()) + ": " + msg);
}

void CharacterEffect::Log(const Character& character, const std::string& msg) {
    if (DebugEffects && character.IsLocalPlayer())
        BX::Core::Logger::Log("Id: " + std::to_string(character.AccountID()) + " " + msg);
}

namespace {

struct EffectText {
    ::CharacterEffectType CharacterEffectType{};
    uint32_t UID = 0;
    // Stays empty without a target, which keeps that case distinct from a UID of 0.
    std::optional<uint32_t> TargetUID;
    std::optional<uint32_t> OwnerUID;
    RECORD(EffectText)
};
DESCRIBE(EffectText, CharacterEffectType, UID, TargetUID, OwnerUID)

}

std::string CharacterEffect::ToString() const {
    EffectText text{.CharacterEffectType = CharacterEffectType()};
    if (m_target) text.TargetUID = m_target->UID();
    if (m_activateDesc) {
        text.UID = UID();
        // Not read from m_owner, so an owner whom Init couldn't find still appears with their UID.
        text.OwnerUID = m_activateDesc->OwnerUID;
    }
    return JsonSerializer::ToJson(text);
}
