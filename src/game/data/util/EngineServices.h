#pragma once

#include "base/Bytes.h"
#include "base/Object.h"

#include <string>

// What the game logic asks of the engine, which it doesn't know. The program registers both as SingletonManual<...>.

namespace ZR_Core {

struct IEngineResources {
    virtual ~IEngineResources() = default;
    /// Content by its path, whose extension doesn't count.
    virtual base::Bytes LoadBytes(const std::string& path) const = 0;
    virtual std::string LoadText(const std::string& path) const = 0;
};

struct IEngineBridge {
    virtual ~IEngineBridge() = default;
    virtual const IEngineResources& Resources() const = 0;
};

/// Content that may be unloaded while nobody uses it.
struct IStreamAsset : base::Object {
    virtual void IncRefCount() = 0;
    virtual void DecRefCount() = 0;
};

struct IStreaminManager {
    virtual ~IStreaminManager() = default;
    // None for an asset that nobody asked for yet, unless `autoCreate` is set. Creating loads nothing.
    virtual base::Ref<IStreamAsset> GetTemplate(const std::string& path, bool autoCreate) = 0;
    virtual base::Ref<IStreamAsset> GetAssetArchive(const std::string& name, bool autoCreate) = 0;
};

}
