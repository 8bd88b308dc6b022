/*
 * Turns the events of a RewardedAd into tasks that the game can await. InitAsync loads the
 * configuration and then creates the bridge; each call of ShowAdAsync loads a new advert, shows it
 * and returns whether the reward was earned. Failures to load or show are logged and end as false.
 */
#include "services/adverts/AdMobBridge.h"

#include "app/assets/AssetProvider.h"
#include "async/TaskCompletionSource.h"
#include "base/Describe.h"
#include "core/diagnostics/Guards.h"
#include "logging/Debug.h"
#include "services/adverts/RewardedAd.h"

namespace ZR_Client {

using Duskel::Async::Task;
using Duskel::Async::TaskCompletionSource;

DESCRIBE(AdConfig, Base<engine::Asset>, AndroidAdUnitId, AndroidAdUnitIdTest, IosAdUnitId, IosAdUnitIdTest)

Task<> AdMobBridge::InitAsync() {
    AdConfig = co_await AssetProvider::Instance().LoadAssetAsync<ZR_Client::AdConfig>(ConfigPath);
    // Stops here if the configuration is missing, so no bridge is registered whose GetUnitAdId
    // would dereference null.
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(AdConfig.Get(), ConfigPath);
    static std::unique_ptr<AdMobBridge> bridge; // registers itself as IAdverts
    bridge = std::make_unique<AdMobBridge>();
}

Task<base::Ref<RewardedAd>> AdMobBridge::LoadAdAsync() {
    const auto ad = base::Make<RewardedAd>(GetUnitAdId());
    const TaskCompletionSource<bool> loaded;
    // Both handlers are attached before Load is called, so that no outcome can be missed.
    ad->EventLoaded += [loaded] { loaded.TrySetResult(true); };
    ad->EventFailedToLoad += [loaded](const std::string& error) {
        Debug::LogWarning("Failed to load ad: " + error);
        loaded.TrySetResult(false);
    };
    ad->Load();
    const bool isLoaded = co_await loaded.Task();
    co_return isLoaded ? ad : nullptr;
}

/// The first event decides: after EventRewardEarned, EventClosed follows as well.
static Task<bool> ShowAsync() {
    const auto ad = co_await AdMobBridge::LoadAdAsync();
    if (!ad || !ad->IsLoaded()) co_return false;
    const TaskCompletionSource<bool> earned;
    ad->EventRewardEarned += [earned] { earned.TrySetResult(true); };
    ad->EventFailedToShow += [earned](const std::string& error) {
        Debug::LogWarning("Failed to show ad: " + error);
        earned.TrySetResult(false);
    };
    ad->EventClosed += [earned] { earned.TrySetResult(false); };
    ad->Show();
    co_return co_await earned.Task();
}

Task<bool> AdMobBridge::ShowAdAsync() { return ShowAsync(); }
// RewardedAd::Show reads the flag once, when it sets the volume, so a change during an advert
// takes effect with the next one.
void AdMobBridge::SetApplicationMuted(bool isMuted) { RewardedAd::IsMuted = isMuted; }

}
