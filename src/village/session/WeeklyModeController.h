#pragma once

#include "base/DateTime.h"
#include "core/collections/BXDictionary.h"
#include "game/data/kinds/Metagame.h"
#include "village/Forward.h"

/// The battle mode of the week.
class WeeklyModeController : public base::Object {
public:
    void Init(VillageSessionBase& villageSession, const BXDictionary<BattleMode, base::DateTime>& winDates) {}
    void Tick() {}
    void DeInit() {}
    void Pack(BXDictionary<BattleMode, base::DateTime>& winDates) const {}
};
