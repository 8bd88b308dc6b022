#pragma once

#include "core/utils/Singleton.h"
#include "engine/assets/Asset.h"
#include "services/adverts/IAdverts.h"

class RewardedAd;

namespace ZR_Client {

/// Which of the network's adverts the game wants.
class AdConfig final : public engine::Asset {
public:
    std::string AndroidAdUnitId, AndroidAdUnitIdTest, IosAdUnitId, IosAdUnitIdTest; ///< only the first one is asked for
    RECORD(AdConfig)
};

/// Plays adverts for who wants their reward. Each show loads a new one.
class AdMobBridge final : public IAdverts {
public:
    static constexpr char ConfigPath[] = "config/AdConfig";
    /// None until the launch has loaded it.
    static inline base::Ref<ZR_Client::AdConfig> AdConfig;

    /// From now on there are adverts. Fails when there is no configuration.
    static Duskel::Async::Task<> InitAsync();
    Duskel::Async::Task<bool> ShowAdAsync() override;
    void SetApplicationMuted(bool isMuted) override;

    /// None when the network has none for us, which is logged.
    static Duskel::Async::Task<base::Ref<RewardedAd>> LoadAdAsync();
    static const std::string& GetUnitAdId() { return AdConfig->AndroidAdUnitId; }

private:
    BX::Core::Registered<IAdverts> m_registered{*this};
};

}
