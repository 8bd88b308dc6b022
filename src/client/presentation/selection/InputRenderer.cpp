#include "client/presentation/selection/InputRenderer.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "client/hud/plates/LookToCameraBehaviour.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "engine/routine/Time.h"
#include "game/battle/session/TargetController.h"
#include "game/battle/world/Breakables.h"

DESCRIBE(Flag, Base<engine::Component>, m_visibleTime, m_opponentFlag)
DESCRIBE(InputRenderer, Base<engine::Component>, _terrainFlagPath, _opponentFlagPath, _fireplaceFlagPath)

// ---- Flag

void Flag::Init(BattleController& battleController) {
    m_subscriptions.Add(battleController.TargetController->EventBeforeObjectDeregister,
                        Method<&Flag::OnBeforeTargetDeregister>(this));
    GetObject().SetActive(false);
    _effectIndicator = GetObject().FindBelow("effect_indicator");
    if (_effectIndicator) _localPositionEffect = _effectIndicator->LocalPosition();
    _behaviours = GetObject().GetAllBelow<UIBehaviourBase>(engine::Inactive::Included);
    for (const auto& behaviour : _behaviours) {
        behaviour->Init();
        if (const auto facing = engine::As<LookToCameraBehaviour>(behaviour)) facing->StartRotation();
    }
}

void Flag::DeInit() {
    m_subscriptions.Clear();
    for (const auto& behaviour : std::exchange(_behaviours, {})) {
        if (const auto facing = engine::As<LookToCameraBehaviour>(behaviour)) facing->StopRotation();
        behaviour->DeInit();
    }
    _effectIndicator = nullptr;
    _opponent = nullptr;
}

void Flag::Spawn(Vector3f position) {
    GetObject().SetPosition(position);
    GetObject().SetActive(false); // so that its effects begin anew
    GetObject().SetActive(true);
    _hideTime = float(engine::Time::Game()) + m_visibleTime;
}

void Flag::Spawn(engine::SceneObject& tagOpponent, ITarget& opponent, std::optional<Vector3f> effectPosition) {
    if (effectPosition) GetObject().SetActive(false);
    _currentPositionEffect = effectPosition;
    _opponent = &opponent;
    GetObject().SetParent(tagOpponent, engine::Keep::LocalPlace);
    GetObject().SetLocalPosition({});
    if (_effectIndicator) _effectIndicator->SetLocalPosition(_localPositionEffect);
    GetObject().SetActive(true);
}

void Flag::Tick() {
    if (!GetObject().IsActive()) return;
    for (const auto& behaviour : _behaviours) behaviour->Tick();
    if (!m_opponentFlag) {
        if (float(engine::Time::Game()) >= _hideTime) GetObject().SetActive(false);
    } else if (_currentPositionEffect && _effectIndicator) {
        _effectIndicator->SetPosition(*_currentPositionEffect);
    }
}

void Flag::KeepOnlyOn(base::Ptr<ITarget> target) {
    if (m_opponentFlag && GetObject().IsActive() && _opponent != target) ResetOpponentAndDetach();
}

void Flag::OnBeforeTargetDeregister(ITarget& target) {
    if (_opponent == base::Ptr<ITarget>(&target)) ResetOpponentAndDetach();
}

void Flag::ResetOpponentAndDetach() {
    _opponent = nullptr;
    GetObject().SetParent(nullptr);
    GetObject().SetActive(false);
}

// ---- InputRenderer

void InputRenderer::GameBegin(BattleController& battleController, InputController& inputController) {
    for (const auto& [flag, path] : {std::pair(&_terrainFlag, &_terrainFlagPath),
                                     {&_opponentFlag, &_opponentFlagPath},
                                     {&_fireplaceFlag, &_fireplaceFlagPath}}) {
        *flag = AssetProvider::Instance().LoadSceneObject<Flag>(*path);
        (*flag)->Init(battleController);
    }
    m_inputEvents.Add(inputController.EventSpawnTerrainFlag, Method<&InputRenderer::OnSpawnTerrainFlag>(this));
    m_inputEvents.Add(inputController.EventLockOnTargetRenderer, Method<&InputRenderer::OnLockOnTargetRenderer>(this));
    m_inputEvents.Add(inputController.EventPlayerChanged, Method<&InputRenderer::OnPlayerChanged>(this));
    if (inputController.Player()) OnPlayerChanged(inputController.Player());
}

void InputRenderer::GameEnd() {
    m_inputEvents.Clear();
    m_playerEvents.Clear();
    for (auto* flag : {&_fireplaceFlag, &_opponentFlag, &_terrainFlag})
        if (const auto ending = std::exchange(*flag, nullptr)) {
            ending->DeInit();
            engine::Destroy(ending->GetObject());
        }
}

void InputRenderer::DeInit() {
    GameEnd();
    SingletonSceneObject::DeInit();
}

void InputRenderer::Tick() {
    const auto* battle = BattleRenderer::TryInstance();
    if (!battle || !battle->IsGameBegin()) return;
    for (const auto& flag : {_terrainFlag, _opponentFlag, _fireplaceFlag})
        if (flag) flag->Tick(); // one that hung on something goes with it
}

/// On a gate, the mark stays where the player has pointed.
void InputRenderer::OnLockOnTargetRenderer(IRendererTarget& shown, Vector3f targetPoint) {
    const auto* renderer = dynamic_cast<const RendererITarget*>(&shown);
    const base::Ptr<ITarget> target = shown.Target();
    if (!renderer || !renderer->TagFlag || !target) return;
    const bool isInteractive = target->TargetType() == TargetType::InteractivObject;
    const auto& flag = isInteractive ? _fireplaceFlag : _opponentFlag;
    const auto* breakable = dynamic_cast<const BreakableBase*>(&*target);
    const bool isGate = !isInteractive && breakable && breakable->Desc->BreakableType() == BreakableViewType::Gate;
    if (flag) flag->Spawn(*renderer->TagFlag, *target, isGate ? std::optional(targetPoint) : std::nullopt);
}

void InputRenderer::OnPlayerChanged(base::Ptr<CharacterHuman> player) {
    m_playerEvents.Clear();
    KeepFlagsOn(player ? base::Ptr<ITarget>(player->Target()) : nullptr);
    if (player) m_playerEvents.Add(player->EventChangeTarget, Method<&InputRenderer::OnPlayersTargetChanged>(this));
}

void InputRenderer::KeepFlagsOn(base::Ptr<ITarget> target) {
    for (const auto& flag : {_opponentFlag, _fireplaceFlag})
        if (flag) flag->KeepOnlyOn(target);
}
