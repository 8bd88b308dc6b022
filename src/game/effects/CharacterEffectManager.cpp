/*
 * Takes an activation record through creation, registration, ticking and removal of its effect,
 * and confines a failure to the effect that caused it. Create checks the record and its target
 * before it makes the effect, and OnRegister then attaches the effect to that character. Tick runs
 * the effects and deregisters the finished ones, while the death or removal of a character ends
 * its effects from outside. Create, Tick, Animate and DeregisterQueued run effect code through
 * TryTo, and what fails is finished or abandoned. LastEffectUID has to advance equally on all
 * machines, so the conditions around ReserveEffectId matter.
 */
#include "game/effects/CharacterEffectManager.h"

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "core/diagnostics/Assert.h"
#include "core/serialization/JsonSerializer.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/session/TryTo.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/InBattle.h"

using namespace effects;

void CharacterEffectManager::Init() {
    ObjectManager::Init();
    m_subscriptions.Add(CharacterManager->EventCharacterDead, Method<&CharacterEffectManager::OnCharacterDead>(this));
    m_subscriptions.Add(CharacterManager->EventObjectDeregister,
                        Method<&CharacterEffectManager::OnCharacterDeregister>(this));
    HandleEffectChanges = true;
}

void CharacterEffectManager::DeInit() {
    // Cleared before the base DeInit, so that an OnDeregister call made from there skips
    // HandleEffectChange.
    HandleEffectChanges = false;
    m_subscriptions.Clear();
    ObjectManager::DeInit();
}

base::Ptr<CharacterEffect> CharacterEffectManager::Create(IConfigurationPoint& config) {
    auto& activate = PointAs<ZR_Core::EffectActivateDesc>(config);
    const auto desc = activate.BalanceDesc();
    const EffectTypeInfo& info = EffectTypeInfo::Of(*desc);
    // The description and the sync data can come from other machines, and effects rely on their exact classes.
    if (&desc->AsRecord().Type != &EffectDescTypeInfo::Of(*desc).RecordType() ||
        (activate.IsSyncData() && &activate.AsRecord().Type != &info.SyncDataType()))
        throw base::InvalidCastException("The effect's description or sync data has the wrong class.");

    const auto target = GetTargetSelection(activate);
    if (!target && info.TargetSelectionType != TargetSelectionType::None) {
        // If LastEffectUID is 7, this effect uses up 8 here too, and the next one gets 9 on every
        // machine.
        if (!activate.IsSyncData()) ReserveEffectId(); // other machines may have the target, and use this ID
        return nullptr;
    }
    if (info.Type == CharacterEffectType::MoreExperience &&
        target->DBID != static_cast<const ZR_Core::FastExperienceEffectDesc&>(*desc).CharacterDBID)
        return nullptr;
    // Unlike a missing target, a refusal here or just above leaves LastEffectUID as it is.
    if (target && IsDispelled(*desc, *target)) return nullptr;

    const auto effect = info.MakeEffect();
    // An effect that comes with sync data keeps the UID in its record, so that later lookups by
    // UID find the same effect.
    if (!activate.IsSyncData()) activate.EffectUID = ReserveEffectId();
    if (TryTo(*effect, [&] { Register(effect, activate); })) return effect.Get();
    // Registration may have failed halfway, with the effect already attached to its target, so it
    // is taken out of both lists.
    Abandon(*effect);
    return nullptr;
}

// Only finishes a failed effect. Its removal is left to Tick, which checks Finished() after the
// run.
template <class F> void CharacterEffectManager::Run(CharacterEffect& effect, F run) {
    if (!TryTo(effect, run)) effect.Finish(FinishMode::EffectDeregistered);
}

void CharacterEffectManager::Abandon(CharacterEffect& effect) {
    // Edits the list directly, because RemoveCharacterEffect and OnDeregister could call into the
    // failed effect again.
    if (const auto target = effect.Target()) target->CharacterEffects.Remove(&effect);
    Drop(effect);
}

void CharacterEffectManager::OnRegister(CharacterEffect& effect, IConfigurationPoint&) {
    const auto target = GetTargetSelection(effect.CurActivateDesc());
    // An effect without a target is still registered and ticked, but belongs to no character's
    // list and gets no HandleEffectChange.
    if (!target) return;
    target->AddCharacterEffect(effect);
    if (HandleEffectChanges) effect.HandleEffectChange(/*added*/ true);
}

void CharacterEffectManager::OnDeregister(CharacterEffect& effect) {
    const auto target = effect.Target();
    if (!target) return;
    target->RemoveCharacterEffect(effect);
    if (HandleEffectChanges) effect.HandleEffectChange(/*added*/ false);
}

void CharacterEffectManager::Tick() {
    for (int32_t i = 0; i < Objects.Count(); i++) {
        const auto effect = Objects[i];
        if (!effect->Finished()) Run(*effect, [&] { effect->Tick(); });
        // Checked again after the tick, so an effect that ended or threw during it is deregistered
        // in the same pass.
        if (effect->Finished()) Deregister(*effect);
    }
    ObjectManager::Tick();
}

