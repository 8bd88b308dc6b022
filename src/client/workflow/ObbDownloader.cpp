#include "client/workflow/ObbDownloader.h"

#include "app/utils/Utils.h"
#include "base/Describe.h"
#include "core/utils/CallIfRegistered.h"
#include "logging/Logger.h"
#include "services/analytics/IAnalytics.h"
#include "ui/touch/Control.h"

using BX::Core::Engine::TickableManager;
using BX::Core::Engine::UILegacy::Control;
using Duskel::Async::Task;

DESCRIBE(ObbDownloader, Base<PanelContainer>, m_uiCamera, m_splashSprite, m_controlInput, m_2dClickerDesc, m_publicKey)

Task<> ObbDownloader::DownloadAsync() {
    const engine::Handle<ObbDownloader> screen = co_await CreateInstanceAsync(/*camera*/ nullptr);
    std::exception_ptr error;
    try {
        co_await screen->DownloadObb();
    } catch (...) {
        error = std::current_exception();
    }
    if (screen) screen->FreeInstance();
    if (error) std::rethrow_exception(error);
}

void ObbDownloader::Init(engine::Handle<engine::Camera>) {
    ZRPanelContainer::Init(m_uiCamera);
    m_subscriptions.Add(CurrentPanel()->GetObject().FindInChildren("download")->Get<Control>()->EventClick,
                        Method<&ObbDownloader::OnDownloadObb>(this));
    m_tickableEnabled = std::exchange(TickableManager::Enabled, true); // ticking is disabled during the launch
    m_controlInput->Init();
    m_clicker = base::Make<BX::Core::Engine::UILegacy::Raycast2DClicker>(m_2dClickerDesc, m_uiCamera);
    m_controlInput->AddClicker(m_clicker);
    ::Utils::AdjustToScreenSize(*m_splashSprite, *m_uiCamera);
    BX::Core::Logger::LogWarning("Starting obb downloading screen!");

    CallIfRegistered(&IExpansionFiles::SetPublicKey, m_publicKey);
    m_loadedInitially = TryLoadGame(/*logInstallation*/ false);
    TrackEvent(m_loadedInitially ? ZRAppsFlyerEvents::InstallStageResourcesOk
                                 : ZRAppsFlyerEvents::InstallStageResourcesFailure);
}

void ObbDownloader::DeInit() {
    TickableManager::Enabled = m_tickableEnabled;
    m_subscriptions.Clear();
    if (m_clicker) m_controlInput->RemoveClicker(std::exchange(m_clicker, nullptr));
    m_controlInput->DeInit();
    ZRPanelContainer::DeInit();
}

void ObbDownloader::Tick() {
    ZRPanelContainer::Tick();
    m_controlInput->Tick();
    TryLoadGame(/*logInstallation*/ true);
}

void ObbDownloader::OnDownloadObb() {
    TrackEvent(ZRAppsFlyerEvents::InstallStageInstallationBegins);
    if (!TryLoadGame(/*logInstallation*/ true)) CallIfRegistered(&IExpansionFiles::BeginDownload);
}

bool ObbDownloader::TryLoadGame(bool logInstallation) {
    if (CallIfRegistered(&IExpansionFiles::MainFilePath).empty()) return false;
    if (m_arrival.TrySetResult() && logInstallation) TrackEvent(ZRAppsFlyerEvents::InstallStageInstallationSuccess);
    return true;
}
