/*
 * Reads colour settings from JSON and checks the colours of materials, items and health changes,
 * including some that the JSON doesn't mention.
 */
#include "app/texts/ColorSettings.h"

#include "base/RecordJson.h"
#include "game/data/records/EquipmentRecords.h"

#include <gtest/gtest.h>

namespace ZR_Client::UI::Common::test {

TEST(ColorSettings, MaterialsHaveTheColoursThatDesignersSet) {
    const engine::Color red{1, 0, 0, 1}, white{1, 1, 1, 1}, black{0, 0, 0, 1};
    const auto colors = base::FromJson<ColorSettings>(
        R"({ "m_materialColors": { "Brilliant": { "Red": 1, "Green": 0, "Blue": 0 } } })");
    // The JSON names no alpha, yet the result equals `red`, whose alpha is 1: a colour is opaque
    // by default.
    EXPECT_EQ(colors.GetMaterialColor(MaterialQuality::Brilliant), red);
    ZR_Core::EquipmentItemDesc axe;
    EXPECT_EQ(colors.GetMaterialColor(axe), black) << "its material has no colour";
    // These have default colours.
    axe.IsUnique = true;
    EXPECT_EQ(colors.GetMaterialColor(axe), white);
    EXPECT_EQ(colors.GetHealthChangedColor(0), red);
}

}
