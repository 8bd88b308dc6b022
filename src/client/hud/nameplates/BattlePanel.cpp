/*
 * Creates, shows and removes the plates above breakables, robbed buildings and map signals, and
 * drives the per-tick visibility of these and of the rising texts. OnInit loads the prefabs and
 * registers pairs of add and remove handlers with the renderers and controllers; OnDeInit
 * withdraws the same pairs. The add handlers build plates through MakePlate and keep them in maps
 * keyed by the address of their object, and the remove handlers extract the entry and pass its
 * plate to RemovePlate. OnTick then works from those maps.
 */
#include "client/hud/nameplates/BattlePanel.h"

#include "app/assets/AssetProvider.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/hud/health/HealthBars.h"
#include "client/hud/nameplates/ScenePlates.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/breakables/BreakablesRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"
#include "client/presentation/objects/ships/DrakarsRenderer.h"
#include "client/presentation/utils/LookToCameraBehaviour.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/Terrain.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"

using BX::Core::Engine::AssetProvider;

// The same fields that the class groups as set by designers; runtime state such as the maps and
// the pool stays out of this list.
DESCRIBE(BattlePanel, Base<Panel>, m_healthBarPath, m_breakableHealthBarPath, m_robBuildingBarPath,
         m_healthChangePlatePath, m_attackActionMarkerItemPath, m_avoidActionMarkerItemPath,
         m_onMyWayActionMarkerItemPath, m_getTogetherActionMarkerItemPath, m_maxHealthPlateAnimsCount, m_ownLossColor,
         m_healthOffset, m_unsuccessfulRobSound)

void BattlePanel::OnInit() {
    // Stores a reference in m_templates before it returns the prefab, so the asset stays
    // referenced for as long as the panel keeps that list.
    const auto load = [this](const std::string& path) -> engine::SceneObject& {
        m_templates.Add(AssetProvider::Instance().LoadAsset<engine::SceneObject>(path));
        return *m_templates.Last();
    };
    constexpr uint32_t PlatesInAdvance = 7;
    m_plates = base::Make<UIBehaviourPool<HealthChangePlate>>();
    m_plates->Init(load(m_healthChangePlatePath), *this, PlatesInAdvance);
    // The results are dropped on purpose: loading here is for the reference in m_templates, and
    // MakePlate later asks the AssetProvider for the same paths. A new kind of plate needs its
    // path in this list too, or its first use may load the asset in the middle of a fight.
    for (const std::string& path :
         {m_healthBarPath, m_breakableHealthBarPath, m_robBuildingBarPath, m_attackActionMarkerItemPath,
          m_avoidActionMarkerItemPath, m_onMyWayActionMarkerItemPath, m_getTogetherActionMarkerItemPath})
        load(path);

    // The pool and the prefabs are ready before the first handler is registered, because the
    // handlers create plates as soon as they are called.
    BattleRenderer& battleRenderer = BattleRenderer::Instance();
    battleRenderer.CharactersRenderer->StartCollection(ViewMethod<&BattlePanel::AddCharacter>(this),
                                                       ViewMethod<&BattlePanel::RemoveCharacter>(this));
    battleRenderer.DrakarsRenderer->StartRenderersCollection(ViewMethod<&BattlePanel::AddDrakar>(this),
                                                             ViewMethod<&BattlePanel::RemoveDrakar>(this));
    battleRenderer.BreakablesRenderer->StartRenderersCollection(ViewMethod<&BattlePanel::AddBreakable>(this),
                                                                ViewMethod<&BattlePanel::RemoveBreakable>(this));
    battleRenderer.InteractivObjectsRenderer->StartRenderersCollection(
        ViewMethod<&BattlePanel::AddInteractive>(this), ViewMethod<&BattlePanel::RemoveInteractive>(this));
    BattleController& battle = *GameProgram().BattleController();
    battle.RobBuildingController->StartRobbingCollection(ViewMethod<&BattlePanel::StartRobbing>(this),
                                                         ViewMethod<&BattlePanel::FinishRobbing>(this));
    // The viewer may now watch somebody who is already inside a building.
    ViewSubscriptions::Add(m_subscriptions, CameraManager::Instance()->EventMainCameraChanged,
                           [this](const engine::Handle<engine::Camera>&) {
                               // StartRobbing filters by robber itself, so it can be offered every
                               // building. Those that already have a bar must be skipped: a second
                               // call would overwrite the map entry, and the handle needed to
                               // remove the first bar would be lost.
                               for (const auto& building : Battle().RobBuildingController->RobbingBuildings())
                                   if (!m_robberies.contains(building.Get())) StartRobbing(*building);
                           });
    battle.MapActionController->StartCollection(ViewMethod<&BattlePanel::AddMapAction>(this),
                                                ViewMethod<&BattlePanel::RemoveMapAction>(this));
}

