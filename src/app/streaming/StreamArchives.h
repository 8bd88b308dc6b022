#pragma once

#include "app/streaming/StreamAsset.h"
#include "engine/resources/Archive.h"
#include "engine/web/WebRequest.h"

/// An archive of assets that is a stream asset itself.
class IStreamAssetBundle : public AnyStreamAsset {
public:
    using AnyStreamAsset::AnyStreamAsset;

    /// Raised after every load.
    ActionNative<IStreamAssetBundle&> EventBundleLoaded;

    /// Null if it isn't loaded.
    const base::Ref<engine::Archive>& Bundle() const noexcept { return m_data; }
    base::Ref<base::Object> GetDataObj() const override { return m_data; }
    std::string GetAssetType() const override { return "Archive"; }
    int64_t GetSize() const override { return m_data ? int64_t(m_data->MemorySize()) : 0; }

protected:
    void SetBundle(base::Ref<engine::Archive> bundle);
    /// Assets that were loaded from the archive remain valid.
    void Unload() override;
    /// The name in error messages.
    virtual std::string Title() const = 0;

private:
    base::Ref<engine::Archive> m_data;
};

/// Loads an archive from a file.
class StreamAssetBundleFromFile final : public IStreamAssetBundle {
public:
    static constexpr int32_t AttemptCount = 3;

    explicit StreamAssetBundleFromFile(const std::string& name);
    void LoadImmediate() override;

private:
    engine::Routine<> LoadAsyncInside() override;
    std::string Title() const override { return "StreamAssetBundleFromFile:" + GetName(); }

    const std::string m_path;
};

/// Loads an archive over the web, with one attempt.
class StreamAssetBundle final : public IStreamAssetBundle {
public:
    /// If `createFromMemory` is false, a copy is cached on disk until the program has another version.
    StreamAssetBundle(std::string name, bool createFromMemory)
        : IStreamAssetBundle(std::move(name)), m_createFromMemory(createFromMemory) {}
    void LoadImmediate() override;

private:
    engine::Routine<> LoadAsyncInside() override;
    std::string Title() const override { return "StreamAssetBundle:" + GetName(); }

    base::Ref<engine::WebRequest> SendRequest() const;
    /// Throws if the request failed.
    const base::Bytes& ResponseBody(const engine::WebRequest& request) const;
    [[noreturn]] void ThrowLoadingError(const engine::WebRequest& request) const;

    const bool m_createFromMemory;
};

/// An asset in an archive. The archive must be loaded first.
template <class T> class StreamAssetFromBundle : public FoundStreamAsset<T> {
public:
    StreamAssetFromBundle(const std::string& path, base::Ref<IStreamAssetBundle> assetArchive)
        : FoundStreamAsset<T>(AnyStreamAsset::ExtractAssetName(path)), m_assetArchive(std::move(assetArchive)) {}

protected:
    using typename FoundStreamAsset<T>::AssetRef;
    AssetRef Find(const engine::AssetClass& type) const override {
        return m_assetArchive->Bundle()->Find(this->GetName(), type);
    }
    base::Ref<engine::AnyLoadRequest> FindAsync(const engine::AssetClass& type) const override {
        return m_assetArchive->Bundle()->FindAsync(this->GetName(), type);
    }
    std::string MissingText() const override {
        return "Asset '" + this->GetName() + "' is not found in AssetArchive '" + m_assetArchive->ToString() + "'!";
    }

private:
    const base::Ref<IStreamAssetBundle> m_assetArchive;
};
