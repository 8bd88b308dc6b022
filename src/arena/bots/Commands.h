#pragma once

#include "core/math/Vector3f.h"
#include "engine/tree/TreeVariable.h"
#include "game/battle/Forward.h"
#include "game/data/kinds/States.h"

namespace Vevozu::Engine::AI {

class SessionController;

/// What a player has asked of a bot by a mark on the map.
struct Command : base::Object {
    Command(BattleCommandType type, Vector3f target, SessionInfoPlayer& commander)
        : CommanderInfo(&commander), Type(type), Target(target) {}

    const base::Ptr<SessionInfoPlayer> CommanderInfo;
    const BattleCommandType Type;
    const Vector3f Target;
    Vector3f SampledPoint; ///< on the ground, near the target
    bool Completed = false;
};

/// The commands of one bot on their way: one waits until he reacts, one until he has thought about it, one is obeyed.
class CommandController {
public:
    explicit CommandController(SessionController& sessionController);

    base::Ref<Command> PendingCommand, NextCommand;
    const base::Ref<Command>& ActiveCommand() const noexcept { return m_activeCommand; }

    /// Whoever isn't a bot, has another command or has just had one ignores it.
    void QueueCommand(BattleCommandType type, Vector3f point, SessionInfoPlayer& commander);
    void ChangeActiveCommand(base::Ref<Command> command);
    void CancelAll();

private:
    SessionController& _sessionController;
    const engine::Handle<engine::SharedFloat> _responseCooldownTimeLeft;
    base::Ref<Command> m_activeCommand;
};

}
