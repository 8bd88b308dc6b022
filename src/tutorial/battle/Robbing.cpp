/*
 * Prepares interactive objects and houses for a tutorial, and ends waiting steps when the player
 * or another character has used them. Steps look up their objects by type or their houses by id
 * when they run, then either change them at once or subscribe to their events, whose handlers call
 * StartHide. For a robbery, contents set by designers are turned into a new RobbingEvent for each
 * house. A house's robbing state and the collider of its door are changed together, in opposite
 * directions by the step that opens houses and the one that closes them.
 */
#include "arena/bridge/PhysicRegistries.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/doors/DoorRenderers.h"
#include "client/presentation/objects/interactives/InteractivObjectsRenderer.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Grail.h"
#include "game/data/records/RewardContents.h"
#include "game/data/records/Rewards.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/Tutorial3dClikerBehaviour.h"

// Steps for interactive objects, and for houses that can be robbed.

using ZR_Core::Interactive::InteractiveObject;

// ---- Objects by type

static BXList<base::Ref<InteractiveObject>> FindObjectsOfType(InteractiveType type) {
    // The result is a list of the objects that exist now. A step that subscribes to them doesn't
    // hear from objects created later.
    return Battle().InteractivObjectManager->Objects.FindAll(
        [type](const auto& object) { return object->InteractiveType == type; });
}

class SetActiveInteractivObjectTutorialAction final : public InstantStep {
    void Do() override {
        // The cast is to a reference, so a controller of another type throws std::bad_cast instead
        // of giving null.
        const auto& bodies = dynamic_cast<Vevozu::Engine::PhysicInteractivObjectsController&>(
            *GameProgram().SceneController()->PhysicInteractivObjectsController());
        for (const auto& object : FindObjectsOfType(m_interactivType)) {
            // The physics body and the game object are switched together but with opposite values:
            // m_enabled true turns the body on and sets Locked to false.
            bodies.GetControllerItem(*object).SetOn(m_enabled);
            object->Locked = !m_enabled;
        }
    }
    RECORD(SetActiveInteractivObjectTutorialAction)

private:
    InteractiveType m_interactivType = InteractiveType::Fireplace;
    bool m_enabled = false;
};
DESCRIBE(SetActiveInteractivObjectTutorialAction, Base<InstantStep>, m_interactivType, m_enabled)

/// Waits until one of the objects has been used.
class WaitInteractTutorialManager final : public TutorialAction {
    // Subscribes to every object of the type, so it doesn't matter which one is used. At least one
    // has to exist by now, since nothing else here ends the step.
    void OnShown() override {
        for (const auto& object : FindObjectsOfType(m_interactivType))
            m_shownSubscriptions.Add(object->EventEndProcessInteract, [this](InteractiveObject&, bool isSuccess) {
                // An interaction that ends without success leaves the step waiting for another
                // attempt.
                if (isSuccess) StartHide();
            });
    }
    RECORD(WaitInteractTutorialManager)

private:
    InteractiveType m_interactivType = InteractiveType::Fireplace;
};
DESCRIBE(WaitInteractTutorialManager, Base<TutorialAction>, m_interactivType)

