#pragma once

#include "game/data/kinds/CharacterKinds.h"
#include "ui/manager/UIServices.h"

// What the village's session asks of later parts of the game. Each registers itself as SingletonManual of its
// interface; what isn't there isn't asked.

struct IGreatHallScreen {
    virtual ~IGreatHallScreen() = default;
    /// Leads the player there, and shows him the heroes of the bundle.
    virtual void ShowComicsBundle(ComicsBundleType bundle) = 0;
};

/// Battles of groups.
struct IBattleGroupReadiness {
    virtual ~IBattleGroupReadiness() = default;
    /// The group doesn't wait for its members any more.
    virtual void StopBattleGroupReadyControllerTry() = 0;
};
