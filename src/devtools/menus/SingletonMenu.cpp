#include "app/crashes/ZRCrashReporter.h"
#include "app/launch/ZRApplication.h"
#include "app/profile/Profile.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/texts/TextManager.h"
#include "app/ticking/TickableManager.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "devtools/profiler/BXProfiler.h"
#include "engine/resources/Scenes.h"
#include "game/balance/BalanceManager.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "logging/Logger.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/UISpin.h"

using BX::Core::Logger;

static constexpr const char* Layer = "StaticReferencesAnalizer";

namespace {
/// Ends a service; the next use makes another.
struct Service {
    const char* ClassName; // in full
    void (*Free)();
};
constexpr Service Services[] = {
    {"ZRProfiler", &BX::Core::Engine::BXProfiler::FreeInstance},
    {"ZR_Client.UI.UISpin", &BX::Core::Engine::UISpin::FreeInstance},
    {"ZR_Client.UI.UIMessageBoard", &UIMessageBoard::FreeInstance},
    {"BattleRenderer", &BattleRenderer::FreeInstance},
    {"Profile", &Profile::FreeInstance},
    {"ZR_Core.Managers.BalanceManager", &ZR_Core::Managers::BalanceManager::FreeInstance},
    {"CharacterLocomotionManager", &CharacterLocomotionManager::FreeInstance},
    {"BX.Analytics.Client.CrashReporter", &ZRCrashReporter::FreeInstance},
    {"ZR_Client.DebugMenu.ZRDebugMenu", &ZRDebugMenu::FreeInstance},
    {"ZRStreamingManager", &ZRStreamingManager::FreeInstance},
    {"BX.Core.Engine.TextManager", &BX::Core::Engine::TextManager::FreeInstance},
    {"BX.Core.Engine.UILegacy.PanelContainerRegistrator", &PanelContainerRegistrator::FreeInstance},
    {"BX.Core.Engine.TickableManager", &BX::Core::Engine::TickableManager::FreeInstance},
};
}

static void FreeService(const Service& service) {
    Logger::LogWarning(Layer, "Free " + std::string(service.ClassName));
    try {
        service.Free();
    } catch (const std::exception& error) {
        Logger::LogError(Layer, std::string("Singleton DeInit ") + service.ClassName + " Exception " + error.what());
    }
}

void ZRDebugMenu::AddSingletonUtilsMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("SingletonUtils");
    menu.Add("Reconnect", [] {
        Logger::LogWarning(Layer, "Load MainManager.Reconnect");
        ZRApplication::BeginRestart();
    });
    menu.Add("Load EmptyScene", [] {
        Logger::LogWarning(Layer, "Load EmptyScene");
        engine::Scenes::LoadAsync("loading");
    });
    for (const Service& service : Services)
        menu.Add(std::string("DeInit ") + service.ClassName, [&service] { FreeService(service); });
}
