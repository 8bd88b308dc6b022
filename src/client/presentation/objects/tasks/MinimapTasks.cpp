#include "client/battle/ViewRegistrySubscriber.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/tasks/MinimapTaskBase.h"
#include "core/events/Collecting.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Breakables.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/EffectTypes.h"

namespace ZR_Client::MinimapTasks {

using namespace ZR_Core::Interactive;
using ZR_Core::World::BreakableBase;
using ZR_Core::World::BreakableGate;

// ---- All objectives

void MinimapTaskBase::StopTask() {
    m_subscriptions.Clear();
    OnStop();
    while (!m_sceneObjects.empty()) DeregisterTask(*m_sceneObjects.Last());
}

/// Marks the object for the player.
void MinimapTaskBase::RegisterTask(ISceneObject& sceneObject) {
    m_sceneObjects.Add(&sceneObject);
    EventSceneObjectAdded.SafeInvoke(sceneObject);
}
void MinimapTaskBase::DeregisterTask(ISceneObject& sceneObject) {
    if (!m_sceneObjects.Contains(base::Ptr<ISceneObject>(&sceneObject))) return;
    EventSceneObjectRemoved.SafeInvoke(sceneObject);
    m_sceneObjects.Remove(base::Ptr<ISceneObject>(&sceneObject));
}

void MinimapTaskBase::StartSceneObjectCollection(const Handler<ISceneObject&>& add,
                                                 const Handler<ISceneObject&>& remove) {
    StartCollecting(m_sceneObjects, EventSceneObjectAdded, EventSceneObjectRemoved, add, remove);
}
void MinimapTaskBase::StopSceneObjectCollection(const Handler<ISceneObject&>& add,
                                                const Handler<ISceneObject&>& remove) {
    StopCollecting(m_sceneObjects, EventSceneObjectAdded, EventSceneObjectRemoved, add, remove);
}

namespace {

/// Does something for each object of a type, while the object is registered and the task runs.
template <class T> struct TrackedInteractives : ViewRegistrySubscriber<InteractiveObject> {
    void Start(ObjectManager<InteractiveObject>& registry, std::function<void(T&, ViewSubscriptions&)> subscribe,
               std::function<void(T&)> onRemoved) {
        ViewRegistrySubscriber::Start(
            registry,
            [subscribe](InteractiveObject& object, ViewSubscriptions& subscriptions) {
                if (auto* const typedObject = dynamic_cast<T*>(&object)) subscribe(*typedObject, subscriptions);
            },
            [onRemoved](InteractiveObject& object) {
                if (auto* const typedObject = dynamic_cast<T*>(&object)) onRemoved(*typedObject);
            });
    }
};

/// Marks all usable objects of a type.
template <class T> struct InteractivesTask : MinimapTaskBase {
    using MinimapTaskBase::MinimapTaskBase;
    void OnStart() override {
        m_objects.Start(
            *_battleController.InteractivObjectManager, [this](T& object, ViewSubscriptions&) { RegisterTask(object); },
            [this](T& object) { DeregisterTask(object); });
    }
    void OnStop() override { m_objects.Stop(); }
    TrackedInteractives<T> m_objects;
};

struct TorchTask : MinimapTaskBase {
    using MinimapTaskBase::MinimapTaskBase;
    bool HasPlayerTorch() const {
        return _battleController.CharacterManager->Humans().Exists([&](const auto& human) {
            return !human->Dead() && human->AccountID() == LocalSessionInfoPlayer().AccountID && human->HasTorch();
        });
    }
};

// ---- The battle's start, gates and keys

/// Shows how to win, until the battle starts.
struct WaitStartBattle final : MinimapTaskBase {
    using MinimapTaskBase::MinimapTaskBase;
    const std::string& Text() const override {
        const bool isAboutShips =
            HasAnyFlag(_session.BattleSettings().WinCondition, ZR_Core::WinCondition::AllDrakkarsDead);
        return isAboutShips ? MinimapTaskSettings.Text() : MinimapTaskSettings.AlternativeText();
    }
    bool IsFinished() const override {
        const BattleSessionState state = _session.SessionState();
        return state == BattleSessionState::Battle || state == BattleSessionState::BattleFinishing ||
               state == BattleSessionState::BattleFinished;
    }
};

/// The player has to break the gate, unless they get a torch without it: another gate may be open.
struct BreakGateTask final : TorchTask {
    using TorchTask::TorchTask;
    /// True for a gate of the player's team, or of both teams.
    bool IsPlayersGate(const BreakableBase& breakable) const {
        return dynamic_cast<const BreakableGate*>(&breakable) &&
               HasAnyFlag(breakable.Desc->TeamID(), LocalSessionInfoPlayer().TeamUID);
    }
    bool IsFinished() const override {
        return HasPlayerTorch() || _battleController.BreakableManager->Objects.Exists([&](const auto& breakable) {
            return IsPlayersGate(*breakable) && breakable->IsDestroy();
        });
    }
    void OnStart() override {
        for (const auto& breakable : _battleController.BreakableManager->Objects)
            if (IsPlayersGate(*breakable)) RegisterTask(*breakable);
    }
};

/// True if a key gate is open, or if the arena has none.
bool IsKeygateOpen(const BattleController& battle) {
    const auto gates = battle.InteractivObjectManager->GetObjects<KeyGate>();
    return gates.empty() || gates.Exists([](const auto& gate) { return gate->IsOpened; });
}

struct FindKeyTask final : MinimapTaskBase {
    using MinimapTaskBase::MinimapTaskBase;
    bool IsFinished() const override {
        return IsKeygateOpen(_battleController) ||
               _battleController.InteractivObjectManager->Objects.Exists([&](const auto& object) {
                   const auto* const key = dynamic_cast<const Key*>(object.Get());
                   return key && key->AccountID == LocalSessionInfoPlayer().AccountID;
               });
    }
    void OnStart() override {
        _battleController.RobBuildingController->StartCollection(ViewMethod<&FindKeyTask::OnBuildingAdded>(this),
                                                                 ViewMethod<&FindKeyTask::OnBuildingRemoved>(this));
    }
    void OnStop() override {
        _battleController.RobBuildingController->StopCollection(ViewMethod<&FindKeyTask::OnBuildingAdded>(this),
                                                                ViewMethod<&FindKeyTask::OnBuildingRemoved>(this));
    }

