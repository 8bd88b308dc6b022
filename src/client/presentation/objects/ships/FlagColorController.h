#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

/// On the cloth of a flag: the colour of its team, and how the wind moves it.
class WindTeamFogDissolveMaterialPropertyBlock final : public engine::Component {
public:
    void Init(engine::Color color);
    void Init();
    void DeInit();
    void UpdateMaterialPropertyBlock();
    /// Colours flags anew that change while they are shown.
    void Udpate() {
        if (m_updateInRuntime) UpdateMaterialPropertyBlock();
    }
    RECORD(WindTeamFogDissolveMaterialPropertyBlock)

private:
    engine::Color m_teamColor, m_windParams;
    float m_windEdgeFlutterFactor = 0, m_windEdgeFlutterFreqScale = 0;
    bool m_updateInRuntime = false;
    engine::Handle<engine::Renderer> m_renderer; // between Init and DeInit
};

/// The flags that stand in an arena, in the colours of the viewer's side and of the other one.
class FlagColorController final : public engine::Component {
public:
    void Init();
    void DeInit();
    RECORD(FlagColorController)

private:
    using Flags = BXList<engine::Handle<WindTeamFogDissolveMaterialPropertyBlock>>;
    Flags m_team1Flags, m_team2Flags;
    engine::Color m_myTeamColor{0, 0, 1, 1}, m_enemyTeamColor{0, 0, 1, 1};
};
