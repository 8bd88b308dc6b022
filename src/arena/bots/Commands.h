#pragma once

#include "core/math/Vector3f.h"
#include "engine/tree/TreeVariable.h"
#include "game/battle/Forward.h"
#include "game/data/kinds/States.h"

namespace Vevozu::Engine::AI {

class SessionController;

/// A player's command to a bot, given by a signal on the map.
struct Command : base::Object {
    Command(BattleCommandType type, Vector3f target, SessionInfoPlayer& commander)
        : CommanderInfo(&commander), Type(type), Target(target) {}

    const base::Ptr<SessionInfoPlayer> CommanderInfo;
    const BattleCommandType Type;
    const Vector3f Target;
    Vector3f SampledPoint; ///< on the ground, close to the target
    bool Completed = false;
};

/// Each participant in the battle has a CommandController, but only bots accept commands.
class CommandController {
public:
    explicit CommandController(SessionController& sessionController);

    base::Ref<Command> PendingCommand; ///< the bot hasn't reacted to it yet
    base::Ref<Command> NextCommand;    ///< the bot is about to accept or reject it
    const base::Ref<Command>& ActiveCommand() const noexcept { return m_activeCommand; }

    /// Ignores the command if the participant isn't a bot, or if the bot hasn't reacted to the previous command yet or
    /// has just done so.
    void QueueCommand(BattleCommandType type, Vector3f point, SessionInfoPlayer& commander);
    void ChangeActiveCommand(base::Ref<Command> command);
    void CancelAll();

private:
    SessionController& _sessionController;
    const engine::Handle<engine::SharedFloat> _responseCooldownTimeLeft;
    base::Ref<Command> m_activeCommand;
};

}