void BattlePanel::OnDeInit() {
    // The renderer may already be gone when the panel closes, hence TryInstance. The handler pairs
    // below must match those in OnInit, so change both places together. The battle's own
    // controllers are handled outside this condition.
    if (BattleRenderer* battleRenderer = BattleRenderer::TryInstance();
        battleRenderer && battleRenderer->IsGameBegin()) {
        battleRenderer->CharactersRenderer->StopCollection(ViewMethod<&BattlePanel::AddCharacter>(this),
                                                           ViewMethod<&BattlePanel::RemoveCharacter>(this));
        battleRenderer->DrakarsRenderer->StopRenderersCollection(ViewMethod<&BattlePanel::AddDrakar>(this),
                                                                 ViewMethod<&BattlePanel::RemoveDrakar>(this));
        battleRenderer->BreakablesRenderer->StopRenderersCollection(ViewMethod<&BattlePanel::AddBreakable>(this),
                                                                    ViewMethod<&BattlePanel::RemoveBreakable>(this));
        battleRenderer->InteractivObjectsRenderer->StopRenderersCollection(
            ViewMethod<&BattlePanel::AddInteractive>(this), ViewMethod<&BattlePanel::RemoveInteractive>(this));
    }
    BattleController& battle = *GameProgram().BattleController();
    battle.MapActionController->StopCollection(ViewMethod<&BattlePanel::AddMapAction>(this),
                                               ViewMethod<&BattlePanel::RemoveMapAction>(this));
    battle.RobBuildingController->StopRobbingCollection(ViewMethod<&BattlePanel::StartRobbing>(this),
                                                        ViewMethod<&BattlePanel::FinishRobbing>(this));
    m_plates->DeInit();
}

void BattlePanel::OnTick() {
    const bool areShown = ArePlatesShown();
    for (const auto& [renderer, objectBar] : m_breakables) {
        // The bar appears once there is damage: with a MaxHealth of 100 it is hidden at a
        // durability of 100 and shown at 80. Gates have an entry without a bar, which is why the
        // handle is tested.
        const BreakableBase& breakable = *renderer->BreakableBase();
        if (objectBar.Bar) objectBar.Bar->SetActive(areShown && breakable.Durability < breakable.MaxHealth);
    }
    for (const auto& [building, bar] : m_robberies) bar->SetActive(areShown);
    for (const auto& [action, marker] : m_mapActions) marker->SetActive(areShown);
    // Texts on screen are cut off at once instead of finishing their animation.
    // CreateHealthChangePlate refuses new ones under the same condition, so none appear until
    // plates are shown again.
    for (const LastText& text : {m_heroText, m_enemyText})
        if (!areShown && text.IsShown()) text.Plate->RemoveBehaviour(/*immediate*/ true);
    SpaceHealthBars();
}

// ---- Plates

BattlePanel::Plate BattlePanel::MakePlate(const std::string& path, const Plate& holder, Vector3f offset) {
    engine::SceneObject& plate =
        engine::Instantiate(*AssetProvider::Instance().LoadAsset<engine::SceneObject>(path), {.Parent = holder});
    // The offset is relative to the holder. The rotation is reset here, and the
    // LookToCameraBehaviour components started below take it over.
    plate.SetLocalPosition(offset);
    plate.SetLocalRotation(Quaternion::identity);
    AddBehaviours(plate);
    for (const auto& turned : plate.GetAllInChildren<LookToCameraBehaviour>(engine::Inactive::Included))
        turned->StartRotation();
    return plate;
}

// Accepts a null plate, so callers needn't check: gates never get a bar, and neither do priests.
// The steps undo MakePlate, and the object is destroyed last because the others still need its
// components.
void BattlePanel::RemovePlate(const Plate& plate) {
    if (!plate) return;
    for (const auto& turned : plate->GetAllInChildren<LookToCameraBehaviour>(engine::Inactive::Included))
        turned->StopRotation();
    TryRemoveBehavioursImmediate(*plate);
    engine::Destroy(plate);
}

// ---- Barrels, boxes and ships

void BattlePanel::AddBreakable(BreakableRenderer& renderer) {
    // The entry is made for gates as well, since it also holds the subscription to the break
    // event.
    ObjectBar& objectBar = m_breakables[&renderer];
    BreakableBase& breakable = *renderer.BreakableBase();
    if (!dynamic_cast<BreakableGate*>(&breakable)) { // gates show damage without a bar: see BreakableGateRenderer
        objectBar.Bar = MakePlate(m_breakableHealthBarPath, renderer.TagHealthBar(), m_healthOffset);
        for (const auto& bar : objectBar.Bar->GetAllInChildren<BreakableHealthBarBehaviour>(engine::Inactive::Included))
            bar->InitHealthController(breakable);
    }
    // Captures the tag by value and hides it rather than the bar. The bar is a child of the tag,
    // so it stays invisible even when OnTick sets the bar itself active again.
    const auto hide = [tag = renderer.TagHealthBar()] {
        if (tag) tag->SetActive(false);
    };
    // An object that is already broken when it is added is hidden right away and needs no
    // subscription.
    if (breakable.IsDestroy()) return hide();
    objectBar.Events.Add(breakable.EventBreak, [hide](BreakableBase&, const PunchInfo&) { hide(); });
}

