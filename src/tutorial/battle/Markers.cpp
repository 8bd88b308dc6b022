#include "tutorial/battle/Markers.h"

#include "base/Describe.h"
#include "client/hud/feed/TutorialMessageContainerTarget.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "core/diagnostics/Guards.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "tutorial/steps/Arrows.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "ui/boards/MessageBoardPanel.h"
#include "ui/locks/TutorialTargets.h"
#include "ui/panels/IPanelContainer.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/ZRPanel.h"

// Steps for markers and arrows, for how characters are displayed, and for waiting until something is shown.

// ---- Markers in the arena

DESCRIBE(BattleMarkerTutorialAction, Base<OverrideStep>, m_marker, m_mayAlreadyBeCompleted)

void BattleMarkerTutorialAction::Apply() {
    if (m_mayAlreadyBeCompleted && IsAlreadyCompleted()) return StartHide();
    if (!m_marker) return;
    m_marker->Attach(GetTag());
    m_marker->SetActive(true);
}

void BattleMarkerTutorialAction::Revert() {
    if (!m_marker) return;
    m_marker->SetActive(false);
    m_marker->SetParent(GetObject());
}

class PointMarkerTutorialAction final : public BattleMarkerTutorialAction {
public:
    engine::Handle<engine::SceneObject> GetTag() const override { return m_point; }
    BXList<Vector3f> GetPositions() const override { return {m_point->Position()}; }
    RECORD(PointMarkerTutorialAction)

private:
    engine::Handle<engine::SceneObject> m_point;
};
DESCRIBE(PointMarkerTutorialAction, Base<BattleMarkerTutorialAction>, m_point)

/// Places a marker above a character's head. The marker isn't attached to the character, because characters are
/// disabled while they are out of sight, and the marker has to show the player where to look.
class CharacterMarkerTutorialAction final : public BattleMarkerTutorialAction {
public:
    engine::Handle<engine::SceneObject> GetTag() const override { return nullptr; }
    BXList<Vector3f> GetPositions() const override {
        const auto body = m_container->CharacterRenderer();
        const Vector3f flag = body->TagFlag->Position();
        if (body->TagFlag->IsActiveInHierarchy()) return {flag};
        // The disabled body doesn't follow the character.
        return {body->GetActualPosition() + flag - body->GetObject().Position()};
    }
    RECORD(CharacterMarkerTutorialAction)

private:
    void Apply() override {
        BattleMarkerTutorialAction::Apply();
        TickShown();
    }
    void TickShown() override {
        if (m_marker && m_container->CharacterRenderer()) m_marker->SetPosition(GetPositions()[0]);
    }

    TutorialCharacter m_container;
};
DESCRIBE(CharacterMarkerTutorialAction, Base<BattleMarkerTutorialAction>, m_container)

/// Marks all objects of the current objective.
class MinimapTaskMarkerTutorialAction final : public BattleMarkerTutorialAction {
public:
    engine::Handle<engine::SceneObject> GetTag() const override { return nullptr; }
    BXList<Vector3f> GetPositions() const override {
        BXList<Vector3f> positions;
        for (const auto& [object, position] : m_positions) positions.Add(position);
        return positions;
    }
    RECORD(MinimapTaskMarkerTutorialAction)

private:
    void Apply() override {
        BattleMarkerTutorialAction::Apply();
        if (!IsShown()) return; // already completed
        m_isSubscribed = true;
        Tasks().StartSceneObjectCollection(Method<&MinimapTaskMarkerTutorialAction::Add>(this),
                                           Method<&MinimapTaskMarkerTutorialAction::Remove>(this));
    }
    void Revert() override {
        if (std::exchange(m_isSubscribed, false))
            Tasks().StopSceneObjectCollection(Method<&MinimapTaskMarkerTutorialAction::Add>(this),
                                              Method<&MinimapTaskMarkerTutorialAction::Remove>(this));
        BattleMarkerTutorialAction::Revert();
    }
    static ZR_Client::MinimapTasks::MinimapTaskController& Tasks() {
        return BattleRenderer::Instance().MinimapTaskController();
    }
    void Add(ISceneObject& object, bool) { m_positions.Set(&object, object.Position()); }
    void Remove(ISceneObject& object, bool) { m_positions.Remove(&object); }

