/*
 * Keeps the markers on the minimap in step with the battle. A marker for a rendered object is
 * bound by PostInit() and released by PreDeInit(); in between, events, Tick() and UpdateMarker()
 * carry the object's state over to it. Signs are instead shown and hidden by their setters, with
 * null meaning hide. Markers are placed through UpdatePosition(), which does nothing without a
 * Map, and turned through UpdateRotation(), which relies on the camera rotation cached by
 * UpdateCameraRotation().
 */
#include "client/hud/minimap/MinimapMarkers.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/minimap/UIMinimap.h"
#include "client/presentation/camera/CameraManager.h"
#include "core/math/Rotation.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/data/balance/BattleBalance.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"
#include "ui/manager/UIManager.h"

DESCRIBE(MinimapRenderer, Base<engine::Component>, m_collider)
DESCRIBE(UIMinimapBase, Base<UIBehaviourBase>, m_viewHolder)
DESCRIBE(UIMinimapRendererObject, Base<UIMinimapBase>, m_identityRotation)
DESCRIBE(UIMinimapCharacter, Base<UIMinimapRendererObject>, m_fireSceneObject, m_fireAlert, m_battleCommandAlert,
         m_thorHammerSceneObject)
DESCRIBE(UIMinimapAlly, Base<UIMinimapCharacter>, _nameLabel)
DESCRIBE(UIMinimapDrakar, Base<UIMinimapRendererObject>, m_allyTeamRenderer, m_enemyTeamRenderer)
DESCRIBE(UIMinimapFireplace, Base<UIMinimapRendererObject>, m_burningIcon, m_notBurningIcon)
DESCRIBE(UIMinimapKeyGate, Base<UIMinimapRendererObject>, m_openedGateIcon, m_closedGateIcon)
DESCRIBE(UIMinimapControlPoint, Base<UIMinimapRendererObject>, _icon)
DESCRIBE(UIMinimapSign, Base<UIMinimapBase>)
DESCRIBE(UIMinimapAction, Base<UIMinimapSign>)
DESCRIBE(UIMinimapTaskEffect, Base<UIMinimapSign>)

Vector3f MinimapRenderer::GetNearestValidPosition(Vector3f position) const {
    // Only X and Z are limited. On a map from -50 to 50 in both, (70, 3, -20) becomes (50, 3,
    // -20).
    const engine::Bounds box = m_collider->Box();
    const Vector3f low = box.Min(), high = box.Max();
    return {std::clamp(position.X, low.X, high.X), position.Y, std::clamp(position.Z, low.Z, high.Z)};
}

// ---- The base of all markers

engine::SceneObject& UIMinimapBase::Camera() { return UIManager::Instance().MinimapCamera()->GetObject(); }

void UIMinimapBase::OnInit() {
    // Sets flag and object together, because SetEnableViewHolder() acts only when the flag changes
    // and needs both to agree.
    m_viewHolder->SetActive(m_isVisible = false);
    UpdateCameraRotation();
}

void UIMinimapBase::SetEnableViewHolder(bool isVisible) {
    if (std::exchange(m_isVisible, isVisible) != isVisible) m_viewHolder->SetActive(isVisible);
}

void UIMinimapBase::UpdateCameraRotation() {
    m_cameraRotation = Camera().Rotation();
    m_cameraRotationCorrected = BX::Core::FromEulerAngles({0, -Camera().EulerAngles().Y, 0}) * m_cameraRotation;
}
void UIMinimapBase::UpdatePosition(Vector3f position) {
    if (Map) GetObject().SetPosition(Map->GetNearestValidPosition(position));
}
void UIMinimapBase::UpdateRotation(Quaternion rotation, bool identity) {
    // Using the corrected rotation keeps the camera's heading out of the marker: an object turned
    // by 90 degrees under a camera turned by 30 ends up at 90, not 120.
    GetObject().SetRotation(identity ? m_cameraRotation : rotation * m_cameraRotationCorrected);
}

// ---- Objects with a renderer

