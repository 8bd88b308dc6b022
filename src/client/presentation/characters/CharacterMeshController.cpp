#include "client/presentation/characters/CharacterMeshController.h"

#include "client/presentation/characters/CharacterRenderer.h"

void CharacterMeshController::Init(CharacterHuman&, CharacterRenderer& renderer) {
    RagdollController.Init(renderer);
    m_rootMesh = renderer.GetTransform().Find("mesh");
    if (!m_rootMesh) m_rootMesh = renderer.GetTransform().Find("Mesh");
    FindBodies();
    for (int32_t i = 1; i < m_solidMeshRenderers.Count(); i++) m_solidMeshRenderers[i]->GetObject().SetActive(false);
}

void CharacterMeshController::DeInit() {
    RagdollController.DeInit();
    m_solidMeshRenderers.Clear();
}

void CharacterMeshController::FindBodies() {
    m_solidMeshRenderers.Clear();
    auto body = m_rootMesh->Find("mesh_solid");
    for (int32_t simpler = 1; body; simpler++) {
        m_solidMeshRenderers.Add(body->Get<engine::SkinnedMeshRenderer>());
        body = m_rootMesh->Find("mesh_solid_lod_0" + std::to_string(simpler));
    }
}
