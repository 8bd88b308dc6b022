/*
 * Puts a battle's map, its markers and the visible areas into the battle's scene, and steers the
 * shared camera that shows them. OnInit picks the arena's settings, builds the map and subscribes
 * to the battle's collections, whose callbacks create and destroy markers keyed by the object they
 * stand for. OnAppearStart switches the camera on and places it, after which Tick keeps its
 * viewport in step with the screen. Sight areas hang below the markers of the local team and draw
 * the clear map and its border through round windows. OnDeInit unsubscribes before it destroys the
 * map.
 */
#include "client/hud/minimap/UIMinimap.h"

#include "app/assets/AssetProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"
#include "client/presentation/objects/ships/DrakarsRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/DrawList.h"
#include "engine/render/FlatLook.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Rectangle.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/data/balance/BattleBalance.h"
#include "game/data/util/TypeNames.h"
#include "logging/AotLog.h"
#include "ui/manager/UIManager.h"
#include "ui/measures/Screen.h"
#include "ui/places/FitWidthCamera.h"

using BX::Core::Engine::Assert;
using BX::Core::Engine::AssetProvider;

DESCRIBE(MinimapWindow, Base<engine::Renderer>)
DESCRIBE(MinimapSightArea, Base<engine::Component>, _sightCircle, _borderSightCircle, _borderFactor)
DESCRIBE(UIMinimap::MinimapArenaTypeSettings, MaterialPath, FogMaterialPath, BorderMaterialPath, ArenaType, Position,
         Rotation, Scale, CameraFullPosition, CameraFullRotation, CameraFullOrthographicSize, CameraMiniPosition,
         CameraMiniRotation, CameraMiniOrthographicSize, RenderersScale)
DESCRIBE(UIMinimap, Base<UIBehaviourBase>, m_minimapControlCollider, m_cameraRectCorner, m_cameraRectSize,
         m_recalculateCameraRect, m_cameraDepth, m_showPlayerNames, m_templatePathMinimap, m_templatePathLocation,
         m_mapMeshRenderer, m_fogMapMeshRenderer, m_borderMapMeshRenderer, m_minimapArenaSettings, m_minimapSightArea)

namespace {
engine::Camera& MinimapCamera() { return *UIManager::Instance().MinimapCamera(); }
}

void UIMinimap::OnInit() {
    const ArenaType arena = GameProgram().Session()->ArenaType();
    m_currentSettings = m_minimapArenaSettings.Find([&](const auto& settings) { return settings.ArenaType == arena; });
    // Without settings, m_currentSettings stays null. Tick and OnDeInit test it before they touch
    // m_map or the battle, because neither the map nor the subscriptions exist then.
    if (!m_currentSettings) {
        Aldermoor::Logging::AotLog::Warning("There is no minimap of {Arena}.", arena);
        return GetObject().SetActive(false);
    }
    // Must come before the subscriptions and the control points below, because each marker is
    // attached to m_map.
    ShowMap();
    BattleRenderer& battle = BattleRenderer::Instance();
    battle.CharactersRenderer->StartCollection(ViewMethod<&UIMinimap::AddCharacter>(this),
                                               ViewMethod<&UIMinimap::RemoveCharacter>(this));
    battle.DrakarsRenderer->StartRenderersCollection(ViewMethod<&UIMinimap::AddDrakar>(this),
                                                     ViewMethod<&UIMinimap::RemoveMinimapRendererObject>(this));
    battle.InteractivObjectsRenderer->StartRenderersCollection(
        ViewMethod<&UIMinimap::AddInteractive>(this), ViewMethod<&UIMinimap::RemoveMinimapRendererObject>(this));
    // Control points have no removal callback here, so their markers stay until OnDeInit destroys
    // what is left in m_rendererObjects.
    for (const auto& point : battle.ControlPointRenderers)
        CreateMinimapRendererObject(*point, UIMinimapType::ControlPoint);
    GameProgram().BattleController()->MapActionController->StartCollection(ViewMethod<&UIMinimap::AddAction>(this),
                                                                           ViewMethod<&UIMinimap::RemoveAction>(this));
    battle.MinimapTaskController().StartSceneObjectCollection(ViewMethod<&UIMinimap::AddTaskEffect>(this),
                                                              ViewMethod<&UIMinimap::RemoveTaskEffect>(this));
    ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->EventLocalSessionInfoChanged,
                           Method<&UIMinimap::OnLocalSessionInfoChanged>(this));
    // A small map that is off needs no update here, since OnAppearStart recalculates its viewport
    // when it is shown.
    m_subscriptions.Add(BX::Core::Engine::UILegacy::Screen::EventResolutionChange, [this](int32_t, int32_t) {
        if (m_recalculateCameraRect && m_isCameraOn) RecalcMinimapCamera();
    });
    ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->EventSessionStateChanged,
                           [this](BattleSessionState state) {
                               if (m_recalculateCameraRect && m_isCameraOn && IsAnyFinish(state))
                                   SetEnableCamera(false);
                           });
    SubscribeToPanel();
    // Hidden until its screen is shown: the small and the large map share a camera, which would show both.
    m_map->GetObject().SetActive(false);
}

