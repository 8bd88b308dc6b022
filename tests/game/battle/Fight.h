#pragma once

#include "game/balance/TestBalance.h"
#include "game/battle/FlatField.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/FighterFiles.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"
#include "game/effects/kinds/Deflects.h"
#include "game/effects/kinds/Dodging.h"

/// A local battle applies at once what its characters propose.
class FieldSession : public BattleSessionBase, public ICharacterHumanListener, public LocalCharacterEffectListener {
public:
    using BattleSessionBase::BattleSessionBase;

    void BattleFinishing() override {}
    bool IsAnyRespawnSlotAvailable(int32_t) const override { return false; }
    int32_t GetFreeRespawnSlot(int32_t) const override { return -1; }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return nullptr; }

private:
    static float Now() { return TimeManager::BattleHostTime(); }

    void OnSignificantChangeMove(CharacterHuman&, Vector2f, bool, bool) override {}
    void OnReachMovePoint(CharacterHuman& human) override { human.StateController().SetReachMoveToPoint(); }
    void OnSetCharacterState(CharacterHuman& human, CharacterAction action, float value) override {
        human.StateController().SetState(action, value);
    }
    void OnProcessNextAction(CharacterHuman&, int32_t) override {}
    void OnComboReset(CharacterHuman&) override {}
    void OnBeginProcessInteract(CharacterHuman& human, InteractiveObject& object) override {
        BeginProcessInteract(human, object);
    }
    void OnEndProcessInteract(CharacterHuman& human, InteractiveObject& object, bool isSuccess) override {
        EndProcessInteract(human, object, isSuccess);
    }
    void OnDropFire(CharacterHuman& human) override { human.TryDropFire(true); }
    void OnBreakMoveToTarget(Character&) override {}
    void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, bool run) override {
        SetTarget(human, target, run);
    }
    void OnIncreaseHealth(Character& character, float count) override {
        character.HealthController->IncreaseHealth(count);
    }
    void OnTakeHit(Punchable& victim, PunchInfo& punch) override { victim.TakeHit(punch); }
    void OnDodgeTriggered(CharacterEffect& effect, Character& attacker, CharacterHuman& human) override {
        dynamic_cast<CharacterEffectDodging&>(effect).OnCharacterDodgeTriggered(attacker, human, Now());
    }
    void OnCounterblowTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                CharacterHuman& human) override {
        dynamic_cast<CharacterEffectCounterblow&>(effect).OnCounterblowTriggered(attacker, base::Ref(oldTarget.Get()),
                                                                                 human, Now());
    }
    void OnParryTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                          CharacterHuman& human) override {
        dynamic_cast<CharacterEffectParry&>(effect).OnParryTriggered(attacker, base::Ref(oldTarget.Get()), human,
                                                                     Now());
    }
    void OnSpringboardJump(CharacterHuman&) override {}
    void OnCastCharacterEffect(Character& attacker, Character& target, CharacterEffect& effect) override {
        CharacterEffectExtensions::CreateSecondary(effect, attacker.UID(), target.UID(), Now());
    }
    void OnAbsorbChanged(Character& target, float delta, float final) override { target.ModifyAbsorb(delta, final); }
    void OnCharacterDead(Character& target, const PunchInfo& punch) override { target.OnDead(punch); }
    void OnThrowStart(CharacterHuman& human) override { human.Locomotion().ModeNormal->OnThrowStart(false); }
    void OnThrowWeapon(CharacterHuman& human, ThrowEndReason reason, bool isSuccess) override {
        human.Locomotion().ModeNormal->OnThrowedWeapon(isSuccess, reason);
    }
    void OnSetStateThrow(CharacterHuman& human) override { human.Locomotion().ModeNormal->OnSetStateThrow(human); }
    void OnAutoRunToTarget(CharacterHuman& human) override { human.Locomotion().ModeNormal->RunToTarget(true); }
    void OnRobbingStart(CharacterHuman& human, RobBuilding& house) override { house.StartRobbing(human, nullptr); }
    void OnRobbingDoorBreak(CharacterHuman& human, RobBuilding& house) override {
        human.Locomotion().ModeNormal->OnRobbingDoorBreak(house);
    }
    void OnRobbingHouseEnter(CharacterHuman& human, RobBuilding& house) override {
        human.Locomotion().ModeNormal->OnRobbingHouseEnter(house);
    }
    void OnRobbingHouseLeave(CharacterHuman& human, RobBuilding& house) override {
        human.Locomotion().ModeNormal->OnRobbingHouseLeave(house);
    }
    void OnLoggingHealthCallstacks(Character&, const CharacterHealthController::HealthLogInfo&) override {}
    void OnAttackMissed(Character&, Character& target, MissType type) override { target.OnAttackMissed(type); }

    void OnHumanRegistered(CharacterHuman& human) override { human.SetListener(*this); }
    void OnHumanDeregistered(CharacterHuman& human) override { human.RemoveListener(); }
};

/// Fighters on a flat field, in steps of a sixtieth of a second. Nobody but the test steers them.
class Fight : public IMainManager, public SteppedTime {
public:
    static constexpr float Step = 1.0f / 60;

    Fight();
    ~Fight() override;

    /// A player's hero with a weapon that deals `damage`.
    CharacterHuman& Add(CharacterViewType type, TeamType team, Vector3f position, Vector3f direction,
                        float damage = 100);
    /// Somebody for Spawn, whom nobody controls yet.
    CharacterRespawnData Fighter(CharacterViewType type, TeamType team, Vector3f position, Vector3f direction,
                                 float damage = 100) const;
    CharacterHuman& Spawn(CharacterRespawnData& rd);
    void Run(float seconds);
    ::BattleController& Battle() const { return *m_session->BattleController; }

    bool IsRemote = false; ///< a battle host decides
    FlatGround Ground;

    GameState CurrentGameState() const override { return GameState::SingleBattle; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return !IsRemote; }
    bool IsRemoteBattleLogic() const override { return IsRemote; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return m_session; }
    base::Ptr<::BattleController> BattleController() const override { return m_session->BattleController; }
    base::Ptr<ISceneController> SceneController() const override { return m_session->SceneController; }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override {
        return &m_session->BattleSettings();
    }
    void SaveClientCrashLog(const std::string& log) override { throw base::Exception(log); }

private:
    ZR_Core::Managers::TestBalance m_balance;
    FighterFiles m_files;
    std::vector<std::unique_ptr<FlatBody>> m_bodies;
    std::vector<std::unique_ptr<FlatAgent>> m_agents;
    Subscriptions m_subscriptions;
    base::Ref<FieldSession> m_session;
};
