#include "client/presentation/characters/CharactersRenderer.h"

#include "app/assets/AssetProvider.h"
#include "app/launch/ZRApplication.h"
#include "arena/bridge/SceneController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharacterQuality.h"
#include "core/diagnostics/Guards.h"
#include "core/events/Collecting.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/render/Quality.h"
#include "engine/routine/Time.h"
#include "engine/scene/Scene.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TimeManager.h"
#include "game/characters/CharacterManager.h"

// ---- A battle begins and ends

void CharactersRenderer::Init(::BattleController& battleController) {
    m_battleController = &battleController;
    const float distance = GameProgram().BattleSettings()->DetectDistance;
    m_detectDistanceSqr = distance * distance;
    PartsHolder = engine::Scene::Create("PartsHolder");
    m_charactersHolder = engine::Scene::Find("/Characters");
    if (!m_charactersHolder) m_charactersHolder = engine::Scene::Create("Characters");
    AnimationManager.Init();
    Characters.Clear();
    CharacterRenderers.Clear();
    battleController.CharacterManager->StartObjectCollection(
        ViewMethod<&CharactersRenderer::OnCharacterRegistered>(this),
        ViewMethod<&CharactersRenderer::OnCharacterDeregistered>(this));
    m_shadowDirection.reset();
    const auto& settings = BattleRenderer::Instance().BattleSettings();
    if (engine::Quality::Current().Shadows != engine::ShadowQuality::Off && settings && settings->DirectionLight)
        m_shadowDirection = settings->DirectionLight->Forward();
    m_subscriptions.Add(GameProgram().Session()->EventSessionStateChanged,
                        Method<&CharactersRenderer::OnSessionStateChanged>(this));
}

void CharactersRenderer::DeInit() {
    m_deiniting = true;
    m_subscriptions.Clear();
    m_battleController->CharacterManager->StopObjectCollection(
        ViewMethod<&CharactersRenderer::OnCharacterRegistered>(this),
        ViewMethod<&CharactersRenderer::OnCharacterDeregistered>(this));
    // The body of the player's dead character is still registered if they haven't got a new one.
    if (m_playerRenderer && CharacterRenderers.Contains(m_playerRenderer))
        DeregisterRenderer(m_playerRenderer->Character());
    for (const View& renderer : AllRenderers()) DeregisterCharacterRenderer(*renderer);
    m_deadCharactersForDestroy.Clear();
    m_deadCharactersInPool.clear();
    Characters.Clear();
    CharacterRenderers.Clear();
    AnimationManager.DeInit();
    engine::Destroy(PartsHolder);
    PartsHolder = nullptr;
    m_battleController = nullptr;
    m_deiniting = false;
}

// ---- Registered characters

CharacterRenderer& CharactersRenderer::GetControllerItem(const ::Character& character) const {
    const base::Ptr<::Character> key = const_cast<::Character*>(&character);
    BX::Core::ReadOnlyDictionaryGuard::ShouldContainKey(Characters, key);
    return *Characters[key];
}

BXList<CharactersRenderer::View> CharactersRenderer::AllRenderers() const {
    BXList<View> renderers;
    for (const CharacterRendererTimer& dead : m_deadCharactersForDestroy) renderers.Add(dead.CharacterRenderer);
    for (const View& dead : m_deadCharactersInPool) renderers.Add(dead);
    for (const auto& [character, renderer] : Characters) renderers.Add(renderer);
    return renderers;
}

void CharactersRenderer::StartCollection(const Handler<CharacterRenderer&>& add,
                                         const Handler<CharacterRenderer&>& remove) {
    StartCollecting(AllRenderers(), EventCharacterRendererRegistered, EventCharacterRendererDeregistered, add, remove);
}
void CharactersRenderer::StopCollection(const Handler<CharacterRenderer&>& add,
                                        const Handler<CharacterRenderer&>& remove) {
    StopCollecting(AllRenderers(), EventCharacterRendererRegistered, EventCharacterRendererDeregistered, add, remove);
}

