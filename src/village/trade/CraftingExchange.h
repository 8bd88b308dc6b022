#pragma once

#include "game/data/balance/StoreBalance.h"

#include <optional>

// Crafting currencies: materials of a type and quality, and kinds of runes. A currency is one or the other, so either
// the first two know it or the third one.

std::optional<ZR_Core::MaterialType> CraftingCurrencyToMaterialType(ZR_Core::CraftingCurrencyType type);
std::optional<MaterialQuality> CraftingCurrencyToMaterialQuality(ZR_Core::CraftingCurrencyType type);
std::optional<RuneType> CraftingCurrencyToRuneType(ZR_Core::CraftingCurrencyType type);
