#include "client/presentation/objects/shock/CharacterShockRenderer.h"

#include "app/assets/AssetProvider.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "core/events/ViewSubscriptions.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(CharacterShockRendererVariant, Base<engine::Component>, _chainAnimator, _chainEffect, _hipsAttachment,
         _spineAttachment, _scaledChain1, _scaledChain2, _scaledChain3, OPERATION(OnAnimatorChainOne),
         OPERATION(OnAnimatorChainTwo), OPERATION(OnAnimatorChainThree))
DESCRIBE(CharacterShockVariantSettings, _viewType, _prototypePath)
DESCRIBE(CharacterShockRenderer, Base<engine::Component>, _viewTypeSettings)

// ---- The chains

void CharacterShockRendererVariant::Attach(const CharacterRendererHuman& renderer) {
    _hipsAttachment->Attach(renderer.HipsChainTag());
    _spineAttachment->Attach(renderer.SpineChainTag());
    _chainEffect.TryInit();
    DeactivateChains();
}
void CharacterShockRendererVariant::Detach() {
    for (const auto& attachment : {_hipsAttachment, _spineAttachment})
        if (attachment) attachment->SetParent(GetObject(), engine::Keep::LocalTransform);
    DeactivateChains();
    _chainEffect.TryDeInit();
}

static bool IsShocked(const CharacterHuman& character) {
    if (!character.IsRegistered()) return false; // only the body is left
    const auto& mode = *character.Locomotion().ModeNormal;
    return !mode.IsHitImmuneTimeActive() && mode.IsHitShockTimeActive();
}

void CharacterShockRendererVariant::HandleChainState(bool isInstant, const CharacterRendererHuman& renderer) {
    const bool isShocked = renderer.Character().RenderVisible() && IsShocked(renderer.Character());
    if (isShocked && !_chainActivated) ActivateChains(isInstant, renderer);
    if (!isShocked && _chainActivated) DeactivateChains();
}

void CharacterShockRendererVariant::ActivateChains(bool isInstant, const CharacterRendererHuman& renderer) {
    _chainActivated = true;
    GetObject().SetActive(true);
    if (_chainEffect.IsValidEffectName()) _chainEffect.PlayAllEffects();
    Scale(_hipsAttachment, renderer.ChainScale());
    Scale(_spineAttachment, renderer.ChainScale());
    ScaleChains(isInstant ? 1 : 0);
    _chainAnimator->Play(isInstant ? "Idle" : "Play");
}
void CharacterShockRendererVariant::DeactivateChains() {
    _chainEffect.StopEffects();
    _chainActivated = false;
    ScaleChains(0);
    GetObject().SetActive(false);
}
void CharacterShockRendererVariant::ScaleChains(float scale) {
    for (const auto& chain : {_scaledChain1, _scaledChain2, _scaledChain3})
        if (chain) Scale(chain, scale);
}

engine::Handle<CharacterShockRendererVariant> CharacterShockVariantSettings::Load(engine::SceneObject& parent) const {
    return AssetProvider::Instance().LoadSceneObject<CharacterShockRendererVariant>(
        _prototypePath, LoadingParams::DefaultUnimportant, {.Parent = parent, .WorldPositionStays = false});
}

// ---- One character

void CharacterShockRenderer::Init(CharacterRendererHuman& renderer) {
    InitUtils::ValidateInit(*this);
    GetObject().SetActive(true);
    GetObject().SetParent(renderer.GetObject(), engine::Keep::LocalTransform);
    const CharacterViewType type = renderer.Character().ViewType;
    const auto* const settings =
        _viewTypeSettings.Find([&](const auto& variant) { return variant.ViewType() == type; });
    if (settings) _activeVariant = settings->Load(GetObject());
    if (!_activeVariant) throw base::Exception(base::Format("Missing shock renderer settings for {0}", type));
    _activeVariant->Attach(renderer);
    _characterRenderer = renderer;
    m_subscriptions.Add(renderer.Character().EventRenderVisibleChanged,
                        Method<&CharacterShockRenderer::OnRenderVisibleChanged>(this));
    OnRenderVisibleChanged(renderer.Character());
}
void CharacterShockRenderer::DeInit() {
    InitUtils::ValidateDeInit(*this);
    GetObject().SetActive(false);
    GetObject().SetParent(nullptr);
    m_subscriptions.Clear();
    _characterRenderer = nullptr;
    if (!_activeVariant) return; // it couldn't be loaded
    _activeVariant->Detach();
    engine::Destroy(_activeVariant->GetObject());
}

void CharacterShockRenderer::Tick() { _activeVariant->HandleChainState(/*isInstant*/ false, *_characterRenderer); }
void CharacterShockRenderer::OnRenderVisibleChanged(Character& character) {
    if (character.RenderVisible())
        _activeVariant->HandleChainState(/*isInstant*/ true, *_characterRenderer);
    else
        _activeVariant->DeactivateChains();
}

// ---- All characters

void CharacterShockRendererController::Init(CharactersRenderer& charactersRenderer, bool shockRendererEnabled) {
    if (!shockRendererEnabled) return;
    _charactersRenderer = &charactersRenderer;
    charactersRenderer.StartCollection(
        ViewMethod<&CharacterShockRendererController::OnCharacterRendererRegistered>(this),
        ViewMethod<&CharacterShockRendererController::OnCharacterRendererDeregistered>(this));
}
void CharacterShockRendererController::DeInit() {
    if (!_charactersRenderer) return;
    std::exchange(_charactersRenderer, nullptr)
        ->StopCollection(ViewMethod<&CharacterShockRendererController::OnCharacterRendererRegistered>(this),
                         ViewMethod<&CharacterShockRendererController::OnCharacterRendererDeregistered>(this));
}
void CharacterShockRendererController::Tick() {
    for (const auto& pair : _shockRenderersByCharacter) base::Unhandled::RunVisual([&] { pair.Value->Tick(); });
}

void CharacterShockRendererController::OnCharacterRendererRegistered(CharacterRenderer& renderer) {
    auto* const hero = dynamic_cast<CharacterRendererHuman*>(&renderer);
    if (!hero || IsNPC(renderer.Character().ViewType)) return;
    const auto shock = AssetProvider::Instance().LoadSceneObject<CharacterShockRenderer>(PrototypePath);
    _shockRenderersByCharacter.Add(renderer, shock);
    shock->Init(*hero);
}
void CharacterShockRendererController::OnCharacterRendererDeregistered(CharacterRenderer& renderer) {
    const auto* const found = _shockRenderersByCharacter.Find(renderer);
    if (!found) return;
    const auto shock = *found;
    _shockRenderersByCharacter.Remove(renderer);
    shock->DeInit();
    engine::Destroy(shock->GetObject());
}
