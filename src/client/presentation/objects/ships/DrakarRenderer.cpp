/*
 * Shows the life of a ship by following the events of its logic. Bleeding or a change of health
 * lights the fire, LateTick then dissolves the sail, the figurehead and the burning renderer frame
 * by frame, and a break closes the interaction zone and schedules the sinking. The fire's state is
 * shared through m_startBurning and m_currentBurningTime. A ship that had broken before Init takes
 * the same path with isSynced, which skips to the final states. The flag controller works
 * separately and picks materials by team.
 */
#include "client/presentation/objects/ships/DrakarRenderer.h"

#include "app/assets/AssetProvider.h"
#include "app/utils/InitUtils.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"

using BX::Core::Engine::InitUtils;

DESCRIBE(DrakarRenderer, Base<ArenaObjectRenderer>, m_tagDrakkarHead, m_tagHealth, m_blinkColor, m_blinkTime,
         m_animation, m_burnEffect, m_smoke, m_burnSound, m_breakSound, m_sinkingDelay, m_interactiveZone,
         m_throwInMeOutlineAnimation, m_burnRenderer, m_burnSpeed, m_burnSail, m_burnSailSpeed, m_drakarFlagController)
DESCRIBE(DrakarFlagController, Base<engine::Component>, m_drakarRenderer, m_playerTeamFlag, m_enemyTeamFlag,
         m_playerTeamSail, m_enemyTeamSail, m_flag, m_sail)

void DrakarRenderer::OnCreated() {
    ArenaObjectRenderer::OnCreated();
    m_throwInMeOutlineAnimation.RemoveFromOutline(*this); // so that aiming at the ship doesn't play it
}

void DrakarRenderer::Init(ISceneObject& sceneObject) {
    ArenaObjectRenderer::Init(sceneObject);
    TagFlag = GetObject().FindInChildren("tag_flag");
    m_subscriptions.Add(Drakar()->EventBreak, Method<&DrakarRenderer::OnBreak>(this));
    m_subscriptions.Add(Drakar()->EventStartBleeding, Method<&DrakarRenderer::OnStartBleeding>(this));
    // Only fire hurts a ship. Players who join while it burns haven't seen the start.
    m_subscriptions.Add(Drakar()->HealthController->EventHealthChange,
                        [this](HealthController&, float, base::Ptr<const PunchInfo>) { OnStartBleeding(*Drakar()); });
    m_burnEffect.Init();
    m_smoke.Init();
    m_throwInMeOutlineAnimation.Init();
    m_drakarFlagController->Init();
    SetActiveInteractZone(true);
    // Has to come after SetActiveInteractZone(true), because Break closes the zone again.
    if (Drakar()->IsDestroyed) Break(/*isSynced*/ true); // it broke before this client joined
}

void DrakarRenderer::DeInit() {
    m_drakarFlagController->DeInit();
    m_throwInMeOutlineAnimation.DeInit();
    m_burnEffect.DeInit();
    m_smoke.DeInit();
    m_burnSound.Stop();
    m_subscriptions.Clear();
    ArenaObjectRenderer::DeInit();
}

void DrakarRenderer::SetActiveInteractZone(bool isActive) { m_interactiveZone->GetObject().SetActive(isActive); }

void DrakarRenderer::InstantiateHead() {
    const auto& owner = *GameProgram().Session()->PlayersGameplayInfo[Drakar()->AccountID];
    const auto head = AssetProvider::Instance().LoadSceneObject(
        "templates/objects/heads/head_" + base::ToLower(base::EnumText(owner.DrakkarHeadType)) + "_gen_" +
            base::ToText(owner.DrakarLevel, "D2"),
        LoadingParams::DefaultUnimportant, {.Parent = m_tagDrakkarHead, .WorldPositionStays = false});
    // Without a model, m_headParts isn't filled, and Burn simply has no figurehead to dissolve.
    if (!head) return;
    head->SetLocalScale({1, 1, 1});
    // Includes inactive renderers, so that parts which are turned off now are also dissolved by a
    // fire.
    m_headParts = head->GetAllInChildren<engine::Renderer>(engine::Inactive::Included);
}

// ---- Interaction

void DrakarRenderer::SetIndicationStates() {
    // The usual indicator gives way while the ship is under attack, when LateTick plays the
    // throwing outline instead.
    m_activeIndicationPair.ResetAnimation(Drakar()->IsValid() && ActiveIndicatorByDistanceToPlayer() &&
                                          !m_isUnderAttack);
}

void DrakarRenderer::LateTick() {
    const bool isUnderAttack = Drakar()->IsValid() && Drakar()->IsUnderAttack();
    // Stores the new state and compares it with the old one, so the outline is reset only on a
    // change and not in each frame.
    if (std::exchange(m_isUnderAttack, isUnderAttack) != isUnderAttack)
        m_throwInMeOutlineAnimation.ResetAnimation(isUnderAttack);
    if (m_startBurning) Burn();
}

// ---- Fire: a burning ship "bleeds", since it loses health all the time