void UIMinimapRendererObject::PostInit(engine::Component& renderer, UIMinimap& minimap) {
    // The renderer and Map must be set before UpdateMarker(), which can't place the marker without
    // them. The marker is shown only afterwards, so it doesn't appear at its previous place.
    m_renderer = renderer;
    Map = minimap.Map();
    UpdateMarker();
    SetEnableViewHolder(true);
}
void UIMinimapRendererObject::PreDeInit() {
    m_objectSubscriptions.Clear();
    SetEnableViewHolder(false);
    m_renderer = nullptr;
    Map = nullptr;
}
void UIMinimapRendererObject::UpdateMarker() {
    if (!m_renderer) return;
    UpdatePosition(m_renderer->GetObject().Position());
    UpdateRotation(m_renderer->GetObject().Rotation(), m_identityRotation);
}

// ---- Characters

TeamType UIMinimapCharacter::TeamUID() { return LocalTeam(); }

void UIMinimapCharacter::OnInit() {
    UIMinimapRendererObject::OnInit();
    const int32_t distance = GameProgram().BattleSettings()->DrakarDetectDistance;
    _drakarDetectDistanceSqr = float(distance * distance);
    // The offsets are read once, before PlaceBeside() starts to overwrite the objects' positions;
    // read later, they would already include the camera's rotation.
    if (m_fireSceneObject) _localFirePosition = m_fireSceneObject->LocalPosition();
    if (!m_thorHammerSceneObject) return;
    _localThorHammerPosition = m_thorHammerSceneObject->LocalPosition();
    m_thorHammerSceneObject->SetActive(false);
}

void UIMinimapCharacter::PostInit(engine::Component& renderer, UIMinimap& minimap) {
    UIMinimapRendererObject::PostInit(renderer, minimap);
    // A cast of a reference throws std::bad_cast for a renderer of another type, so only
    // characters may be bound here.
    CharacterRenderer = dynamic_cast<::CharacterRenderer&>(renderer);
    _character = &CharacterRenderer->Character();
    m_objectSubscriptions.Add(_character->EventAttachWeapon, [this](CharacterHuman&, Weapon& weapon, bool) {
        SetActiveFireSceneObject(weapon.IsTorch());
    });
    // The event reports only later changes, so the present state is read here; the hammer below is
    // handled in the same way.
    SetActiveFireSceneObject(_character->HasTorch());
    m_objectSubscriptions.Add(
        _character->EventCharacterEffectChanged, [this](Punchable&, CharacterEffect& effect, bool isAdded) {
            if (m_thorHammerSceneObject && effect.CharacterEffectType() == CharacterEffectType::ThorHammerAura)
                m_thorHammerSceneObject->SetActive(isAdded);
        });
    if (m_thorHammerSceneObject)
        m_thorHammerSceneObject->SetActive(_character->HasEffect(CharacterEffectType::ThorHammerAura));
    // Needed because the base's PostInit() has shown the marker unconditionally, even for a dead
    // or undetected character.
    UpdateVisibility();
    UpdateCommandAlertAnimation();
}

void UIMinimapCharacter::PreDeInit() {
    CharacterRenderer = nullptr;
    _character = nullptr;
    // The base goes last, and the cleared _character then keeps UpdateVisibility() from showing
    // the marker again in a later Tick().
    UIMinimapRendererObject::PreDeInit();
}

void UIMinimapCharacter::SetActiveFireSceneObject(bool isActive) {
    if (m_fireSceneObject) m_fireSceneObject->SetActive(isActive);
}

void UIMinimapCharacter::UpdateVisibility() {
    // Detected() is tested as a set of bits: for team 2, a value of 3 passes (3 & 2 = 2) and a
    // value of 1 doesn't (1 & 2 = 0).
    SetEnableViewHolder(_character && _character->IsRegistered() && !_character->Dead() &&
                        (_character->Detected() & TeamUID()) == TeamUID());
}

void UIMinimapCharacter::Tick() {
    UIMinimapRendererObject::Tick();
    // Comes first because hidden markers skip the rest. A command given meanwhile isn't lost: its
    // count still differs when the marker reappears, and the animation plays then.
    UpdateVisibility();
    if (!CharacterRenderer || !EnableViewHolder()) return;
    UpdatePosition(CharacterRenderer->GetActualPosition());
    const CameraManager& cameras = *CameraManager::Instance();
    // While that camera is the main one, the local player's marker shows where the camera looks,
    // not where the body faces. Only the vertical angle is taken, so the camera's pitch can't tilt
    // the marker.
    const bool isFollowedByCamera =
        _character->IsLocalPlayer() && cameras.IsMain(CameraManager::CameraType::Intellectual);
    UpdateRotation(isFollowedByCamera
                       ? BX::Core::FromEulerAngles({0, cameras.MainCamera->GetObject().EulerAngles().Y, 0})
                       : _character->Rotation(),
                   /*identity*/ false);
    PlaceBeside(m_fireSceneObject, _localFirePosition);
    PlaceBeside(m_thorHammerSceneObject, _localThorHammerPosition);
    if (m_fireAlert && m_fireSceneObject && m_fireSceneObject->IsActive()) {
        const bool isNear = IsNearPlayersDrakkar();
        m_fireAlert->GetObject().SetActive(isNear);
        if (isNear) m_fireAlert->Play();
    }
    if (CharacterRenderer->CountMinimapCommands != _countMinimapCommands) UpdateCommandAlertAnimation();
}

