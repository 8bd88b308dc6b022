#pragma once

#include "village/session/VillageSessionDesc.h"

#include <string>

/// What a player and his host both know of a village.
std::string Comparable(VillageSessionDesc village);
/// Where two texts differ first.
std::pair<std::string, std::string> Difference(const std::string& a, const std::string& b);
