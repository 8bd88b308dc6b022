#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/objects/breakables/BreakablesRenderer.h"
#include "client/presentation/objects/ships/DrakarsRenderer.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/BotManager.h"
#include "tutorial/battle/PlayerTutorialAction.h"
#include "tutorial/battle/Ships.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "ui/locks/TutorialTargets.h"

// Steps for ships, gates and other objects in the arena.

static Vevozu::Engine::ScenarioSettings& GetScenarioSettings() { return *Vevozu::Engine::ScenarioSettings::Active; }

// ---- Ships

BXList<engine::Handle<DrakarRenderer>> ShipsAt(const BXList<std::string>& pointNames) {
    BXList<engine::Handle<DrakarRenderer>> ships;
    for (const auto& point : GetScenarioSettings()._drakkarPoints) {
        if (!pointNames.Contains(point->Name())) continue;
        const auto* const ship =
            BattleRenderer::Instance().DrakarsRenderer->Renderers().Find([&](const auto& renderer) {
                return (renderer->Drakar()->Position() - point->ScenePosition()).sqrMagnitude() < 0.01f;
            });
        if (ship) ships.Add(*ship);
    }
    return ships;
}

/// Shows or hides the ships.
class EnableDrakarsTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& ship : ShipsAt(m_drakarPointNames)) ship->GetObject().SetActive(m_enable);
    }
    RECORD(EnableDrakarsTutorialAction)

private:
    BXList<std::string> m_drakarPointNames;
    bool m_enable = false;
};
DESCRIBE(EnableDrakarsTutorialAction, Base<InstantStep>, m_drakarPointNames, m_enable)

class EnableDrakkarManualTargetingTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& ship : ShipsAt(_drakarPointNames))
            SetUntilEnd(*ship, ship->CannotBeTargetedManually(), !_enable,
                        &DrakarRenderer::SetCannotBeTargetedManually);
    }
    RECORD(EnableDrakkarManualTargetingTutorialAction)

private:
    BXList<std::string> _drakarPointNames;
    bool _enable = false;
};
DESCRIBE(EnableDrakkarManualTargetingTutorialAction, Base<InstantStep>, _drakarPointNames, _enable)

/// Makes a character throw a torch at the ship.
class LockOnDrakkarTutorialAction final : public InstantStep {
    void Do() override {
        const auto ships = ShipsAt({_targetDrakkarPoint});
        if (ships.empty()) return;
        CharacterHuman& attacker = *_attackerContainer->CharacterHuman();
        Battle().LockManager->Lock(attacker, base::Ref<ITarget>(ships[0]->Drakar().Get()));
        attacker.StateController().SetState(CharacterAction::ThrowingAutomatic, true);
        attacker.Locomotion().ModeNormal->OnSetStateThrow(attacker);
    }
    RECORD(LockOnDrakkarTutorialAction)

private:
    std::string _targetDrakkarPoint;
    TutorialCharacter _attackerContainer;
};
DESCRIBE(LockOnDrakkarTutorialAction, Base<InstantStep>, _targetDrakkarPoint, _attackerContainer)

/// Makes all ships invulnerable.
class SetDrakkarsGodModeTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& ship : Battle().DrakarManager->Objects) ship->HealthController->GodMode = true;
    }
    RECORD(SetDrakkarsGodModeTutorialAction)
};
DESCRIBE(SetDrakkarsGodModeTutorialAction, Base<InstantStep>)

/// Waits until the player has hit a ship. Then the ship is repaired and its health bar hidden. The step's object moves
/// to the ship, so that cameras can target it.
class WaitAttackDrakarTutorialAction final : public PlayerTutorialAction {
    void OnShown() override {
        PlayerTutorialAction::OnShown();
        m_ships.Start(*Battle().DrakarManager, [this](Drakar& ship, Subscriptions& events) {
            events.Add(ship.EventTakeHit, [this, &ship](ZR_Core::Punch::Punchable&, base::Ptr<const PunchInfo> punch) {
                const auto player = CharacterHuman();
                if (player && punch && punch->m_enemyDBID == player->DBID) OnHit(ship);
            });
        });
    }
    void Release() override {
        m_ships.Stop();
        PlayerTutorialAction::Release();
    }
    RECORD(WaitAttackDrakarTutorialAction)

private:
    void OnHit(Drakar& ship) {
        if (const auto renderer = BattleRenderer::Instance().DrakarsRenderer->GetRenderer<DrakarRenderer>(ship))
            renderer->TagHealth()->SetActive(false);
        ship.HealthController->SetInitialValue(1000, 1000);
        GetObject().SetPosition(ship.Position());
        StartHide();
    }

