/*
 * Loads archives for other stream assets, either by opening a local file or by sending a web
 * request and opening its response body. Both ways end in SetBundle, which stores the archive and
 * tells the listeners. A blocking load first stops the background load that LoadAsync started. A
 * background load checks after each wait whether another load was faster, and clears its routine
 * handle before it stores the archive.
 */
#include "app/streaming/StreamArchives.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/web/HttpHeadersFunctions.h"
#include "base/Format.h"
#include "core/diagnostics/Guards.h"

using engine::Archive;
using engine::WebRequest;

void IStreamAssetBundle::SetBundle(base::Ref<Archive> bundle) {
    m_data = std::move(bundle);
    // The archive is already stored here, so listeners find it in Bundle().
    EventBundleLoaded.SafeInvoke(*this);
}

void IStreamAssetBundle::Unload() {
    // TryUnload doesn't check whether the archive is loaded, so its callers must, as
    // ZRStreamingManager::Unload does.
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_data, "m_data", Title() + " is not loaded when trying to unload!");
    m_data = nullptr;
}

// ---- From a file

StreamAssetBundleFromFile::StreamAssetBundleFromFile(const std::string& name)
    : IStreamAssetBundle(name), m_path(ZRStreamingManager::Instance().GetAssetArchivePath(name)) {}

void StreamAssetBundleFromFile::LoadImmediate() {
    StopAsyncLoading();
    const auto bundle = Archive::Open(m_path);
    if (!bundle) throw base::Exception("Failed to immediately load " + Title());
    SetBundle(bundle);
}

engine::Routine<> StreamAssetBundleFromFile::LoadAsyncInside() {
    for (int32_t attempt = 0; attempt < AttemptCount; ++attempt) {
        const auto opening = Archive::OpenAsync(std::filesystem::path(m_path));
        co_await opening;
        if (IsLoaded()) co_return; // by another load in the meantime
        // A failed opening uses up one attempt, and the next one starts at once. After the third,
        // the loop ends and the exception is thrown.
        if (!opening->Opened()) continue;
        ClearRoutine();
        SetBundle(opening->Opened());
        UnloadIfUnused();
        co_return;
    }
    throw base::Exception(base::Format("Failed to async load {0} in {1} attempts", Title(), AttemptCount));
}

// ---- From the web

base::Ref<WebRequest> StreamAssetBundle::SendRequest() const {
    // With a version, the archive is cached on disk.
    return HttpHeadersFunctions::Get(ZRStreamingManager::Instance().GetAssetArchivePath(GetName()),
                                     m_createFromMemory ? "" : BXInfoHelperCombo::BundleVersion());
}

void StreamAssetBundle::ThrowLoadingError(const WebRequest& request) const {
    request.RejectResponse();
    const base::HttpResponse& answer = request.Response();
    // An empty error means that the request succeeded, but its body couldn't be opened as an
    // archive.
    throw base::Exception(base::Format("Error while loading {0} '{1}' from '{2}': '{3}'!", GetAssetType(), GetName(),
                                       answer.Url, answer.Error.empty() ? "It isn't an archive." : answer.Error));
}

// The result refers to the request's own response, so the caller must keep the request while it
// uses the bytes.
const base::Bytes& StreamAssetBundle::ResponseBody(const WebRequest& request) const {
    if (!request.Response().Error.empty()) ThrowLoadingError(request);
    return request.Response().Body;
}

void StreamAssetBundle::LoadImmediate() {
    StopAsyncLoading();
    const auto request = SendRequest();
    request->Wait();
    const auto bundle = Archive::Open(ResponseBody(*request));
    if (!bundle) ThrowLoadingError(*request);
    SetBundle(bundle);
}

engine::Routine<> StreamAssetBundle::LoadAsyncInside() {
    const auto request = SendRequest();
    co_await request;
    // LoadImmediate can't stop a load that runs through LoadAsyncEnumerator, since that routine
    // isn't in the handle. So both waits need this check.
    if (IsLoaded()) co_return;
    const auto opening = Archive::OpenAsync(ResponseBody(*request));
    co_await opening;
    if (IsLoaded()) co_return;
    if (!opening->Opened()) ThrowLoadingError(*request);
    ClearRoutine();
    SetBundle(opening->Opened());
    UnloadIfUnused();
}
