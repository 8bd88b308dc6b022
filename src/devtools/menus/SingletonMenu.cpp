/*
 * Adds items that restart the game, load another scene, drop the streaming manager or free single
 * services. They log a warning before they act, so the log still names the last step if the game
 * stops there.
 */
#include "app/launch/ZRApplication.h"
#include "devtools/memory/StaticReferencesAnalizer.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "engine/resources/Scenes.h"
#include "game/data/util/EngineServices.h"
#include "logging/Logger.h"

using BX::Core::Logger;

static constexpr const char* Layer = StaticReferencesAnalizer::LogLayer;

// Catches exceptions of any type, so a service that fails to shut down leaves an error with its
// class name in the log and the others can still be tried.
static void FreeService(const StaticService& service) {
    Logger::LogWarning(Layer, "Free " + std::string(service.ClassName));
    try {
        service.Free();
    } catch (...) {
        Logger::LogError(Layer, std::string("Singleton DeInit ") + service.ClassName + " Exception " +
                                    base::ErrorText(std::current_exception()));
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
    menu.Add("Free Manual StreamingManager", [] {
        Logger::LogWarning(Layer, "Free Manual StreamingManager");
        BX::Core::SingletonManual<ZR_Core::IStreaminManager>::SetInstance(nullptr);
    });
    // The item keeps a reference to the entry, not a copy, so the list of services must outlive
    // the menu.
    for (const StaticService& service : StaticReferencesAnalizer::Services())
        menu.Add(std::string("DeInit ") + service.ClassName, [&service] { FreeService(service); });
}