    RegistrySubscriber<Drakar> m_ships;
};
DESCRIBE(WaitAttackDrakarTutorialAction, Base<PlayerTutorialAction>)

/// Tells the player to carry a torch to a ship, or to throw it if a ship is in range. It starts one of two steps, which
/// nothing else may start. While the torch is in the air, the text stays unchanged.
class GuideTorchTutorialAction final : public OverrideStep {
    void Apply() override {
        m_isInReach = false;
        m_shownKeys.Track<TutorialSceneObjectTarget>(
            m_reachKey, [this](const auto&) { m_isInReach = true; }, [this] { m_isInReach = false; });
    }
    void TickShown() override {
        const auto player = PlayerInput().Player();
        const auto weapon = player ? player->MainWeapon() : nullptr;
        if (!weapon || !weapon->IsTorch()) return;
        const auto& [next, other] = m_isInReach ? std::tie(m_throw, m_carry) : std::tie(m_carry, m_throw);
        if (!next->IsDefault() && !next->IsHidden()) return; // the right step is already running
        other->ForceFinishHide();
        next->ForceStartShow();
    }
    void Revert() override {
        for (const auto& step : {m_carry, m_throw}) step->ForceFinishHide();
    }
    RECORD(GuideTorchTutorialAction)

private:
    engine::Handle<TutorialAction> m_carry, m_throw;
    std::string m_reachKey; // this key exists while a ship is in range
    bool m_isInReach = false;
};
DESCRIBE(GuideTorchTutorialAction, Base<OverrideStep>, m_carry, m_throw, m_reachKey)

// ---- Gates

template <class F> static void ForEachKeyGate(F action) {
    for (const auto& gate : Battle().InteractivObjectManager->GetObjects<ZR_Core::Interactive::KeyGate>())
        action(*gate);
}

/// Opens gates that require a key.
class OpenKeyGateTutorialAction final : public InstantStep {
    void Do() override {
        ForEachKeyGate([](auto& gate) { gate.Open(); });
    }
    RECORD(OpenKeyGateTutorialAction)
};
DESCRIBE(OpenKeyGateTutorialAction, Base<InstantStep>)

class CloseKeyGateTutorialAction final : public InstantStep {
    void Do() override {
        ForEachKeyGate([](auto& gate) { gate.Close(); });
    }
    RECORD(CloseKeyGateTutorialAction)
};
DESCRIBE(CloseKeyGateTutorialAction, Base<InstantStep>)

/// Opens or closes a breakable gate, but only visually.
class OpenBreakableGateTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& renderer : BattleRenderer::Instance().BreakablesRenderer->Renderers()) {
            const auto gate = engine::As<BreakableGateRenderer>(renderer);
            if (gate && gate->BreakableBase()->Desc->TeamID() == m_team)
                m_open ? gate->OpenGates() : gate->CloseGates();
        }
    }
    RECORD(OpenBreakableGateTutorialAction)

private:
    TeamType m_team = TeamType::Neutral;
    bool m_open = true;
};
DESCRIBE(OpenBreakableGateTutorialAction, Base<InstantStep>, m_team, m_open)

// ---- Breakable objects, by type and team

static BXList<base::Ref<BreakableBase>> BreakablesOf(BreakableViewType type, TeamType team) {
    return Battle().BreakableManager->Objects.FindAll([=](const auto& breakable) {
        return breakable->Desc->BreakableType() == type && breakable->Desc->TeamID() == team;
    });
}

