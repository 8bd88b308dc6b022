/*
 * Turns what happens in a battle that runs on the host into network messages. The battle calls a
 * virtual notification, the override builds a message through Make and one of the Send helpers,
 * and m_clients delivers it. These helpers ask m_clients whether the battle has begun and send
 * nothing before that, while the battle itself goes on changing. Handlers that need other
 * recipients or a private copy of the message use m_clients directly and have to consider that
 * check themselves. Characters that are about to appear wait in m_joining until the players have
 * loaded them or the deadline passes.
 */
#pragma once

#include "arena/session/LocalBattleSession.h"
#include "battlehost/BattleClients.h"

namespace ZR_MultiplayerCore {
// Declared here so that the header does without the protocol headers. The methods below use these
// types only by reference, for which an incomplete type is enough. A source file that reads their
// fields has to include the full definitions.
struct CmdCanConnectDesc;
struct CmdLevelLoadedDesc;
struct CmdResourcesPreparedDesc;
struct CmdStartGameDesc;
struct CmdVivoxJoinTokenRequestDesc;
struct CmdVivoxLoginTokenRequestDesc;
}

/// A battle on the battle host. Works like a battle on a single device, but sends each decision to all players before
/// applying it, so that its consequences are sent after it. Bots play for absent players.
///
/// Source files:
/// - HostedBattle.cpp: the course of the battle
/// - HostedBattleArrivals.cpp: players join and leave, and characters appear
/// - HostedBattleAnswers.cpp, HostedBattleEffects.cpp: the messages to players
class HostedBattle final : public LocalBattleSession {
public:
    HostedBattle(const BattleSetup& setup, base::Ref<BattleClients> clients);

    const int32_t BattleID;
    /// The seconds after which a battle is abandoned if no player has joined.
    static constexpr float MaxWait = 60;
    /// How many seconds players wait for the others once one of them is ready. Players who arrive later join during the
    /// battle.
    static constexpr float ReadyTimeout = 20;

    void Init() override;
    /// Called when the arena is loaded. The battle then waits for its players.
    void GameBegin() override;
    void GameEnd() override;
    void Tick() override;
    void LateTick() override;
    /// True if no player has joined in time.
    bool IsAbandoned() const noexcept { return m_isAbandoned; }

protected:
    void TickBattle() override;

private:
    // Gets a message of type M and lets fill set its fields before anyone else sees it. Since fill
    // is called with an M&, callers can write a lambda with auto& and still get the concrete type.
    // Fields that fill leaves alone keep the value they have after Get. Nothing here looks at
    // whether the battle has begun, so code that passes the result straight to m_clients decides
    // that for itself.
    template <class M, class F> static base::Ref<M> Make(F fill) {
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        return message;
    }
    // Runs fill at once, before returning, so the lambda may capture locals and parameters by
    // reference. Before the battle has begun, fill isn't run at all. It must therefore do nothing
    // that the battle depends on: reserving a UID inside it, for example, would leave the object
    // without one during the wait. Such work belongs before the call.
    template <class M, class F> void Send(F fill) {
        if (m_clients->HasBegun()) m_clients->SendToPlayers(Make<M>(fill));
    }
    // Has the same condition as Send, so fill may be skipped here too. The team is chosen by the
    // caller, usually from the session info of the player who caused the message.
    template <class M, class F> void SendToTeam(TeamType team, F fill) {
        if (m_clients->HasBegun()) m_clients->SendToTeam(team, Make<M>(fill));
    }
    /// Sends a message about an effect.
    template <class M, class F> void SendEffect(const CharacterEffect& effect, F fill) {
        // Populate comes first, so fill can add to what was taken from the effect or replace it.
        // In the other order, Populate could overwrite the fields set by the caller. M must have a
        // Populate that accepts a CharacterEffect.
        Send<M>([&](M& message) {
            message.Populate(effect);
            fill(message);
        });
    }
    // For messages that need nothing beyond what Populate takes from the effect. The type M can't
    // be deduced from the arguments, so callers have to name it.
    template <class M> void SendEffect(const CharacterEffect& effect) {
        SendEffect<M>(effect, [](M&) {});
    }
    void SendPositions();

