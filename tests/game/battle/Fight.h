/*
 * Declares the battle that tests control by hand. Fight is the main manager, the clock and the
 * owner of the session at once, so game code that asks the global IMainManager gets its answers
 * from here. FieldSession listens to the characters and effects and acts on their proposals. Tests
 * add characters, set their states and call Run, which is what moves the time.
 */
#pragma once

#include "game/balance/TestBalance.h"
#include "game/battle/FlatField.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/ThrowingManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/targeting/LockManager.h"
#include "game/characters/CharacterContent.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/LocalCharacterHumanListener.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/ICharacterEffectListener.h"

/// The session of a local battle: immediately does what its characters propose.
class FieldSession : public BattleSessionBase, public LocalCharacterHumanListener, public LocalCharacterEffectListener {
public:
    using BattleSessionBase::BattleSessionBase;

    void BattleFinishing() override {}
    // Nobody returns after a death: there is no free slot, the slot index is -1 and there is no
    // respawn controller.
    bool IsAnyRespawnSlotAvailable(int32_t) const override { return false; }
    int32_t GetFreeRespawnSlot(int32_t) const override { return -1; }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return nullptr; }

private:
    void OnHumanRegistered(CharacterHuman& human) override { human.SetListener(*this); }
    void OnHumanDeregistered(CharacterHuman& human) override { human.RemoveListener(); }
};

/// Characters on a flat field, in steps of 1/60 s. Only the test controls them.
class Fight : public IMainManager, public FixedStepTime {
public:
    static constexpr float Step = 1.0f / 60;

    // Only one Fight may exist at a time, since it occupies the global main manager, the balance
    // and the time functions.
    explicit Fight(std::optional<ZR_Core::BattleModsArenaDesc> mods = {});
    ~Fight() override;

    /// Adds a player's hero with a weapon that deals `damage`.
    CharacterHuman& Add(CharacterViewType type, TeamType team, Vector3f position, Vector3f direction,
                        float damage = 100);
    /// Returns the data of a character for Spawn. Its ControlType isn't set yet.
    CharacterRespawnData MakeRespawnData(CharacterViewType type, TeamType team, Vector3f position, Vector3f direction,
                                         float damage = 100) const;
    // Set the ControlType in the data first. Unlike Add, this registers no player in the session.
    CharacterHuman& Spawn(CharacterRespawnData& data);
    void Run(float seconds);
    ::BattleController& Battle() const { return *m_session->BattleController; }

    bool IsRemote = false; ///< a battle host makes the decisions
    // Declared before the bodies, because they remove themselves from its list when they are
    // destroyed.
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
    // Turns a crash report into an exception, so that the error reaches the test instead of a log.
    void SaveClientCrashLog(const std::string& log) override { throw base::Exception(log); }

private:
    // The order of the members matters, as they are destroyed from last to first. The session goes
    // before the bodies and agents its characters point to, the agents go before the bodies they
    // refer to, and the balance goes last.
    ZR_Core::Managers::TestBalance m_balance;
    CharacterContent m_files;
    std::vector<std::unique_ptr<FlatBody>> m_bodies;
    std::vector<std::unique_ptr<FlatAgent>> m_agents;
    Subscriptions m_subscriptions;
    base::Ref<FieldSession> m_session;
};
