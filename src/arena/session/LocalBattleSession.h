#pragma once

#include "arena/session/IInputControllerListener.h"
#include "game/battle/bots/ICharacterBehaviourListener.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ObjectManager.h"
#include "game/characters/LocalCharacterHumanListener.h"
#include "game/characters/respawn/RespawnController.h"
#include "game/effects/ICharacterEffectListener.h"

/// A battle whose logic runs in this program. The requests of characters, bots, the scenario and players are executed
/// immediately. A battle host does the same, but sends them to all clients first. This class needs neither a renderer
/// nor a player.
///
/// LocalBattleSession.cpp implements the course of the battle, and LocalBattleSessionAnswers.cpp the handling of
/// requests. Base classes handle most requests of characters and effects.
class LocalBattleSession : public BattleSessionBase,
                           public IInputControllerListener,
                           public LocalCharacterHumanListener,
                           public LocalCharacterEffectListener,
                           public IBattleControllerListener,
                           public ICharacterBehaviourListener,
                           public ISessionControllerListener {
public:
    explicit LocalBattleSession(base::Ref<const BattleSessionSettings> settings);
    ~LocalBattleSession() override;

    void Init() override;
    void DeInit() override;
    void GameBegin() override;
    void GameEnd() override;
    /// Called by the code that has loaded the arena.
    void BattleLevelLoaded() { GameBegin(); }
    void BattleFinishing() override { SetSessionState(BattleSessionState::BattleFinishing); }

    bool IsAnyRespawnSlotAvailable(int32_t accountID) const override {
        return m_respawnControllerServer->IsAnyRespawnSlotAvailable(accountID);
    }
    int32_t GetFreeRespawnSlot(int32_t accountID) const override {
        return m_respawnControllerServer->GetFreeRespawnSlot(accountID);
    }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return m_respawnControllerServer.Get(); }
    base::Ptr<::RespawnControllerServer> RespawnControllerServer() const override { return m_respawnControllerServer; }

protected:
    void TickBattle() override;
    void TickBattleFinishing() override;
    void OnHumanRegistered(CharacterHuman& human) override;
    void OnHumanDeregistered(CharacterHuman& human) override;
    /// Spawns each player's ship. Its position depends on the player's index in the team.
    void SpawnDrakars();
    /// Sends a bot's next hero into the battle.
    void OnRespawnPlayer(SessionInfoPlayer& player, DrakarCharacter& character, int32_t slot) override;

    static float Now() { return TimeManager::BattleHostTime(); }

    // The steps in which a character joins the battle. It has its UID from the first step on.
    virtual void OnPrepared(CharacterRespawnData& data) { Respawn(data); }
    void Respawn(CharacterRespawnData& data);
    virtual void SpawnAt(uint32_t characterUID, Vector3f position, Vector3f direction);
    /// Removes a character that leaves the battle.
    virtual void OnNeedDeregister(CharacterHuman& human, bool isForced) { DeregisterCharacter(human, isForced); }

    // Requests from players, and from bots that act like them.
    void OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) override;
    void OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) override;
    void OnModifySlotPlayerAIMode(int32_t slot, CompanionMode mode, SessionInfoPlayer& player) override;
    void OnSetState(CharacterHuman& human, CharacterAction action, float value) override;
    void OnSetMove(CharacterHuman&, float, float, bool) override {} ///< callers move the character themselves
    void OnBreakAutoAttack(CharacterHuman& human) override;
    void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point, bool run) override;
    void OnSetPointTarget(CharacterHuman& human, Vector3f point, bool run) override;
    void OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) override;
    void OnKeyboardGamepadLockInput(CharacterHuman& human, bool value) override;
    void OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) override;
    void OnActivateFatality(CharacterHuman& human) override;
    void OnRedirectTarget(CharacterHuman&, ITarget& target, ICharacterEffectTargetRedirection& effect) override;

    // Requests from bots only.
    void OnActivateGlyph(CharacterHuman& human, ZR_Core::Glyph& glyph, int32_t slot) override;
    void OnSetIsRunToTarget(CharacterHuman& human, bool run) override;
    void OnCharacterNeedRotateToTarget(CharacterHuman& human, bool isNeeded) override;
    void OnSetMovementSpeedCoef(CharacterHuman& human, float coefficient) override;
    void OnDropGrail(CharacterHuman& human) override;
    void OnCharacterEnabled(Character& character, bool isEnabled) override;
    void OnHitImmunityChanged(CharacterHuman& human, float startTime, float endTime) override;

    // Characters and ships.
    using LocalCharacterHumanListener::OnSetTarget;
    void OnSetCharacterState(CharacterHuman& human, CharacterAction action, float value) override;
    virtual void OnDrakkarBreak(Drakar& ship, const PunchInfo& punch);

    // Controllers of the battle.
    void OnSelectSmiley(const ZR_Core::BattleSmileyDesc& message) override;
    void OnSelectCommand(const ZR_Core::BattleCommandDesc& message) override;
    void OnLootObjectDropped(ZR_Core::Interactive::LootRespawnData& data) override;
    void OnStartFinishingRobbingBuilding(RobBuilding& building) override;
    void OnAutoUnLock(Character& character) override;
    void OnMapActionRegister(MapAction&) override {}
    void OnCurrentScoresChanged(int32_t team1Score, int32_t team2Score,
                                const BXDictionary<int32_t, int32_t>& accountScores) override;
    void OnScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                 base::Ptr<Character> target, ActionType actionType) override;
    void OnDominationHappened(TeamType team) override;

    // The scenario.
    void OnControlPointStateChanged(const ZR_Core::ControlPointSyncData& data) override;
    void OnSetActiveSceneObject(int32_t index, bool state) override;
    void OnOpenGate(uint32_t scenarioPointId) override;
    void OnEnableZone(BattleZone zone) override;
    void OnBattleStateChanged(BattleSessionState state) override;
    void OnResetAllBuildings() override;
    void OnInteractiveExpired(InteractiveObject& object) override;
    void OnTorchPickedUp(CharacterHuman& human, Torch& torch) override;
    void OnThorHammerPickedUp(CharacterHuman& human, ThorHammer& hammer) override;
    void OnRespawnInteractivObject(ZR_Core::Interactive::InteractiveObjectRespawnData& data) override;

    void OnTeamWin(base::Ptr<Team>, BattleEndReason) override {}
    void OnChangeWaitSurrender(TeamType, bool) override {}

private:
    void OnStartRespawn(CharacterRespawnData& data);

    float _finishDelayLeft = 0; // seconds
    const base::Ref<::RespawnControllerServer> m_respawnControllerServer;
    Subscriptions m_subscriptions;
    RegistrySubscriber<BreakableBase> m_breakables;
    RegistrySubscriber<CharacterEffect> m_effects;
    RegistrySubscriber<Drakar> m_drakars;
};