    // Players joining and leaving.
    using PlayerSlot = BattleClients::PlayerSlot;
    void AddPlayers();
    void AddBots();
    void SetStakes();
    bool IsWaitingForPlayers();
    void Begin();
    void OnCanConnect(ZR_MultiplayerCore::CmdCanConnectDesc& request);
    void OnLevelLoaded(ZR_MultiplayerCore::CmdLevelLoadedDesc& message);
    void OnResourcesPrepared(ZR_MultiplayerCore::CmdResourcesPreparedDesc& message);
    void OnDisconnected(PlayerSlot& slot);
    void OnLeft(int32_t account);
    void SendBeginnerHeroes();
    void LetBotPlay(int32_t account, bool plays) const;
    // Returns the base type, as do the next two functions, so that this header needn't declare the
    // concrete message. The caller decides who receives it.
    base::Ref<BX::Network::CmdDesc> MakeWelcome(const PlayerSlot& slot);
    base::Ref<BX::Network::CmdDesc> MakeSnapshot(const PlayerSlot& slot);
    // Depends on nothing but its arguments and sends nothing, so the same message can be made for
    // all players or for a single one. OnChangeWaitSurrender sends it to all.
    static base::Ref<BX::Network::CmdDesc> MakeSurrenderTimer(TeamType team, bool isWait);
    void SendBattle(PlayerSlot& slot);

    // Voice chat of the teams.
    std::string VoiceChannelOf(const PlayerSlot& slot) const;
    void AddVoiceTokens(const PlayerSlot& slot, ZR_MultiplayerCore::CmdStartGameDesc& state) const;
    void OnVoiceLogin(ZR_MultiplayerCore::CmdVivoxLoginTokenRequestDesc& request);
    void OnVoiceJoin(ZR_MultiplayerCore::CmdVivoxJoinTokenRequestDesc& request);

    // A character that appears when all players have loaded what they need to see it, or at the deadline.
    struct JoiningCharacter {
        // A plain pointer, which doesn't keep the data alive. An entry must not be used after the
        // loader has released the data.
        CharacterRespawnData* Data; // owned by the resource loader
        float Deadline;
        // Once this is empty, nobody is left to wait for, and the character needn't wait for the
        // deadline.
        std::vector<int32_t> PendingAccounts; // accounts that are still loading
    };
    void OnPrepared(CharacterRespawnData& data) override;
    void SpawnAt(uint32_t characterUID, Vector3f position, Vector3f direction) override;
    void OnNeedDeregister(CharacterHuman& human, bool isForced) override;
    void TickJoining();

    // ---- Notifications, in the order of LocalBattleSession

