#pragma once

#include "async/Task.h"
#include "services/adverts/AdvertScreen.h"

/// One advert of the network that "adverts" among the outside services names. It is loaded and shown once. Each event
/// tells how that went; the player who has earned his reward closes it afterwards.
class RewardedAd final : public base::Object {
public:
    explicit RewardedAd(std::string unitId) : m_unitId(std::move(unitId)) {}

    ActionNative<> EventLoaded;
    ActionNative<const std::string&> EventFailedToLoad, EventFailedToShow; ///< why
    ActionNative<> EventRewardEarned, EventClosed;

    Duskel::Async::FireAndForget Load();
    bool IsLoaded() const noexcept { return bool(m_picture); }
    void Show();

    static inline bool IsMuted = false; ///< all of them

private:
    Duskel::Async::Task<> LoadAllAsync();
    void OnEnded(bool isSeen);

    const std::string m_unitId;
    Advert::Words m_words;
    base::Ref<engine::Sprite> m_picture;
    base::Ref<engine::AudioClip> m_sound;
};
