/*
 * Hangs a pet on a joint of its owner's skeleton for as long as the owner is drawn with it, and
 * turns an object to the yaw of the main camera.
 */
#include "client/presentation/characters/CharacterPetController.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharacterRendererHuman.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(CharacterPetController, Base<engine::Component>, m_petTag, m_effectTag)
DESCRIBE(CharacterViewRotator, Base<engine::Component>)

CharacterHuman& CharacterPetController::Owner() const { return OwnerRenderer->Character(); }

void CharacterPetController::Init(CharacterRendererHuman& ownerRenderer) {
    InitUtils::ValidateInit(*this);
    OwnerRenderer = ownerRenderer;
    // RootBone is set in CharacterRenderer::Init, so the owner has to be initialised before its
    // pet.
    OwnerTag = ownerRenderer.RootBone->FindInChildren(m_petTag);
    GetObject().SetParent(OwnerTag, engine::Keep::LocalTransform);
}
void CharacterPetController::DeInit() {
    InitUtils::ValidateDeInit(*this);
    // From here on Owner() must not be called, because it goes through this handle.
    OwnerRenderer = nullptr;
}

void CharacterViewRotator::OnLate() {
    const auto cameras = CameraManager::Instance();
    if (!cameras) return;
    Vector3f angles = GetObject().EulerAngles();
    // Only the yaw is copied, so the object keeps its own pitch and roll. Without a main camera,
    // its angles are written back unchanged.
    if (const auto& camera = cameras->GetMainCamera()) angles.Y = camera->GetObject().EulerAngles().Y;
    GetObject().SetEulerAngles(angles);
}