    /// Marks each building that may contain a key, until somebody enters it.
    void OnBuildingAdded(RobBuilding& building) {
        if (!building.Desc->AllowKeyGeneration() || !building.CanRobBuilding()) return;
        m_subscriptions.Add(building.EventStartRobbingBuilding,
                            [this](RobBuilding& robbed, Character&) { OnBuildingRemoved(robbed); });
        const auto door = base::Make<RobDoorTarget>(building);
        _robDoorTargets.Add(&building, door);
        RegisterTask(*door);
    }
    void OnBuildingRemoved(RobBuilding& building) {
        const auto* const found = _robDoorTargets.Find(&building);
        if (!found) return;
        const auto door = *found;
        DeregisterTask(*door);
        _robDoorTargets.Remove(&building);
    }

    BXDictionary<base::Ptr<RobBuilding>, base::Ref<RobDoorTarget>> _robDoorTargets;
};

struct OpenKeygateTask final : InteractivesTask<KeyGate> {
    using InteractivesTask::InteractivesTask;
    bool IsFinished() const override { return IsKeygateOpen(_battleController); }
};

// ---- Ships

/// The player has to get a burning torch.
struct FiredTorchTask final : TorchTask {
    using TorchTask::TorchTask;
    bool IsFinished() const override { return HasPlayerTorch(); }
    void OnStart() override {
        m_fires.Start(
            *_battleController.InteractivObjectManager,
            [this](Fireplace& fire, ViewSubscriptions& events) {
                events.Add(fire.EventChangeBurningState, [this](Fireplace& changed, bool isBurning) {
                    if (isBurning)
                        RegisterTask(changed);
                    else
                        DeregisterTask(changed);
                });
                if (fire.IsBurning) RegisterTask(fire);
            },
            [this](Fireplace& fire) { DeregisterTask(fire); });
    }
    void OnStop() override { m_fires.Stop(); }
    TrackedInteractives<Fireplace> m_fires;
};

/// The player has to throw the torch at a ship. Ends as soon as the torch is gone, whether it has hit or not.
struct BreakDrakarTask final : TorchTask {
    using TorchTask::TorchTask;
    bool IsFinished() const override { return !HasPlayerTorch(); }
    void OnStart() override {
        for (const auto& ship : _battleController.DrakarManager->GetEnemyDrakars(LocalSessionInfoPlayer().TeamUID)) {
            const auto renderer = BattleRenderer::Instance().TryGetRenderer<RendererObject>(*ship);
            if (ship->IsDestroyed || !renderer || !renderer->GetObject().IsActiveInHierarchy()) continue;
            m_subscriptions.Add(ship->EventBreak, [this](ZR_Core::World::Drakar& broken, const PunchInfo&, bool) {
                DeregisterTask(broken);
            });
            RegisterTask(*ship);
        }
    }
};

// ---- Thor's hammer

bool IsHammerOnGround(const BattleController& battle) {
    return bool(battle.InteractivObjectManager->FindByType(InteractiveType::ThorHammer));
}
base::Ptr<CharacterHuman> HammerBearer(const BattleController& battle) {
    return battle.CharacterManager->TryGetCharacterWithEffect(CharacterEffectType::ThorHammerAura);
}

struct WaitSpawnThorHammer final : MinimapTaskBase {
    /// Counts down to the appearance of the hammer, one minute after the start of the battle.
    struct ThorHammerTimer final : base::Object, ITimer {
        ThorHammerTimer(const BattleController& battle, float timeToShow)
            : _battleController(battle), _battleTimeToShow(timeToShow) {}
        float TimeLeft() const override {
            return std::max(_battleTimeToShow - _battleController.CurrBattleTime(), 0.0f);
        }
        const BattleController& _battleController;
        const float _battleTimeToShow;
    };

