/*
 * Places an arena object in the scene and switches its indicator on while a player can use it.
 * DeInit undoes Init in reverse order and then destroys the game object, so the renderer can't be
 * initialised again.
 */
#include "client/presentation/objects/ArenaObjectRenderer.h"

#include "base/Describe.h"
#include "client/presentation/outlines/OutlineManager.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(ArenaObjectRenderer, Base<RendererITarget>, m_activeIndicationPair, m_distanceForShowIndicator)

void ArenaObjectRenderer::OnCreated() {
    RendererITarget::OnCreated();
    m_outlineControllers = GetObject().GetAllInChildren<OutlineAnimationControllerBase>(engine::Inactive::Included);
    m_activeIndicationPair.RemoveFromOutline(*this); // so that aiming at the object doesn't play it
}

void ArenaObjectRenderer::Init(ISceneObject& sceneObject) {
    RendererITarget::Init(sceneObject);
    GetObject().SetPosition(sceneObject.Position());
    GetObject().SetRotation(sceneObject.Rotation());
    OutlineManager::Instance()->Register(*this);
    m_activeIndicationPair.Init();
}
void ArenaObjectRenderer::DeInit() {
    m_activeIndicationPair.DeInit();
    OutlineManager::Instance()->Deregister(*this);
    RendererITarget::DeInit();
    engine::Destroy(GetObject());
}

void ArenaObjectRenderer::Tick(Vector3f playerPosition, base::Ptr<Character> player) {
    const float distance = m_distanceForShowIndicator;
    // Squares are compared to spare a root: at a distance of 3 the limit is 9, and exactly 3 still
    // counts as near.
    const bool isNear = player && (SceneObject()->Position() - playerPosition).sqrMagnitude() <= distance * distance;
    const bool isBattleDecided = IsAnyFinish(GameProgram().Session()->SessionState());
    // isNear implies a player, so the dereference comes last.
    SetActiveIndicatorByDistanceToPlayer(isNear && !isBattleDecided && IsUsableBy(*player));
}
void ArenaObjectRenderer::SetActiveIndicatorByDistanceToPlayer(bool isActive) {
    // Tick reports its result at each call, but the states are set only when it changes.
    if (std::exchange(m_activeIndicatorByDistanceToPlayer, isActive) != isActive) SetIndicationStates();
}
