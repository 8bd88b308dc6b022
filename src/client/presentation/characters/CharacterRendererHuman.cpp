#include "client/presentation/characters/CharacterRendererHuman.h"

#include "base/Describe.h"

DESCRIBE(CharacterRendererHuman, Base<CharacterRenderer>)

void CharacterRendererHuman::PrepareForDeregister() {
    if (!m_meshController.RagdollController.IsEnabled()) m_meshController.RagdollController.EnableRagdoll();
    CharacterRenderer::PrepareForDeregister();
}

void CharacterRendererHuman::CheckTapCollider(base::Ptr<CharacterRenderer> player) {}