/// Sets whether the objects can be attacked.
class SetActiveBreakableTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& breakable : BreakablesOf(m_breakableType, m_team))
            breakable->InteractionRestricted = !m_enabled;
    }
    RECORD(SetActiveBreakableTutorialAction)

private:
    BreakableViewType m_breakableType = BreakableViewType::Gate;
    TeamType m_team = TeamType::Neutral;
    bool m_enabled = false;
};
DESCRIBE(SetActiveBreakableTutorialAction, Base<InstantStep>, m_breakableType, m_team, m_enabled)

class SetBreakableDurabilityTutorialAction final : public InstantStep {
    void Do() override {
        for (const auto& breakable : BreakablesOf(m_breakableType, m_team))
            breakable->ApplyRespawnData(m_durabilityValue);
    }
    RECORD(SetBreakableDurabilityTutorialAction)

private:
    BreakableViewType m_breakableType = BreakableViewType::Gate;
    TeamType m_team = TeamType::Neutral;
    int32_t m_durabilityValue = 0; // how many more hits the object withstands; below 1, it breaks
};
DESCRIBE(SetBreakableDurabilityTutorialAction, Base<InstantStep>, m_breakableType, m_team, m_durabilityValue)

/// Waits until the object is broken. If several match, it is the last one in the list.
class WaitDestroyBreakableTutorialAction : public TutorialAction {
public:
    RECORD(WaitDestroyBreakableTutorialAction)

protected:
    void OnShown() override {
        m_breakableBase = BreakablesOf(m_breakableType, m_team).Last().Get();
        m_shownSubscriptions.Add(m_breakableBase->EventBreak,
                                 [this](BreakableBase&, const PunchInfo&) { StartHide(); });
        if (m_breakableBase->IsDestroy()) StartHide();
    }
    void Release() override { m_breakableBase = nullptr; }

    base::Ptr<BreakableBase> m_breakableBase;

private:
    BreakableViewType m_breakableType = BreakableViewType::Gate;
    TeamType m_team = TeamType::Neutral;
};
DESCRIBE(WaitDestroyBreakableTutorialAction, Base<TutorialAction>, m_breakableType, m_team)

/// Makes the given characters attack the object, and waits until it is broken.
class DestroyBreakableAITutorialAction final : public WaitDestroyBreakableTutorialAction {
    void OnShown() override {
        WaitDestroyBreakableTutorialAction::OnShown();
        if (!IsShown()) return;
        m_alreadyForced = false;
        m_shownSubscriptions.Add(m_breakableBase->EventTakeHit,
                                 [this](ZR_Core::Punch::Punchable&, base::Ptr<const PunchInfo>) { ForceAttack(); });
        if (!m_attackAfterHitTaken) ForceAttack();
    }
    void Release() override {
        if (m_setTutorialModeAfterAction)
            for (const auto& attacker : Attackers()) attacker->TutorialMode = true;
        WaitDestroyBreakableTutorialAction::Release();
    }
    RECORD(DestroyBreakableAITutorialAction)

private:
    BXList<engine::Handle<::CharacterHuman>> Attackers() const {
        return m_attackers.ConvertAll([](const auto& container) { return container->CharacterHuman(); })
            .FindAll([](const auto& attacker) { return attacker && attacker->IsValid(); });
    }
    void ForceAttack() {
        if (std::exchange(m_alreadyForced, true)) return;
        for (const auto& attacker : Attackers()) {
            if (m_clearTutorialMode) attacker->TutorialMode = false;
            attacker->SetTarget(base::Ref<ITarget>(m_breakableBase.Get()));
        }
    }

    BXList<TutorialCharacter> m_attackers;
    bool m_attackAfterHitTaken = true; // wait until somebody has hit the object
    // In tutorial mode, these characters do nothing on their own.
    bool m_clearTutorialMode = true, m_setTutorialModeAfterAction = true;
    bool m_alreadyForced = false;
};
DESCRIBE(DestroyBreakableAITutorialAction, Base<WaitDestroyBreakableTutorialAction>, m_attackers, m_attackAfterHitTaken,
         m_clearTutorialMode, m_setTutorialModeAfterAction)

