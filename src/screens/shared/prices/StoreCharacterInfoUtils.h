#pragma once

#include "game/data/records/CharacterRecords.h"

/// Functions for characters that can be hired in the great hall.
struct StoreCharacterInfoUtils {
    /// Returns a character at level 1 with a random name. When it is hired, it joins the ship's crew if there is
    /// space.
    static ZR_Core::StoreCharacterInfo CreateDefault(CharacterType type);
    /// Sets the current price for the character's level.
    static void UpdatePrice(ZR_Core::StoreCharacterInfo& info);
    /// Increases the level by one. After the highest level, starts again with 1.
    static void NextLevel(ZR_Core::StoreCharacterInfo& info);
    /// Lets the player choose the level and pay, then shows their characters.
    static void TryBuy(const ZR_Core::StoreCharacterInfo& info);

    /// Sells all premium characters that the player doesn't have, at a discount. `hero`, the character that is
    /// currently shown, is only needed for logs.
    static void TryBuyBundle(CharacterType hero);
    /// Returns the names of the premium characters that the player doesn't have: "Rurik, Gunnar". `marksVisitors` adds
    /// a note to those on trial, who are in the player's crew nevertheless.
    static std::string MissingHeroNames(bool marksVisitors);
};
