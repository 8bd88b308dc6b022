#pragma once

/// How the client joins a battle on a host: the host admits the player and says who takes part, the arena is loaded,
/// and then the host sends everything that has happened so far. Replays start in the same way.
struct BattleJoinHandlers {
    /// Registers the handlers for joining and for everything that happens in a battle. Called at start-up.
    static void Register();
};
