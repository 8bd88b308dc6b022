#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

/// Sets the team colour of a flag's cloth. The wind parameters have no effect: the shaders use the scene's wind.
class WindTeamFogDissolveMaterialPropertyBlock final : public engine::Component {
public:
    void Init(engine::Color color);
    void Init(); ///< with the colour from the template
    void DeInit();
    void UpdateMaterialPropertyBlock();
    /// Updates the flag's colours if they can change while it is shown.
    void Udpate() {
        if (m_updateInRuntime) UpdateMaterialPropertyBlock();
    }
    RECORD(WindTeamFogDissolveMaterialPropertyBlock)

private:
    engine::Color m_teamColor, m_windParams;
    float m_windEdgeFlutterFactor = 0, m_windEdgeFlutterFreqScale = 0;
    bool m_updateInRuntime = false;
    engine::Handle<engine::Renderer> m_renderer; // set between Init and DeInit
};

/// Gives the flags of an arena the colours of the viewer's team and of the other team. In replays, all flags have the
/// colour of the other team.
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
