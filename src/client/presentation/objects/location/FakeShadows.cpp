/*
 * Draws simple shadows under characters, which shrink as the body rises and are hidden when far
 * from the camera. The manager collects the shadows as character renderers are registered, and
 * drops them when the character dies or is deregistered. On each Tick it updates the near shadows
 * and then switches each one by distance and visibility.
 */
#include "client/presentation/objects/location/FakeShadows.h"

#include "base/Describe.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "core/events/ViewSubscriptions.h"

DESCRIBE(FakeShadowController, Base<engine::Component>, m_body, m_shadowGoneHeightChange, m_shadowGoneSpeed,
         m_folowHorizontal)
DESCRIBE(FakeShadowManager, m_maxDistanceForShow)

// ---- One shadow

void FakeShadowController::Init(CharacterRenderer& fighter) {
    m_characterRenderer = fighter;
    // The height at this moment counts as standing on the ground; Tick measures the rise from it.
    m_startHeight = Height();
}
bool FakeShadowController::IsCharacterVisible() const { return m_characterRenderer->CurrentInvisibilityAlpha >= 1; }

void FakeShadowController::Tick() {
    if (!m_isActive) return;
    // With a height change of 2 and a speed of 2, a rise of 1 gives 0.5, and the size is 1 - 0.25
    // = 0.75. Below the start height the shadow keeps its full size, and from a rise of 2 on it is
    // gone.
    const float rise = std::clamp((Height() - m_startHeight) / m_shadowGoneHeightChange, 0.0f, 1.0f);
    const float size = 1 - std::pow(rise, m_shadowGoneSpeed);
    GetObject().SetLocalScale({size, size, size});
    if (!m_folowHorizontal) return;
    const Vector3f body = m_body->Position();
    // Keeps its own Y, so the shadow stays on the ground while the body jumps.
    GetObject().SetPosition({body.X, GetObject().Position().Y, body.Z});
}
void FakeShadowController::SetActive(bool isActive) {
    m_isActive = isActive;
    GetObject().SetActive(isActive);
}

// ---- All shadows

void FakeShadowManager::Init(CharactersRenderer& characters) {
    m_characters = &characters;
    characters.StartCollection(ViewMethod<&FakeShadowManager::OnCharacterRendererRegistered>(this),
                               ViewMethod<&FakeShadowManager::OnCharacterRendererDeregistered>(this));
}
void FakeShadowManager::DeInit() {
    m_characters->StopCollection(ViewMethod<&FakeShadowManager::OnCharacterRendererRegistered>(this),
                                 ViewMethod<&FakeShadowManager::OnCharacterRendererDeregistered>(this));
    m_characters = nullptr;
}

void FakeShadowManager::OnCharacterRendererRegistered(CharacterRenderer& renderer) {
    renderer.Character().EventDead += ViewMethod<&FakeShadowManager::OnDead>(this);
    for (const auto& shadow : renderer.FakeShadowControllers) {
        // Sets the renderer that Tick needs for IsCharacterVisible, so it comes before the shadow
        // joins the list.
        shadow->Init(renderer);
        m_controllers.Add(shadow);
    }
}
void FakeShadowManager::OnCharacterRendererDeregistered(CharacterRenderer& renderer) {
    renderer.Character().EventDead -= ViewMethod<&FakeShadowManager::OnDead>(this);
    Remove(renderer);
}
void FakeShadowManager::OnDead(Character& character, const PunchInfo&) {
    Remove(m_characters->GetControllerItem(character));
}
void FakeShadowManager::Remove(const CharacterRenderer& renderer) {
    // A dead character is removed again when its renderer is deregistered. Remove then finds
    // nothing, and the shadow isn't touched twice.
    for (const auto& shadow : renderer.FakeShadowControllers)
        if (m_controllers.Remove(shadow) && shadow->Active()) shadow->SetActive(false);
}

void FakeShadowManager::Tick() {
    const auto camera = CameraManager::Instance()->MainCameraPosition();
    // Without a camera all shadows stay as they are.
    if (!camera) return;
    for (const auto& shadow : m_controllers) {
        const bool isNear =
            (shadow->GetObject().Position() - *camera).sqrMagnitude() < m_maxDistanceForShow * m_maxDistanceForShow;
        // Compares squares, which saves a root: with a limit of 20, a distance of 15 gives 225 <
        // 400, so the shadow is near.
        if (isNear) shadow->Tick();
        const bool isShown = isNear && shadow->IsCharacterVisible();
        // Switches the object only when the result differs from its current state.
        if (shadow->Active() != isShown) shadow->SetActive(isShown);
    }
}
