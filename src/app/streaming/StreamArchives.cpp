#include "app/streaming/StreamArchives.h"

#include "app/device/BXInfoHelperCombo.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/web/HttpHeadersFunctions.h"
#include "base/Format.h"
#include "core/diagnostics/Guards.h"

using engine::Archive;
using engine::WebRequest;

void IStreamAssetBundle::SetBundle(base::Ref<Archive> bundle) {
    m_bundle = std::move(bundle);
    EventBundleLoaded.SafeInvoke(*this);
}

void IStreamAssetBundle::Unload() {
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_bundle, "m_data",
                                                  Title() + " is not loaded when trying to unload!");
    m_bundle = nullptr;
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
        if (IsLoaded()) co_return;
        if (!opening->Opened()) continue;
        ForgetRoutine();
        SetBundle(opening->Opened());
        UnloadIfUnused();
        co_return;
    }
    throw base::Exception(base::Format("Failed to async load {0} in {1} attempts", Title(), AttemptCount));
}

// ---- From the web

base::Ref<WebRequest> StreamAssetBundle::SendRequest() const {
    return HttpHeadersFunctions::Get(ZRStreamingManager::Instance().GetAssetArchivePath(GetName()),
                                     m_createFromMemory ? "" : BXInfoHelperCombo::BundleVersion());
}

void StreamAssetBundle::Fail(const WebRequest& request) const {
    request.RefuseAnswer();
    const base::HttpResponse& answer = request.Answer();
    throw base::Exception(base::Format("Error while loading {0} '{1}' from '{2}': '{3}'!", GetAssetType(), GetName(),
                                       answer.Url, answer.Error.empty() ? "It is no archive." : answer.Error));
}

const base::Bytes& StreamAssetBundle::AnswerOf(const WebRequest& request) const {
    if (!request.Answer().Error.empty()) Fail(request);
    return request.Answer().Body;
}

void StreamAssetBundle::LoadImmediate() {
    StopAsyncLoading();
    const auto request = SendRequest();
    request->Wait();
    const auto bundle = Archive::Open(AnswerOf(*request));
    if (!bundle) Fail(*request);
    SetBundle(bundle);
}

engine::Routine<> StreamAssetBundle::LoadAsyncInside() {
    const auto request = SendRequest();
    co_await request;
    if (IsLoaded()) co_return;
    const auto opening = Archive::OpenAsync(AnswerOf(*request));
    co_await opening;
    if (IsLoaded()) co_return;
    if (!opening->Opened()) Fail(*request);
    ForgetRoutine();
    SetBundle(opening->Opened());
    UnloadIfUnused();
}