void UIMinimap::OnDeInit() {
    if (m_currentSettings) {
        // The order matters. Unsubscribing first keeps callbacks from adding markers during the
        // teardown, and SetEnableCamera still uses m_map, so the map's object is destroyed last.
        UnsubscribeFromBattle();
        // The member is emptied before the first marker is destroyed, so a removal callback that
        // arrives meanwhile finds no entry and returns.
        for (const auto& [object, mark] : std::exchange(m_rendererObjects, {})) DestroyMinimapObject(*mark);
        if (m_isCameraOn) SetEnableCamera(false);
        engine::DestroyNow(m_map->GetObject());
        m_currentSettings = nullptr;
    }
}

void UIMinimap::UnsubscribeFromBattle() {
    GameProgram().BattleController()->MapActionController->StopCollection(ViewMethod<&UIMinimap::AddAction>(this),
                                                                          ViewMethod<&UIMinimap::RemoveAction>(this));
    // The renderer may be gone before this screen is, or its battle may not have begun. Its
    // collections are left alone then, while the map actions above belong to the battle controller
    // and are stopped in either case.
    BattleRenderer* const battle = BattleRenderer::TryInstance();
    if (!battle || !battle->IsGameBegin()) return;
    battle->MinimapTaskController().StopSceneObjectCollection(ViewMethod<&UIMinimap::AddTaskEffect>(this),
                                                              ViewMethod<&UIMinimap::RemoveTaskEffect>(this));
    battle->InteractivObjectsRenderer->StopRenderersCollection(
        ViewMethod<&UIMinimap::AddInteractive>(this), ViewMethod<&UIMinimap::RemoveMinimapRendererObject>(this));
    battle->DrakarsRenderer->StopRenderersCollection(ViewMethod<&UIMinimap::AddDrakar>(this),
                                                     ViewMethod<&UIMinimap::RemoveMinimapRendererObject>(this));
    battle->CharactersRenderer->StopCollection(ViewMethod<&UIMinimap::AddCharacter>(this),
                                               ViewMethod<&UIMinimap::RemoveCharacter>(this));
}

// ---- The map and its camera

void UIMinimap::ShowMap() {
    const auto load = [this](const std::string& path) {
        return SpriteLoading::LoadSprite(path.empty() ? m_currentSettings->MaterialPath : path);
    };
    m_mapMeshRenderer->Sprite = load(m_currentSettings->MaterialPath);
    m_fogMapMeshRenderer->Sprite = load(m_currentSettings->FogMaterialPath);
    m_borderMapMeshRenderer->Sprite = load(m_currentSettings->BorderMaterialPath);
    engine::SceneObject& picture = m_fogMapMeshRenderer->GetObject(); // the parent of the other two
    picture.SetParent(nullptr); // moves the map from the screen to the battle's scene
    // Set while the picture has no parent, so these values count in the scene's space and not
    // relative to m_map.
    picture.SetPosition(m_currentSettings->Position);
    picture.SetLocalEulerAngles(m_currentSettings->Rotation);
    picture.SetLocalScale(m_currentSettings->Scale);
    m_map = AssetProvider::Instance().LoadSceneObject<MinimapRenderer>(m_templatePathMinimap);
    // SetEnableCamera switches only m_map's object, so the picture has to be below it to appear
    // and disappear with the markers.
    picture.SetParent(m_map->GetObject());
}

