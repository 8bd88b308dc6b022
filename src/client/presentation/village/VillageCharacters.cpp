/*
 * Puts animated characters into the village: models for character slots, heads that glance around,
 * smiths and the shipman. A slot is given its character with SetCharacter; CreateCharacterRenderer
 * then loads the model, adds a hero's weapons and starts a clip. Template and clip names are put
 * together from the character's type, so the assets must follow the same naming. Smiths and the
 * shipman play clips on their own object; a smith waits to be told, while the shipman follows the
 * Drakkar's upgrade events.
 */
#include "client/presentation/village/VillageCharacters.h"

#include "app/assets/AssetProvider.h"
#include "app/effects/EffectManager.h"
#include "app/texts/StringUtils.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/presentation/weapons/WeaponLooks.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "village/buildings/SmallBuildings.h"
#include "village/items/InventoryEquip.h"

using BX::Core::RandomUtils;
using BX::Core::Engine::InitUtils;

DESCRIBE(VillageCharacterHeadLookSettings, Base<engine::Asset>, _minCooldown, _maxCooldown, _enabled)
DESCRIBE(VillageBuildingCharacterRenderer, Base<engine::Component>, m_animation, m_tagEffectSpawn, m_headLookController,
         m_headLookSettings)
DESCRIBE(VillageCharacterSlot, Base<engine::Component>, m_animationName)
DESCRIBE(SmithRenderer, Base<engine::Component>, m_workEndCrossfadeTime, m_hammerSparksSpawnPoint,
         m_hammerSparksEffectName, OPERATION(PlayHammerSparksEffect))
DESCRIBE(ShipmanRenderer, Base<engine::Component>, m_idleToWorkCrossfade, m_workToIdleCrossfade)

void PlayFromRandomTime(engine::Animation& animation, const std::string& clip) {
    // Time is set before Play, so that characters sharing a clip don't move in step: a clip of 4
    // seconds can start at 2.7, for example. If the clip has no state, no time is set.
    if (const auto state = animation.State(clip)) state->Time = RandomUtils::GetRandomNumber(0.0f, state->Length());
    animation.Play(clip);
}

// ---- Head look

void VillageBuildingCharacterRenderer::OnCreated() {
    if (m_headLookController) m_headLookController->Init();
}
void VillageBuildingCharacterRenderer::OnDestroyed() {
    if (m_headLookController) m_headLookController->DeInit();
}

// Switches between looking and not looking each time the cooldown runs out. With 0.01 seconds left
// and a frame of 0.016, the rest is -0.006: a new wait is drawn between the two limits, for
// example 3 seconds, and the look is toggled. Both phases use the same limits.
void VillageBuildingCharacterRenderer::OnFrame() {
    if (!m_headLookController || !m_headLookSettings || !m_headLookSettings->Enabled()) return;
    m_cooldownTimeLeft -= engine::Time::FrameTime();
    if (m_cooldownTimeLeft < 0) {
        m_cooldownTimeLeft =
            RandomUtils::GetRandomNumber(m_headLookSettings->MinCooldown(), m_headLookSettings->MaxCooldown());
        m_isLooking = !m_isLooking;
        m_headLookController->SetTarget(m_isLooking ? m_lookTarget : nullptr);
    }
    m_headLookController->Tick();
}
void VillageBuildingCharacterRenderer::OnLate() {
    if (m_headLookController) m_headLookController->LateTick();
}

// ---- Slots

void VillageCharacterSlot::Init() { InitUtils::ValidateInit(*this); }
void VillageCharacterSlot::DeInit() {
    InitUtils::ValidateDeInit(*this);
    DestroyCharacterRenderer();
    CharacterDesc = nullptr;
}

// Only stores the choice; the model changes at the next CreateCharacterRenderer. Premium, Regular
// and Other need a hero, because their template and clip names read CharacterDesc. The three named
// types work with null.
void VillageCharacterSlot::SetCharacter(VillageCharacterType type, base::Ref<ZR_Core::CharacterDesc> hero) {
    CharacterType = type;
    CharacterDesc = std::move(hero);
}

std::string VillageCharacterSlot::TemplateName() const {
    switch (CharacterType) {
    case VillageCharacterType::Premium:
    case VillageCharacterType::Regular:
    case VillageCharacterType::Other: return base::ToLower(base::EnumText(CharacterDesc->Type));
    case VillageCharacterType::Skald:
    case VillageCharacterType::Brynhildr:
    case VillageCharacterType::Hevding: return base::ToLower(base::EnumText(CharacterType));
    }
    throw base::Exception("Unknown CharactersType " + base::EnumText(CharacterType));
}

/// The weapons of other players' heroes aren't known here.
static WeaponLooks WeaponsOf(const ZR_Core::CharacterDesc& hero) {
    const InventoryEquip& wardrobe = *Village().InventoryEquip;
    if (!wardrobe.Equipment().ContainsKey(hero.DBID)) return {};
    return WeaponLooks::ForItems(wardrobe.GetEquippedItem(hero.DBID, CharacterSlotType::RightWeapon).Get(),
                                 wardrobe.GetEquippedItem(hero.DBID, CharacterSlotType::LeftWeapon).Get());
}