/// The renderer that was prepared for the character, or else a new one.
static engine::Handle<engine::SceneObject> PopPreparedRenderer(const CharacterHuman& character) {
    using namespace Vevozu::Engine;
    const auto loader = GameProgram().SceneController()->ResourceLoader();
    auto* const prepared = dynamic_cast<CharacterResourceLoader*>(loader.Get());
    if (const auto instance = prepared ? prepared->RetrieveRendererInstance(character.UID()) : nullptr) return instance;
    return BX::Core::Engine::AssetProvider::Instance().LoadSceneObject(
        CharacterResources::GetCharacterTemplatePath(character.ViewType), {.FailActionType = ::FailActionType::Crash});
}

void CharactersRenderer::OnCharacterRegistered(CharacterHuman& character) {
    RemoveExistPlayerRenderer(character);
    engine::SceneObject& instance = *PopPreparedRenderer(character);
    instance.SetName(instance.Name() + "_" + std::to_string(character.UID()));
    instance.SetParent(m_charactersHolder);
    CharacterRenderer& renderer = *instance.Get<CharacterRenderer>();
    Characters.Add(&character, renderer);
    CharacterRenderers.Add(renderer);
    renderer.Init(character);
    EventCharacterRendererRegistered.SafeInvoke(renderer);
    if (m_playerRenderer) renderer.CheckTapCollider(m_playerRenderer.Get());
    if (character.IsLocalPlayer()) SetPlayerRenderer(renderer);
    character.EventChangeSoul += ViewMethod<&CharactersRenderer::OnChangeSoul>(this);
}

void CharactersRenderer::SetPlayerRenderer(CharacterRenderer& renderer) {
    m_playerRenderer = engine::As<CharacterRendererHuman>(View(renderer));
    EventPlayerRendererChanged.SafeInvoke(m_playerRenderer.Get());
    for (int32_t i = 0; i < CharacterRenderers.Count(); i++)
        CharacterRenderers[i]->CheckTapCollider(m_playerRenderer.Get());
}

void CharactersRenderer::OnChangeSoul(::Character& character, bool) {
    if (!character.IsLocalPlayer()) return;
    RemoveExistPlayerRenderer(character);
    SetPlayerRenderer(GetControllerItem(character));
}

/// The body of the player's character stays visible until the player gets a new character.
bool CharactersRenderer::NeedDeregister(const ::Character& character) {
    const IMainManager& main = GameProgram();
    return main.IsHost() || main.IsReplay() ||
           main.Session()->GetLocalPlayerSessionInfo().CharacterUID() != character.UID();
}

void CharactersRenderer::OnCharacterDeregistered(CharacterHuman& character) {
    character.EventChangeSoul -= ViewMethod<&CharactersRenderer::OnChangeSoul>(this);
    if (NeedDeregister(character) || m_deiniting)
        DeregisterRenderer(character);
    else
        GetControllerItem(character).PrepareForDeregister();
}

void CharactersRenderer::RemoveExistPlayerRenderer(const ::Character& character) {
    if (!character.IsLocalPlayer()) return;
    base::Ptr<::Character> old;
    // other->NeedDeregister: the character is being removed. NeedDeregister(*other): its body may disappear, too.
    for (const auto& [other, renderer] : Characters)
        if (other->NeedDeregister && other->AccountID() == character.AccountID() && NeedDeregister(*other)) old = other;
    if (old) DeregisterRenderer(*old);
}

void CharactersRenderer::DeregisterRenderer(::Character& character) {
    CharacterRenderer& renderer = GetControllerItem(character);
    if (!renderer.PreparedForDeregister()) renderer.PrepareForDeregister();
    CharacterRenderers.Remove(renderer);
    Characters.Remove(&character);
    if (character.ForcedDespawn) {
        DeregisterCharacterRenderer(renderer);
        return;
    }
    m_deadCharactersInPool.push_back(renderer); // the body stays visible until there are too many bodies
    if (int32_t(m_deadCharactersInPool.size()) <= CharacterQuality().DeadPoolSize) return;
    m_deadCharactersForDestroy.Add({m_deadCharactersInPool.front()});
    m_deadCharactersInPool.pop_front();
}

