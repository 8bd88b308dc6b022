#pragma once

#include "core/collections/BXList.h"
#include "core/math/Vector3f.h"
#include "game/battle/BattleKinds.h"

#include <optional>
#include <string>

namespace Vevozu::Engine::AI {

/// The places of an arena that bots go to. The scene of a battle installs one; without it there are no such places.
struct IBotArena {
    static inline const IBotArena* Current = nullptr;

    struct ControlPoint {
        Vector3f Position;
        Vector3f Center; ///< where one stands to capture it
        TeamType ControllingTeam = TeamType::Neutral;
        bool IsDisabled = false;
        std::string Path; ///< in the scene, for reports
    };

    virtual ~IBotArena() = default;
    virtual BXList<ControlPoint> ControlPoints() const = 0;
    virtual BXList<Vector3f> PatrolPoints() const = 0;
    /// Whether somebody can come into the battle now.
    virtual bool HasAvailableSpawnPoint(int32_t accountId) const = 0;
    virtual std::optional<Vector3f> FindAnySpawnPoint(int32_t accountId) const = 0;
};

}