    BXDictionary<base::Ptr<ISceneObject>, Vector3f> m_positions;
    bool m_isSubscribed = false;
};
DESCRIBE(MinimapTaskMarkerTutorialAction, Base<BattleMarkerTutorialAction>)

/// Draws a path on the ground to the nearest of the listed markers that are shown.
class PathDrawerTutorialAction final : public TutorialActionWithHideSettings {
public:
    void FinishHide() override {
        if (BattleRenderer::TryInstance()) Destinations().Clear();
        TutorialActionWithHideSettings::FinishHide();
    }
    RECORD(PathDrawerTutorialAction)

private:
    void TickShown() override {
        BXList<Vector3f>& destinations = Destinations();
        destinations.Clear();
        for (const auto& marker : m_finishMarkers)
            if (marker->IsShown()) destinations.AddRange(marker->GetPositions());
    }
    static BXList<Vector3f>& Destinations() {
        return BattleRenderer::Instance().PathDrawerController().FinishPositions;
    }

    BXList<engine::Handle<BattleMarkerTutorialAction>> m_finishMarkers;
};
DESCRIBE(PathDrawerTutorialAction, Base<TutorialActionWithHideSettings>, m_finishMarkers)

/// Returns a point on the screen near `target` where the arrow doesn't cover counters, texts or buttons. `offset` is
/// the target's position relative to the camera.
static Vector2f FindFreePosition(Vector3f target, Vector3f offset, float aspect) {
    constexpr float SideMargin = 0.07f, DefaultHeight = 0.69f; // in screen heights, like all constants here
    const float left = target.X * aspect, right = aspect - left;
    if (offset.Z <= 0 || left < SideMargin || right < SideMargin)
        return {offset.X < 0 ? SideMargin / aspect : 1 - SideMargin / aspect, DefaultHeight};
    constexpr float TextsWidth = 0.86f, BelowTexts = 0.64f, ButtonsWidth = 0.42f, AboveButtons = 0.48f;
    if (right < ButtonsWidth && target.Y < AboveButtons) return {target.X, DefaultHeight};
    return {target.X, std::clamp(target.Y, 0.2f, left < TextsWidth ? BelowTexts : 0.82f)};
}

