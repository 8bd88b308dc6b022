/*
 * Builds the renderers of a battle, starts and stops them with it, and drives them in two passes,
 * Tick and LateTick. Most parts are made in the constructor; Init adds the weapons and characters
 * and registers the shared services. GameBegin then starts the parts in the order of their
 * dependencies, and GameEnd stops them in nearly the reverse order. m_isGameBegin connects these
 * steps: it lets the parts tick, and tells DeInit whether a battle still has to be ended.
 */
#include "client/presentation/battle/BattleRenderer.h"

#include "app/benchmark/BenchmarkManager.h"
#include "app/effects/EffectManager.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "base/Unhandled.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/characters/effects/CharacterEffectRenderers.h"
#include "client/presentation/objects/breakables/BreakablesRenderer.h"
#include "client/presentation/objects/breakables/SimpleBreakables.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/presentation/objects/interactives/ControlPointRenderer.h"
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"
#include "client/presentation/objects/location/BattleLocationRenderer.h"
#include "client/presentation/objects/location/VisibleObjects.h"
#include "client/presentation/objects/ships/DrakarsRenderer.h"
#include "client/presentation/objects/shock/CharacterShockRenderer.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/presentation/scenery/SceneryBehaviours.h"
#include "client/presentation/weapons/WeaponsRenderer.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "logging/Logger.h"

DESCRIBE(BattleRenderer, Base<BX::Core::Engine::SceneSingleton>, OutlineManager, DecalManager, m_enableShockRenderer,
         m_characterAnimationSettings, m_cameraManager, m_fakeShadowManager, m_minimapTaskController,
         m_pathDrawerController)

BattleRenderer::BattleRenderer()
    : CharacterEffectRenderers(base::Make<::CharacterEffectRenderers>()),
      CharacterShockRendererController(base::Make<::CharacterShockRendererController>()),
      DrakarsRenderer(base::Make<::DrakarsRenderer>()), BreakablesRenderer(base::Make<::BreakablesRenderer>()),
      DoorRenderers(base::Make<::DoorRenderers>()),
      InteractivObjectsRenderer(base::Make<::InteractivObjectsRenderer>()),
      SimpleBreakablesRenderer(base::Make<::SimpleBreakablesRenderer>()),
      VisibleObjectsController(base::Make<::VisibleObjectsController>()) {}
// Defined here because the header only forward-declares many of the parts, while their full types
// are known in this file.
BattleRenderer::~BattleRenderer() = default;

void BattleRenderer::Init() {
    SceneSingleton::Init();
    // Inside the class, the name WeaponsRenderer means the member, so the type needs the leading
    // colons.
    WeaponsRenderer = base::Make<::WeaponsRenderer>();
    // The animation settings are handed over at this point, so they must have their value before
    // Init runs.
    CharactersRenderer = base::Make<::CharactersRenderer>(m_characterAnimationSettings);
    // RegisteredParts dereferences CharactersRenderer in its constructor, so this has to follow
    // the line that makes it.
    m_registeredParts.emplace(*this);
}

void BattleRenderer::DeInit() {
    // The scene can close in the middle of a battle. The parts are then stopped first, while they
    // and their registrations still exist.
    if (m_isGameBegin) GameEnd();
    if (EffectManager::Inited()) EffectManager::Instance().StopAllEffects();
    ZR_Client::Shared::BenchmarkManager::FreeInstance(); // only exists in benchmark battles
    m_registeredParts.reset();
    SceneSingleton::DeInit();
}

void BattleRenderer::GameBegin(::BattleController& battleController) {
    engine::Resources::ReleaseUnused(); // releases what only the previous level used
    m_isGameBegin = true;
    BattleSessionBase& session = *GameProgram().Session();
    // The quality depends on the type of arena, and is chosen before the parts start. Without a
    // QualityManager, both this and the location renderer are skipped.
    if (QualityManager::Inited()) {
        QualityManager& quality = QualityManager::Instance();
        quality.LocationQuality = quality.Settings().LocationQualityOf(session.ArenaType());
    }
    m_battleSettings = engine::Scene::FindFirst<::BattleSettings>();
    m_battleController = &battleController;
    ControlPointRenderers = engine::Scene::FindAll<ZR_Client::ControlPointRenderer>();
    // Points found as 3, 1, 2 become 1, 2, 3. The scene search isn't relied on for the order;
    // points with equal IDs stay as it returned them.
    std::ranges::stable_sort(ControlPointRenderers, {}, [](const auto& point) { return point->Point().Id(); });
    for (const auto& point : ControlPointRenderers) point->Init();
    m_geometrySwitchers = engine::Scene::FindAll<OptimizeGeometrySwitcher>();

    OutlineManager.Init();
    // Weapons and characters start early because the effects, the shock renderer, the stage and
    // the fake shadows below all receive CharactersRenderer. A part that takes it must stay below
    // its Init.
    WeaponsRenderer->Init(battleController);
    CharactersRenderer->Init(battleController);
    CharacterEffectRenderers->Init(*CharactersRenderer);
    CharacterShockRendererController->Init(*CharactersRenderer, m_enableShockRenderer);
    // The stage subscribes to CharactersRenderer and registers itself as ICameraStage, so the
    // camera manager started next can already find it.
    m_stage.Init(*this);
    m_cameraManager.Init(battleController);
    DrakarsRenderer->Init(battleController);
    BreakablesRenderer->Init(battleController);
    DoorRenderers->Init(battleController);
    InteractivObjectsRenderer->Init(battleController);
    if (QualityManager::Inited()) BattleLocationRenderer::Init();
    SimpleBreakablesRenderer->Init();
    m_fakeShadowManager.Init(*CharactersRenderer);
    DecalManager.Init();
    m_minimapTaskController.Init(battleController, session.ArenaType(), session);
    if (!GameProgram().IsReplay())
        m_pathDrawerController.Init();
    else if (m_battleSettings) // outside of replays, these sounds start when the player's hero appears
        m_battleSettings->PlayEmbientSounds();
}
void BattleRenderer::GameEnd() {
    // Cleared first, so that Tick and the second half of LateTick leave the parts alone from here
    // on.
    m_isGameBegin = false;
    m_minimapTaskController.DeInit();
    if (!GameProgram().IsReplay()) m_pathDrawerController.DeInit();
    DecalManager.DeInit();
    m_fakeShadowManager.DeInit();
    SimpleBreakablesRenderer->DeInit();
    // This is the same condition as in GameBegin, so Init and DeInit stay paired as long as the
    // QualityManager exists for the whole battle.
    if (QualityManager::Inited()) BattleLocationRenderer::DeInit();
    InteractivObjectsRenderer->DeInit();
    DoorRenderers->DeInit();
    BreakablesRenderer->DeInit();
    DrakarsRenderer->DeInit();
    m_cameraManager.DeInit();
    // The stage unsubscribes from CharactersRenderer here, so it has to stop before that renderer
    // does.
    m_stage.DeInit();
    CharacterShockRendererController->DeInit();
    CharacterEffectRenderers->DeInit();
    CharactersRenderer->DeInit();
    WeaponsRenderer->DeInit();
    OutlineManager.DeInit();
    // The control points were started before the other parts, so they are stopped after them.
    // Clearing the list then drops the handles to this arena's points.
    for (const auto& point : ControlPointRenderers) point->DeInit();
    ControlPointRenderers.Clear();
    m_battleController = nullptr;
}

