#include "client/presentation/battle/BattleRenderer.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/effects/EffectManager.h"
#include "client/presentation/weapons/WeaponsRenderer.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(BattleRenderer, Base<BX::Core::Engine::SceneSingleton>, OutlineManager, DecalManager,
         m_characterAnimationSettings, m_cameraManager)

BattleRenderer::BattleRenderer() = default;
BattleRenderer::~BattleRenderer() = default;

void BattleRenderer::Init() {
    SceneSingleton::Init();
    WeaponsRenderer = base::Make<::WeaponsRenderer>();
    CharactersRenderer = base::Make<::CharactersRenderer>(m_characterAnimationSettings);
}

void BattleRenderer::DeInit() {
    if (m_isGameBegin) GameEnd();
    if (EffectManager::Inited()) EffectManager::Instance().StopAllEffects();
    SceneSingleton::DeInit();
}

void BattleRenderer::GameBegin(::BattleController& battleController) {
    engine::Resources::ReleaseUnused(); // what only the last level used
    m_isGameBegin = true;
    if (QualityManager::Inited()) {
        QualityManager& quality = QualityManager::Instance();
        quality.LocationQuality = quality.Settings().LocationQualityOf(Main().Session()->ArenaType());
    }
    m_battleSettings = engine::Scene::FindFirst<::BattleSettings>();
    m_battleController = &battleController;
    OutlineManager.Init();
    DecalManager.Init();
    WeaponsRenderer->Init(battleController);
    CharactersRenderer->Init(battleController);
    m_stage.Init(*this);
    m_cameraManager.Init(battleController);
}
void BattleRenderer::GameEnd() {
    m_isGameBegin = false;
    m_cameraManager.DeInit();
    m_stage.DeInit();
    CharactersRenderer->DeInit();
    WeaponsRenderer->DeInit();
    DecalManager.DeInit();
    OutlineManager.DeInit();
    m_battleController = nullptr;
}

void BattleRenderer::Tick() {
    if (Main().Disable || !m_isGameBegin) return;
    DelayRendererController.Tick();
    WeaponsRenderer->Tick();
    CharactersRenderer->Tick();
    OutlineManager.Tick();
    DecalManager.Tick();
    m_cameraManager.Tick();
}
void BattleRenderer::LateTick() {
    if (Main().Disable) return;
    if (const auto& camera = m_cameraManager.MainCamera) camera->SetOn(!IsCutscene);
    if (!m_isGameBegin) return;
    CharactersRenderer->LateTick();
    m_cameraManager.LateTick();
}

bool BattleRenderer::BloodEnabled() { return Profile::Instance().MiscSettings.BloodEnabled; }
