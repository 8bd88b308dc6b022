#pragma once

#include "app/streaming/StreamAsset.h"
#include "engine/resources/Archive.h"
#include "engine/web/WebRequest.h"

/// An archive of assets, which is a stream asset itself.
class IStreamAssetBundle : public AnyStreamAsset {
public:
    using AnyStreamAsset::AnyStreamAsset;

    /// Each time that it was loaded.
    ActionNative<IStreamAssetBundle&> EventBundleLoaded;

    /// None while it isn't loaded.
    const base::Ref<engine::Archive>& Bundle() const noexcept { return m_bundle; }
    base::Ref<base::Object> GetDataObj() const override { return m_bundle; }
    std::string GetAssetType() const override { return "Archive"; }
    int64_t GetSize() const override { return m_bundle ? int64_t(m_bundle->MemorySize()) : 0; }

protected:
    void SetBundle(base::Ref<engine::Archive> bundle);
    /// Assets that were taken from it stay.
    void Unload() override;
    /// Stands in messages.
    virtual std::string Title() const = 0;

private:
    base::Ref<engine::Archive> m_bundle;
};

/// Comes from a file.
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

/// Comes over the web, in one attempt.
class StreamAssetBundle final : public IStreamAssetBundle {
public:
    /// Without `createFromMemory`, a copy stays on the disk until the program gets another version.
    StreamAssetBundle(std::string name, bool createFromMemory)
        : IStreamAssetBundle(std::move(name)), m_createFromMemory(createFromMemory) {}
    void LoadImmediate() override;

private:
    engine::Routine<> LoadAsyncInside() override;
    std::string Title() const override { return "StreamAssetBundle:" + GetName(); }

    base::Ref<engine::WebRequest> SendRequest() const;
    /// Throws when no answer came.
    const base::Bytes& AnswerOf(const engine::WebRequest& request) const;
    [[noreturn]] void Fail(const engine::WebRequest& request) const;

    const bool m_createFromMemory;
};

/// An asset in an archive, which must be loaded before it.
template <class T> class StreamAssetFromBundle : public FoundStreamAsset<T> {
public:
    StreamAssetFromBundle(const std::string& path, base::Ref<IStreamAssetBundle> assetArchive)
        : FoundStreamAsset<T>(AnyStreamAsset::ExtractAssetName(path)), m_assetArchive(std::move(assetArchive)) {}

protected:
    using typename FoundStreamAsset<T>::Found;
    Found Find(const engine::AssetClass& type) const override {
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