/// Keeps the object upright beside the marker, even if the marker turns.
void UIMinimapCharacter::PlaceBeside(const engine::Handle<engine::SceneObject>& object, Vector3f offset) const {
    if (!object) return;
    // The offset grows with the marker and is laid out along the camera's axes: (0, 2, 0) at a
    // scale of 1.5 becomes 3 units along the camera's own vertical. Only the X scale is read, so
    // this assumes an evenly scaled marker.
    object->SetPosition(GetObject().Position() + CameraRotation() * (offset * GetObject().Scale().X));
    object->SetRotation(CameraRotation());
}

bool UIMinimapCharacter::IsNearPlayersDrakkar() const {
    const Vector3f position = CharacterRenderer->GetActualPosition();
    for (const auto& drakkar : GameProgram().BattleController()->DrakarManager->Objects)
        if (drakkar->TeamType == TeamUID() && !drakkar->IsDestroyed &&
            (drakkar->Position() - position).sqrMagnitude() <= _drakarDetectDistanceSqr)
            return true;
    return false;
}

void UIMinimapCharacter::UpdateCommandAlertAnimation() {
    if (!m_battleCommandAlert) return;
    // Only a rise starts the animation, from the beginning even if it is running: 1 to 2 restarts
    // it, 2 to 1 leaves it alone and 1 to 0 hides it.
    const int32_t previousCount = std::exchange(_countMinimapCommands, CharacterRenderer->CountMinimapCommands);
    if (_countMinimapCommands > previousCount) {
        m_battleCommandAlert->GetObject().SetActive(true);
        m_battleCommandAlert->Rewind();
        m_battleCommandAlert->Play();
    }
    if (_countMinimapCommands == 0) m_battleCommandAlert->GetObject().SetActive(false);
}

void UIMinimapAlly::OnInit() {
    UIMinimapCharacter::OnInit();
    if (_nameLabel) m_localNamePosition = _nameLabel->GetObject().LocalPosition();
}
void UIMinimapAlly::PostInit(engine::Component& renderer, UIMinimap& minimap) {
    UIMinimapCharacter::PostInit(renderer, minimap);
    if (!_nameLabel) return;
    const auto player = GameProgram().Session()->GetSessionInfoPlayerByAccount(_character->AccountID());
    _nameLabel->SetText(minimap.ShowPlayerNames() && player ? player->Name() : "");
}
void UIMinimapAlly::PreDeInit() {
    if (_nameLabel) _nameLabel->SetText("");
    UIMinimapCharacter::PreDeInit();
}
void UIMinimapAlly::Tick() {
    UIMinimapCharacter::Tick();
    if (_nameLabel) PlaceBeside(_nameLabel->GetObject(), m_localNamePosition);
}

// ---- Objects

static void ShowOneIcon(bool isFirst, engine::SpriteRenderer& first, engine::SpriteRenderer& second) {
    first.SetOn(isFirst);
    second.SetOn(!isFirst);
}

void UIMinimapDrakar::PostInit(engine::Component& renderer, UIMinimap& minimap) {
    UIMinimapRendererObject::PostInit(renderer, minimap);
    m_drakar = dynamic_cast<RendererObject&>(renderer).GetRuntime<Drakar>();
    ShowOneIcon(IsLocalTeam(m_drakar->TeamType), *m_allyTeamRenderer, *m_enemyTeamRenderer);
    m_objectSubscriptions.Add(m_drakar->EventBreak,
                              [this](Drakar&, const PunchInfo&, bool) { SetEnableViewHolder(false); });
    UpdateVisibility();
}
void UIMinimapDrakar::Tick() {
    UIMinimapRendererObject::Tick();
    // PreDeInit() clears m_renderer but not m_drakar, so the renderer tells whether the marker is
    // bound.
    if (m_renderer) UpdateVisibility();
}
void UIMinimapDrakar::UpdateVisibility() {
    SetEnableViewHolder(!m_drakar->IsDestroyed && m_renderer->GetObject().IsActiveInHierarchy());
}