void CharactersRenderer::DeregisterCharacterRenderer(CharacterRenderer& renderer) {
    EventCharacterRendererDeregistered.SafeInvoke(renderer);
    renderer.DeInit();
    engine::Destroy(renderer.GetObject());
}

// ---- Each frame

void CharactersRenderer::Tick() {
    for (int32_t i = 0; i < CharacterRenderers.Count(); i++)
        base::Unhandled::RunVisual([&] {
            CharacterRenderer& renderer = *CharacterRenderers[i];
            if (!renderer.Character().NeedDeregister) renderer.Tick();
        });
    base::Unhandled::RunVisual([this] { TickDead(); });
    base::Unhandled::RunVisual([this] { AnimationManager.Tick(); });
    SlowDownAnimations();
}

void CharactersRenderer::TickDead() {
    const float delay = CharacterQuality().DelayToDisappearingDead;
    for (int32_t i = 0; i < m_deadCharactersForDestroy.Count();) {
        auto& [renderer, time] = m_deadCharactersForDestroy[i];
        if (time < delay) {
            i++;
            // In the final view, a valkyrie would distract from the victor.
            if (renderer->NotHideRendererAfterDead || m_victoryScene.IsShown()) continue;
            time += TimeManager::DeltaTime;
            if (time >= delay) renderer->DisappearAfterDeath();
        } else if (renderer->Disappearing()) {
            base::Unhandled::RunVisual([&view = renderer] { view->Tick(); });
            i++;
        } else {
            const View removed = renderer;
            m_deadCharactersForDestroy.RemoveAt(i); // removed first, or an error would be repeated in each frame
            DeregisterCharacterRenderer(*removed);
        }
    }
}

void CharactersRenderer::OnSessionStateChanged(BattleSessionState state) {
    if (state == BattleSessionState::BattleFinished && ZRApplication::IsAnimationUsed()) _slowDownAnimations = true;
    if (state != BattleSessionState::BattleFinishing) return;
    for (const View& renderer : CharacterRenderers) renderer->OnBattleDecided();
}

void CharactersRenderer::SlowDownAnimations() {
    if (!_slowDownAnimations || _animationSlowdownModifier <= 0) return;
    _animationSlowdownModifier -= AnimationManager.EndingAnimationSlowdownSpeed() * engine::Time::FrameTime();
    _animationSlowdownModifier = std::max(_animationSlowdownModifier, 0.0f);
    for (const View& renderer : CharacterRenderers)
        if (CharacterHuman& character = renderer->Character(); character.IsRegistered())
            character.Locomotion().SetSpeed(_animationSlowdownModifier);
}

void CharactersRenderer::LateTick() {
    base::Unhandled::RunVisual([this] { UpdateVisibility(); });
    base::Unhandled::RunVisual([this] { FindPlayerTarget(); });
    const auto lateTick = [](const View& renderer) { base::Unhandled::RunVisual([&] { renderer->LateTick(); }); };
    for (int32_t i = 0; i < CharacterRenderers.Count(); i++) lateTick(CharacterRenderers[i]);
    for (int32_t i = 0; i < m_deadCharactersForDestroy.Count(); i++)
        lateTick(m_deadCharactersForDestroy[i].CharacterRenderer);
    for (size_t i = 0; i < m_deadCharactersInPool.size(); i++) lateTick(m_deadCharactersInPool[i]);
}

void CharactersRenderer::FindPlayerTarget() {
    m_playerTarget = nullptr;
    const IMainManager& main = GameProgram();
    if (main.IsReplay() || main.IsHost() || IsAnyFinish(main.Session()->SessionState())) return;
    const auto player = main.Session()->GetLocalPlayer();
    if (!player || !player->Alive || !player->IsRegistered()) return;
    if (const auto enemy = player->Locomotion().ModeNormal->NextTarget())
        m_playerTarget = GetRenderer<CharacterRenderer>(*enemy);
}

// ---- Visibility

struct CharactersRenderer::Sight {
    TeamType Team; // the viewer's team
    Vector3f Eye;
    std::array<engine::Plane, 6> Planes;
};

