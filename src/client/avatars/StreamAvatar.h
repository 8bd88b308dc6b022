#pragma once

#include "app/streaming/StreamAsset.h"
#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "engine/assets/Sprite.h"
#include "game/data/records/PlayerRecords.h"

/// A player's picture in a social network, which all who show it share. Who counts in its references wants it
/// downloaded, who counts as its user wants the AvatarManager to keep it.
class StreamAvatar final : public StreamAsset<engine::Sprite> {
public:
    /// Instead of an address: there is no picture, and nothing to wait for.
    static constexpr std::string_view Silhouette = "Silhouette";

    /// Throws for a type that isn't one of a social network.
    StreamAvatar(AvatarType type, std::string avatarPath, bool halfResolution);

    /// A download has ended, with a picture or without.
    ActionNative<StreamAvatar&> EventImageLoadFinish;

    const std::string& AvatarPath() const noexcept { return m_avatarPath; }
    base::DateTime CreateTime; ///< by the clock of the device
    /// What is shown until the picture is there; empty from the end of the download on.
    const std::string& HolderPath() const noexcept { return m_holderPath; }

    int32_t GetUseCount() const noexcept { return m_useCount; }
    void IncUseCount() { ++m_useCount; }
    void DecUseCount() { --m_useCount; }

    bool IsLoaded() const override { return m_isReady; }
    void LoadImmediate() override;
    /// Gives back the picture, and stops a download.
    void DeInit();

private:
    engine::Routine<> LoadAsyncInside() override;
    void Unload() override;
    /// Players tell each other the address, so it may be anything.
    std::optional<base::HttpRequest> Request() const;
    void Show(engine::Picture picture);

    const AvatarType m_type;
    const std::string m_avatarPath;
    std::string m_holderPath;
    int32_t m_useCount = 0;
    bool m_isReady = false;
};
