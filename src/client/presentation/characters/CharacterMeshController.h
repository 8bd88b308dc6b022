#pragma once

#include "client/presentation/characters/CharacterRagdollController.h"
#include "engine/render/MeshRenderer.h"
#include "game/battle/combat/PunchInfo.h"

class CharacterHuman;

/// The meshes of a fighter.
class CharacterMeshController {
public:
    CharacterMeshController() = default;
    CharacterMeshController(const CharacterMeshController&) = delete;
    virtual ~CharacterMeshController() = default;

    CharacterRagdollController RagdollController;

    virtual void Init(CharacterHuman& character, CharacterRenderer& renderer);
    virtual void DeInit();
    /// The colour of his team, for what is cut off him too.
    void SetColor(engine::PropertyBlock::Key property, engine::Color color) {}
    void Disassemble(const PunchInfo& punch) {}
    /// The whole body: with all its details first, then simpler ones.
    const BXList<engine::Handle<engine::SkinnedMeshRenderer>>& GetSolidMeshRenderers() const noexcept {
        return m_solidMeshRenderers;
    }

private:
    void FindBodies();

    engine::Handle<engine::SceneObject> m_rootMesh;
    BXList<engine::Handle<engine::SkinnedMeshRenderer>> m_solidMeshRenderers;
};
