/*
 * Gives the cameras and the player's input a view of the rendered battle without exposing
 * BattleRenderer to them. Init subscribes to the characters' renderers, which keeps m_characters
 * up to date, and then registers the stage as a service. Most queries are passed on to the
 * battle's parts or the UI, so they are valid only after Init.
 */
#include "client/presentation/battle/BattleStage.h"

#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/presentation/objects/location/VisibleObjects.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/physics/Physics2D.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"
#include "ui/places/ScenePlaces.h"

using BX::Core::SingletonManual;

void BattleStage::Init(BattleRenderer& battle) {
    m_battle = battle;
    battle.CharactersRenderer->StartCollection(ViewMethod<&BattleStage::OnAdded>(this),
                                               ViewMethod<&BattleStage::OnRemoved>(this));
    // Registered last, so that whoever finds the stage can already use m_battle.
    m_registered.emplace(*this);
}

void BattleStage::DeInit() {
    // The reverse of Init: the stage can no longer be found once its list of characters stops
    // being updated.
    m_registered.reset();
    m_battle->CharactersRenderer->StopCollection(ViewMethod<&BattleStage::OnAdded>(this),
                                                 ViewMethod<&BattleStage::OnRemoved>(this));
}

void BattleStage::OnAdded(CharacterRenderer& character) {
    // Added before the event, so that its subscribers already find the character in Characters().
    m_characters.Add(character);
    EventCharacterRegistered.SafeInvoke(character);
}
void BattleStage::OnRemoved(CharacterRenderer& character) { m_characters.Remove(character); }

void BattleStage::HideObject(engine::Collider& collider) {
    m_battle->VisibleObjectsController->AddHidenObject(collider);
}
void BattleStage::RunCameraRobbing(const CharacterHuman& robber) {
    // Only the first door whose building belongs to the robber runs the effect. If there is none,
    // nothing happens.
    for (const auto& door : m_battle->DoorRenderers->Renderers)
        if (door->Building().Character == &robber) return door->RunCameraRobbing();
}

engine::Handle<engine::Camera> BattleStage::MainCamera() const { return m_battle->CameraManager().GetMainCamera(); }

bool BattleStage::IsUI(Vector2f screenPoint) const {
    static const engine::LayerMask layers = engine::LayerMask::Of({"UI"});
    const Vector3f position = UIManager::Instance().UICamera()->ScreenToWorld({screenPoint.X, screenPoint.Y, 0});
    // At most 15 colliders are examined. With two hits, one of them marked RaycastIgnoreBehaviour,
    // the other still makes the result true; with no hits, the empty span gives false.
    std::array<engine::RayHit2D, 15> hits;
    const int32_t count = engine::Physics2D::PointInto({position.X, position.Y}, layers, hits);
    return std::ranges::any_of(std::span(hits).first(size_t(count)), [](const engine::RayHit2D& hit) {
        return !hit.Collider->GetObject().Get<ZR_Client::UI::Common::RaycastIgnoreBehaviour>();
    });
}
bool BattleStage::IsBattlefieldVisible() const {
    // Without registered screens this is null, and the battlefield counts as not visible.
    const auto screens = SingletonManual<IBattleScreens>::Instance();
    return screens && screens->IsBattlefieldVisible();
}
bool BattleStage::IsOverDebugMenu(Vector2f screenPoint) const {
    return CallIfRegistered(&IDeveloperMenu::IsPositionOverMenu, screenPoint);
}

base::Ptr<IRendererTarget> BattleStage::RendererOf(const Character& character) const {
    return m_battle->CharactersRenderer->GetRenderer<CharacterRenderer>(character);
}

float BattleStage::InputSensitivity() const {
    // Without a UIManager there is no corrected value, so the interface's own default is used.
    return UIManager::Inited() ? UIManager::Instance().ControlInput().CorrectedSensibility()
                               : IBattleView::InputSensitivity();
}
