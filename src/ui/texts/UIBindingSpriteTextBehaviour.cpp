#include "ui/texts/UIBindingSpriteTextBehaviour.h"

#include "base/Describe.h"
#include "ui/panels/Panel.h"

namespace ZR_Client::UI {

DESCRIBE(UIBindingSpriteTextBehaviour, Base<UIBehaviourBase>, m_childSpriteText, m_spriteRenderer, m_offset,
         m_isRightToLeft)

void UIBindingSpriteTextBehaviour::OnInit() {
    m_currentSpriteText = GetObject().Get<SpriteText>();
    m_currentSpriteRenderer = GetObject().Get<engine::SpriteRenderer>();
    OnBoundsUpdate();
    m_subscriptions.Add(Panel()->EventAppearFinish, Method<&UIBindingSpriteTextBehaviour::OnAppearFinish>(this));
}

/// Returns how far a text extends from its position: to the right for the leader, to the left for the follower. The two
/// texts overlap slightly.
static float Reach(const BX::Core::Engine::SpriteText& text, float width, bool isLeader) {
    switch (static_cast<int32_t>(text.Data().Anchor) % 3) {
    case 0: return isLeader ? 0 : width - 0.1f; // such as UpperLeft: the text ends (not starts) at its position
    case 1: return width / 2 - 0.05f;
    default: return isLeader ? width - 0.1f : 0;
    }
}

void UIBindingSpriteTextBehaviour::OnBoundsUpdate() {
    const auto offset = [this](const auto& text, const auto& sprite, bool isLeader) {
        const engine::Renderer& renderer = text ? static_cast<engine::Renderer&>(*text) : *sprite;
        const float width = renderer.Box().Size().X;
        return (text ? Reach(*text, width, isLeader) : width / 2) - (m_isRightToLeft ? width : 0);
    };
    engine::SceneObject& follower = m_childSpriteText ? m_childSpriteText->GetObject() : m_spriteRenderer->GetObject();
    const Vector3f leader = GetObject().Position();
    follower.SetPosition({leader.X + offset(m_currentSpriteText, m_currentSpriteRenderer, true) +
                              (m_isRightToLeft ? -m_offset : m_offset) +
                              offset(m_childSpriteText, m_spriteRenderer, false),
                          follower.Position().Y, leader.Z});
}

}
