#pragma once

#include "core/utils/Singleton.h"
#include "engine/assets/Asset.h"
#include "services/adverts/IAdverts.h"

class RewardedAd;

namespace ZR_Client {

/// The IDs of the game's ad units in the advertising network.
class AdConfig final : public engine::Asset {
public:
    std::string AndroidAdUnitId, AndroidAdUnitIdTest, IosAdUnitId, IosAdUnitIdTest; ///< only the first one is used
    RECORD(AdConfig)
};

/// Plays rewarded adverts. Loads a new one each time.
class AdMobBridge final : public IAdverts {
public:
    static constexpr char ConfigPath[] = "config/AdConfig";
    /// Null until the game has loaded it at start-up.
    static inline base::Ref<ZR_Client::AdConfig> AdConfig;

    /// Enables adverts. Fails if there is no configuration.
    static Duskel::Async::Task<> InitAsync();
    Duskel::Async::Task<bool> ShowAdAsync() override;
    void SetApplicationMuted(bool isMuted) override;

    /// Returns null and logs the reason if no advert could be loaded.
    static Duskel::Async::Task<base::Ref<RewardedAd>> LoadAdAsync();
    static const std::string& GetUnitAdId() { return AdConfig->AndroidAdUnitId; }

private:
    BX::Core::Registered<IAdverts> m_registered{*this};
};

}
