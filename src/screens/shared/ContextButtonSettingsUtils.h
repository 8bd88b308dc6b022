#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "game/data/kinds/Metagame.h"
#include "ui/context/ContextButton.h"

#include <memory>

namespace ZR_Core {
struct ExtendedPlayerInfo;
}

/// Context menu options that several screens use for players or buildings.
struct ContextButtonSettingsUtils {
    /// Adds the option if the local player can invite the other player to their clan. If a request fails, the option is
    /// omitted.
    static Duskel::Async::Task<> TryAddInviteToClanOption(std::shared_ptr<BXList<ContextButtonSettings>> options,
                                                          int32_t accountId, base::CancellationToken token);
    /// Returns an option that shows another player's battles, or nullopt if the local player isn't a moderator.
    static std::optional<ContextButtonSettings>
    TryGetBattleHistoryButtonSettings(const ZR_Core::ExtendedPlayerInfo& player);
    // Return an option that shortens the building's upgrade, or a process of the smithy, after the player has watched
    // an advert. `seconds` is only displayed: the balance decides how much time is saved.
    static ContextButtonSettings GetSpeedUpByAdButtonSettings(VillageBuildingType building, int32_t seconds);
    static ContextButtonSettings GetSpeedUpByAdButtonSettings(VillageBuildingType building, int32_t processId,
                                                              int32_t seconds);
};
