#include "client/presentation/characters/CharacterRagdollController.h"

#include "client/presentation/characters/CharacterRenderer.h"

void CharacterRagdollController::Init(CharacterRenderer& renderer) {
    m_renderer = renderer;
    m_rigidbodies = renderer.RootBone->GetAllInChildren<engine::Body>(engine::Inactive::Included);
    DisableRagdoll();
}

/// Bodies that follow clips are disabled: nothing collides with them, and there are many.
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

/// The velocity of each bone, as the clips move it.
std::vector<Vector3f> CharacterRagdollController::Velocities() const {
    constexpr float Step = 1.0f / 30;
    std::vector<Vector3f> velocities;
    engine::Animation& animation = *m_renderer->Animation();
    const auto advanceAnimation = [&](float seconds) {
        for (const auto& state : animation.States()) state->Time += seconds;
        animation.Sample();
    };
    advanceAnimation(-Step);
    for (const auto& body : m_rigidbodies) velocities.push_back(-body->GetObject().Position());
    advanceAnimation(Step);
    for (size_t i = 0; i < velocities.size(); i++)
        velocities[i] = (velocities[i] + m_rigidbodies[int32_t(i)]->GetObject().Position()) / Step;
    return velocities;
}

void CharacterRagdollController::EnableRagdoll() {
    constexpr float Push = 235;                                  // sideways, or the character would stay on its feet
    if (!m_renderer->IsRenderVisible()) m_renderer->ApplyPose(); // clips don't move characters that are out of sight
    const std::vector<Vector3f> velocities = Velocities();
    SetFalling(true);
    for (size_t i = 0; i < velocities.size(); i++) m_rigidbodies[int32_t(i)]->SetVelocity(velocities[i]);
    const engine::SceneObject& root = *m_renderer->RootBone;
    if (const auto body = root.Get<engine::Body>()) body->AddForce(root.Right() * -Push);
}

void CharacterRagdollController::DisableRagdoll() { SetFalling(false); }
