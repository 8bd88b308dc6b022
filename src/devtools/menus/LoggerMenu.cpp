#include "app/crashes/ZRCrashReporter.h"
#include "app/launch/EngineStaticSettings.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "devtools/console/Console.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "logging/Logger.h"
#include "net/core/MPLogger.h"

/// Takes a log's filter out, and puts it back with the next click.
template <class Filter, class Get, class Set>
static void AddFilterSwitch(DebugSubMenu& menu, const std::string& name, Get get, Set set) {
    menu.Add([=] { return base::Format("{0}.Filter exist {1}", name, bool(get())); },
             [=, taken = std::make_shared<Filter>()] {
                 Filter present = get();
                 set(std::exchange(*taken, present));
             });
}

void ZRDebugMenu::AddLoggerMenu(Menu& parent) {
    using BX::Core::Engine::Console;
    using BX::Network::MPLogger;
    Menu& menu = parent.AddMenu("Logger");
    menu.Add([] { return base::Format("Console Inited {0}", bool(Console::TryInstance())); },
             [] { Console::InitInstance(); });
    AddFilterSwitch<base::Ref<BX::Core::ILogFilter>>(
        menu, "EngineLogger", [] { return EngineStaticSettings::EngineFilteredLogger().Filter(); },
        [](auto filter) { EngineStaticSettings::EngineFilteredLogger().SetFilter(std::move(filter)); });
    using MessageFilter = base::Ref<BX::Network::IMPLogFilter>;
    AddFilterSwitch<MessageFilter>(
        menu, "MPLogger", [] { return MPLogger::Filter().Lock(); },
        [](const MessageFilter& filter) { MPLogger::Filter() = base::Weak<BX::Network::IMPLogFilter>(filter); });
    menu.Add("Print info about logs", [] {
        BX::Core::Logger::LogWarning(base::Format("Logs and crash reports: {0} files, {1} bytes",
                                                  ZRCrashReporter::Instance().GetAllLogsAndCrashes().Count(),
                                                  ZRCrashReporter::Instance().CheckLogs()));
    });
    menu.Add("Remove all logs", [] { ZRCrashReporter::Instance().DeleteLogs(); });
    menu.Add("Log Animation Stats",
             [] { BattleRenderer::Instance().CharactersRenderer->AnimationManager.LogAnimationStats(); });
}