void CharacterEffectManager::DeregisterQueued(CharacterEffect& effect) {
    // An effect that throws during its own removal would otherwise stay registered.
    if (!TryTo(effect, [&] { DeregisterImmediate(effect); })) Abandon(effect);
}

bool CharacterEffectManager::Animate(CharacterEffect& effect) {
    bool isAnimating = false;
    // If the effect throws, isAnimating stays false and Run finishes the effect. The result of As
    // is used unchecked, so callers must pass an effect that offers ICharacterEffectAnimated.
    Run(effect, [&] { isAnimating = effect.As<ICharacterEffectAnimated>()->ProcessAnimations(); });
    return isAnimating;
}

void CharacterEffectManager::OnCharacterDead(Character& character, const PunchInfo&) {
    for (int32_t i = 0; i < character.CharacterEffects.Count(); i++)
        character.CharacterEffects[i]->Finish(FinishMode::CharacterDied);
}

void CharacterEffectManager::OnCharacterDeregister(CharacterHuman& character) {
    // Goes backwards, so that removing the current effect doesn't shift those still to come. If
    // removing index 4 of 5 takes two others with it, 2 are left: indexes 3 and 2 are skipped, and
    // the loop goes on with 1.
    for (int32_t i = character.CharacterEffects.Count() - 1; i >= 0; i--)
        if (i < character.CharacterEffects.Count()) // subscribers may remove more effects
            character.CharacterEffects[i]->DeregisterImmediately(FinishMode::CharacterDeregistered);
    // Effects that this character started on others keep running without an owner, so their
    // Owner() can be null from here on.
    for (const auto& effect : Objects)
        if (effect->Owner().Get() == &character) effect->ClearOwner();
}

base::Ptr<CharacterEffect> CharacterEffectManager::TryGetCharacterEffect(uint32_t uid) const {
    const auto* found = Objects.Find([uid](const auto& effect) { return effect->UID() == uid; });
    return found ? found->Get() : nullptr;
}

base::Ref<ZR_Core::EffectSyncData> CharacterEffectManager::CreateSyncData(CharacterEffectType type) {
    const EffectTypeInfo* info = EffectTypeInfo::Find(type);
    if (!info) throw base::NotImplementedException("Unknown CharacterEffectType " + base::EnumText(type));
    return info->MakeSyncData();
}

base::Ref<const EffectBalanceDesc> CharacterEffectManager::GetBalanceDesc(CharacterEffectCategory effectCategory,
                                                                          CharacterEffectType effectType,
                                                                          int32_t effectLevel) {
    if (!IsAbility(effectCategory) && !IsGlyph(effectCategory) &&
        effectCategory != CharacterEffectCategory::DrakkarHead) {
        BX::Core::Assert::Throw("Unsupported effect category " + base::EnumText(effectCategory)); // only logs
        return nullptr;
    }
    // A temporary activation record, so that the lookup follows the same path as for a real
    // activation.
    ZR_Core::EffectActivateDesc activate;
    activate.ManualCategory = effectCategory;
    activate.EffectType = effectType;
    activate.EffectLevel = effectLevel;
    return activate.BalanceDesc();
}

void CharacterEffectManager::WriteBalanceDesc(base::BinaryWriter& writer, const EffectBalanceDesc& desc) {
    // The type goes first because the reader must create a record of the right class before it can
    // fill it from the JSON.
    writer.Write(static_cast<int32_t>(desc.CharacterEffectType));
    writer.Write(JsonSerializer::ToJson(desc));
}

base::Ref<EffectBalanceDesc> CharacterEffectManager::ReadBalanceDesc(base::BinaryReader& reader) {
    const auto type = static_cast<CharacterEffectType>(reader.Read<int32_t>());
    const std::string json = reader.Read<std::string>();
    auto desc = ZR_Core::CreateEffectBalanceDesc(type);
    JsonSerializer::Populate(*desc, json);
    // The type in the JSON takes precedence, and each type has its own class.
    if (desc->CharacterEffectType == type) return desc;
    desc = ZR_Core::CreateEffectBalanceDesc(desc->CharacterEffectType);
    // Filled a second time from the same text, since the first record was of another class and is
    // dropped.
    return base::Ref(&JsonSerializer::Populate(*desc, json));
}

base::Ptr<CharacterHuman> CharacterEffectManager::GetTargetSelection(const ZR_Core::EffectActivateDesc& desc) {
    const auto selection = EffectTypeInfo::Of(*desc.BalanceDesc()).TargetSelectionType;
    // Null here means that the effect needs no target, while null from the lookup below means that
    // the character is missing. Create tells them apart by TargetSelectionType.
    if (selection == TargetSelectionType::None) return nullptr;
    return Battle().CharacterManager->TryGetCharacterHuman(selection == TargetSelectionType::Owner ? desc.OwnerUID
                                                                                                   : desc.TargetUID);
}

bool CharacterEffectManager::IsDispelled(const EffectBalanceDesc& desc, const Character& character) {
    return character.CharacterEffects.Exists([&desc](const auto& effect) {
        const auto* purification = effect->template As<ICharacterEffectPurification>();
        return purification && purification->IsEffectDispellable(desc);
    });
}
