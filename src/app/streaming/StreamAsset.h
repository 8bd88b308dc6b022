#pragma once

#include "core/events/Event.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Routine.h"
#include "game/data/util/EngineServices.h"

/// An asset that is shared by all its users. They count their references, wait for its event if it isn't loaded, and
/// leave the unloading to the ZRStreamingManager, which owns the assets and runs their loads:
///
///     const auto clip = ZRStreamingManager::Instance().GetAnimationClip("sword_run", /*autoCreate*/ true, archive);
///     clip->IncRefCount();
///     clip->EventLoaded += Method<&Fighter::OnClipLoaded>(this);
///     if (!clip->IsLoaded() && !clip->IsLoading()) clip->LoadAsync();
class AnyStreamAsset : public ZR_Core::IStreamAsset {
public:
    /// Returns the last part of a path.
    static std::string ExtractAssetName(const std::string& assetPath) {
        return assetPath.substr(assetPath.rfind('/') + 1);
    }

    explicit AnyStreamAsset(std::string name) : m_name(std::move(name)) {}

    const std::string& GetName() const override { return m_name; }
    int32_t GetRefCount() const override { return m_refCount; }
    void IncRefCount() override { ++m_refCount; }
    void DecRefCount() override;
    bool IsLoaded() const override { return bool(GetDataObj()); }
    bool IsLoading() const override { return m_asyncLoadingRoutine.IsRunning(); }
    void LoadAsync() override;
    /// Like LoadAsync, for routines that wait for the load.
    engine::Routine<> LoadAsyncEnumerator() { co_await LoadAsyncInside(); }
    void StopAsyncLoading();
    bool TryUnload(bool force) override;
    /// The name of the asset's class, without namespaces.
    virtual std::string GetAssetType() const = 0;
    std::string ToString() const;

protected:
    /// True if the asset is unloaded as soon as its reference count is 0. No class uses this yet.
    virtual bool IsAutoUnload() const { return false; }
    virtual engine::Routine<> LoadAsyncInside() = 0;
    virtual void Unload() = 0;

    /// Must be called at the end of a background load, before EventLoaded is raised.
    void ClearRoutine() { m_asyncLoadingRoutine = {}; }
    void UnloadIfUnused();

private:
    const std::string m_name;
    int32_t m_refCount = 0;
    engine::RoutineHandle m_asyncLoadingRoutine;
};

template <class T> class StreamAsset : public AnyStreamAsset {
public:
    using AnyStreamAsset::AnyStreamAsset;

    /// Raised after every load.
    ActionNative<StreamAsset&> EventLoaded;

    const base::Ref<T>& GetData() const noexcept { return m_data; }
    void SetData(base::Ref<T> data) { m_data = std::move(data); }
    base::Ref<base::Object> GetDataObj() const override { return m_data; }
    std::string GetAssetType() const override {
        const std::string name = base::TypeName<T>();
        return name.substr(name.rfind('.') + 1);
    }
    int64_t GetSize() const override {
        if constexpr (std::derived_from<T, engine::Asset>)
            if (m_data) return int64_t(m_data->MemorySize());
        return 0;
    }

private:
    base::Ref<T> m_data;
};

/// An asset that the engine finds by name. Derived classes define where.
template <class T> class FoundStreamAsset : public StreamAsset<T> {
public:
    using StreamAsset<T>::StreamAsset;

    void LoadImmediate() override {
        this->StopAsyncLoading();
        Finish(Find(engine::AssetClass::Of<T>()));
    }

protected:
    using AssetRef = base::Ref<engine::Object>;
    virtual AssetRef Find(const engine::AssetClass& type) const = 0;
    virtual base::Ref<engine::AnyLoadRequest> FindAsync(const engine::AssetClass& type) const = 0;
    virtual std::string MissingText() const = 0;
    virtual void FinalizeLoad() {}

    engine::Routine<> LoadAsyncInside() override {
        const auto request = FindAsync(engine::AssetClass::Of<T>());
        co_await request;
        if (this->IsLoaded()) co_return;
        this->ClearRoutine();
        Finish(request->Found());
        this->UnloadIfUnused();
    }
    /// Only an engine::Asset has memory to release; a template doesn't.
    void Unload() override {
        if constexpr (std::derived_from<T, engine::Asset>)
            if (const auto& data = this->GetData()) engine::Resources::Unload(*data);
        this->SetData(nullptr);
    }

private:
    void Finish(const AssetRef& found) {
        base::Ref<T> data = engine::Cast<T>(found);
        if (!data) throw base::Exception(MissingText());
        this->SetData(std::move(data));
        FinalizeLoad();
        this->EventLoaded.SafeInvoke(*this);
    }
};

/// An asset from the content's resources.
template <class T> class StreamAssetFromResources : public FoundStreamAsset<T> {
public:
    explicit StreamAssetFromResources(const std::string& path)
        : FoundStreamAsset<T>(AnyStreamAsset::ExtractAssetName(path)), m_path(path) {}

protected:
    using typename FoundStreamAsset<T>::AssetRef;
    AssetRef Find(const engine::AssetClass& type) const override { return engine::Resources::Find(m_path, type); }
    base::Ref<engine::AnyLoadRequest> FindAsync(const engine::AssetClass& type) const override {
        return engine::Resources::FindAsync(m_path, type);
    }
    std::string MissingText() const override {
        return this->GetAssetType() + "-Asset '" + m_path + "' isn't found in Resources-folder!";
    }

private:
    const std::string m_path;
};
