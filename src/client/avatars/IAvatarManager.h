#pragma once

#include "game/data/records/PlayerRecords.h"

/// Keeps the pictures that players have in social networks. Who loads them registers himself as
/// SingletonManual<IAvatarManager>.
struct IAvatarManager {
    virtual ~IAvatarManager() = default;
    /// Somebody will ask for this one soon.
    virtual void Prefetch(AvatarType type, const std::string& url, bool halfResolution) = 0;
};