/// Moves the control with m_collider to the nearest object of the type, and waits until that object has been used. When
/// the player presses the control, it calls OnClick, which sends the player's hero there. The scene object of this step
/// needs a Tutorial3dClikerBehaviour.
class InteractTutorialAction final : public TutorialAction {
    // Picks the nearest object once, measured from where the player stands now, and keeps it even
    // if the player then walks closer to another. An object of the type has to exist, because the
    // renderer is used right after the search. On equal distances the first one found stays.
    void OnShown() override {
        GetObject().Get<Tutorial3dClikerBehaviour>()->Init();
        for (const auto& renderer : BattleRenderer::Instance().InteractivObjectsRenderer->Renderers())
            if (renderer->InteractiveObject()->InteractiveType == m_interactivType &&
                (!m_interactivRenderer || SqrDistance(*renderer) < SqrDistance(*m_interactivRenderer)))
                m_interactivRenderer = renderer;
        // Listens to the chosen object alone. Unlike in WaitInteractTutorialManager, using another
        // object of the same type doesn't end the step.
        m_shownSubscriptions.Add(m_interactivRenderer->InteractiveObject()->EventEndProcessInteract,
                                 [this](InteractiveObject&, bool isSuccess) {
                                     if (isSuccess) StartHide();
                                 });
        // The control is moved before it is activated, so it never becomes active at its old
        // place.
        m_collider->GetObject().SetPosition(m_interactivRenderer->GetObject().Position());
        m_collider->GetObject().SetActive(true);
    }
    // Takes back what OnShown switched on: the control and the clicker behaviour.
    void Release() override {
        m_collider->GetObject().SetActive(false);
        GetObject().Get<Tutorial3dClikerBehaviour>()->DeInit();
    }
    // Targets the same renderer whose event ends the step, so a press leads to the object that the
    // step waits for.
    void OnClick() { PlayerInput().LockOnTargetRenderer(*m_interactivRenderer, {}); }
    static float SqrDistance(const InteractivObjectRenderer& renderer) {
        // Squared distances are enough for a comparison and save the square root: distances of 3
        // and 5 compare as 9 and 25, in the same order.
        return (renderer.GetObject().Position() - PlayerInput().Player()->Position()).sqrMagnitude();
    }
    RECORD(InteractTutorialAction)

private:
    InteractiveType m_interactivType = InteractiveType::Fireplace;
    engine::Handle<engine::Collider> m_collider;
    engine::Handle<InteractivObjectRenderer> m_interactivRenderer; // found by OnShown; designers leave it empty
};
DESCRIBE(InteractTutorialAction, Base<TutorialAction>, m_interactivType, m_collider, m_interactivRenderer,
         OPERATION(OnClick))

/// Fills the grail with the silver and gold from the rewards of the current tutorial screen.
class SetGrailLootTutorialAction final : public InstantStep {
    // Goes from the current package to its current screen and then to the rewards of that screen.
    // Without a grail or a matching package nothing changes. If there are several grails, only the
    // first is filled.
    void Do() override {
        const auto grails = Battle().InteractivObjectManager->GetObjects<ZR_Core::Interactive::Grail>();
        const auto& packages = ZR_Core::Managers::BalanceManager::Instance().TutorialPackageDescs;
        const auto* const package = packages.Find(Tutorial()->CurrentPackageID());
        if (grails.empty() || !package) return;
        for (const auto& screen : (*package)->TutorialScreenDescs)
            if (screen.ID == Tutorial()->CurrentScreenID())
                for (const auto& reward : screen.Rewards) Fill(*grails[0], reward);
    }
    // Rewards of other kinds are skipped. The count is assigned, not added, so of two silver
    // rewards of 50 and 30 the later one stays, with 30. Anything that isn't silver goes to
    // GoldCount, so the resource rewards of a screen should be silver or gold.
    static void Fill(ZR_Core::Interactive::Grail& grail, const ZR_Core::RewardDesc& reward) {
        const auto* const money = dynamic_cast<const ZR_Core::ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
        if (!money) return;
        (money->ResourceType == ResourceType::Silver ? grail.SilverCount : grail.GoldCount) = money->ResourceCount;
    }
    RECORD(SetGrailLootTutorialAction)
};
DESCRIBE(SetGrailLootTutorialAction, Base<InstantStep>)

// ---- Houses

static BXList<base::Ref<RobBuilding>> HousesOf(int32_t id) {
    // Returns a list even for a single house, so callers can use the same loop for both cases. Any
    // id other than -1 has to belong to a house, because callers dereference the entries.
    const RobBuildingController& houses = *Battle().RobBuildingController;
    if (id == -1) return houses.RobBuildings();
    return {base::Ref<RobBuilding>(houses.GetRobBuildingByID(id).Get())};
}
static void SetDoorEnabled(RobBuilding& house, bool isEnabled) {
    // Renderers are looked up by the address of the house. A house without a door renderer is left
    // as it is.
    const auto* const door = BattleRenderer::Instance().DoorRenderers->RenderersByBuildings.Find(&house);
    if (door) (*door)->Collider()->SetOn(isEnabled);
}

