#include "client/workflow/SharedRendererWorkflow.h"

#include "app/effects/EffectManager.h"
#include "app/sound/SoundManager.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/utils/EndSafely.h"
#include "client/IMainManagerClient.h"
#include "client/ITutorialFlow.h"
#include "client/presentation/quality/QualityManager.h"
#include "logging/AotLog.h"

namespace ZR_Client {

using Aldermoor::Logging::AotLog;
using BX::Core::SingletonManual;
using Duskel::Async::Task;

Task<> SharedRendererWorkflow::InitSharedAsync(base::Ptr<IMainManagerClient> mainManager) {
    SingletonManual<ZR_Core::IStreaminManager>::SetInstance(&ZRStreamingManager::Instance());
    MainManager::SetInstance(mainManager.Get());
    co_await QualityManager::CreateInstanceAsync();
    co_await SoundManager::CreateInstanceAsync();
    co_await EffectManager::CreateInstanceAsync();
    co_await Ask(&ITutorialDoor::OpenAsync);
}

Task<> SharedRendererWorkflow::DisposeSharedAsync() {
    co_await EndSafely(Ask(&ITutorialDoor::CloseAsync));
    co_await EndSafely(EffectManager::DisposeInstanceAsync());
    co_await EndSafely(SoundManager::DisposeInstanceAsync());
    co_await EndSafely(QualityManager::DisposeInstanceAsync());
    SingletonManual<ZR_Core::IStreaminManager>::SetInstance(nullptr);
    MainManager::SetInstance(nullptr);
    AotLog::Error("SharedRendererWorkflow Finished 1");
}

}