/// An arrow in the arena. It grows with the distance, so that it is visible from everywhere. If its target is out of
/// view, the arrow is placed at the edge of the screen and points towards the target.
class BattleTutorialArrow final : public TutorialArrow {
    engine::Handle<engine::Camera> GetMainCamera() const override { return CallIfRegistered(&IBattleView::MainCamera); }
    void OnStarted() override { m_localPosition = GetObject().LocalPosition(); }
    void UpdateCamera() override {
        GetObject().SetLocalPosition(m_localPosition);
        TutorialArrow::UpdateCamera();
        const auto camera = GetMainCamera();
        if (!m_constantScale || !camera) return;
        const auto session = GameProgram().Session();
        if (session && IsAnyFinish(session->SessionState())) // don't cover the victory scene
            return GetObject().SetLocalScale(Vector3f::zero);
        const auto distance = [&] {
            return Vector3f::Distance(GetObject().Position(), camera->GetObject().Position());
        };
        if (distance() > m_hideAfterDistance) return GetObject().SetLocalScale(Vector3f::zero);
        KeepInSight(*camera);
        const float fraction = (distance() - m_minDistance) / (m_maxDistance - m_minDistance);
        GetObject().SetLocalScale(Vector3f::Lerp(m_minScale, m_maxScale, fraction));
    }
    void KeepInSight(const engine::Camera& camera) const {
        const Vector3f goal = GetObject().Position(), offset = camera.GetObject().PointToLocal(goal);
        const Vector3f viewportPosition = camera.WorldToViewport(goal);
        const Vector2f freePosition = FindFreePosition(viewportPosition, offset, camera.Aspect());
        if (freePosition.X == viewportPosition.X && freePosition.Y == viewportPosition.Y) return;
        const Vector3f position = camera.ViewportToWorld({freePosition.X, freePosition.Y, m_minDistance});
        const bool isBeside = freePosition.X != viewportPosition.X;
        const auto markedObject = GetObject().Parent(); // the arrow normally floats above it
        const float height = markedObject ? camera.WorldToViewport(markedObject->Position()).Y : viewportPosition.Y;
        const Vector3f tip = isBeside ? Vector3f::right * offset.X : Vector3f::up * (height - freePosition.Y);
        GetObject().SetPosition(position);
        // The picture shows an arrow that points down, so its upper side is opposite to the tip.
        GetObject().LookAlong(-camera.GetObject().Forward(), camera.GetObject().DirectionToWorld(-tip));
    }
    RECORD(BattleTutorialArrow)

private:
    bool m_constantScale = true; // looks equally large from any distance
    Vector3f m_minScale{1, 1, 1}, m_maxScale{3, 3, 3};
    float m_minDistance = 0.5f, m_maxDistance = 10;
    float m_hideAfterDistance = std::numeric_limits<float>::max();
    Vector3f m_localPosition;
};
DESCRIBE(BattleTutorialArrow, Base<TutorialArrow>, m_constantScale, m_minScale, m_maxScale, m_minDistance,
         m_maxDistance, m_hideAfterDistance)

/// Shows one of two objects, depending on whether the player has a building.
class BattleTutorialDisableBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override {
        const bool* const found =
            Session().LocalPlayerGameplayInfo().BuildingAvailability.Find(int32_t(_buildingTypeToEnable));
        SetActive(!found || *found); // unlisted buildings are available
    }
    void OnDeInit() override { SetActive(true); }
    void SetActive(bool isActive) {
        if (_enabledDummy) _enabledDummy->SetActive(isActive);
        if (_disabledDummy) _disabledDummy->SetActive(!isActive);
    }
    RECORD(BattleTutorialDisableBehaviour)

private:
    engine::Handle<engine::SceneObject> _enabledDummy, _disabledDummy;
    VillageBuildingType _buildingTypeToEnable = VillageBuildingType::Smithy;
};
DESCRIBE(BattleTutorialDisableBehaviour, Base<UIBehaviourBase>, _enabledDummy, _disabledDummy, _buildingTypeToEnable)

// ---- Arrows at widgets, found by key

/// Points an arrow at a widget or a building while it is visible.
class MarkerTutorialAction : public TutorialActionWithHideSettings {
public:
    RECORD(MarkerTutorialAction)

protected:
    /// Evaluated when the step is shown.
    virtual std::string Key() const { return m_key; }

private:
    void OnShown() override {
        const std::string key = Key();
        m_shownKeys.Track<TutorialMarkerTarget>(
            key,
            [this, key](const auto& target) {
                BX::Core::ReferenceTypeGuard::ShouldNotBeNull(target, {}, "Target not found for key " + key + "!");
                _markerTarget = target;
                UpdateArrow();
            },
            [this] {
                _markerTarget = nullptr;
                m_arrow->SetActive(false);
            });
    }
    void TickShown() override {
        if (_markerTarget) UpdateArrow();
    }
    void Release() override { _markerTarget = nullptr; }
    void UpdateArrow() const {
        m_arrow->SetActive(CanPointAt(*_markerTarget->Tag()));
        m_arrow->SetPosition(_markerTarget->Tag()->Position());
    }

    std::string m_key;
    engine::Handle<engine::SceneObject> m_arrow;
    engine::Handle<TutorialMarkerTarget> _markerTarget;
};
DESCRIBE(MarkerTutorialAction, Base<TutorialActionWithHideSettings>, m_key, m_arrow)

