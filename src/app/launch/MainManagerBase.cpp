#include "app/launch/MainManagerBase.h"

#include "app/crashes/ZRCrashReporter.h"
#include "engine/device/Screen.h"

namespace Vevozu::Engine {

using BX::Core::SingletonManual;
using engine::Screen;

void MainManagerCore::SaveClientCrashLog(const std::string& log) {
    ZRCrashReporter::Instance().SaveClientCrashLog(log);
}

void MainManagerCore::StartServices() {
    Screen::Current().SetSleepTimeout(Screen::NeverSleep);
    SingletonManual<IMainManager>::SetInstance(this);
    if (const auto bridge = SingletonManual<IBridge>::Instance()) bridge->Init();
}

void MainManagerCore::EndServices() {
    if (const auto bridge = SingletonManual<IBridge>::Instance()) bridge->DeInit();
    SingletonManual<IMainManager>::SetInstance(nullptr);
    Screen::Current().SetSleepTimeout(Screen::SystemSetting);
}

}
