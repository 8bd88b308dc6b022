/*
 * Describes the general settings and trophy parameters, and completes the premium purchases after
 * loading.
 */
#include "game/data/balance/GeneralSettings.h"

#include "base/Describe.h"

namespace ZR_Core {

DESCRIBE(TrophiesBalanceDesc, D, T1, T2, T3, L1, M1)

DESCRIBE(GeneralSettingsDesc, Table("game_settings.general_settings", "DeleteAll, Insert, SelectAll"), 1, 3)

void GeneralSettingsDesc::OnDeserialization() {
    // The key is the authority: it overwrites whatever ID the purchase held.
    for (auto& [id, purchase] : PremiumAccountPurchases) purchase.ID = id;
}

DESCRIBE(GeneralSettings, JsonObject, Table("game_settings.general_settings", "SelectAll"),
         Column(WeeklyModRotationStartInternal, "weekly_mod_rotation_start Date"))

}