/// Part of the key depends on the state of the game.
class MarkerCombineKeyTutorialAction final : public MarkerTutorialAction {
    std::string Key() const override { return MarkerTutorialAction::Key() + _tutorialKey->Key(); }
    RECORD(MarkerCombineKeyTutorialAction)

private:
    engine::Handle<TutorialKeyBase> _tutorialKey;
};
DESCRIBE(MarkerCombineKeyTutorialAction, Base<MarkerTutorialAction>, _tutorialKey)

// ---- How characters are displayed

/// Makes a character visible from any distance or, if m_visible is false, only from nearby, as usual.
class ForceRenderVisibleTutorialAction final : public InstantStep {
    void Do() override { m_respawnContainer->Character()->ForceDetected = m_visible; }
    RECORD(ForceRenderVisibleTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
    bool m_visible = true;
};
DESCRIBE(ForceRenderVisibleTutorialAction, Base<InstantStep>, m_respawnContainer, m_visible)

/// Keeps the character's body after its death.
class NotHideRendererTutorialAction final : public InstantStep {
    void Do() override { m_respawnContainer->CharacterRenderer()->NotHideRendererAfterDead = true; }
    RECORD(NotHideRendererTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
};
DESCRIBE(NotHideRendererTutorialAction, Base<InstantStep>, m_respawnContainer)

/// Always updates the character's model, even while it is out of sight.
class ForceUpdateRendererTutorialAction final : public TutorialActionWithHideSettings {
    void TickShown() override {
        const auto renderer = _target->CharacterRenderer();
        if (!renderer || !_target->Character()->IsValid()) return;
        renderer->GetTransform().SetPosition(renderer->GetActualPosition());
        renderer->GetTransform().SetRotation(_target->Character()->Rotation());
    }
    RECORD(ForceUpdateRendererTutorialAction)

private:
    TutorialCharacter _target;
};
DESCRIBE(ForceUpdateRendererTutorialAction, Base<TutorialActionWithHideSettings>, _target)

/// Gradually slows down a character's animation until it freezes.
class StopRendererAnimationTutorialAction final : public TutorialActionWithHideSettings {
    void OnShowing() override {
        _currentSpeed = 1;
        auto& body = _targetContainer->CharacterHuman()->Locomotion();
        m_shownSubscriptions.Add(body.EventTaskStarted,
                                 [this](CharacterHuman&, CharacterTask& task) { task.SetSpeed(_currentSpeed); });
        m_shownSubscriptions.Add(body.EventTaskEnded, [](CharacterHuman&, CharacterTask& task) { task.SetSpeed(1); });
        if (const auto renderer = _targetContainer->CharacterRenderer()) renderer->HeadLookPaused = true;
    }
    void TickShown() override {
        _currentSpeed = std::max(0.0f, _currentSpeed - TimeManager::DeltaTime / _smoothTime);
        SetSpeed(_currentSpeed);
    }
    void Release() override {
        if (const auto renderer = _targetContainer->CharacterRenderer()) renderer->HeadLookPaused = false;
        SetSpeed(1);
    }
    RECORD(StopRendererAnimationTutorialAction)

private:
    /// Sets the speed of the current action.
    void SetSpeed(float speed) const {
        const auto fighter = _targetContainer->CharacterHuman();
        if (const auto task = fighter ? fighter->Locomotion().TaskDispatcher().GetCurrentTask() : nullptr)
            task->SetSpeed(speed);
    }