void UIMinimapFireplace::PostInit(engine::Component& renderer, UIMinimap& minimap) {
    UIMinimapRendererObject::PostInit(renderer, minimap);
    const auto show = [this](bool isBurning) { ShowOneIcon(isBurning, *m_burningIcon, *m_notBurningIcon); };
    Fireplace& fireplace = *dynamic_cast<RendererObject&>(renderer).GetRuntime<Fireplace>();
    show(fireplace.IsBurning);
    m_objectSubscriptions.Add(fireplace.EventChangeBurningState,
                              [show](Fireplace& changed, bool) { show(changed.IsBurning); });
}

void UIMinimapKeyGate::PostInit(engine::Component& renderer, UIMinimap& minimap) {
    UIMinimapRendererObject::PostInit(renderer, minimap);
    const auto show = [this](bool isOpened) { ShowOneIcon(isOpened, *m_openedGateIcon, *m_closedGateIcon); };
    KeyGate& gate = *dynamic_cast<RendererObject&>(renderer).GetRuntime<KeyGate>();
    show(gate.IsOpened);
    // There is only a handler for opening, so an opened gate keeps its icon until the marker is
    // bound again.
    m_objectSubscriptions.Add(gate.EventOpened, [show](KeyGate&) { show(true); });
}

void UIMinimapControlPoint::Tick() {
    UIMinimapRendererObject::Tick();
    if (const auto point = engine::As<ZR_Client::ControlPointRenderer>(m_renderer))
        _icon->Color = point->CurrentColor();
}

// ---- Signs

void UIMinimapSign::OnInit() {
    UIMinimapBase::OnInit();
    // Inactive sprites must be included, because the base's OnInit() has just switched off the
    // view holder.
    m_spriteRenderers = GetObject().GetAllInChildren<engine::SpriteRenderer>(engine::Inactive::Included);
    // Starting at 0 makes the range include 0: orders 2 and 5 give 5, not 3, and orders -1 and 2
    // give 3.
    int32_t lowest = 0, highest = 0;
    for (const auto& sprite : m_spriteRenderers) {
        lowest = std::min(lowest, sprite->SortingOrder);
        highest = std::max(highest, sprite->SortingOrder);
    }
    SortingOrderCount = highest - lowest;
}
void UIMinimapSign::SetSortingOrderOffSet(int32_t offset) {
    // Replaces the old offset instead of adding to it: a sprite of order 2 goes to 12 with offset
    // 10, and then to 6 with offset 4. The order within the sign is kept.
    for (const auto& sprite : m_spriteRenderers) sprite->SortingOrder += offset - m_sortingOrderOffSet;
    m_sortingOrderOffSet = offset;
}
void UIMinimapSign::Show(const engine::Handle<::MinimapRenderer>& map) {
    Map = map;
    UpdateMarker();
    SetEnableViewHolder(true);
}
void UIMinimapSign::Hide() {
    SetEnableViewHolder(false);
    Map = nullptr;
}

void UIMinimapAction::SetAction(base::Ptr<MapAction> action, const engine::Handle<::MinimapRenderer>& map) {
    // Stored first, because Show() calls UpdateMarker(), which reads the position from it.
    m_mapAction = action;
    action ? Show(map) : Hide();
}
void UIMinimapAction::UpdateMarker() {
    if (m_mapAction) UpdatePosition(m_mapAction->Position);
    UpdateRotation({}, /*identity*/ true);
}

void UIMinimapTaskEffect::SetTaskEffect(base::Ptr<ISceneObject> object, const engine::Handle<::MinimapRenderer>& map) {
    m_sceneObject = object;
    object ? Show(map) : Hide();
}
void UIMinimapTaskEffect::UpdateMarker() {
    // The object's position is read on each call, so the marker follows it whenever UpdateMarker()
    // runs.
    if (m_sceneObject) UpdatePosition(m_sceneObject->Position());
    UpdateRotation({}, /*identity*/ true);
}
