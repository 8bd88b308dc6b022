#include "client/workflow/SharedRendererWorkflow.h"

#include "app/effects/EffectManager.h"
#include "app/singletons/EndSafely.h"
#include "app/sound/SoundManager.h"
#include "app/streaming/ZRStreamingManager.h"
#include "client/IMainManagerClient.h"
#include "client/ITutorialFlow.h"
#include "client/presentation/quality/QualityManager.h"
#include "logging/AotLog.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;

static std::optional<BX::Core::Registered<ZR_Core::IStreaminManager>> s_streaming;
static std::optional<BX::Core::Registered<IMainManagerClient>> s_mainManager;

Task<> SharedRendererWorkflow::InitSharedAsync(base::Ptr<IMainManagerClient> mainManager) {
    s_streaming.emplace(ZRStreamingManager::Instance());
    s_mainManager.emplace(*mainManager);
    co_await QualityManager::CreateInstanceAsync();
    co_await SoundManager::CreateInstanceAsync();
    co_await EffectManager::CreateInstanceAsync();
    co_await CallIfRegistered(&ITutorialLauncher::OpenAsync);
}

Task<> SharedRendererWorkflow::DisposeSharedAsync() {
    co_await EndSafely(CallIfRegistered(&ITutorialLauncher::CloseAsync));
    co_await EndSafely(EffectManager::DisposeInstanceAsync());
    co_await EndSafely(SoundManager::DisposeInstanceAsync());
    co_await EndSafely(QualityManager::DisposeInstanceAsync());
    s_streaming.reset();
    s_mainManager.reset();
    AotLog::Error("SharedRendererWorkflow Finished 1"); // not an error, in spite of the log level
}

}
