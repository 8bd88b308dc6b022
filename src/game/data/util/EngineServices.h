#pragma once

#include "base/Bytes.h"
#include "base/Object.h"

#include <string>

// The interfaces through which the game logic uses the engine without depending on it. The program registers
// IEngineBridge and IStreaminManager as SingletonManual<...>.

namespace ZR_Core {

struct IEngineResources {
    virtual ~IEngineResources() = default;
    /// Loads content by path. The file extension is ignored.
    virtual base::Bytes LoadBytes(const std::string& path) const = 0;
    virtual std::string LoadText(const std::string& path) const = 0;
};

struct IEngineBridge {
    virtual ~IEngineBridge() = default;
    virtual const IEngineResources& Resources() const = 0;
};

/// Content that is loaded on demand and can be unloaded when it is no longer referenced.
struct IStreamAsset : base::Object {
    virtual bool IsLoading() const = 0;
    virtual bool IsLoaded() const = 0;
    virtual void DecRefCount() = 0;
    virtual void IncRefCount() = 0;
    virtual int32_t GetRefCount() const = 0;
    /// Blocks until the content is loaded. Throws if it can't be loaded.
    virtual void LoadImmediate() = 0;
    virtual void LoadAsync() = 0;
    /// In bytes; 0 if it isn't loaded.
    virtual int64_t GetSize() const = 0;
    virtual const std::string& GetName() const = 0;
    /// Returns null if the content isn't loaded.
    virtual base::Ref<base::Object> GetDataObj() const = 0;
    /// Returns false if the content is still referenced, unless `force` is set.
    virtual bool TryUnload(bool force) = 0;
};

struct IStreaminManager {
    virtual ~IStreaminManager() = default;
    // Returns null for an asset that hasn't been requested before, unless `autoCreate` is set. Creating an asset
    // doesn't load it.
    virtual base::Ref<IStreamAsset> GetTemplate(const std::string& path, bool autoCreate) = 0;
    virtual base::Ref<IStreamAsset> GetAssetArchive(const std::string& name, bool autoCreate) = 0;
};

}
