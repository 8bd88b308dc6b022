#pragma once

#include "game/balance/BattleSessionSettings.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/SessionController.h"

class BotManager;
class RespawnControllerBase;
class RespawnControllerServer;

namespace ZR_Core::GameSession {

/// One battle: its state, teams, players and controllers. Input, bots and received commands all change it through these
/// operations. So a local battle and a client's copy of an online battle run the same code.
class BattleSessionBase : public base::Object {
public:
    explicit BattleSessionBase(base::Ref<const BattleSessionSettings> settings);
    ~BattleSessionBase() override;

    ActionNative<> EventLocalSessionInfoChanged;
    ActionNative<> EventBattleFinsihed;
    ActionNative<BattleSessionState> EventSessionStateChanged;
    ActionNative<SessionInfoPlayer&> EventSessionInfoPlayerAdded;
    ActionNative<SessionInfoPlayer&> EventSessionInfoPlayerRemoved;

    int32_t LocalIDOnServer = 0; ///< the local player's connection ID
    bool IsGameBegin = false;
    int32_t BattleLevel = 0; ///< the league number: 0 for newcomers, then 10 down to 1, the best league
    int32_t BotsCount = 0;
    BXList<base::Ref<SessionInfoPlayer>> SessionInfoPlayers;
    BXList<base::Ref<SessionInfoAI>> SessionInfoAIs;                           ///< the players' companions
    BXDictionary<int32_t, base::Ref<AccountGameplayInfo>> PlayersGameplayInfo; ///< by account
    BXDictionary<int32_t, base::Ptr<SessionInfoPlayer>> SessionInfoPlayersByAccountID;
    base::Ref<Team> Team1;
    base::Ref<Team> Team2;
    bool TeamsLoaded = false;
    const base::Ref<::BattleController> BattleController;
    const base::Ref<ISceneController> SceneController;
    base::Ref<::SessionController> SessionController;
    const base::Ref<::BotManager> BotManager;

    const BattleSettingsDesc& BattleSettings() const { return *m_sessionSettings->Modded; }
    const BattleSessionSettings& SessionSettings() const { return *m_sessionSettings; }
    ::ArenaType ArenaType() const { return m_sessionSettings->ArenaType; }
    ::BattleMode BattleMode() const { return m_sessionSettings->BattleMode; }
    AccountGameplayInfo& LocalPlayerGameplayInfo() const;
    bool IsDraw() const { return Team1->IsTeamWin && Team2->IsTeamWin; }
    BattleSessionState SessionState() const { return m_sessionState; }
    void SetSessionState(BattleSessionState state);
    /// True during the first seconds of the fight, when the HUD announces it.
    bool HasJustBegun() const;

    // Call the first four in this order. Between Init and DeInit, call Tick and LateTick once per frame.
    virtual void Init();
    virtual void GameBegin();
    virtual void GameEnd();
    virtual void DeInit();
    virtual void Tick();
    virtual void LateTick();

    // Players and teams.
    /// Throws ArgumentException if the account is already taking part.
    void AddSessionInfoPlayer(base::Ref<SessionInfoPlayer> player, base::Ref<AccountGameplayInfo> gameplayInfo);
    void AddSessionInfoAI(base::Ref<SessionInfoAI> companion) { SessionInfoAIs.Add(std::move(companion)); }
    virtual void AddPlayerInTeam(SessionInfoPlayer& player);
    virtual void RemovePlayerFromTeam(SessionInfoPlayer& player);
    /// Calls `add` for each player who takes part now or joins later, and `remove` for each who leaves.
    void StartCollectionSessionInfoPlayer(const Handler<SessionInfoPlayer&>& add,
                                          const Handler<SessionInfoPlayer&>& remove);
    /// Ends the subscription, and calls `remove` for each remaining player.
    void StopCollectionSessionInfoPlayer(const Handler<SessionInfoPlayer&>& add,
                                         const Handler<SessionInfoPlayer&>& remove);
    Team& GetTeam(TeamType teamUID) const;
    Team& GetTeamByAccount(int32_t accountID) const;
    Team& GetTeamByCharacter(const CharacterHuman& character) const;
    Team& GetPlayerTeam() const;
    Team& GetEnemyTeam() const;

