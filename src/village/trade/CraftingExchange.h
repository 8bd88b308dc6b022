#pragma once

#include "game/data/balance/StoreBalance.h"

#include <optional>

// Crafting currencies are either materials of a certain type and quality, or types of runes. For materials, the first
// two functions return a value; for runes, the third one.

std::optional<ZR_Core::MaterialType> CraftingCurrencyToMaterialType(ZR_Core::CraftingCurrencyType type);
std::optional<MaterialQuality> CraftingCurrencyToMaterialQuality(ZR_Core::CraftingCurrencyType type);
std::optional<RuneType> CraftingCurrencyToRuneType(ZR_Core::CraftingCurrencyType type);
