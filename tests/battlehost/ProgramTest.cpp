#include "TempFolder.h"
#include "base/ChildProcess.h"
#include "battlehost/TestOrder.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"

#include <gmock/gmock.h>

namespace {
using testing::HasSubstr;
using testing::StartsWith;

std::string FirstLine(const std::string& folder) {
    base::ChildProcess host("rimehold-battle-host", {folder});
    const auto line = host.ReadLineAsync(std::chrono::seconds(60));
    while (!line.IsCompleted()) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return line.GetResult();
}

TEST(BattleHostProgram, TellsWherePlayersCanComeOrWhyTheyCannot) {
    TempFolder folder;
    EXPECT_THAT(FirstLine(folder.Path), HasSubstr("can't be held")); // there is no order
    ZR_Core::Managers::BalanceManager::InitInstance();
    ZR_Core::Managers::BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), "content/balance");
    TestOrder(1).Write(folder.Path);
    ZR_Core::Managers::BalanceManager::FreeInstance();
    EXPECT_THAT(FirstLine(folder.Path), StartsWith("rudp://127.0.0.1:"));
    EXPECT_FALSE(BattleReport::Read(folder.Path)); // it was ended before it began
}

}
