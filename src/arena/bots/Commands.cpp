/*
 * Keeps a participant's commands in three slots, pending, next and active, and tells the player
 * whenever the active one changes.
 */
#include "arena/bots/Commands.h"

#include "arena/bots/SessionController.h"

namespace Vevozu::Engine::AI {

CommandController::CommandController(SessionController& sessionController)
    : _sessionController(sessionController),
      _responseCooldownTimeLeft(
          sessionController.BehaviourTree->Variable<engine::SharedFloat>(BehaviourUtils::CommandResponseCooldownLeft)) {
}

void CommandController::QueueCommand(BattleCommandType type, Vector3f point, SessionInfoPlayer& commander) {
    // A tree without the variable has no cooldown, so only a pending command can then hold up a
    // new one.
    const bool isOnCooldown = _responseCooldownTimeLeft && _responseCooldownTimeLeft->Value > 0;
    if (_sessionController.IsBotEnabled() && !PendingCommand && !isOnCooldown)
        PendingCommand = base::Make<Command>(type, point, commander);
}

void CommandController::ChangeActiveCommand(base::Ref<Command> command) {
    m_activeCommand = std::move(command);
    // Also called with null, which tells the player that no command is active.
    if (const auto player = _sessionController.Player()) player->ChangeCommand(m_activeCommand);
}

void CommandController::CancelAll() {
    PendingCommand = NextCommand = nullptr;
    ChangeActiveCommand(nullptr);
}

}
