#include "app/launch/MainManagerBase.h"

#include "app/crashes/ZRCrashReporter.h"
#include "engine/device/Screen.h"
#include "game/balance/BalanceManager.h"

namespace Vevozu::Engine {

using BX::Core::SingletonManual;
using engine::Screen;
using ZR_Core::Managers::BalanceManager;

/// At the end of the program nobody has called EndServices.
MainManagerCore::~MainManagerCore() {
    if (SingletonManual<IMainManager>::Instance() != this) return;
    SingletonManual<IMainManager>::SetInstance(nullptr);
    SingletonManual<ICharacterArrowManager>::SetInstance(nullptr);
}

void MainManagerCore::SaveClientCrashLog(const std::string& log) {
    ZRCrashReporter::Instance().SaveClientCrashLog(log);
}

void MainManagerCore::StartServices() {
    Screen::Current().SetSleepTimeout(Screen::NeverSleep);
    SingletonManual<IMainManager>::SetInstance(this);
    SingletonManual<ICharacterArrowManager>::SetInstance(&m_characterArrows);
    if (const auto bridge = SingletonManual<IBridge>::Instance()) bridge->Init();
    BalanceManager::InitInstance();
}

void MainManagerCore::EndServices() {
    BalanceManager::FreeInstance();
    if (const auto bridge = SingletonManual<IBridge>::Instance()) bridge->DeInit();
    m_characterArrows.Unload();
    SingletonManual<ICharacterArrowManager>::SetInstance(nullptr);
    SingletonManual<IMainManager>::SetInstance(nullptr);
    Screen::Current().SetSleepTimeout(Screen::SystemSetting);
}

}