    void OnChangeSoul(SessionInfoPlayer& from, SessionInfoAI& to) override;
    void OnSetNextPlayerToSpawn(DrakarCharacter& character, int32_t slot, SessionInfoPlayer& player) override;
    void OnSetState(CharacterHuman& human, CharacterAction action, float value) override;
    void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, Vector3f point, bool run) override;
    void OnMoveToRobBuilding(CharacterHuman& human, RobBuilding& building) override;
    void OnActivateAbility(CharacterHuman& human, ZR_Core::Ability& ability) override;

    void OnActivateGlyph(CharacterHuman& human, ZR_Core::Glyph& glyph, int32_t slot) override;
    void OnSetIsRunToTarget(CharacterHuman& human, bool run) override;
    void OnCharacterNeedRotateToTarget(CharacterHuman& human, bool isNeeded) override;
    void OnSetMovementSpeedCoef(CharacterHuman& human, float coefficient) override;
    void OnDropGrail(CharacterHuman& human) override;
    void OnCharacterEnabled(Character& character, bool isEnabled) override;
    void OnHitImmunityChanged(CharacterHuman& human, float startTime, float endTime) override;

    void OnSignificantChangeMove(CharacterHuman& human, Vector2f move, bool byStick, bool resetsRun) override;
    void OnReachMovePoint(CharacterHuman& human) override;
    void OnProcessNextAction(CharacterHuman& human, int32_t action) override;
    void OnComboReset(CharacterHuman& human) override;
    void OnBeginProcessInteract(CharacterHuman& human, InteractiveObject& object) override;
    void OnEndProcessInteract(CharacterHuman& human, InteractiveObject& object, bool isSuccess) override;
    void OnDropFire(CharacterHuman& human) override;
    void OnBreakMoveToTarget(Character& character) override;
    // Unlike the overload with a point, this one accepts a null target. It handles terrain and
    // null itself and hands other targets to that overload. Both have to be overridden here: if
    // only one were, it would hide the other from calls made through this class.
    void OnSetTarget(CharacterHuman& human, const base::Ref<ITarget>& target, bool run) override;
    void OnIncreaseHealth(Character& character, float count) override;
    void OnTakeHit(Punchable& victim, PunchInfo& punch) override;
    void OnDrakkarBreak(Drakar& ship, const PunchInfo& punch) override;
    void OnDodgeTriggered(CharacterEffect& effect, Character& attacker, CharacterHuman& human) override;
    void OnCounterblowTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                                CharacterHuman& human) override;
    void OnParryTriggered(CharacterEffect& effect, Character& attacker, base::Ptr<ITarget> oldTarget,
                          CharacterHuman& human) override;
    void OnSpringboardJump(CharacterHuman& human) override;
    void OnCastCharacterEffect(Character& attacker, Character& target, CharacterEffect& effect) override;
    void OnAbsorbChanged(Character& target, float delta, float final) override;
    void OnCharacterDead(Character& target, const PunchInfo& punch) override;
    void OnThrowStart(CharacterHuman& human) override;
    void OnThrowWeapon(CharacterHuman& human, ThrowEndReason reason, bool isSuccess) override;
    void OnSetStateThrow(CharacterHuman& human) override;
    void OnAutoRunToTarget(CharacterHuman& human) override;
    void OnRobbingStart(CharacterHuman& human, RobBuilding& building) override;
    void OnRobbingDoorBreak(CharacterHuman& human, RobBuilding& building) override;
    void OnRobbingHouseEnter(CharacterHuman& human, RobBuilding& building) override;
    void OnRobbingHouseLeave(CharacterHuman& human, RobBuilding& building) override;
    void OnLoggingHealthCallstacks(Character& character, const CharacterHealthController::HealthLogInfo& info) override;
    void OnAttackMissed(Character& attacker, Character& target, MissType type) override;

    void OnSelectSmiley(const ZR_Core::BattleSmileyDesc& message) override;
    void OnSelectCommand(const ZR_Core::BattleCommandDesc& message) override;
    // The body is in HostedBattleAnswers.cpp, next to its callers OnSelectSmiley and
    // OnSelectCommand. A call from another source file wouldn't find the definition to
    // instantiate.
    template <class M> void Forward(const ZR_Core::BattleMessageDesc& message, base::Ref<M> command);
    void OnLootObjectDropped(ZR_Core::Interactive::LootRespawnData& data) override;
    void OnStartFinishingRobbingBuilding(RobBuilding& building) override;
    void OnAutoUnLock(Character& character) override;
    void OnMapActionRegister(MapAction& mapAction) override;
    void OnCurrentScoresChanged(int32_t team1Score, int32_t team2Score,
                                const BXDictionary<int32_t, int32_t>& accountScores) override;
    void OnScoringActionHappened(ScoreItem& item, int32_t score, int32_t bonusScore, Character& owner,
                                 base::Ptr<Character> target, ActionType actionType) override;
    void OnDominationHappened(TeamType team) override;

    void OnControlPointStateChanged(const ZR_Core::ControlPointSyncData& data) override;
    void OnSetActiveSceneObject(int32_t index, bool state) override;
    void OnOpenGate(uint32_t scenarioPointId) override;
    void OnEnableZone(BattleZone zone) override;
    void OnBattleStateChanged(BattleSessionState state) override;
    void OnPlayersTeleported(const BXList<Teleport>& players) override;
    void OnScenarioVariablesSynced(const ZR_Core::SyncVariablesData& data) override;
    void OnResetAllBuildings() override;
    void OnInteractiveExpired(InteractiveObject& object) override;
    void OnTorchPickedUp(CharacterHuman& human, Torch& torch) override;
    void OnThorHammerPickedUp(CharacterHuman& human, ThorHammer& hammer) override;
    // Writes to data: an object without a UID gets one here, which the caller can see after the
    // call.
    void OnRespawnInteractivObject(ZR_Core::Interactive::InteractiveObjectRespawnData& data) override;

    void OnTeamWin(base::Ptr<Team> team, BattleEndReason reason) override;
    void OnChangeWaitSurrender(TeamType team, bool isWait) override;

    // Effects.
    void OnCharacterEffectInvisibilityChanged(CharacterEffect& effect, bool state) override;
    void OnCharacterEffectSyncInvisibilityEffectPosition(CharacterEffect& effect, Vector3f position) override;
    void OnCharacterEffectAuraApplied(CharacterEffect& effect, const BXList<uint32_t>& targets) override;
    void OnCharacterEffectAuraEffectPlayed(CharacterEffect& effect, Vector3f position) override;
    void OnCharacterEffectSyncRotation(CharacterEffect& effect) override;
    void OnCharacterEffectCooldownStart(CharacterEffect& effect) override;
    void OnCharacterEffectJerkTargeted(CharacterEffectJerk& effect) override;
    void OnCharacterEffectJerkStart(CharacterEffectJerk& effect) override;
    void OnNeedBreakAllEnemyAttacksAndApplyEffect(CharacterEffectFearWave& effect,
                                                  const BXList<base::Ptr<CharacterHuman>>& characters) override;
    void OnCharacterEffectProvocationTargeted(CharacterEffectProvocation& effect,
                                              const BXList<uint32_t>& targets) override;
    void OnCharacterEffectTargetFireplaceSelected(CharacterEffectDew& effect, Fireplace& fireplace) override;
    void OnCharacterEffectAreaTargetsSelected(CharacterEffectArea& effect,
                                              const BXList<base::Ptr<CharacterHuman>>& targets) override;
    void OnCharacterEffectSpiritReachedTarget(CharacterEffectSpirit& effect, int32_t targetIndex) override;
    void OnCharacterEffectSpearTargeted(CharacterEffectSpearBase& effect) override;
    void OnCharacterEffectLightningMissed(CharacterEffectLightningBase& effect, Vector3f position) override;
    void OnCharacterEffectFinished(CharacterEffect& effect, FinishMode mode, float finishTime) override;
    void OnCharacterEffectSecondaryEffectTriggered(CharacterEffect& effect) override;

    // A reference, not a copy. The setup has to outlive the battle, and changes made to it
    // elsewhere are visible here.
    const BattleSetup& m_setup;
    // The const fixes which BattleClients the battle uses, not what it contains: players can still
    // come and go in it.
    const base::Ref<BattleClients> m_clients;
    int32_t m_characterSlots = 1;              // per player
    float m_waitTime = 0, m_readyWaitTime = 0; // in seconds
    float m_positionsTimeLeft = 0;
    bool m_isAbandoned = false;
    std::vector<JoiningCharacter> m_joining;
    // Declared last and therefore destroyed first, while the members above still exist. Members
    // added below it would be gone before the subscriptions end.
    Subscriptions m_hostEvents;
};