void CharactersRenderer::UpdateVisibility() {
    const IMainManager& main = GameProgram();
    const auto& camera = CameraManager::Instance()->GetMainCamera();
    if (!camera) return;
    Sight sight{main.IsHost() || main.IsReplay() ? TeamType::Neutral
                                                 : main.Session()->GetLocalPlayerSessionInfo().TeamUID,
                camera->GetObject().Position(),
                {}};
    const float farPlane = std::exchange(camera->FarPlane, main.BattleSettings()->DetectDistance);
    sight.Planes = camera->Planes();
    camera->FarPlane = farPlane;

    base::Unhandled::RunVisual([this] { m_victoryScene.Update(); });
    PartsHolder->SetActive(!m_victoryScene.IsShown());
    const auto update = [&](CharacterRenderer& renderer) {
        base::Unhandled::RunVisual([&] { renderer.SetRenderVisible(IsSeen(renderer, sight)); });
    };
    for (int32_t i = 0; i < CharacterRenderers.Count(); i++) update(*CharacterRenderers[i]);
    for (size_t i = 0; i < m_deadCharactersInPool.size(); i++) update(*m_deadCharactersInPool[i]);
    for (int32_t i = 0; i < m_deadCharactersForDestroy.Count(); i++)
        if (CharacterRenderer& dead = *m_deadCharactersForDestroy[i].CharacterRenderer;
            !dead.Disappearing() || m_victoryScene.Hides(dead))
            update(dead);
}

bool CharactersRenderer::IsSeen(CharacterRenderer& renderer, const Sight& sight) const {
    const CharacterHuman& character = renderer.Character();
    const bool isDetected =
        GameProgram().IsReplay() || m_victoryScene.IsShown() || HasAnyFlag(character.Detected(), sight.Team);
    if (!isDetected || !character.Active() || m_victoryScene.Hides(renderer)) return false;
    const Vector3f position = renderer.GetActualPosition();
    if ((sight.Eye - position).sqrMagnitude() > m_detectDistanceSqr && !character.ForceDetected) return false;
    // Moves the model first, because its box decides below.
    if (!renderer.MeshController().RagdollController.IsEnabled() && !character.NeedDeregister) {
        renderer.GetTransform().SetPosition(position);
        renderer.GetTransform().SetRotation(m_victoryScene.RotationOf(renderer));
    }
    return character.ForceDetected || engine::CanSee(sight.Planes, BoxWithShadow(renderer));
}

engine::Bounds CharactersRenderer::BoxWithShadow(const CharacterRenderer& renderer) const {
    engine::Bounds box = renderer.MeshController().GetSolidMeshRenderers()[0].SkinnedMeshRenderer->Box();
    if (!m_shadowDirection) return box;
    // A diagonal plane through the lowest corner stands for the ground, so the box covers the shadow only roughly.
    const Vector3f min = box.Min(), max = box.Max(), normal(1, 1, 1), direction = *m_shadowDirection;
    const float approach = Vector3f::Dot(normal, direction);
    for (const Vector3f top : {Vector3f(min.X, max.Y, min.Z), Vector3f(min.X, max.Y, max.Z),
                               Vector3f(max.X, max.Y, min.Z), Vector3f(max.X, max.Y, max.Z)}) {
        const float distance = Vector3f::Dot(normal, min - top) / approach;
        const bool meetsPlane = approach != 0 && distance > 0;
        if (meetsPlane) box.Enclose(top + direction * distance);
    }
    return box;
}

// ---- For developers

void CharactersRenderer::SetMagnetSpeed(float speed) {
    for (const auto& [character, renderer] : Characters)
        if (character->IsRegistered()) character->Locomotion().SetMagnetSpeed(speed);
}

void CharactersRenderer::TurnPhysicRenderer(bool isShown) {
    for (const auto& [character, renderer] : Characters) {
        if (!character->IsRegistered()) continue;
        const auto& body = static_cast<Vevozu::Engine::EngineCharacterController&>(*character->CharacterController);
        if (const auto mesh = body.Controller->GetObject().FindInChildren("mesh_solid")) mesh->SetActive(isShown);
    }
}