    // These return null if there is no match, unless stated otherwise.
    base::Ptr<SessionInfoPlayer> GetSessionInfoPlayerByAccount(int32_t accountID) const;
    base::Ptr<SessionInfoPlayer> GetSessionInfoPlayerByCharacter(uint32_t characterUID) const;
    base::Ptr<SessionInfoAI> GetSessionInfoAIByCharacter(uint32_t characterUID) const;
    base::Ptr<SessionInfoAI> GetSessionInfoAIByAccountAndIndex(int32_t accountID, int32_t index) const;
    base::Ptr<SessionInfoPlayer> GetSessionInfoPlayerByConnection(int32_t connectionID) const;
    base::Ptr<SessionInfo> GetSessionInfoByCharacter(uint32_t characterUID) const;
    virtual bool IsLocalSessionInfo(const SessionInfo& sessionInfo) const;
    /// Throws if there is no local player.
    virtual SessionInfoPlayer& GetLocalPlayerSessionInfo() const;
    virtual base::Ptr<CharacterHuman> GetLocalPlayer() const;
    base::Ptr<CharacterHuman> GetPlayerByAccountID(int32_t accountID) const;
    virtual int32_t AccountID() const;
    virtual SessionInfoPlayer::State LocalPlayerSessionState() const;
    virtual void SetLocalPlayerSessionState(SessionInfoPlayer::State state);

    // Character commands.
    bool CanSetTarget(const CharacterHuman& character) const;
    bool CanSetTarget(const CharacterHuman& character, base::Ptr<const ITarget> target) const;
    void SetTarget(CharacterHuman& character, const base::Ref<ITarget>& target, bool runToTarget,
                   Vector3f targetPoint = {});
    void AutoUnLock(Character& character);
    void BeginProcessInteract(CharacterHuman& human, InteractiveObject& interactiveObject);
    void EndProcessInteract(CharacterHuman& human, InteractiveObject& interactiveObject, bool isSuccess);
    void MoveToRobBuilding(CharacterHuman& robCharacter, RobBuilding& robBuilding);
    void ActivateAbility(CharacterHuman& character, IAbility& ability);
    /// Begins or ends aiming at an enemy (Tab). Also releases the current target, so set the new one afterwards.
    void GamepadLockMode(CharacterHuman& character, bool lockModeActive);
    void DeregisterCharacter(CharacterHuman& character, bool forceDespawn);

    /// The flight time of a thrown object, in seconds.
    virtual float CalculateProjectileFlyTime(Vector3f target, Vector3f source, float flyTimeModifier) const;
    virtual void BattleFinishing() = 0;
    virtual bool IsAnyRespawnSlotAvailable(int32_t accountID) const = 0;
    virtual int32_t GetFreeRespawnSlot(int32_t accountID) const = 0;
    virtual base::Ptr<RespawnControllerBase> RespawnController() const = 0;
    /// Null if the battle logic runs elsewhere.
    virtual base::Ptr<::RespawnControllerServer> RespawnControllerServer() const { return {}; }
    virtual bool TutorialSpawnMode() const { return false; }
    /// Fills the free slots of all human players with random characters before the battle begins, if the battle's
    /// settings request it.
    void PrespawnPlayers(const std::function<void(SessionInfoPlayer&, DrakarCharacter&, int32_t slot)>& respawnAction);

protected:
    virtual void TickWaitStartBattle();
    virtual void TickBattle();
    virtual void TickBattleFinishing() { TickBattle(); }
    virtual void TickBattleFinished() {}
    virtual void LateTickWaitStartBattle() { LateTickBattle(); }
    virtual void LateTickBattle();
    virtual void LateTickBattleFinishing() { LateTickBattle(); }
    virtual void LateTickBattleFinished() {}
    virtual void OnCharacterRegistered(CharacterHuman& character);
    virtual void OnCharacterDeregistered(CharacterHuman& character);
    // Called by the two functions above, for subclasses to override.
    virtual void OnHumanRegistered(CharacterHuman& human);
    virtual void OnHumanDeregistered(CharacterHuman& human);
    virtual void OnAddSessionInfoPlayer(SessionInfoPlayer& player) {}
    virtual void OnSessionStateChanged();
    void Log(const std::string& msg) const;

private:
    /// If a player controls the character, binds the glyphs in that player's locket to `owner`, or only unbinds them if
    /// `owner` is null.
    void GiveLocket(const Character& character, base::Ptr<CharacterHuman> owner) const;
    void OnChangeSoul(Character& character, bool fromAliveCharacter);

    const base::Ref<const BattleSessionSettings> m_sessionSettings;
    BattleSessionState m_sessionState = BattleSessionState::WaitPlayers;
};

}
