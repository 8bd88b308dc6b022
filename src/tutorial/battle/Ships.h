#pragma once

#include "client/presentation/objects/ships/DrakarRenderer.h"

/// The ships at the spawn points with these names.
BXList<engine::Handle<DrakarRenderer>> ShipsAt(const BXList<std::string>& pointNames);
