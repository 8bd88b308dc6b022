#pragma once

#include "village/session/VillageSessionDesc.h"

#include <string>

/// Returns everything that both the client and the host know about a village.
std::string ToComparableText(VillageSessionDesc village);
/// Returns what both texts contain around the first difference between them.
std::pair<std::string, std::string> FindFirstDifference(const std::string& a, const std::string& b);