/// If a part throws, only that part misses the frame: the others are drawn, and the battle goes on.
template <class... Parts> static void TickEach(Parts&... parts) {
    (base::Unhandled::RunVisual([&] { parts.Tick(); }), ...);
}
// The fold over the comma operator runs the parts from left to right, so the order of the
// arguments is the order of the calls. TickEach works in the same way.
template <class... Parts> static void LateTickEach(Parts&... parts) {
    (base::Unhandled::RunVisual([&] { parts.LateTick(); }), ...);
}

void BattleRenderer::Tick() {
    if (GameProgram().Disable || !m_isGameBegin) return;
    // The order matters: weapons and characters update before their effects, and the cameras come
    // last in this list, after the objects they may show have moved.
    TickEach(DelayRendererController, *WeaponsRenderer, *CharactersRenderer, *CharacterEffectRenderers,
             *CharacterShockRendererController, *DrakarsRenderer, *BreakablesRenderer, *DoorRenderers,
             *InteractivObjectsRenderer, OutlineManager, m_fakeShadowManager, DecalManager, m_minimapTaskController,
             m_cameraManager);
    // In replays GameBegin doesn't initialise the path drawer, so it must not tick there either.
    if (!GameProgram().IsReplay()) TickEach(m_pathDrawerController);
    // One call for each switcher keeps their failures apart: if the first throws, the second still
    // ticks.
    for (const auto& switcher : m_geometrySwitchers) TickEach(*switcher);
    for (const auto& point : ControlPointRenderers) TickEach(*point);
}
void BattleRenderer::LateTick() {
    if (GameProgram().Disable) return;
    // This stands before the check of m_isGameBegin, so a cutscene also turns the main camera off
    // outside the battle proper. IsCutscene = true gives SetOn(false), and the next LateTick after
    // it becomes false turns the camera on again.
    if (const auto& camera = m_cameraManager.MainCamera) camera->SetOn(!IsCutscene);
    if (!m_isGameBegin) return;
    // VisibleObjectsController runs only in this pass, after the cameras, so colliders added
    // through BattleStage::HideObject by then are handled in the same frame.
    LateTickEach(*CharactersRenderer, *CharacterEffectRenderers, *DrakarsRenderer, *BreakablesRenderer,
                 *InteractivObjectsRenderer, m_cameraManager, *VisibleObjectsController);
}

CharacterRenderer& BattleRenderer::GetControllerItem(const Character& character) const {
    return CharactersRenderer->GetControllerItem(character);
}
// Asks the groups in turn and returns the first match. If the first four have none, the result of
// the last group is returned as it is, so it may be null; TryGetRenderer then casts null to null.
base::Ptr<RendererObject> BattleRenderer::FindRenderer(const ISceneObject& object) const {
    if (const auto found = CharactersRenderer->GetRenderer<RendererObject>(object)) return found;
    if (const auto found = DrakarsRenderer->GetRenderer<RendererObject>(object)) return found;
    if (const auto found = BreakablesRenderer->GetRenderer<RendererObject>(object)) return found;
    if (const auto found = DoorRenderers->GetRenderer<RendererObject>(object)) return found;
    return InteractivObjectsRenderer->GetRenderer<RendererObject>(object);
}

base::Ptr<RendererObject> BattleRenderer::FindRenderer(const Weapon& weapon) const {
    return WeaponsRenderer->GetRenderer(weapon).Get();
}

bool BattleRenderer::BloodEnabled() { return Profile::Instance().MiscSettings.BloodEnabled; }
void BattleRenderer::Log(const std::string& message) { BX::Core::Logger::Log("BattleRenderer. " + message); }