// The contents of a house, set by designers.

struct MaterialLootContainer {
    MaterialType m_materialType{};
    MaterialQuality m_materialQuality = MaterialQuality::Brilliant;
    int32_t m_count = 0;
    ZR_Core::MaterialDesc GetMaterialDesc() const {
        return {.Type = m_materialType, .Quality = m_materialQuality, .Count = m_count};
    }
    RECORD(MaterialLootContainer)
};
DESCRIBE(MaterialLootContainer, m_materialType, m_materialQuality, m_count)

struct RuneLootContainer {
    RuneType m_runeType = RuneType::Ordinary;
    int32_t m_count = 0;
    ZR_Core::RuneDesc GetRuneDesc() const { return {.Type = m_runeType, .Count = m_count}; }
    RECORD(RuneLootContainer)
};
DESCRIBE(RuneLootContainer, m_runeType, m_count)

struct LootRobbingEventContainer {
    int32_t m_goldCount = 0, m_silverCount = 0;
    BXList<MaterialLootContainer> m_marerials;
    BXList<RuneLootContainer> m_runes;
    // Makes a new event on each call. This matters when all houses are prepared at once:
    // RobBuildingsTutorialAction writes a key into each event, and a shared event would give all
    // houses the same key.
    base::Ref<ZR_Core::Rob::RobbingEvent> GetLootRobbingEvent() const {
        const auto loot = base::Make<ZR_Core::Rob::LootRobbingEvent>();
        loot->GoldCount = m_goldCount;
        loot->SilverCount = m_silverCount;
        for (const auto& material : m_marerials) loot->Materials.Add(material.GetMaterialDesc());
        for (const auto& rune : m_runes) loot->Runes.Add(rune.GetRuneDesc());
        return loot;
    }
    RECORD(LootRobbingEventContainer)
};
DESCRIBE(LootRobbingEventContainer, m_goldCount, m_silverCount, m_marerials, m_runes)

struct GuardsRobbingEventContainer {
    BXList<CharacterViewType> m_guards;
    // Also makes a new event on each call, for the same reason as with loot.
    base::Ref<ZR_Core::Rob::RobbingEvent> GetGuardsRobbingEvent() const {
        const auto guards = base::Make<ZR_Core::Rob::GuardsRobbingEvent>();
        guards->Guards = m_guards;
        return guards;
    }
    RECORD(GuardsRobbingEventContainer)
};
DESCRIBE(GuardsRobbingEventContainer, m_guards)