void DrakarRenderer::OnStartBleeding(ZR_Core::World::Drakar&) {
    // This is called on each change of health. The burning time stays above 0 after Burn has
    // cleared m_startBurning, so later calls can't light a burnt-out ship again.
    if (m_startBurning || m_currentBurningTime > 0) return;
    m_burnEffect.PlayEffect();
    m_currentSmoke = m_smoke.PlayEffect();
    m_burnSound.TryPlay(*this, GetObject());
    m_startBurning = true;
}

// Samples the curves at the total burning time instead of adding up steps, so the result depends
// on the time alone, and a jump in time works too.
void DrakarRenderer::Burn() {
    m_currentBurningTime += engine::Time::FrameTime();
    const auto burn = [this](engine::Renderer& part, const engine::Curve& speed) {
        const float dissolved = speed.At(m_currentBurningTime);
        RendererUtils::SetBlockPropertyFloat(part, "_DissolveValue", dissolved);
        return dissolved >= 1;
    };
    // Evaluated before the condition below, so that the sail dissolves in each frame. Inside the
    // condition, after the &&, it would wait until the other renderer had burned completely.
    const bool isSailGone = burn(*m_burnSail, m_burnSailSpeed);
    for (const auto& part : m_headParts) burn(*part, m_burnSailSpeed); // otherwise, the figurehead would stay visible
    if (burn(*m_burnRenderer, m_burnSpeed) && isSailGone) m_startBurning = false;
}

/// Smoke that has already risen stays for a while.
void DrakarRenderer::EndSmoke() const {
    // There is no smoke if the ship was already broken at Init and never caught fire here.
    if (!m_currentSmoke || !m_currentSmoke->IsValid()) return;
    for (const auto& particles : m_currentSmoke->Source()->ParticleSystems()) particles->Stop();
}

// Taps end at once, but the sinking waits for m_sinkingDelay, also for a synced ship.
void DrakarRenderer::Break(bool isSynced) {
    SetActiveInteractZone(false);
    // Captures a handle and not `this`, because the renderer may be gone when the delay ends.
    BattleRenderer::Instance().DelayRendererController.AddAction(
        m_sinkingDelay, [self = engine::Handle<DrakarRenderer>(*this), isSynced] {
            if (self) self->Sink(isSynced);
        });
}
void DrakarRenderer::Sink(bool isSynced) {
    if (isSynced) { // it burned a long time ago
        // Makes the next LateTick call Burn with a time beyond 60 seconds. If the curves have
        // reached 1 by then, everything is dissolved in that single frame and Burn clears the flag
        // again.
        m_startBurning = true;
        m_currentBurningTime = 60;
    }
    m_animation->Play("drakkar_sinking");
    const auto sinking = m_animation->State("drakkar_sinking");
    // A synced ship starts at the end of the animation. If it lasts 4 seconds, that ship starts at
    // 4 and loses its fire with a delay of 0, while a ship that breaks now starts at 0 and burns
    // for 2 more seconds.
    sinking->Time = isSynced ? sinking->Length() : 0;
    BattleRenderer::Instance().DelayRendererController.AddAction(
        isSynced ? 0 : sinking->Length() / 2, [self = engine::Handle<DrakarRenderer>(*this)] {
            if (!self) return;
            self->m_burnEffect.StopEffects(); // the fire is under water now
            self->EndSmoke();
        });
    m_burnSound.Stop();
    // Players who joined later don't hear a break that happened before.
    if (!isSynced) m_breakSound.TryPlay(*this, GetObject());
}

// ---- Flag and sail

void DrakarFlagController::Init() {
    InitUtils::ValidateInit(*this);
    m_subscriptions.Add(GameProgram().Session()->EventLocalSessionInfoChanged,
                        Method<&DrakarFlagController::OnLocalSessionInfoChanged>(this));
    // The event only reports later changes, so the first colours have to be set by hand.
    OnLocalSessionInfoChanged();
}
void DrakarFlagController::DeInit() {
    m_subscriptions.Clear();
    InitUtils::ValidateDeInit(*this);
}
void DrakarFlagController::OnLocalSessionInfoChanged() {
    // Has to come first, because UpdateFlagColor reads the team flag that this sets.
    UpdateDrakarTeam();
    UpdateFlagColor();
}
void DrakarFlagController::UpdateDrakarTeam() {
    if (!m_drakarRenderer) return;
    // A host gets false without being asked for local player info, so it sees the enemy materials.
    // Without a renderer, the initial value of true stays.
    m_playerTeamDrakar = !GameProgram().IsHost() && GameProgram().Session()->GetLocalPlayerSessionInfo().TeamUID ==
                                                        m_drakarRenderer->Drakar()->TeamType;
}
void DrakarFlagController::UpdateFlagColor() {
    const auto setMaterial = [&](const auto& renderer, const auto& allyMaterial, const auto& enemyMaterial) {
        // Replaces the whole list with one material. If either of the two is missing, the renderer
        // keeps its own, so both teams look the same.
        if (allyMaterial && enemyMaterial) renderer->Materials = {m_playerTeamDrakar ? allyMaterial : enemyMaterial};
    };
    setMaterial(m_flag, m_playerTeamFlag, m_enemyTeamFlag);
    setMaterial(m_sail, m_playerTeamSail, m_enemyTeamSail);
}
