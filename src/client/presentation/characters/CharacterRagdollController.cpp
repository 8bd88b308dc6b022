#include "client/presentation/characters/CharacterRagdollController.h"

#include "client/presentation/characters/CharacterRenderer.h"

void CharacterRagdollController::Init(CharacterRenderer& renderer) {
    m_renderer = renderer;
    m_rigidbodies = renderer.RootBone->GetAllBelow<engine::Body>(engine::Inactive::Included);
    DisableRagdoll();
}

/// Bodies that follow clips are switched off: nothing asks for them, and there are many.
void CharacterRagdollController::SetFalling(bool isFalling) {
    m_renderer->Animation()->Stop();
    m_renderer->Animation()->SetOn(!isFalling);
    for (const auto& body : m_rigidbodies) {
        if (const auto collider = body->GetObject().Get<engine::Collider>()) collider->SetOn(isFalling);
        body->SetKinematic(!isFalling);
        body->SetOn(isFalling);
    }
    m_isEnabled = isFalling;
}

void CharacterRagdollController::EnableRagdoll() {
    constexpr float Push = 235; // to one side, or he would stay on his feet
    if (!m_renderer->IsRenderVisible()) m_renderer->TakePose();
    SetFalling(true);
    const engine::SceneObject& root = *m_renderer->RootBone;
    if (const auto body = root.Get<engine::Body>()) body->AddForce(root.Right() * -Push);
}

void CharacterRagdollController::DisableRagdoll() { SetFalling(false); }