    TutorialCharacter _targetContainer;
    float _smoothTime = 0.5f; // seconds
    float _currentSpeed = 1;
};
DESCRIBE(StopRendererAnimationTutorialAction, Base<TutorialActionWithHideSettings>, _targetContainer, _smoothTime)

// ---- Waiting until something is shown

/// Waits for a battle message.
class WaitHUDMessageTutorialAction final : public TutorialAction {
    void OnShown() override {
        const auto container = TutorialKeyTracker::Find<TutorialMessageContainerTarget>(m_containerKey).Container();
        m_shownSubscriptions.Add(container->EventMessageCreated, [this](HUDMessageContainer&, HUDMessage& message) {
            if (message.MessageType() != m_messageType) return;
            m_shownSubscriptions.Add(message.EventStateChanged, [this](HUDMessage& changed) {
                if (changed.CurrentState() == m_messageState) StartHide();
            });
        });
    }
    RECORD(WaitHUDMessageTutorialAction)

private:
    std::string m_containerKey;
    HUDMessageType m_messageType{};
    HUDMessage::State m_messageState{};
};
DESCRIBE(WaitHUDMessageTutorialAction, Base<TutorialAction>, m_containerKey, m_messageType, m_messageState)

/// Calls OnPanel for each panel that is already open or opens later. If m_isWaitOpen is false, calls it for each panel
/// that closes instead.
class WaitForPanels : public TutorialAction {
public:
    RECORD(WaitForPanels)

protected:
    virtual void OnPanel(const Panel& panel) = 0;

private:
    using Container = PanelContainerRegistrator::Container;

    void OnShown() override {
        m_isSubscribed = true;
        PanelContainerRegistrator::Instance().StartContainersCollection(Method<&WaitForPanels::SubscribeTo>(this),
                                                                        Method<&WaitForPanels::UnsubscribeFrom>(this));
    }
    void Release() override {
        // False from now on, because ending the subscription calls OnHide for the panels that are still open.
        if (std::exchange(m_isSubscribed, false))
            PanelContainerRegistrator::Instance().StopContainersCollection(
                Method<&WaitForPanels::SubscribeTo>(this), Method<&WaitForPanels::UnsubscribeFrom>(this));
    }
    void SubscribeTo(Container container) {
        if (m_isSubscribed) // false if a panel in an earlier container has already ended the step
            container->StartShowedPanelCollection(Method<&WaitForPanels::OnShow>(this),
                                                  Method<&WaitForPanels::OnHide>(this));
    }
    void UnsubscribeFrom(Container container) {
        container->StopShowedPanelCollection(Method<&WaitForPanels::OnShow>(this),
                                             Method<&WaitForPanels::OnHide>(this));
    }
    void OnShow(IPanelContainer&, Panel& panel) {
        if (m_isSubscribed && m_isWaitOpen) OnPanel(panel);
    }
    void OnHide(IPanelContainer&, Panel& panel) {
        if (m_isSubscribed && !m_isWaitOpen) OnPanel(panel);
    }

    bool m_isWaitOpen = true;
    bool m_isSubscribed = false;
};
DESCRIBE(WaitForPanels, Base<TutorialAction>, m_isWaitOpen)

class WaitPanelTutorialAction final : public WaitForPanels {
    void OnPanel(const Panel& panel) override {
        const auto* const screen = dynamic_cast<const ZRPanel*>(&panel);
        if (screen && screen->PanelType() == m_type) StartHide();
    }
    RECORD(WaitPanelTutorialAction)

private:
    PanelType m_type = PanelType::VillageSubpanels;
};
DESCRIBE(WaitPanelTutorialAction, Base<WaitForPanels>, m_type)

/// Waits for any message board. The step ends one frame later, when the board has finished its own work.
class WaitMessageBoardTutorialAction final : public WaitForPanels {
    void OnPanel(const Panel& panel) override {
        if (dynamic_cast<const MessageBoardPanel*>(&panel)) m_needStartHide = true;
    }
    void TickShown() override {
        if (std::exchange(m_needStartHide, false)) StartHide();
    }
    RECORD(WaitMessageBoardTutorialAction)

private:
    bool m_needStartHide = false;
};
DESCRIBE(WaitMessageBoardTutorialAction, Base<WaitForPanels>)