// Can be called again to replace the model. The model takes the slot's position and rotation but
// is given no parent, so DestroyCharacterRenderer has to remove it explicitly. StartAnimation
// comes last, once the model is in place.
void VillageCharacterSlot::CreateCharacterRenderer() {
    DestroyCharacterRenderer();
    const std::string path = TemplatePath();
    const auto source = engine::Resources::Load<engine::SceneObject>(path);
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(source.Get(), "template", "Cannot find template at path: " + path);
    engine::SceneObject& model =
        engine::Instantiate(*source, {.Position = GetObject().Position(), .Rotation = GetObject().Rotation()});
    model.SetLocalScale({1, 1, 1});
    CharacterRenderer = model.GetInChildren<VillageBuildingCharacterRenderer>(engine::Inactive::Included);
    if (CharacterDesc) WeaponsOf(*CharacterDesc).ShowOn(model, CharacterDesc->Type);
    StartAnimation();
}
void VillageCharacterSlot::DestroyCharacterRenderer() {
    // The field is cleared first, so an empty slot or a second call does nothing.
    if (const auto renderer = std::exchange(CharacterRenderer, nullptr)) engine::Destroy(renderer->GetObject());
}

// Premium and Other play the clip that the slot names, which PlaySlotClip loads; the rest play
// fixed clips that the model must already have.
void VillageCharacterSlot::StartAnimation() {
    switch (CharacterType) {
    case VillageCharacterType::Premium:
    case VillageCharacterType::Other: return PlaySlotClip();
    case VillageCharacterType::Regular:
        Animation().Play(ZR_Client::Utils::StringUtils::GetAnimationPrefix(CharacterDesc->Type) + "_greathall_idle");
        return;
    case VillageCharacterType::Skald: Animation().Play("sk_play"); return;
    case VillageCharacterType::Brynhildr: Animation().Play("br_greathall_hevding"); return;
    case VillageCharacterType::Hevding: Animation().Play("hevding_feast_1"); return;
    }
}

void VillageCharacterSlot::PlaySlotClip() {
    const std::string name =
        ZR_Client::Utils::StringUtils::GetAnimationPrefix(CharacterDesc->Type) + "_" + m_animationName;
    auto clip = AssetProvider::Instance().LoadAsset<engine::AnimationClip>(
        "animation/village/characters/" + base::ToLower(base::EnumText(CharacterDesc->Type)) + "/" + name,
        LoadingParams::DefaultCached);
    // Added under the name that PlayFromRandomTime looks up. With the prefix xx and
    // m_animationName sit, both are xx_sit.
    Animation().AddClip(std::move(clip), name);
    PlayFromRandomTime(Animation(), name);
}

// ---- Smiths

void SmithRenderer::Init() { m_animationComponent = GetObject().Get<engine::Animation>(); }
void SmithRenderer::DeInit() {
    if (const auto sparks = std::exchange(m_hammerSparksEffect, nullptr)) sparks->Unlink();
}

// Index counts from 0 and clip names from 1: Index 0 with _idle gives sm_1_idle.
std::string SmithRenderer::Clip(const char* suffix) const { return "sm_" + std::to_string(Index + 1) + suffix; }

void SmithRenderer::PlayIdleAnimation() { PlayFromRandomTime(*m_animationComponent, Clip("_idle")); }
// A random start suits a smith who is already at work when first seen. Otherwise the start clip
// fades in over 0.1 seconds, and the work clip waits in the queue until it ends.
void SmithRenderer::PlayWorkingAnimation(bool randomStartTime) {
    if (randomStartTime) return PlayFromRandomTime(*m_animationComponent, Clip("_work"));
    m_animationComponent->CrossFade(Clip("_work_start"), 0.1f);
    m_animationComponent->PlayQueued(Clip("_work"));
}
void SmithRenderer::PlayStopWorkingAnimation() {
    m_animationComponent->CrossFade(Clip("_work_end"), m_workEndCrossfadeTime);
    m_animationComponent->PlayQueued(Clip("_idle"));
}

void SmithRenderer::PlayHammerSparksEffect() {
    auto& effects = EffectManager::Instance();
    // The result replaces the earlier effect in the field, so DeInit unlinks only the latest one.
    m_hammerSparksEffect = effects.PlayEffect(effects.GetEffectId(m_hammerSparksEffectName),
                                              {.Pos = m_hammerSparksSpawnPoint->Position(),
                                               .Rot = m_hammerSparksSpawnPoint->Rotation(),
                                               .PosGlobal = true,
                                               .RotGlobal = true},
                                              /*priority*/ 0, m_hammerSparksEffect);
}

// ---- The shipman

void ShipmanRenderer::Init() {
    InitUtils::ValidateInit(*this);
    m_animation = GetObject().Get<engine::Animation>();
    Drakkar& drakkar = Village().Drakkar();
    // These handlers react only to changes, so the clip for the state at Init has to be started
    // separately.
    m_subscriptions.Add(drakkar.EventUpgradeStarted,
                        [this](VillageBuilding&) { PlayWorkingAnimation(/*randomTime*/ false); });
    m_subscriptions.Add(drakkar.EventUpgradeFinished,
                        [this](VillageBuilding&, bool) { PlayIdleAnimation(/*randomTime*/ false); });
}
void ShipmanRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_subscriptions.Clear();
}

// With randomTime, crossfade is ignored: the clip starts at once from a random point, without a
// blend.
void ShipmanRenderer::Play(const std::string& clip, bool randomTime, float crossfade) {
    randomTime ? PlayFromRandomTime(*m_animation, clip) : m_animation->CrossFade(clip, crossfade);
}
