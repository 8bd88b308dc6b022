#pragma once

#include "async/Task.h"
#include "services/adverts/AdvertScreen.h"

/// A single advert from the external service "adverts". It can be loaded and shown only once, and reports the outcome
/// with events. It closes by itself when the player has earned the reward.
class RewardedAd final : public base::Object {
public:
    explicit RewardedAd(std::string unitId) : m_unitId(std::move(unitId)) {}

    ActionNative<> EventLoaded;
    ActionNative<const std::string&> EventFailedToLoad, EventFailedToShow; ///< pass the reason
    ActionNative<> EventRewardEarned, EventClosed;

    Duskel::Async::FireAndForget Load();
    bool IsLoaded() const noexcept { return bool(m_picture); }
    void Show();

    static inline bool IsMuted = false; ///< applies to all adverts

private:
    Duskel::Async::Task<> LoadAllAsync();
    void OnEnded(bool isSeen);

    const std::string m_unitId;
    Advert::Texts m_texts;
    base::Ref<engine::Sprite> m_picture;
    base::Ref<engine::AudioClip> m_sound;
};