void UIMinimap::SetEnableCamera(bool isOn) {
    m_isCameraOn = isOn;
    MinimapCamera().SetOn(isOn);
    m_map->GetObject().SetActive(isOn);
    if (!isOn) return;
    // A negative aspect forces the next SetMinimapCamera to recalculate. With a screen aspect of
    // 1.78, |1.78 / -1 - 1| is 2.78, far above the limit of 0.05.
    m_currentAspect = -1;
    ForEachMark([](UIMinimapBase& mark) { mark.UpdateMarker(); });
}

void UIMinimap::OnAppearStart() {
    // Comes first because it resets m_currentAspect, without which SetMinimapCamera could keep the
    // old placement. The other map may have moved the shared camera since this one was last shown.
    SetEnableCamera(true);
    if (m_recalculateCameraRect) {
        SetMinimapCamera(m_currentAspect, Panel()->Camera()->Aspect());
    } else {
        PlaceCamera(m_currentSettings->CameraFullPosition, m_currentSettings->CameraFullRotation,
                    m_currentSettings->CameraFullOrthographicSize);
        PlaceFullMap();
    }
    // The markers were already updated in SetEnableCamera, but before the camera was placed. They
    // are updated again now that its rotation and size are final.
    ForEachMark([](UIMinimapBase& mark) {
        mark.UpdateCameraRotation();
        mark.UpdateMarker();
    });
}

// Sets everything but the viewport's rectangle, which RecalcMinimapCamera and PlaceFullMap work
// out for the small and the large map.
void UIMinimap::PlaceCamera(Vector3f position, Vector3f rotation, float size) const {
    engine::SceneObject& camera = MinimapCamera().GetObject();
    camera.SetPosition(position);
    camera.SetLocalEulerAngles(rotation);
    MinimapCamera().OrthographicSize = size;
    MinimapCamera().Depth = m_cameraDepth;
}

/// On narrow displays, FitWidthCamera shows the whole screen smaller. This places the large map accordingly.
void UIMinimap::PlaceFullMap() const {
    const auto fitWidthCamera = Panel()->Camera()->GetObject().Get<FitWidthCamera>();
    const float scale = fitWidthCamera ? fitWidthCamera->ViewScale() : 1;
    // Only the vertical values change, shrinking towards the middle of the screen at 0.5. With a
    // scale of 0.8, a corner at 0.1 and a height of 0.6 become 0.5 - 0.4 * 0.8 = 0.18 and 0.48.
    MinimapCamera().ViewportCorner = {m_cameraRectCorner.X, 0.5f + (m_cameraRectCorner.Y - 0.5f) * scale};
    MinimapCamera().ViewportSize = {m_cameraRectSize.X, m_cameraRectSize.Y * scale};
}

void UIMinimap::Tick() {
    if (!m_currentSettings || !m_isCameraOn) return;
    // The large map's rectangle is written again on every tick, so a changed ViewScale takes
    // effect without an event.
    if (!m_recalculateCameraRect) return PlaceFullMap();
    const auto group = Panel()->GetObject().Get<engine::CanvasGroup>();
    // Switches the camera directly and not through SetEnableCamera, so m_isCameraOn stays true and
    // a later tick can turn the camera on again once the group is opaque enough.
    MinimapCamera().SetOn(!group || group->Opacity > 0.5f); // cameras aren't affected by its opacity
    SetMinimapCamera(m_currentAspect, Panel()->Camera()->Aspect());
    constexpr float SamePlace = 0.0001f;
    const Vector3f position = m_minimapControlCollider->GetObject().Position();
    // Catches a circle that moves while the aspect ratio stays the same. The limit applies to the
    // squared distance, so 0.0001 means a move of 0.01 units.
    if ((position - m_colliderPosition).sqrMagnitude() > SamePlace) RecalcMinimapCamera();
}

void UIMinimap::SetMinimapCamera(float currentAspect, float nextAspect) {
    constexpr float SameShape = 0.05f;
    // Compares the ratio of both aspects with 1. From 1.78 to 1.8 the difference is about 0.01 and
    // nothing happens; from 1.78 to 1.6 it is about 0.1 and the camera is placed again. A skipped
    // change leaves m_currentAspect alone, so small changes add up until they pass the limit.
    if (std::abs(nextAspect / currentAspect - 1) < SameShape) return;
    m_currentAspect = nextAspect;
    RecalcMinimapCamera();
}

