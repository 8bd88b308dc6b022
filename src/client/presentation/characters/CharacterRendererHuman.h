#pragma once

#include "client/presentation/characters/CharacterRenderer.h"

/// Shows a human fighter: all there are.
class CharacterRendererHuman final : public CharacterRenderer {
public:
    void CheckTapCollider(base::Ptr<CharacterRenderer> player) override;
    void PrepareForDeregister() override;
    RECORD(CharacterRendererHuman)

private:
    CharacterMeshController& GetMeshControllerInside() const override { return m_meshController; }

    mutable CharacterMeshController m_meshController;
};
