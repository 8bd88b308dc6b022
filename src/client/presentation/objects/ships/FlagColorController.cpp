#include "client/presentation/objects/ships/FlagColorController.h"

#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(WindTeamFogDissolveMaterialPropertyBlock, Base<engine::Component>, m_teamColor, m_windParams,
         m_windEdgeFlutterFactor, m_windEdgeFlutterFreqScale, m_updateInRuntime)
DESCRIBE(FlagColorController, Base<engine::Component>, m_team1Flags, m_team2Flags, m_myTeamColor, m_enemyTeamColor)

void WindTeamFogDissolveMaterialPropertyBlock::Init(engine::Color color) {
    m_teamColor = color;
    Init();
}
void WindTeamFogDissolveMaterialPropertyBlock::Init() {
    InitUtils::ValidateInit(*this);
    m_renderer = GetObject().Get<engine::Renderer>();
    UpdateMaterialPropertyBlock();
}
void WindTeamFogDissolveMaterialPropertyBlock::DeInit() {
    InitUtils::ValidateDeInit(*this);
    m_renderer = nullptr;
}
void WindTeamFogDissolveMaterialPropertyBlock::UpdateMaterialPropertyBlock() {
    engine::PropertyBlock& block = m_renderer->Block();
    block.SetColor("_TeamColor", m_teamColor);
    block.SetColor("_Wind", m_windParams);
    block.SetNumber("_WindEdgeFlutter", m_windEdgeFlutterFactor);
    block.SetNumber("_WindEdgeFlutterFreqScale", m_windEdgeFlutterFreqScale);
}

void FlagColorController::Init() {
    InitUtils::ValidateInit(*this);
    const IMainManager& main = GameProgram();
    const TeamType viewersTeam =
        main.IsHost() || main.IsReplay() ? TeamType::Neutral : main.Session()->GetLocalPlayerSessionInfo().TeamUID;
    const auto initFlags = [&](const Flags& flags, TeamType team) {
        for (const auto& flag : flags) flag->Init(viewersTeam == team ? m_myTeamColor : m_enemyTeamColor);
    };
    initFlags(m_team1Flags, TeamType::Team1);
    initFlags(m_team2Flags, TeamType::Team2);
}
void FlagColorController::DeInit() {
    InitUtils::ValidateDeInit(*this);
    for (const Flags* flags : {&m_team1Flags, &m_team2Flags})
        for (const auto& flag : *flags) flag->DeInit();
}
