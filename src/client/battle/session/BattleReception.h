#pragma once

/// How a battle on a host comes to this client: its host lets the player in and says who takes part, the arena is
/// loaded, and then the host sends all that has happened so far. A replay begins in the same way.
struct BattleReception {
    /// The handlers of all that battle hosts send. At start-up.
    static void Register();
};