void UIMinimap::RecalcMinimapCamera() {
    const engine::Camera& screen = *Panel()->Camera();
    const engine::SceneObject& circle = m_minimapControlCollider->GetObject();
    circle.Get<engine::Rectangle>()->Tree(); // updates the layout, since this screen may not have been drawn yet
    // Stored after the layout update, so that Tick compares later positions with the one used
    // here.
    m_colliderPosition = circle.Position();
    const Vector3f scale = circle.Scale();
    // The collider's radius is in its own units. The largest axis of the scale converts it, so the
    // result stays a circle even if the axes differ.
    const float size = std::max({scale.X, scale.Y, scale.Z}) * m_minimapControlCollider->Radius;
    const Vector2f offset = m_minimapControlCollider->Offset;
    const Vector3f middle = screen.WorldToViewport(circle.Position() + Vector3f(offset.X, offset.Y, 0));
    // The orthographic size is half of the visible height, so radius / size equals diameter / full
    // height. A radius of 1 with a size of 5 and an aspect of 2 gives a height of 0.2 and a width
    // of 0.1. If the middle is at (0.9, 0.1), the corner lands at (0.85, 0).
    const float height = size / screen.OrthographicSize, width = height / screen.Aspect();
    MinimapCamera().ViewportCorner = {middle.X - width / 2, middle.Y - height / 2};
    MinimapCamera().ViewportSize = {width, height};
    PlaceCamera(m_currentSettings->CameraMiniPosition, m_currentSettings->CameraMiniRotation,
                m_currentSettings->CameraMiniOrthographicSize);
}

// ---- Markers

template <class F> void UIMinimap::ForEachMark(F action) const {
    // The action must not add or remove markers, because that would change the maps during these
    // loops.
    for (const auto& [object, mark] : m_rendererObjects) action(*mark);
    for (const auto& [object, mark] : m_mapActions) action(*mark);
    for (const auto& [object, mark] : m_taskEffects) action(*mark);
}

template <class M> M& UIMinimap::CreateMinimapObject(UIMinimapType type) {
    // The template's path comes from the enumerator's name, so renaming a UIMinimapType value also
    // changes which template is loaded. With the default folder, Priest leads to
    // templates/minimap/priest.
    const std::string name = ZR_Core::Utils::ToLowerInvariantWithUnderscores(base::EnumText(type));
    const auto mark = AssetProvider::Instance().LoadSceneObject<M>(m_templatePathLocation + name);
    mark->GetObject().SetParent(m_map->GetObject());
    const float scale = m_currentSettings->RenderersScale;
    mark->GetObject().SetLocalScale({scale, scale, scale});
    Panel()->AddBehaviour(*mark);
    return *mark;
}

void UIMinimap::DestroyMinimapObject(UIMinimapBase& mark) {
    // Fetched before the panel lets go of the marker, so that the marker itself isn't needed
    // afterwards.
    const engine::Handle<engine::SceneObject> object = mark.GetObject();
    Panel()->TryRemoveBehaviourImmediate(mark);
    engine::DestroyNow(object);
}

void UIMinimap::CreateMinimapRendererObject(engine::Component& object, UIMinimapType type) {
    auto& mark = CreateMinimapObject<UIMinimapRendererObject>(type);
    mark.PostInit(object, *this);
    // An object that already has a marker must lose it first, as the callers that replace markers
    // do. Assigning over the entry would drop the handle without destroying the old marker.
    m_rendererObjects[&object] = mark;
}

void UIMinimap::RemoveMinimapRendererObject(engine::Component& object) {
    // Objects without a marker are expected here: AddInteractive skips some types, but their
    // removal is reported to this method too. Taking the entry out first also makes a repeated
    // call harmless.
    const auto found = m_rendererObjects.extract(&object);
    if (found.empty()) return;
    found.mapped()->PreDeInit();
    DestroyMinimapObject(*found.mapped());
}

