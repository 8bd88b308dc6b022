#pragma once

#include "game/data/records/VillageRecords.h"
#include "ui/manager/UIServices.h"

// What the village's session asks of later parts of the game. Each registers itself as SingletonManual of its
// interface; what isn't there isn't asked.

struct IGreatHallScreen {
    virtual ~IGreatHallScreen() = default;
    /// Leads the player there, and shows him the hero who costs him less.
    virtual void ShowHeroOfOffer(ZR_Core::PersonalOfferType offer) = 0;
};

/// Battles of groups.
struct IBattleGroupReadiness {
    virtual ~IBattleGroupReadiness() = default;
    /// The group doesn't wait for its members any more.
    virtual void StopBattleGroupReadyControllerTry() = 0;
};
