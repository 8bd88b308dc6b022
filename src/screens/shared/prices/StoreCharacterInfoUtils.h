#pragma once

#include "game/data/records/CharacterRecords.h"

/// Heroes that can be hired in the great hall.
struct StoreCharacterInfoUtils {
    /// At level 1, with any name, for the drakkar if there is room.
    static ZR_Core::StoreCharacterInfo CreateDefault(CharacterType type);
    /// What the hero costs at his level now.
    static void UpdatePrice(ZR_Core::StoreCharacterInfo& info);
    /// One level higher, or the first one again.
    static void NextLevel(ZR_Core::StoreCharacterInfo& info);
    /// The player chooses the level, pays, and sees his heroes.
    static void TryBuy(const ZR_Core::StoreCharacterInfo& info);

    /// All premium heroes whom he lacks, for less than one by one. `shown` is the one whom he looks at.
    static void TryBuyBundle(CharacterType shown);
    /// The names of the heroes whom the player lacks: "Rurik, Gunnar".
    static std::string NamesOfMissing();
};
