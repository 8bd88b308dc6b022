#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "game/data/kinds/Metagame.h"
#include "ui/context/ContextButton.h"

#include <memory>

namespace ZR_Core {
struct ExtendedPlayerInfo;
}

/// Options that several screens offer for a player or a building.
struct ContextButtonSettingsUtils {
    /// Adds it when the player may invite the other one to his clan. What fails on the way leaves it out.
    static Duskel::Async::Task<> TryAddInviteToClanOption(std::shared_ptr<BXList<ContextButtonSettings>> options,
                                                          int32_t accountId, base::CancellationToken token);
    /// Shows a moderator the battles of a player.
    static std::optional<ContextButtonSettings>
    TryGetBattleHistoryButtonSettings(const ZR_Core::ExtendedPlayerInfo& player);
    // An advert for so many seconds less.
    static ContextButtonSettings GetSpeedUpByAdButtonSettings(VillageBuildingType building, int32_t seconds);
    static ContextButtonSettings GetSpeedUpByAdButtonSettings(VillageBuildingType building, int32_t processId,
                                                              int32_t seconds);
};
