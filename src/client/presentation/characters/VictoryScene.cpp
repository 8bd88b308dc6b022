#include "client/presentation/characters/VictoryScene.h"

#include "client/presentation/battle/BattleStage.h"
#include "client/presentation/camera/CameraManager.h"
#include "engine/routine/Time.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

bool VictoryScene::IsWinner(const ::Character& character) {
    BattleSessionBase& session = *GameProgram().Session();
    const bool isDecided = IsAnyFinish(session.SessionState()) && !session.IsDraw();
    const bool hasTeam = character.TeamUID() != TeamType::Neutral; // villagers have no team
    return isDecided && hasTeam && !character.Dead() && session.GetTeam(character.TeamUID()).IsTeamWin;
}

static void SetOutlines(bool areShown) {
    const auto cameras = CameraManager::Instance();
    if (cameras && cameras->MainCamera) cameras->MainCamera->HasOutlines = areShown;
}

void VictoryScene::Update() {
    const CameraManager& cameras = *CameraManager::Instance();
    const auto& follow = cameras.IntellectualCameraController();
    const bool isShown = IsAnyFinish(GameProgram().Session()->SessionState()) && follow &&
                         cameras.IsMain(CameraManager::CameraType::Intellectual);
    const auto hero = engine::As<CharacterRenderer>(isShown ? follow->RenderPlayer() : nullptr);
    if (!hero || hero->Character().Dead()) return End();
    const bool hasRays = m_rays && m_rays->IsValid(); // they can't start while the hero is out of sight
    if (!hasRays && IsWinner(hero->Character()) && EffectManager::Inited()) {
        EffectManager& effects = EffectManager::Instance();
        m_rays = effects.PlayEffect(effects.GetEffectId("victors_rays"), hero->GetTransform(), m_rays);
    }
    constexpr float TurnSeconds = 0.6f;
    m_hero = hero;
    hero->TargetInvisibilityAlpha = 1; // it may have been hiding
    m_eye = cameras.MainCamera->GetObject().Position();
    SetOutlines(false); // they only help players to find characters in a fight
    m_turnProgress = std::min(m_turnProgress + engine::Time::FrameTime() / TurnSeconds, 1.0f);
}

void VictoryScene::End() {
    if (m_hero) SetOutlines(true);
    if (m_rays && m_rays->IsValid()) m_rays->Unlink();
    m_hero = nullptr;
    m_turnProgress = 0;
}

Quaternion VictoryScene::RotationOf(const CharacterRenderer& renderer) const {
    const Quaternion rotation = renderer.Character().Rotation();
    if (m_hero.Get() != &renderer) return rotation;
    const Vector3f offset = m_eye - renderer.GetActualPosition();
    const float fraction = m_turnProgress * m_turnProgress * (3 - 2 * m_turnProgress);
    return Quaternion::SLerpUnclamped(rotation, Quaternion::LookRotation(Vector3f(offset.X, 0, offset.Z)), fraction);
}
