/*
 * Starts and ends the services that live as long as the main manager, and passes crash logs on to
 * the crash reporter. EndServices undoes StartServices in reverse order, so a new service needs a
 * place in both.
 */
#include "app/launch/MainManagerBase.h"

#include "app/crashes/ZRCrashReporter.h"
#include "engine/device/Screen.h"
#include "game/balance/BalanceManager.h"

namespace Vevozu::Engine {

using BX::Core::SingletonManual;
using engine::Screen;
using ZR_Core::Managers::BalanceManager;

void MainManagerCore::SaveClientCrashLog(const std::string& log) {
    ZRCrashReporter::Instance().SaveClientCrashLog(log);
}

void MainManagerCore::StartServices() {
    Screen::Current().SetSleepTimeout(Screen::NeverSleep);
    m_registered.emplace(*this);
    m_registeredArrows.emplace(m_characterArrows);
    // Without a registered bridge, this step is skipped.
    if (const auto bridge = SingletonManual<IBridge>::Instance()) bridge->Init();
    BalanceManager::InitInstance();
}

void MainManagerCore::EndServices() {
    BalanceManager::FreeInstance();
    if (const auto bridge = SingletonManual<IBridge>::Instance()) bridge->DeInit();
    // Unloaded while the arrows are still registered.
    m_characterArrows.Unload();
    m_registeredArrows.reset();
    m_registered.reset();
    Screen::Current().SetSleepTimeout(Screen::SystemSetting);
}

}
