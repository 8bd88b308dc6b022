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

/// Content that is loaded when somebody needs it, and may be unloaded while nobody counts on it.
struct IStreamAsset : base::Object {
    virtual bool IsLoading() const = 0;
    virtual bool IsLoaded() const = 0;
    virtual void DecRefCount() = 0;
    virtual void IncRefCount() = 0;
    virtual int32_t GetRefCount() const = 0;
    /// Blocks until it is there. Throws when it can't be loaded.
    virtual void LoadImmediate() = 0;
    virtual void LoadAsync() = 0;
    /// In bytes; 0 while it isn't loaded.
    virtual int64_t GetSize() const = 0;
    virtual const std::string& GetName() const = 0;
    /// None while it isn't loaded.
    virtual base::Ref<base::Object> GetDataObj() const = 0;
    /// False when somebody counts on it, unless it is forced.
    virtual bool TryUnload(bool force) = 0;
};

struct IStreaminManager {
    virtual ~IStreaminManager() = default;
    // None for an asset that nobody asked for yet, unless `autoCreate` is set. Creating loads nothing.
    virtual base::Ref<IStreamAsset> GetTemplate(const std::string& path, bool autoCreate) = 0;
    virtual base::Ref<IStreamAsset> GetAssetArchive(const std::string& name, bool autoCreate) = 0;
};

}
