#pragma once

#include "arena/bots/CharacterController.h"
#include "game/battle/session/SessionInfo.h"
#include "game/data/records/BattleMessages.h"

namespace Vevozu::Engine::AI {

struct ISessionBehaviour;

/// The two behaviour trees of a participant's character: one for companions, and one for characters that a bot plays.
class PlayerController final : public base::Object, public IFormationUnit {
public:
    PlayerController(CharacterHuman& character, const CharacterRespawnData& point,
                     AI::BehaviourManager& behaviourManager);
    void Dispose();

    AI::BehaviourManager& BehaviourManager;
    const base::Ref<CharacterController> CompanionController;
    const base::Ref<CharacterController> BotController;
    base::Ptr<CharacterController> ActiveController; ///< null: a player controls the character

    /// With `mayPreserveHumanTasks`, the companion may continue what a player has ordered.
    void ActivateCompanion(bool mayPreserveHumanTasks);
    void ActivateBot();
    void Deactivate();
    void Tick() {
        if (ActiveController) ActiveController->Tick();
    }
    void ChangeCommand(base::Ref<Command> command) { BotController->ActiveCommand = std::move(command); }

    CharacterHuman& Character() const override { return *m_character; }
    void OnFollowerRegistered(IFormationUnit& follower, bool registered) override;
    void OnMasterRegistered(IFormationUnit& master, bool registered) override;

private:
    const base::Ptr<CharacterHuman> m_character;
};

/// Selects the tree that controls each of a participant's characters. If a bot plays for the participant,
/// `BehaviourTree` makes the other decisions: it sends heroes into the battle, switches between them ("changes the
/// soul"), and answers commands.
class SessionController final : public base::Object {
public:
    SessionController(engine::BehaviourTree& tree, SessionInfoPlayer& player, AI::BehaviourManager& behaviourManager);
    void Dispose();
    bool IsDisposed() const noexcept { return m_isDisposed; }
    void Tick();
    void Enable();
    void Disable();
    void StopFighting();

    AI::BehaviourManager& BehaviourManager;
    const engine::Handle<engine::BehaviourTree> BehaviourTree;
    const base::Ptr<SessionInfoPlayer> SessionInfo;
    const std::unique_ptr<CommandController> Commands;

    base::Ptr<ICharacterBehaviourListener> Listener() const { return BehaviourManager.Listener; }
    bool IsBotEnabled() const { return SessionInfo->IsBot() || _botAlwaysEnabled; }
    /// The character that the participant controls directly, or null.
    base::Ptr<PlayerController> Player() const { return _formation->Leader; }
    const BXList<base::Ptr<PlayerController>>& Followers() const { return _formation->Followers(); }

    /// Lets a bot play for a human player, until the next call.
    void ForceSwitchBotBehaviour();
    void HandleCharacterRegistration(CharacterHuman& character, const CharacterRespawnData& point);
    void HandleCharacterDeregister(CharacterHuman& character);
    /// Sends a command, or an answer such as Ok, to other players. `receiverAccountId` only matters if `recipient` is
    /// Player.
    void SendCommand(CommandType type, int32_t senderAccountId, int32_t receiverAccountId,
                     ZR_Core::MessageRecipientType recipient) const;

private:
    void UpdatePlayerControl(PlayerController& player) const;
    void OnLeaderChanged(PlayerController& player, bool assigned);
    void OnSoulChanged(base::Ptr<CharacterHuman> from, CharacterHuman& to);

    BXDictionary<base::Ptr<CharacterHuman>, base::Ref<PlayerController>> _playerControllersByCharacter;
    BXList<base::Ref<PlayerController>> m_tickingPlayers; // kept to reuse its memory
    const base::Ref<CharacterFormation<PlayerController>> _formation;
    std::vector<ISessionBehaviour*> _behaviours;
    bool _botAlwaysEnabled = false;
    bool m_isDisposed = false;
    Subscriptions m_subscriptions;
};

}
