#pragma once

#include "core/serialization/JsonSerializer.h"
#include "game/battle/Fight.h"
#include "game/data/balance/EffectDescs.h"
#include "game/effects/CharacterEffectContinuous.h"
#include "logging/Debug.h"

/// Two heroes who face each other, and effects with the game's values.
struct EffectFight : Fight {
    explicit EffectFight(CharacterViewType hero = CharacterViewType::Swordsman, float distance = 1.2f) {
        m_log.Add(Debug::EventLog, [this](const std::string& text, const base::Object*, engine::LogType type) {
            if (type == engine::LogType::Exception || type == engine::LogType::Assert) LoggedErrors.push_back(text);
        });
        Hero = &Add(hero, TeamType::Team1, {}, Vector3f::forward);
        Enemy = &Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, distance}, -Vector3f::forward);
        Run(0.1f);
        Hero->SetTarget(base::Ref<ITarget>(Enemy.Get()));
    }

    /// Returns false if the condition doesn't become true within `limit` seconds.
    template <class F> bool RunUntil(float limit, F condition) {
        for (const float end = Now + limit; Now < end && !condition();) Run(Step);
        return condition();
    }
    /// Runs until the effect has ended, but at most for `limit` seconds. Returns the elapsed time.
    float RunToEnd(const CharacterEffect& effect, float limit) {
        const float start = Now;
        while (!effect.Finished() && Now < start + limit) Run(Step);
        return Now - start;
    }
    void SaveClientCrashLog(const std::string&) override {} // Thor's hammer reports that these fights have no scores

    /// Returns an effect from the game's balance, at its first level. An effect that the game doesn't use yet has
    /// default values, and a duration of 1 s if it is a lasting one.
    static base::Ref<EffectBalanceDesc> GetEffectDesc(CharacterEffectType type) {
        auto desc = ZR_Core::CreateEffectBalanceDesc(type);
        if (const auto found = FindEffectDesc(type))
            return base::Ref(&JsonSerializer::Populate(*desc, JsonSerializer::ToJson(*found)));
        if (auto* lasting = dynamic_cast<ZR_Core::ContinuousEffectDesc*>(desc.Get())) lasting->Duration = 1;
        return desc;
    }

    IAbility& Ability(AbilityType type) const { return *Hero->AbilitiesByAbilityType[type]; }
    void Activate(AbilityType type) {
        Ability(type).Activate(ZR_Core::AbilityActivateDesc(Ability(type).EffectDesc(), *Hero, type));
    }

    /// Starts an effect of the hero. Its type determines whether it works on the hero or on the target.
    base::Ptr<CharacterEffect> Start(base::Ref<EffectBalanceDesc> desc) { return Start(std::move(desc), *Enemy); }
    base::Ptr<CharacterEffect> Start(base::Ref<EffectBalanceDesc> desc, const Character& target) {
        const auto activate = base::Make<ZR_Core::EffectActivateDesc>();
        activate->SetDirectBalanceDesc(std::move(desc));
        activate->OwnerUID = Hero->UID();
        activate->OwnerAccountID = Hero->AccountID();
        activate->TargetUID = target.UID();
        activate->ActivateTime = TimeManager::BattleHostTime();
        return Battle().CharacterEffectManager->Create(*activate);
    }
    base::Ptr<CharacterEffect> Start(CharacterEffectType type) { return Start(GetEffectDesc(type)); }
    /// Starts an effect with the default values of its type, except for the members in `json`.
    base::Ptr<CharacterEffect> Start(CharacterEffectType type, const char* json) { return Start(type, json, *Enemy); }
    base::Ptr<CharacterEffect> Start(CharacterEffectType type, const char* json, const Character& target) {
        return Start(base::Ref(&JsonSerializer::Populate(*ZR_Core::CreateEffectBalanceDesc(type), json)), target);
    }

    base::Ptr<CharacterHuman> Hero;
    base::Ptr<CharacterHuman> Enemy;
    std::vector<std::string> LoggedErrors;

private:
    /// Returns null for an effect that the game doesn't use yet.
    static base::Ref<const EffectBalanceDesc> FindEffectDesc(CharacterEffectType type) {
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        base::Ref<const EffectBalanceDesc> found;
        const auto search = [&](const base::Ref<const EffectBalanceDesc>& desc) {
            if (const auto* part = desc && !found ? FindInDesc(*desc, type) : nullptr) found = base::Ref(part);
        };
        for (const auto& ability : balance.Abilities) search(ability->Effect);
        for (const auto& [activity, glyphs] : balance.GlyphTypes)
            for (const CharacterEffectType glyph : glyphs) search(balance.GetGlyphEffect(glyph, 1));
        for (const auto& head : balance.DrakkarHeads) search(head->Effect);
        for (const auto& [hero, character] : balance.Characters)
            for (const auto& passive : character->Passives) search(passive.EffectDesc);
        return found;
    }
    /// Returns the description itself, or one that it contains.
    static const EffectBalanceDesc* FindInDesc(const EffectBalanceDesc& desc, CharacterEffectType type) {
        if (desc.CharacterEffectType == type) return &desc;
        const EffectBalanceDesc* found = nullptr;
        const base::AnyRecord record = desc.AsRecord();
        for (const base::Member& member : record.Type.Members())
            if (member.Type->Kind == base::ValueKind::Holder && member.Type->Reference)
                member.Get(record.Object, [&](const void* value) {
                    const auto* part = dynamic_cast<const EffectBalanceDesc*>(member.Type->Reference->Get(value));
                    if (part && !found) found = FindInDesc(*part, type);
                });
        return found;
    }

    Subscriptions m_log;
};
