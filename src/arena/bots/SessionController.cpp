/*
 * Decides for each character of a participant whether the companion tree, the bot tree or a player
 * controls it, and runs the participant's own tree beside them. Registration builds a
 * PlayerController, selects its control and adds it to the formation; deregistration undoes this.
 * Soul changes and the forced bot switch select the control again. The bot controller of the
 * formation's leader receives the participant's active command. Tick runs the session behaviours,
 * then the characters, then the participant's tree.
 */
#include "arena/bots/SessionController.h"

#include "arena/bots/BotTasks.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/ChangeSoulController.h"
#include "game/battle/signals/BattleSmileyController.h"

namespace Vevozu::Engine::AI {

// ---- A character

PlayerController::PlayerController(CharacterHuman& character, const CharacterRespawnData& point,
                                   AI::BehaviourManager& manager)
    : BehaviourManager(manager),
      CompanionController(base::Make<CharacterController>(manager.TakeCharacterBehaviour(BehaviourType::Companion),
                                                          character, BehaviourType::Companion, point, manager)),
      BotController(base::Make<CharacterController>(manager.TakeCharacterBehaviour(BehaviourType::Bot), character,
                                                    BehaviourType::Bot, point, manager)),
      m_character(&character) {}

// Deactivates first, so that the running controller is disabled before it is disposed. Both trees
// that the constructor took then go back to the manager under the type they were taken for.
void PlayerController::Dispose() {
    Deactivate();
    for (const auto& controller : {CompanionController, BotController}) {
        controller->Dispose();
        BehaviourManager.ReturnCharacterBehaviour(*controller->BehaviourTree, controller->Type);
    }
}

void PlayerController::ActivateCompanion(bool mayPreserveHumanTasks) {
    Deactivate();
    ActiveController = CompanionController;
    // With Undefined, the tree uses the character's own mode.
    if (auto* mode =
            CompanionController->BehaviourTree->Variable<SharedCompanionMode>(BehaviourUtils::ActiveCompanionMode))
        mode->Value = CompanionMode::Undefined;
    CompanionController->Enable();
    CompanionController->MayPreserveHumanTasks = mayPreserveHumanTasks;
    const auto listener = CompanionController->Listener();
    // If the companion may not continue a player's orders, a run to the target that is still in
    // progress ends here.
    if (!mayPreserveHumanTasks && m_character->StateController().IsRunToTarget && listener)
        listener->OnSetIsRunToTarget(*m_character, /*isRunToTarget*/ false);
}

void PlayerController::ActivateBot() {
    Deactivate();
    ActiveController = BotController;
    BotController->Enable();
}

void PlayerController::Deactivate() {
    if (ActiveController) ActiveController->Disable();
    ActiveController = nullptr;
}

// Both controllers are told, also the inactive one, so that it already knows the formation when
// control switches to it.
void PlayerController::OnFollowerRegistered(IFormationUnit& follower, bool registered) {
    CompanionController->OnFollowerRegistered(follower, registered);
    BotController->OnFollowerRegistered(follower, registered);
}
void PlayerController::OnMasterRegistered(IFormationUnit& master, bool registered) {
    CompanionController->OnMasterRegistered(master, registered);
    BotController->OnMasterRegistered(master, registered);
}

// ---- A participant

SessionController::SessionController(engine::BehaviourTree& tree, SessionInfoPlayer& player,
                                     AI::BehaviourManager& behaviourManager)
    : BehaviourManager(behaviourManager), BehaviourTree(tree), SessionInfo(&player),
      Commands(std::make_unique<CommandController>(*this)),
      _formation(base::Make<CharacterFormation<PlayerController>>()), _behaviours(tree.FindTasks<ISessionBehaviour>()) {
    const BattleSessionBase& session = *GameProgram().Session();
    // Set before the behaviours are notified, so OnSessionRegistered can already read it.
    BehaviourUtils::SetVariable(tree, BehaviourUtils::TutorialMode, session.TutorialSpawnMode());
    for (ISessionBehaviour* behaviour : _behaviours) behaviour->OnSessionRegistered(*this);
    tree.GetObject().SetName("Account - " + std::to_string(player.AccountID));
    tree.GetObject().SetActive(true);
    if (IsBotEnabled()) Enable();
    m_subscriptions.Add(session.BattleController->ChangeSoulController->EventSoulChanged,
                        Method<&SessionController::OnSoulChanged>(this));
    m_subscriptions.Add(_formation->EventLeaderChanged, Method<&SessionController::OnLeaderChanged>(this));
}

void SessionController::Dispose() {
    m_subscriptions.Clear();
    Disable();
    // Set before the behaviours are deregistered, so IsDisposed is already true in
    // OnSessionDeregistered.
    m_isDisposed = true;
    BehaviourTree->GetObject().SetName("");
    for (ISessionBehaviour* behaviour : _behaviours) behaviour->OnSessionDeregistered(*this);
    _behaviours.clear();
    for (const auto& [character, player] : _playerControllersByCharacter) player->Dispose();
    _playerControllersByCharacter.Clear();
    _formation->Dispose();
}

void SessionController::Enable() {
    BehaviourTree->Enable();
    BehaviourTree->GetObject().SetActive(true);
}
void SessionController::Disable() {
    BehaviourTree->GetObject().SetActive(false);
    BehaviourTree->Disable();
    Commands->CancelAll();
}

void SessionController::StopFighting() {
    for (const auto& [character, player] : _playerControllersByCharacter)
        if (player->ActiveController) player->ActiveController->StopFighting();
}

void SessionController::Tick() {
    for (ISessionBehaviour* behaviour : _behaviours) behaviour->Tick();
    // Ticks a copy, since characters that die during a tick are removed from the dictionary.
    m_tickingPlayers.Clear();
    for (const auto& [character, player] : _playerControllersByCharacter) m_tickingPlayers.Add(player);
    // A character removed during this loop still gets its turn, but its Dispose has cleared
    // ActiveController, so the call does nothing.
    for (const auto& player : m_tickingPlayers) player->Tick();
    m_tickingPlayers.Clear();
    BehaviourTree->Update();
}

void SessionController::ForceSwitchBotBehaviour() {
    // For a human participant, the first call starts the bot and the second returns control. If
    // the participant is a bot anyway, IsBotEnabled stays true and its tree stays enabled. The
    // characters are updated last, since their control depends on the same flag.
    _botAlwaysEnabled = !_botAlwaysEnabled;
    if (IsBotEnabled())
        Enable();
    else
        Disable();
    for (const auto& [character, player] : _playerControllersByCharacter) UpdatePlayerControl(*player);
}

void SessionController::HandleCharacterRegistration(CharacterHuman& character, const CharacterRespawnData& point) {
    const auto player = base::Make<PlayerController>(character, point, BehaviourManager);
    UpdatePlayerControl(*player);
    if (const auto* tutorial = BehaviourTree->Variable<engine::SharedBool>(BehaviourUtils::TutorialMode))
        character.TutorialMode = tutorial->Value;
    _playerControllersByCharacter.Add(&character, player);
    // A character for which IsPlayerAI is false becomes the leader. This calls OnLeaderChanged,
    // which hands it the active command.
    _formation->AddUnit(*player, character.IsPlayerAI());
}

void SessionController::HandleCharacterDeregister(CharacterHuman& character) {
    const auto* found = _playerControllersByCharacter.Find(&character);
    if (!found) return;
    // This reference keeps the controller alive after its dictionary entry is gone. The formation
    // is left first, so the members are notified before the controller is disposed.
    const base::Ref<PlayerController> player = *found;
    _formation->RemoveUnit(*player);
    _playerControllersByCharacter.Remove(&character);
    player->Dispose();
}

void SessionController::SendCommand(CommandType type, int32_t senderAccountId, int32_t receiverAccountId,
                                    ZR_Core::MessageRecipientType recipient) const {
    ZR_Core::BattleCommandDesc command;
    command.ReceiverAccountID = receiverAccountId;
    command.Type = type;
    command.RecipientType = recipient;
    command.SenderAccountID = senderAccountId;
    GameProgram().BattleController()->BattleSmileyController->SelectCommand(command);
}

/// Selects the tree that controls a character.
void SessionController::UpdatePlayerControl(PlayerController& player) const {
    // The SessionInfoAI case comes first, so such a character gets the companion tree even while a
    // bot plays for the participant; it then just loses the permission to continue a player's
    // orders. Without session info, no tree runs.
    const auto info = player.Character().SessionInfo;
    if (dynamic_cast<const SessionInfoAI*>(info.Get()))
        player.ActivateCompanion(/*mayPreserveHumanTasks*/ !IsBotEnabled());
    else if (info && (info->IsBot() || _botAlwaysEnabled))
        player.ActivateBot();
    else
        player.Deactivate();
}

void SessionController::OnLeaderChanged(PlayerController& player, bool assigned) {
    // The command follows the leader: the former leader's bot controller loses it.
    player.ChangeCommand(assigned ? Commands->ActiveCommand() : nullptr);
}

void SessionController::OnSoulChanged(base::Ptr<CharacterHuman> from, CharacterHuman& to) {
    // The previous character is updated even if the new one isn't among this participant's
    // characters.
    if (const auto* previousController = from ? _playerControllersByCharacter.Find(from) : nullptr)
        UpdatePlayerControl(**previousController);
    const auto* newController = _playerControllersByCharacter.Find(&to);
    if (!newController) return;
    const base::Ref<PlayerController> player = *newController;
    UpdatePlayerControl(*player);
    // With leader A and followers B and C, a change to B makes C and A followers of B.
    _formation->ReassignLeader(*player);
}

}
