#include "client/presentation/characters/CharacterRagdollController.h"

#include "client/presentation/characters/CharacterRenderer.h"

void CharacterRagdollController::Init(CharacterRenderer& renderer) {
    m_renderer = renderer;
    m_rigidbodies = renderer.RootBone->GetAllBelow<engine::Body>(engine::Inactive::Included);
    DisableRagdoll();
}

void CharacterRagdollController::SetFalling(bool isFalling) {
    for (const auto& body : m_rigidbodies) {
        body->SetKinematic(!isFalling);
        if (const auto collider = body->GetObject().Get<engine::Collider>()) collider->SetOn(isFalling);
    }
    m_isEnabled = isFalling;
}

void CharacterRagdollController::EnableRagdoll() {
    constexpr float Push = 235; // to one side, or he would stay on his feet
    SetFalling(true);
    if (m_rigidbodies.empty()) return; // he lies as his clip leaves him
    m_renderer->Animation()->Stop();
    const engine::SceneObject& root = *m_renderer->RootBone;
    if (const auto body = root.Get<engine::Body>()) body->AddForce(root.Right() * -Push);
}

void CharacterRagdollController::DisableRagdoll() { SetFalling(false); }