    using MinimapTaskBase::MinimapTaskBase;
    bool IsFinished() const override { return IsHammerOnGround(_battleController) || HammerBearer(_battleController); }
    const std::string& Text() const override {
        return m_timer ? MinimapTaskSettings.Text() : MinimapTaskSettings.AlternativeText();
    }
    base::Ptr<const ITimer> Timer() const override { return m_timer.Get(); }
    void OnStart() override {
        m_timer = base::Make<ThorHammerTimer>(_battleController,
                                              float(_session.BattleSettings().TimeToStartBattle) / 1000 + 60);
    }
    void OnStop() override { m_timer = nullptr; }
    base::Ref<ThorHammerTimer> m_timer; // null unless the task is running
};

struct PickUpThorHammer final : InteractivesTask<ThorHammer> {
    using InteractivesTask::InteractivesTask;
    bool IsFinished() const override { return !IsHammerOnGround(_battleController); }
};

/// The player defends an ally who bears the hammer, or strikes down an enemy who does.
struct DropThorHammer final : MinimapTaskBase {
    using MinimapTaskBase::MinimapTaskBase;
    bool IsFinished() const override { return !HammerBearer(_battleController); }
    const std::string& Text() const override {
        const auto bearer = HammerBearer(_battleController);
        const bool isAlly = bearer && bearer->TeamUID() == LocalSessionInfoPlayer().TeamUID;
        return isAlly ? MinimapTaskSettings.Text() : MinimapTaskSettings.AlternativeText();
    }
};

struct CaptureControlPointsTask final : MinimapTaskBase {
    using MinimapTaskBase::MinimapTaskBase;
    bool IsFinished() const override { return false; }
};

}

base::Ref<MinimapTaskBase> CreateMinimapTask(const MinimapTaskBase::Context& context) {
    switch (context.Settings.MinimapTaskType()) {
    case MinimapTaskType::WaitStartBattle: return base::Make<WaitStartBattle>(context);
    case MinimapTaskType::BreakGateTask: return base::Make<BreakGateTask>(context);
    case MinimapTaskType::FindKeyTask: return base::Make<FindKeyTask>(context);
    case MinimapTaskType::OpenKeygateTask: return base::Make<OpenKeygateTask>(context);
    case MinimapTaskType::FiredTorchTask: return base::Make<FiredTorchTask>(context);
    case MinimapTaskType::BreakDrakarTask: return base::Make<BreakDrakarTask>(context);
    case MinimapTaskType::WaitSpawnThorHammer: return base::Make<WaitSpawnThorHammer>(context);
    case MinimapTaskType::PickUpThorHammer: return base::Make<PickUpThorHammer>(context);
    case MinimapTaskType::DropThorHammer: return base::Make<DropThorHammer>(context);
    case MinimapTaskType::CaptureControlPoints: return base::Make<CaptureControlPointsTask>(context);
    case MinimapTaskType::None: break;
    }
    throw base::Exception("Unknown MinimapTaskType " + base::EnumText(context.Settings.MinimapTaskType()));
}

}