void UIMinimap::TryAddSightArea(engine::Component& object, MinimapSightArea::SightSource source, TeamType team,
                                uint32_t uid) {
    if (team != LocalTeam() || !m_minimapSightArea) return;
    // The object's marker must exist already, so callers create it first. For an unknown object,
    // the index operator would insert an empty handle.
    const auto holder = m_rendererObjects[&object]->ViewHolder();
    engine::SceneObject& circles = engine::Instantiate(*m_minimapSightArea, {.Parent = holder});
    // Cancels the marker's own scale, so that radii can be given in metres. With a RenderersScale
    // of 4, the circles get 0.25, and 4 * 0.25 = 1.
    const float metre = 1 / m_currentSettings->RenderersScale; // markers are larger than what they represent
    circles.SetLocalScale({metre, metre, metre});
    const auto area = circles.Get<MinimapSightArea>();
    area->SetLayers(m_mapMeshRenderer, m_borderMapMeshRenderer);
    area->Init(source, uid);
}

// ---- Characters

UIMinimapType UIMinimap::GetMinimapCharacter(const Character& character) {
    // NPCs are sorted by their looks alone, so their team has no influence on the marker.
    if (character.IsNPC()) {
        switch (character.ViewType) {
        case CharacterViewType::Lancelot:
        case CharacterViewType::Lancelot01:
        case CharacterViewType::Lancelot02: return UIMinimapType::Lancelot;
        case CharacterViewType::Priest: return UIMinimapType::Priest;
        default: return UIMinimapType::NPC;
        }
    }
    const bool isAlly = IsLocalTeam(character.TeamUID());
    // Tested before the general player case, which would give the local player an ally's marker.
    if (character.IsLocalPlayer()) return UIMinimapType::Player;
    if (character.IsPlayer()) return isAlly ? UIMinimapType::AllyPlayer : UIMinimapType::EnemyPlayer;
    if (character.IsPlayerAI()) {
        // An AI character of the local account has its own marker, whichever team it is in.
        if (character.AccountID() == GameProgram().Session()->AccountID()) return UIMinimapType::PlayerAI;
        return isAlly ? UIMinimapType::AllyPlayerAI : UIMinimapType::EnemyPlayerAI;
    }
    Assert::Throw("Unknown character type " + base::EnumText(character.ControlType));
    return UIMinimapType::Player;
}

void UIMinimap::AddCharacter(CharacterRenderer& renderer) {
    MarkCharacter(renderer);
    // After a change of soul, somebody else controls the character, so it needs another marker.
    m_soulChanges[&renderer].Add(renderer.Character().EventChangeSoul, [this, &renderer](Character&, bool) {
        // Calls MarkCharacter and not AddCharacter, which would add a further subscription on each
        // change. RemoveCharacter would be wrong too, since it erases the subscription whose
        // handler is running.
        RemoveMinimapRendererObject(renderer);
        MarkCharacter(renderer);
    });
}
void UIMinimap::MarkCharacter(CharacterRenderer& renderer) {
    const CharacterHuman& character = renderer.Character();
    CreateMinimapRendererObject(renderer, GetMinimapCharacter(character));
    TryAddSightArea(renderer, MinimapSightArea::SightSource::Character, character.TeamUID(), character.UID());
}
void UIMinimap::RemoveCharacter(CharacterRenderer& renderer) {
    // The handler holds a reference to the renderer, so its subscription must not outlast it.
    m_soulChanges.erase(&renderer);
    RemoveMinimapRendererObject(renderer);
}

/// The viewer of a replay has chosen another player, so other characters may be allies now.
void UIMinimap::OnLocalSessionInfoChanged() {
    // Iterates over a copy, because the body removes and inserts entries of m_rendererObjects.
    // Control points and interactive objects match neither cast and keep their markers.
    for (const auto& [object, mark] : std::map(m_rendererObjects)) {
        // The keys are const pointers, but the objects came in as non-const references, so casting
        // the const away is valid.
        engine::Component& renderer = const_cast<engine::Component&>(*object);
        if (auto* character = dynamic_cast<CharacterRenderer*>(&renderer)) {
            RemoveMinimapRendererObject(*character);
            MarkCharacter(*character);
        } else if (auto* drakkar = dynamic_cast<DrakarRenderer*>(&renderer)) {
            RemoveMinimapRendererObject(*drakkar);
            AddDrakar(*drakkar);
        }
    }
}

// ---- Other objects, signals and tasks

