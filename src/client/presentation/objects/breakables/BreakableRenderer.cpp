/*
 * Keeps the model of a breakable in step with its durability. A hit that changes the durability
 * goes from OnTakeHit through the virtual OnDamaged to UpdateStage, which picks the stage object
 * to show, and then plays a clip, an effect and a sound. While the battle is syncing, the model
 * still changes but these are left out. The gate adds a pulsing glow, bubbles for hits by the
 * local player, and clips that open and close it together with its collider.
 */
#include "client/presentation/objects/breakables/BreakableRenderer.h"

#include "arena/scenario/ScenePoints.h"
#include "base/Describe.h"
#include "client/presentation/battle/IStuckWeapon.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/RandomUtils.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHuman.h"

DESCRIBE(BreakableRenderer, Base<ArenaObjectRenderer>, m_tagHealthBar, m_tagFlag, m_blinkTime, m_blinkColor,
         m_animation, m_onTakeHitClip, m_breakStages, m_takeHitEffect, m_takeHitSound, m_breakEffect, m_breakSound)
DESCRIBE(BreakableGateRenderer, Base<BreakableRenderer>, m_openClip, m_closeClip, m_punchBubbleEffects,
         m_hitsNumberToShowBubble, m_distBlinkColor, m_distBlinkTime)

void BreakableRenderer::Init(ISceneObject& sceneObject) {
    ArenaObjectRenderer::Init(sceneObject);
    TagFlag = m_tagFlag;
    // Read before the subscriptions and UpdateStage, which both compare against it.
    m_durability = BreakableBase()->Durability;
    m_subscriptions.Add(BreakableBase()->EventBreak, Method<&BreakableRenderer::OnBreak>(this));
    m_subscriptions.Add(BreakableBase()->EventTakeHit, Method<&BreakableRenderer::OnTakeHit>(this));
    for (const auto& stage : m_breakStages) stage->SetActive(false);
    // UpdateStage can return without choosing a stage, so the first one is shown beforehand to
    // make sure that there is a current stage object.
    ShowStage(0);
    UpdateStage();
    m_takeHitEffect.TryInit();
    m_breakEffect.TryInit();
}

void BreakableRenderer::DeInit() {
    m_breakEffect.TryDeInit();
    m_takeHitEffect.TryDeInit();
    m_subscriptions.Clear();
    ArenaObjectRenderer::DeInit();
}

// ---- Damage

/// Ignores repeated events: the logic reports hits twice.
void BreakableRenderer::OnTakeHit(ZR_Core::Punch::Punchable&, base::Ptr<const PunchInfo> punch) {
    // If the durability drops from 3 to 2, the first event stores 2 and calls OnDamaged; the
    // repeated event finds 2 already stored and does nothing.
    const int32_t durability = BreakableBase()->Durability;
    if (std::exchange(m_durability, durability) != durability) OnDamaged(punch);
}

void BreakableRenderer::OnDamaged(base::Ptr<const PunchInfo>) {
    UpdateStage();
    if (GameProgram().BattleController()->IsSyncing) return;
    if (m_animation && m_onTakeHitClip) m_animation->Play(m_onTakeHitClip->Name());
    m_takeHitEffect.TryPlayEffect();
    m_takeHitSound.TryPlay(*this, GetObject());
}

void BreakableRenderer::UpdateStage() {
    const auto* const point = dynamic_cast<const BreakablePoint*>(BreakableBase()->Desc.Get());
    if (!point) return;
    const BXList<int32_t>& levels = point->DestroyLevels(); // the maximum durability for each stage, the highest first
    // Searches from the lowest level up for the first one that is not below the durability. With
    // levels 10, 6, 3 and durability 5, level 3 is too low and level 6 fits, so stage 1 is shown.
    int32_t stage = levels.Count() - 1;
    while (stage >= 0 && levels[stage] < m_durability) stage--;
    // No level fits if the list is empty or the durability is above the highest level; the current
    // stage then stays.
    if (stage < 0) return;
    if (stage >= m_breakStages.Count()) {
        BX::Core::Assert::Throw("There are more destroy levels than number of actual templates"); // only logs
        stage = m_breakStages.Count() - 1;
    }
    ShowStage(stage);
}