void BattlePanel::RemoveBreakable(BreakableRenderer& renderer) {
    // Extracting takes the whole entry out of the map, so its event subscriptions are destroyed
    // together with it at the end of the method.
    const auto found = m_breakables.extract(&renderer);
    if (!found.empty()) RemovePlate(found.mapped().Bar);
}

void BattlePanel::AddDrakar(DrakarRenderer& renderer) {
    Drakar& drakkar = *renderer.GetRuntime<Drakar>();
    // No plate is created for a ship; its existing health tag is just hidden once it breaks. The
    // map therefore holds subscriptions alone, and a ship that is already destroyed gets no entry.
    const auto hide = [tag = renderer.TagHealth()] {
        if (tag) tag->SetActive(false);
    };
    if (drakkar.IsDestroyed) return hide();
    m_drakkars[&renderer].Add(drakkar.EventBreak, [hide](Drakar&, const PunchInfo&, bool) { hide(); });
}

// ---- Buildings that are being robbed

void BattlePanel::StartRobbing(RobBuilding& building) {
    const auto* door = BattleRenderer::Instance().DoorRenderers->RenderersByBuildings.Find(&building);
    const auto robber = building.Character;
    // Without a rendered door there is nothing to attach the bar to, and without a robber nobody
    // to judge by the test below.
    if (!door || !robber) return;
    const bool isOwn = robber->AccountID() == GameProgram().Session()->AccountID();
    // Other players' robberies get a bar only while the camera follows the robber. This is decided
    // once per call, so OnInit calls the method again when the main camera changes.
    if (!isOwn && !CameraManager::Instance()->IsTargetPlayer(*robber)) return;
    const Plate bar = m_robberies[&building] = MakePlate(m_robBuildingBarPath, (*door)->TagProgressBar());
    bar->GetInChildren<RobBuildingBarBehaviour>(engine::Inactive::Included)->SetRobBuilding(building);
}

void BattlePanel::FinishRobbing(RobBuilding& building) {
    // The bar goes first, before the early returns, so it can't be left behind when the robber or
    // the event is missing. Buildings that never got a bar simply yield an empty result.
    if (const auto found = m_robberies.extract(&building); !found.empty()) RemovePlate(found.mapped());
    if (!building.Character || !building.RobbingEvent) return;
    const ZR_Core::RobbingEventType outcome = building.RobbingEvent->Type;
    // The sound is for the local account's own robberies, even though bars are also shown for a
    // watched player.
    if (building.Character->AccountID() == GameProgram().Session()->AccountID() &&
        (outcome == ZR_Core::RobbingEventType::Guard || outcome == ZR_Core::RobbingEventType::Empty))
        m_unsuccessfulRobSound.TryPlay(this);
}

// ---- Signals on the map

void BattlePanel::AddMapAction(MapAction& action) {
    // Points to the path members instead of copying the strings.
    const std::map<MapActionType, const std::string*> paths{
        {MapActionType::Attack, &m_attackActionMarkerItemPath},
        {MapActionType::Avoid, &m_avoidActionMarkerItemPath},
        {MapActionType::OnMyWay, &m_onMyWayActionMarkerItemPath},
        {MapActionType::GetTogether, &m_getTogetherActionMarkerItemPath}};
    const auto path = paths.find(action.MapActionType);
    // An unknown type leaves before m_mapActions is touched, so RemoveMapAction later finds no
    // entry and does nothing.
    if (path == paths.end())
        return BX::Core::Engine::Assert::Throw("Type: \"" + base::EnumText(action.MapActionType) + "\" is not found!",
                                               this);
    const Plate marker = m_mapActions[&action] = MakePlate(*path->second, /*holder*/ nullptr);
    Vector3f position = action.Position;
    // Puts the marker on the ground: an action at (10, 0, 5) where HeightAt gives 3 is marked at
    // (10, 3, 5). Without an active terrain the action's own height is kept.
    if (const engine::Terrain* ground = engine::Terrain::Active()) position.Y = ground->HeightAt(position);
    marker->SetPosition(position);
    // If the session doesn't know the account, the marker is still shown, but no name is set on
    // it.
    if (const auto player = GameProgram().Session()->GetSessionInfoPlayerByAccount(action.AccountID))
        marker->GetInChildren<ActionMarkerBehaviour>(engine::Inactive::Included)->SetName(player->Name());
}

void BattlePanel::RemoveMapAction(MapAction& action) {
    if (const auto found = m_mapActions.extract(&action); !found.empty()) RemovePlate(found.mapped());
}
