/*
 * Fetches a player's picture from its address and makes a sprite of it, in the background or while
 * the caller waits. Both ways build the request with Request, decode the answer with DecodePicture
 * and hand the result to SetPicture. In the background, decoding runs in the thread pool and the
 * result comes back through the main thread. IsLoaded reports m_isReady, which AvatarManager
 * checks before it starts a download.
 */
#include "client/avatars/StreamAvatar.h"

#include "app/assets/AssetPathProvider.h"
#include "base/Clock.h"
#include "base/Limits.h"
#include "base/ThreadPool.h"
#include "client/connection/ApiGateway.h"
#include "engine/assets/Thumbnail.h"
#include "engine/routine/MainThread.h"
#include "engine/web/WebRequest.h"
#include "game/data/util/ZRStringUtils.h"
#include "logging/AotLog.h"

using MaybePicture = std::optional<engine::Picture>;

// m_isReady compares the member, because the parameter has been moved from by then. This needs
// m_avatarPath to be declared first. A silhouette counts as loaded, so AvatarManager::Download
// skips it.
StreamAvatar::StreamAvatar(AvatarType type, std::string avatarPath, bool halfResolution)
    : StreamAsset(""), CreateTime(base::Clock::Device().UtcNow().ToLocalTime()), m_type(type),
      m_avatarPath(std::move(avatarPath)), m_holderPath(AssetPathProvider::DefaultSNAvatar(type, halfResolution)),
      m_isReady(m_avatarPath == Silhouette) {}

std::optional<base::HttpRequest> StreamAvatar::Request() const {
    if (!ZR_Core::Utils::ZRStringUtils::IsUrl(m_avatarPath)) return std::nullopt;
    auto request = base::HttpRequest::Get(m_avatarPath);
    request.Timeout = std::chrono::seconds(30);
    request.MaxResponseSize = base::Limits::PictureFile;
    const bool isFromOwnServers = m_avatarPath.starts_with(ApiGateway::Url("")); // they also simulate social networks
    if (isFromOwnServers)
        request.RedirectLimit = 0;
    else
        request.PublicAddressOnly = true;
    return request;
}

static MaybePicture DecodePicture(const base::HttpResponse& answer) {
    if (answer.IsNetworkError() || answer.IsHttpError()) return std::nullopt;
    try {
        return engine::ReadThumbnail(answer.Body, base::Limits::PortraitSide, base::Limits::PictureSide);
    } catch (const base::FormatException& error) {
        Aldermoor::Logging::AotLog::Warning("No avatar at {Url}: {Reason}", answer.Url, error.Message());
        return std::nullopt;
    }
}

/// Decodes a picture in the thread pool, because a large one would delay the frame.
class PictureDecodeRequest final : public engine::Request {
public:
    static base::Ref<PictureDecodeRequest> Begin(const base::HttpResponse& answer) {
        const auto request = base::Make<PictureDecodeRequest>();
        // Both lambdas hold a reference to the request, so it lives until it is complete. Picture
        // is set before Complete, because the waiting routine reads it once it resumes.
        base::ThreadPool::Post([request, answer] {
            engine::MainThread::Post([request, picture = DecodePicture(answer)]() mutable {
                request->Picture = std::move(picture);
                request->Complete();
            });
        });
        return request;
    }
    MaybePicture Picture;
};

void StreamAvatar::SetPicture(engine::Picture picture) {
    const auto sprite = base::Make<engine::Sprite>(base::Make<engine::Texture>(std::move(picture)));
    sprite->SetName("dynamic_texture_StreamAvatar_" + GetName());
    SetData(sprite);
    m_isReady = true;
}

// Without a valid address, this skips the download but still raises the event. The event comes
// last, so listeners find the picture already set.
engine::Routine<> StreamAvatar::LoadAsyncInside() {
    MaybePicture picture;
    if (auto request = Request()) {
        const auto download = base::Make<engine::WebRequest>(*std::move(request));
        co_await download;
        const auto decoding = PictureDecodeRequest::Begin(download->Response());
        co_await decoding;
        picture = std::move(decoding->Picture);
    }
    if (picture) SetPicture(*std::move(picture));
    ClearRoutine();
    m_holderPath.clear();
    EventImageLoadFinish.SafeInvoke(*this);
}

// Blocks the calling thread until the answer is there. A background download is stopped first, so
// that the two don't both set a picture.
void StreamAvatar::LoadImmediate() {
    StopAsyncLoading();
    auto request = Request();
    if (!request) return;
    const engine::WebRequest download(*std::move(request));
    download.Wait();
    if (auto picture = DecodePicture(download.Response())) SetPicture(*std::move(picture));
}

void StreamAvatar::Unload() {
    StopAsyncLoading();
    m_isReady = false;
    SetData(nullptr);
    // A background download has cleared this path, so the placeholder must be named again.
    m_holderPath = AssetPathProvider::DefaultSNAvatar(m_type, /*halfResolution*/ false);
}

void StreamAvatar::DeInit() {
    // Unload stops the download too, but it is skipped while the first picture is still on its
    // way.
    StopAsyncLoading();
    if (IsLoaded()) Unload();
}