void BreakableRenderer::ShowStage(int32_t stage) {
    if (m_currentStageObject) m_currentStageObject->SetActive(false);
    m_currentStageObject = m_breakStages[stage];
    m_currentStageObject->SetActive(true);
    // The blink and the glow work on this list, so it has to follow the visible stage.
    SetRenderers(m_currentStageObject->GetAllInChildren<engine::Renderer>());
}

void BreakableRenderer::OnBreak(ZR_Core::World::BreakableBase&, const PunchInfo&) {
    // Comes before the syncing check, because weapons have to be released even when the effects
    // are left out.
    DropWeapons();
    if (GameProgram().BattleController()->IsSyncing) return;
    m_breakEffect.TryPlayEffect();
    m_breakSound.TryPlay(*this, GetObject());
}

void BreakableRenderer::DropWeapons() {
    // Inactive objects are included, so weapons under a hidden stage are found too.
    for (const auto& weapon : GetObject().GetAllInChildren<IStuckWeapon>(engine::Inactive::Included)) {
        // Moves the weapon one level up, so that it no longer depends on this object being active
        // or existing.
        dynamic_cast<engine::Component&>(*weapon).GetObject().SetParent(GetObject().Parent());
        weapon->SetDetachedPhysics(/*isStuck*/ false); // it falls down
    }
}

// ---- Gates

void BreakableGateRenderer::Init(ISceneObject& sceneObject) {
    BreakableRenderer::Init(sceneObject);
    for (GraphicEffect& bubble : m_punchBubbleEffects) bubble.Init();
}
void BreakableGateRenderer::DeInit() {
    // Also covers a gate that is removed without having been broken, for which OnBreak never ran.
    DropWeapons();
    for (GraphicEffect& bubble : m_punchBubbleEffects) bubble.DeInit();
    BreakableRenderer::DeInit();
}

void BreakableGateRenderer::Tick(Vector3f position, base::Ptr<Character> player) {
    if (ActiveIndication()) ShowIndication();
    BreakableRenderer::Tick(position, player);
}
void BreakableGateRenderer::SetIndicationStates() {
    BreakableRenderer::SetIndicationStates();
    SetActiveIndication(ActiveIndicatorByDistanceToPlayer());
}
void BreakableGateRenderer::SetActiveIndication(bool isActive) {
    // Needed when switching off too: SetActive has reset the colour to the start colour, and
    // ShowIndication writes it to the renderers, which clears the glow.
    if (m_pulse.SetActive(isActive)) ShowIndication();
}
void BreakableGateRenderer::ShowIndication() {
    m_pulse.Tick(m_distBlinkColor, m_distBlinkTime);
    // The pulse keeps advancing during a blink, but its colour is not written, so the two do not
    // overwrite each other.
    if (!BlinkActive) m_pulse.Apply(Renderers());
}

/// The bubbles, starbursts as in comics, only appear after hits by the local player.
void BreakableGateRenderer::OnDamaged(base::Ptr<const PunchInfo> punch) {
    BreakableRenderer::OnDamaged(punch);
    const auto player = GameProgram().Session()->GetLocalPlayer();
    if (m_punchBubbleEffects.empty() || !punch || !player || !punch->IsAttacker(*player)) return;
    // With the value 2, the first two hits are only counted and the third shows a bubble; then the
    // count starts again.
    if (m_hitsSinceLastBubbleShow++ < m_hitsNumberToShowBubble) return;
    m_hitsSinceLastBubbleShow = 0;
    const auto findNearestTag = [&](const BXList<GraphicEffect::Tag>& tags) {
        // Squared distances give the same order as real ones. Without tags, a default tag is
        // returned instead of dereferencing the end.
        const auto nearest = std::ranges::min_element(
            tags, {}, [&](const auto& tag) { return Vector3f::SqrMagnitude(tag->Position() - player->Position()); });
        return nearest == tags.end() ? GraphicEffect::Tag() : *nearest;
    };
    m_punchBubbleEffects[BX::Core::RandomUtils::GetRandomNumber(0, m_punchBubbleEffects.Count())].PlayEffect(
        findNearestTag);
}

void BreakableGateRenderer::MoveGate(const base::Ref<engine::AnimationClip>& clip, bool isOpen) {
    m_animation->Play(clip->Name());
    // The collider is switched when the clip starts, not when it ends. Without a scene there is no
    // collider object, and only the clip plays.
    if (const auto body = ColliderObjectOf(*BreakableBase())) body->SetActive(!isOpen);
}