// ---- The scenario

/// Skips the state "Shown". To start another step after this one, wait for "Hidden".
class NeverShownStep : public TutorialAction {
public:
    void FinishShow() final {
        Do();
        StartHide();
    }
    RECORD(NeverShownStep)

protected:
    virtual void Do() = 0;
};
DESCRIBE(NeverShownStep, Base<TutorialAction>)

static Vevozu::Engine::ScenarioManager& Scenario() {
    return dynamic_cast<Vevozu::Engine::ScenarioManager&>(*GameProgram().SceneController()->ScenarioManager());
}

class ActivateScenarioObjectTutorialAction final : public InstantStep {
    void Do() override {
        if (const auto listener = Scenario().Listener) listener->OnSetActiveSceneObject(_index, true);
    }
    RECORD(ActivateScenarioObjectTutorialAction)

private:
    int32_t _index = 0; // in the arena's list of objects
};
DESCRIBE(ActivateScenarioObjectTutorialAction, Base<InstantStep>, _index)

/// Activates the characters in a zone.
class EnableZoneTutorialAction final : public InstantStep {
    void Do() override { GetScenarioSettings()._zoneCollector->EnableZone(m_battleZoneForEnable); }
    RECORD(EnableZoneTutorialAction)

private:
    BattleZone m_battleZoneForEnable = BattleZone::Village;
};
DESCRIBE(EnableZoneTutorialAction, Base<InstantStep>, m_battleZoneForEnable)

/// Activates all zones except the team zones, which are always active.
class EnableAllZonesTutorialAction final : public NeverShownStep {
    void Do() override {
        if (const auto listener = Scenario().Listener)
            listener->OnEnableZone(BattleZone::Village | BattleZone::Other | BattleZone::Casern);
    }
    RECORD(EnableAllZonesTutorialAction)
};
DESCRIBE(EnableAllZonesTutorialAction, Base<NeverShownStep>)

class RespawnThorHammerTutorialAction final : public NeverShownStep {
    void Do() override { Scenario().ForceThorHammerRespawn(); }
    RECORD(RespawnThorHammerTutorialAction)
};
DESCRIBE(RespawnThorHammerTutorialAction, Base<NeverShownStep>)

class DisableThorHammerTutorialAction final : public NeverShownStep {
    void Do() override { Scenario().CancelThorHammerRespawn(); }
    RECORD(DisableThorHammerTutorialAction)
};
DESCRIBE(DisableThorHammerTutorialAction, Base<NeverShownStep>)

/// Disables each TriggerMonk. Despite its name, such a trigger can start anything, for example open a gate.
class DisableMonkTriggersTutorialAction final : public NeverShownStep {
    void Do() override {
        for (const auto& trigger : GetScenarioSettings()._triggers) {
            if (!dynamic_cast<TriggerMonk*>(trigger.Get())) continue;
            trigger->SetEnabled(false);
            trigger->GetObject().SetActive(false);
        }
    }
    RECORD(DisableMonkTriggersTutorialAction)
};
DESCRIBE(DisableMonkTriggersTutorialAction, Base<NeverShownStep>)

/// Bots ignore objects of this type from now on.
class DisableBotInteractiveTargetingTutorialAction final : public NeverShownStep {
    void Do() override { Session().BotManager->DisableInteractiveTargeting(_disableInteractiveType); }
    RECORD(DisableBotInteractiveTargetingTutorialAction)

private:
    InteractiveType _disableInteractiveType{};
};
DESCRIBE(DisableBotInteractiveTargetingTutorialAction, Base<NeverShownStep>, _disableInteractiveType)

/// Sets whether characters drop loot when they die.
class EnableDropLootTutorialAction final : public InstantStep {
    void Do() override { Battle().LootController->DropLootAfterDead = m_enable; }
    RECORD(EnableDropLootTutorialAction)

private:
    bool m_enable = false;
};
DESCRIBE(EnableDropLootTutorialAction, Base<InstantStep>, m_enable)
