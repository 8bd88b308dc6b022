#include "client/presentation/characters/effects/CharacterEffectRenderer.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/characters/CharacterRendererHuman.h"
#include "logging/AotLog.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(CharacterEffectRenderer, Base<engine::Component>)

void CharacterEffectRenderer::Init(::CharacterEffect& effect, CharacterRendererHuman& renderer) {
    InitUtils::ValidateInit(*this);
    CharacterEffect = &effect;
    CharacterRenderer = renderer;
    m_subscriptions.Add(renderer.Character().EventRenderVisibleChanged,
                        Method<&CharacterEffectRenderer::OnRenderVisibleChanged>(this));
    m_slots = GetSlots();
    for (const Slot& slot : m_slots) {
        AddTags(slot);
        slot.Effect.Init();
    }
    PlayAll(Start);
}

void CharacterEffectRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_subscriptions.Clear();
    for (const Slot& slot : m_slots) {
        slot.Effect.DeInit(slot.End == Stop);
        if (slot.Tags != OwnTags) slot.Effect.EffectTags().Clear();
    }
    m_slots.clear();
    CharacterEffect = nullptr;
    CharacterRenderer = nullptr;
}

void CharacterEffectRenderer::PostInit() {
    if (IsVisible()) ProccessRenderVisibleTrue();
}
void CharacterEffectRenderer::OnRenderVisibleChanged(Character& character) {
    if (character.RenderVisible()) ProccessRenderVisibleTrue();
}
bool CharacterEffectRenderer::IsVisible() const { return CharacterRenderer->IsRenderVisible(); }

// ---- Graphic effects

void CharacterEffectRenderer::PlayAll(Moments moment) {
    if (!IsVisible()) return;
    for (const Slot& slot : m_slots)
        if (slot.When & moment) Play(slot);
}

void CharacterEffectRenderer::Play(const Slot& slot) const {
    switch (slot.Place) {
    case OneTag: return slot.Effect.TryPlayEffect();
    case EveryTag: return slot.Effect.PlayAllEffects();
    case InPlace: return slot.Effect.TryPlayEffectInPos();
    }
}

// ---- Tags: the positions of graphic effects

void CharacterEffectRenderer::AddTags(const Slot& slot) const {
    const CharacterRendererHuman& renderer = *CharacterRenderer;
    BXList<GraphicEffect::Tag>& tags = slot.Effect.EffectTags();
    switch (slot.Tags) {
    case OwnTags:
    case Added: return;
    case Body: tags.Add(renderer.GetObject()); return;
    case HeadEffect: tags.Add(renderer.TagHeadEffect); return;
    case HandsAndFeet:
        for (const auto& tag :
             {renderer.LeftHandTag(), renderer.RightHandTag(), renderer.LeftFootTag(), renderer.RightFootTag()})
            tags.Add(tag);
        return;
    case StrikingHands: {
        const CharacterViewType type = renderer.Character().ViewType;
        const bool hasBoth = IsDualWielding(type);
        if (hasBoth || IsLeftHanded(type)) tags.Add(renderer.LeftHandTag());
        if (hasBoth || !IsLeftHanded(type)) tags.Add(renderer.RightHandTag());
        return;
    }
    case RightWeapon: return AddWeaponTags(renderer.RightWeapon(), slot.Effect);
    case LeftWeapon: return AddWeaponTags(renderer.LeftWeapon(), slot.Effect);
    }
}

void CharacterEffectRenderer::AddTagsOf(const engine::Handle<WeaponRenderer>& weapon, GraphicEffect& effect) {
    if (weapon) effect.EffectTags().AddRange(weapon->EffectTags());
}

static std::string GetAdditionalInfo(const CharacterRendererHuman& renderer) {
    const CharacterHuman& character = renderer.Character();
    std::string info;
    const auto add = [&](bool isTrue, std::string_view name) { info.append(isTrue ? "; " : "; Not ").append(name); };
    add(character.Dead(), "IsDead");
    add(character.NeedDeregister, "NeedDeregister");
    add(character.Active(), "Active");
    add(character.IsValid(), "IsValid");
    add(character.StateController().IsMoveToPoint(), "IsMoveToPoint");
    add(character.StateIsRobbing(), "StateIsRobbing");
    add(character.StateIsThrowing(), "StateIsThrowing");
    const auto addWeapon = [&](std::string_view name, base::Ptr<const Weapon> weapon) {
        info.append("; ").append(name).append(" is ");
        if (weapon) info.append(weapon->Name);
    };
    addWeapon("MainWeapon", character.MainWeapon());
    addWeapon("RWeapon", character.RightWeapon);
    addWeapon("LWeapon", character.LeftWeapon);
    return info.append("; ").append(character.GetLoggingCallstacks());
}

void CharacterEffectRenderer::AddWeaponTags(const engine::Handle<WeaponRenderer>& weapon, GraphicEffect& effect) const {
    if (weapon) return AddTagsOf(weapon, effect);
    const CharacterRendererHuman& renderer = *CharacterRenderer;
    Aldermoor::Logging::AotLog::Error("Failed to add tags to weapon! Info: {0}. No weapon on {1}({2}){3}; {4}", Name(),
                                      renderer.Name(), renderer.Character().ToString(),
                                      !renderer.PreparedForDeregister(), GetAdditionalInfo(renderer));
}