void UIMinimap::AddDrakar(DrakarRenderer& renderer) {
    const Drakar& drakkar = *renderer.GetRuntime<Drakar>();
    // The marker's type is the same for both teams. The sight area depends on the team, which is
    // why a change of the local player runs this method again.
    CreateMinimapRendererObject(renderer, UIMinimapType::Drakar);
    TryAddSightArea(renderer, MinimapSightArea::SightSource::Drakar, drakkar.TeamType, drakkar.UID());
}

void UIMinimap::AddInteractive(InteractivObjectRenderer& renderer) {
    switch (renderer.GetRuntime<InteractiveObject>()->InteractiveType) {
    case InteractiveType::Keygate: return CreateMinimapRendererObject(renderer, UIMinimapType::KeyGate);
    case InteractiveType::Fireplace: return CreateMinimapRendererObject(renderer, UIMinimapType::Fireplace);
    case InteractiveType::ThorHammer: return CreateMinimapRendererObject(renderer, UIMinimapType::ThorHammer);
    default: return;
    }
}

void UIMinimap::AddAction(MapAction& action) {
    // The conversion below is plain arithmetic, so a value outside this range would turn into an
    // unrelated marker type.
    if (action.MapActionType < MapActionType::Attack || action.MapActionType > MapActionType::GetTogether)
        throw base::NotImplementedException("Unknown MapActionType " + base::EnumText(action.MapActionType));
    // Relies on both enums listing the actions in the same order without gaps. An action with the
    // value 1 becomes 1 + 100 - 1 = 100, AttackAction, and one with the value 2 becomes 101,
    // AvoidAction.
    const auto type = UIMinimapType(int32_t(action.MapActionType) + int32_t(UIMinimapType::AttackAction) - 1);
    auto& mark = CreateMinimapObject<UIMinimapAction>(type);
    mark.SetAction(&action, m_map);
    m_mapActions[&action] = mark;
    AddToOrderList(mark);
}
void UIMinimap::RemoveAction(MapAction& action) {
    const auto found = m_mapActions.extract(&action);
    if (found.empty()) return;
    // Done while the marker still exists, since the list is searched for its handle and the
    // markers above it then move down.
    RemoveFromOrderList(*found.mapped());
    found.mapped()->SetAction(nullptr, nullptr);
    DestroyMinimapObject(*found.mapped());
}

void UIMinimap::AddToOrderList(UIMinimapAction& mark) {
    m_orderList.Add(mark);
    // A new marker goes on top, so only its own offset has to be calculated.
    UpdateSortingOrderOffSet(m_orderList.size() - 1);
}
void UIMinimap::RemoveFromOrderList(UIMinimapAction& mark) {
    // The marker must be in the list, which holds for those in m_mapActions because AddAction
    // enters them in both.
    const auto index = size_t(std::ranges::find(m_orderList, engine::Handle(mark)) - m_orderList.begin());
    m_orderList.RemoveAt(index);
    UpdateSortingOrderOffSet(index);
}
void UIMinimap::UpdateSortingOrderOffSet(size_t first) {
    // Each marker starts where the one before it ends, so entries before `first` stay valid.
    // Counts of 3, 2 and 4 give offsets of 0, 3 and 5; once the first is removed, the others get 0
    // and 2. After removal of the last one, the loop has nothing to do.
    for (size_t i = first; i < m_orderList.size(); i++)
        m_orderList[i]->SetSortingOrderOffSet(
            i == 0 ? 0 : m_orderList[i - 1]->SortingOrderOffSet() + m_orderList[i - 1]->SortingOrderCount);
}

void UIMinimap::AddTaskEffect(ISceneObject& object, bool showOnMinimap) {
    if (!showOnMinimap) return;
    auto& mark = CreateMinimapObject<UIMinimapTaskEffect>(UIMinimapType::TaskEffect);
    mark.SetTaskEffect(&object, m_map);
    m_taskEffects[&object] = mark;
}
void UIMinimap::RemoveTaskEffect(ISceneObject& object, bool) {
    const auto found = m_taskEffects.extract(&object);
    // Effects that were added with showOnMinimap false have no entry, so the flag isn't needed for
    // removal.
    if (found.empty()) return;
    found.mapped()->SetTaskEffect(nullptr, nullptr);
    DestroyMinimapObject(*found.mapped());
}

// ---- Visible areas

