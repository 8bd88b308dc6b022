#pragma once

#include "app/streaming/StreamAsset.h"
#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "engine/assets/Sprite.h"
#include "game/data/records/PlayerRecords.h"

/// A player's picture in a social network, shared by everything that shows it. While the reference count is above 0,
/// the AvatarManager downloads the picture and keeps it. While the use count is above 0, it keeps this object, even
/// without a picture.
class StreamAvatar final : public StreamAsset<engine::Sprite> {
public:
    /// Used instead of an address if there is no picture to wait for.
    static constexpr std::string_view Silhouette = "Silhouette";

    /// Throws an exception for a type that isn't a social network.
    StreamAvatar(AvatarType type, std::string avatarPath, bool halfResolution);

    /// Raised when a download has ended, with or without a picture.
    ActionNative<StreamAvatar&> EventImageLoadFinish;

    const std::string& AvatarPath() const noexcept { return m_avatarPath; }
    base::DateTime CreateTime; ///< on the device's clock
    /// The path of the placeholder. Empty after a download in the background, even if it failed.
    const std::string& HolderPath() const noexcept { return m_holderPath; }

    int32_t GetUseCount() const noexcept { return m_useCount; }
    void IncUseCount() { ++m_useCount; }
    void DecUseCount() { --m_useCount; }

    bool IsLoaded() const override { return m_isReady; }
    void LoadImmediate() override;
    /// Releases the picture and stops the download.
    void DeInit();

private:
    engine::Routine<> LoadAsyncInside() override;
    void Unload() override;
    /// The address comes from other players, so it may be anything.
    std::optional<base::HttpRequest> Request() const;
    void SetPicture(engine::Picture picture);

    const AvatarType m_type;
    const std::string m_avatarPath;
    std::string m_holderPath;
    int32_t m_useCount = 0;
    bool m_isReady = false;
};
