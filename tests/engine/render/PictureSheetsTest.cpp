/*
 * Fills picture sheets with the textures of 20 battles, most of which are released after each
 * round, and checks that their space is reused.
 */
#include "engine/render/PictureSheets.h"

namespace {

using namespace engine;

TEST(PictureSheetsTest, BattlesThatLoadOthersOfAboutTheSameSizesTakeNoMoreSheets) {
    PictureSheets sheets;
    std::vector<base::Ref<Texture>> kept;
    int32_t last = 0;
    for (int32_t battle = 0; battle < 20; battle++) {
        std::vector<base::Ref<Texture>> ofBattle;
        for (int32_t i = 0; i < 60; i++) {
            const int32_t side = 100 + 40 * (i % 10) + 4 * (battle % 3);
            ofBattle.push_back(base::Make<Texture>(Picture{{side, side}, {}, {}}));
            last = std::max(last, sheets.Find(*ofBattle.back())->Sheet);
        }
        // Keeps indices 0, 7, up to 49, all below 60.
        if (battle < 8) kept.push_back(ofBattle[7 * battle]); // layers with somebody in them are never empty
        sheets.TakeArrivals();
    }
    // Sheets count from 0, hence the added one.
    EXPECT_LE((last + 1) * PictureSheets::LayerCount, 4);
}

}