engine::Bounds MinimapWindow::Box() const { return engine::BoxOf(GetObject().ToWorld(), {{-1, -1}, {1, 1}}); }

/// The intersection of several rotated squares is almost a circle.
void MinimapWindow::Draw(engine::DrawList& list) const {
    // Leaves before a clip is opened, so that the calls of BeginClip and EndClip stay balanced.
    if (!Layer) return;
    constexpr int Squares = 7;
    for (int i = 0; i < Squares; i++) {
        // A square looks the same after 90 degrees, so the turns divide that angle evenly: 0,
        // about 12.9, 25.7 and so on up to 77.1. The 7 squares leave a shape with 28 sides, whose
        // corners are only about 0.6% farther out than a circle of radius 1.
        const Quaternion turn = Quaternion::AngleAxis(90.0f * float(i) / Squares, Vector3f::forward);
        list.BeginClip(GetObject().ToWorld() * engine::Affine::From({}, turn, {1, 1, 1}), {{-1, -1}, {1, 1}});
    }
    Layer->Draw(list);
    for (int i = 0; i < Squares; i++) list.EndClip();
}

void MinimapSightArea::SetLayers(const engine::Handle<engine::SpriteRenderer>& map,
                                 const engine::Handle<engine::SpriteRenderer>& border) {
    // The clear map goes into the inner circle and the border into the larger one, of which only a
    // ring remains visible around the map.
    _sightCircle->Get<MinimapWindow>()->Layer = map;
    _borderSightCircle->Get<MinimapWindow>()->Layer = border;
}

void MinimapSightArea::Init(SightSource source, uint32_t uid) {
    _sightSource = source;
    _uid = uid;
    // Sizes the circles at once, so that they don't keep their template's size until the next
    // frame.
    OnFrame();
}

void MinimapSightArea::OnFrame() {
    if (!_uid) return;
    const auto radius = FindRadius();
    // Without a radius, the circles keep their last size. An unchanged radius needs no work, and
    // since _radius starts at 0, the first positive one is applied.
    if (!radius || *radius == _radius) return;
    _radius = *radius;
    // The border lies inside the visible range and doesn't extend it. A radius of 20 with a factor
    // of 0.05 gives an inner radius of 19 and a ring that is 1 wide.
    const float innerRadius = _radius * (1 - _borderFactor);
    _sightCircle->SetLocalScale({innerRadius, innerRadius, innerRadius});
    _borderSightCircle->SetLocalScale({_radius, _radius, _radius});
}

/// Returns nullopt if the character or ship is gone, or while the character is in a house. Also hides the circles when
/// the character enters a house, and shows them again afterwards. The modifiers apply to the square of the distance, as
/// in the logic that decides which characters are visible.
std::optional<float> MinimapSightArea::FindRadius() const {
    const ZR_Core::BattleSettingsDesc& settings = *GameProgram().BattleSettings();
    if (_sightSource == SightSource::Drakar) {
        const auto drakkar = GameProgram().BattleController()->DrakarManager->TryGetDrakar(_uid);
        if (!drakkar) return {};
        // The root turns a factor for the squared distance into one for the radius. A distance of
        // 10 with a modifier of 1.44 gives 10 * 1.2 = 12, and 12² is 10² * 1.44.
        return float(settings.DrakarDetectDistance) * std::sqrt(drakkar->DetectionRangeModifier);
    }
    if (_sightSource != SightSource::Character)
        throw base::InvalidOperationException("Unexpected type: + " + base::EnumText(_sightSource));
    const CharacterManager& characters = *GameProgram().BattleController()->CharacterManager;
    const auto* sight = characters.DetectionInfos().Find(_uid);
    const auto character = characters.TryGetCharacterHuman(_uid);
    // Both lookups can fail separately, and the radius needs the detection data as well as the
    // character's state.
    if (!sight || !character) return {};
    const bool isInside = character->StateIsRobbing(); // the character sees nothing
    for (const auto& circle : {_sightCircle, _borderSightCircle})
        if (circle->IsActive() == isInside) circle->SetActive(!isInside);
    if (isInside) return {};
    // A RevealRange other than 0 replaces the usual distance completely, so RangeModifier has no
    // effect on it.
    return sight->RevealRange != 0 ? sight->RevealRange : settings.DetectDistance * std::sqrt(sight->RangeModifier);
}
