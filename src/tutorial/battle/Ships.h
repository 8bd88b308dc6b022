#pragma once

#include "client/presentation/objects/ships/DrakarRenderer.h"

/// The ships that lie at points of an arena with these names.
BXList<engine::Handle<DrakarRenderer>> ShipsAt(const BXList<std::string>& pointNames);
