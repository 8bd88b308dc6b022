/*
 * Keeps three flags and the lock-on effects in step with the input controller for the length of a
 * battle. GameBegin loads the flags and subscribes to input events, whose handlers place a flag or
 * pass a new target to m_lockTargetsEffectOutline. Tick advances them while the battle runs, and
 * GameEnd undoes all of it. A change of player goes through OnPlayerChanged, which binds the
 * lock-on effects and the two target flags to the new character.
 */
#include "client/presentation/selection/InputRenderer.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "base/Unhandled.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "engine/template/Instantiate.h"
#include "game/battle/world/Breakables.h"

DESCRIBE(InputRenderer, Base<BX::Core::Engine::SceneSingleton>, _terrainFlagPath, _opponentFlagPath, _fireplaceFlagPath)

engine::Handle<Flag> InputRenderer::Load(const std::string& path, BattleController& battleController) const {
    // The Crash action is requested for a failed load, so the result is used without a null check.
    // The template must carry a Flag component.
    const auto object =
        BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(path, {.FailActionType = ::FailActionType::Crash});
    auto flag = object->Get<Flag>();
    flag->Init(battleController);
    return flag;
}

void InputRenderer::GameBegin(BattleController& battleController, InputController& inputController) {
    m_terrainFlag = Load(_terrainFlagPath, battleController);
    m_opponentFlag = Load(_opponentFlagPath, battleController);
    m_fireplaceFlag = Load(_fireplaceFlagPath, battleController);
    m_subscriptions.Add(inputController.EventSpawnTerrainFlag, [this](Vector3f point) {
        if (m_terrainFlag) m_terrainFlag->Spawn(point);
    });
    m_subscriptions.Add(inputController.EventLockOnTargetRenderer,
                        Method<&InputRenderer::OnLockOnTargetRenderer>(this));
    // The lambda adapts the signature: this event passes the new target by reference, while
    // ChangeTarget takes a pointer that may be null.
    m_subscriptions.Add(inputController.EventChangeTarget,
                        [this](Character& character, base::Ptr<ITarget> oldTarget, ITarget& newTarget) {
                            m_lockTargetsEffectOutline.ChangeTarget(character, oldTarget, &newTarget);
                        });
    m_subscriptions.Add(inputController.EventPlayerChanged, Method<&InputRenderer::OnPlayerChanged>(this));
    // The event reports only later changes, so a player who is already set is applied here. The
    // flags must be loaded by now, because OnPlayerChanged skips null ones.
    if (inputController.Player()) OnPlayerChanged(inputController.Player());
}

// Subscriptions go first, so that no input event reaches a flag that is being destroyed. DeInit
// calls this again after a battle that has already ended; the flags are null then and are skipped.
void InputRenderer::GameEnd() {
    m_subscriptions.Clear();
    m_lockTargetsEffectOutline.DeInit();
    for (auto* flag : {&m_fireplaceFlag, &m_opponentFlag, &m_terrainFlag}) {
        if (*flag) {
            (*flag)->DeInit();
            engine::Destroy((*flag)->GetObject());
        }
        *flag = nullptr;
    }
}

void InputRenderer::DeInit() {
    GameEnd();
    SceneSingleton::DeInit();
}

void InputRenderer::Tick() {
    const auto* battle = BattleRenderer::TryInstance();
    if (!battle || !battle->IsGameBegin()) return;
    base::Unhandled::RunVisual([this] {
        for (const auto& flag : {m_terrainFlag, m_opponentFlag, m_fireplaceFlag})
            if (flag) flag->Tick();
        m_lockTargetsEffectOutline.Tick();
    });
}

void InputRenderer::OnPlayerChanged(base::Ptr<CharacterHuman> player) {
    // Without this, the subscriptions to the previous character would stay next to the new ones,
    // and its target would stay marked.
    m_lockTargetsEffectOutline.DeInit();
    if (player) m_lockTargetsEffectOutline.Init(*player);
    for (const auto& flag : {m_opponentFlag, m_fireplaceFlag})
        if (flag) flag->SetPlayer(player);
}

void InputRenderer::OnLockOnTargetRenderer(IRendererTarget& renderer, Vector3f targetPoint) {
    const auto* targetRenderer = dynamic_cast<const RendererITarget*>(&renderer);
    if (!targetRenderer || !targetRenderer->TagFlag) return;
    ITarget& target = *renderer.Target();
    const bool isObject = target.TargetType() == TargetType::InteractivObject;
    // A usable object gets m_fireplaceFlag and any other target m_opponentFlag. A gate passes
    // targetPoint along, so its flag appears at that point; the others pass nullopt and the flag
    // sits at TagFlag.
    const auto& flag = isObject ? m_fireplaceFlag : m_opponentFlag;
    const bool isGate = dynamic_cast<const ZR_Core::World::BreakableGate*>(&target); // the flag marks where it is hit
    if (flag) flag->Spawn(targetRenderer->TagFlag, target, isGate ? std::optional(targetPoint) : std::nullopt);
}