/// Makes one or all houses available for robbing, with the given contents. Waits until a character has left one of
/// them.
class RobBuildingsTutorialAction final : public TutorialAction {
    void OnShown() override {
        // One roll decides for all houses together. With m_chanceToShow 0.3, a roll of 0.5 ends
        // the step and a roll of 0.2 goes on; with 1, no roll is greater, so the step is always
        // shown. Ending here leaves the houses untouched.
        if (BX::Core::RandomUtils::GetRandomNumber(0.0f, 1.0f) > m_chanceToShow) return StartHide();
        for (const auto& house : HousesOf(m_id)) {
            Prepare(*house);
            // The first departure from any of the prepared houses ends the step, even if the
            // others haven't been entered.
            m_shownSubscriptions.Add(house->EventHouseLeave, [this](RobBuilding&, Character&) { StartHide(); });
        }
    }
    RECORD(RobBuildingsTutorialAction)

private:
    // The event comes first because the key settings are written into it. The state and the door
    // follow once the contents are complete, so the house doesn't become available with half of
    // them. Setting Idle also reopens a house that SetAllRobbedTutorialAction has closed.
    void Prepare(RobBuilding& house) const {
        house.RobbingEvent = NewEvent();
        // For other event types the house keeps the value it had.
        if (m_robbingEventType == RobbingEventType::Lancelot)
            house.SpawnLancelotImmediately = m_spawnLancelotImmediately;
        house.RobbingEvent->IsKeyPresented = m_allowKeyGeneration;
        if (m_allowKeyGeneration) PutKey(*house.RobbingEvent);
        house.CurrentState = ZR_Core::Rob::RobbingState::Idle;
        SetDoorEnabled(house, true);
    }
    // The loot and guards set by designers count only for their own event types. All other types
    // get their contents from CreateRobbingEvent.
    base::Ref<ZR_Core::Rob::RobbingEvent> NewEvent() const {
        switch (m_robbingEventType) {
        case RobbingEventType::Loot: return m_lootRobbingEventContainer.GetLootRobbingEvent();
        case RobbingEventType::Guard: return m_guardsRobbingEventContainer.GetGuardsRobbingEvent();
        default: return ZR_Core::Rob::RobbingEvent::CreateRobbingEvent(m_robbingEventType);
        }
    }
    static void PutKey(ZR_Core::Rob::RobbingEvent& event) {
        // A reference, so the values below stay in the event as the respawn data of its key.
        auto& data = event.KeyRespawnData;
        // The key is created as an object of its own, so it needs a reserved UID before Create is
        // called.
        data.UID = Battle().TargetController->ReserveTargetUID();
        // The key has no place in the arena yet, so it gets the zero position, no rotation and no
        // scenario point.
        data.Position = {};
        data.Rotation = Quaternion::identity;
        data.ScenarioInteractivePointId = NoUID;
        data.Name = "key";
        data.InteractiveType = InteractiveType::Key;
        // Create returns a general interactive object. The cast gives null if that isn't a Key.
        event.Key = dynamic_cast<ZR_Core::Interactive::Key*>(Battle().InteractivObjectManager->Create(data).Get());
    }

    int32_t m_id = 0; // -1: all houses
    RobbingEventType m_robbingEventType{};
    LootRobbingEventContainer m_lootRobbingEventContainer;
    GuardsRobbingEventContainer m_guardsRobbingEventContainer;
    bool m_allowKeyGeneration = false;
    bool m_spawnLancelotImmediately = true; // false: the knight waits for a SpawnLancelotTutorialAction
    float m_chanceToShow = 1;               // otherwise the step ends immediately
};
DESCRIBE(RobBuildingsTutorialAction, Base<TutorialAction>, m_id, m_robbingEventType, m_lootRobbingEventContainer,
         m_guardsRobbingEventContainer, m_allowKeyGeneration, m_spawnLancelotImmediately, m_chanceToShow)

class WaitRobbingStartTutorialAction final : public TutorialAction {
    // The handlers ignore which house and which character are involved, so a robbery begun by
    // anyone in one of the houses ends the step.
    void OnShown() override {
        for (const auto& house : HousesOf(m_id))
            m_shownSubscriptions.Add(house->EventStartRobbingBuilding,
                                     [this](RobBuilding&, Character&) { StartHide(); });
    }
    RECORD(WaitRobbingStartTutorialAction)

private:
    int32_t m_id = 0; // -1: any house
};
DESCRIBE(WaitRobbingStartTutorialAction, Base<TutorialAction>, m_id)

/// Marks all houses as robbed.
class SetAllRobbedTutorialAction final : public InstantStep {
    // The reverse of the last two steps of RobBuildingsTutorialAction::Prepare. The robbing events
    // of the houses are left in place.
    void Do() override {
        for (const auto& house : HousesOf(-1)) {
            house->CurrentState = ZR_Core::Rob::RobbingState::Robbed;
            SetDoorEnabled(*house, false);
        }
    }
    RECORD(SetAllRobbedTutorialAction)
};
DESCRIBE(SetAllRobbedTutorialAction, Base<InstantStep>)
