#include "core/utils/DefaultCrypter.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ITimeController.h"
#include "net/core/NetMessageFraming.h"
#include "servers/program/Servers.h"
#include "servers/village/AllVillageRequests.h"

using namespace GameServers;

namespace {
struct TestTime final : ITimeController {
    base::DateTime Now;
    base::DateTime UtcNow() const override { return Now; }
};

/// A player's village, as on the first day.
struct Host {
    Host() {
        BX::Core::SingletonManual<ITimeController>::SetInstance(&Clock);
        ResetClockAndRandom();
        BX::Core::DefaultCrypter::Install();
        ZR_Core::Managers::BalanceManager::Instance().Load(BalanceSite("content/balance"), {});
        Game.emplace(GameServers::Servers::Options{.Content = "content", .Accounts = {.HashIterations = 1}});
        Ann = Game->Accounts->Register({.Name = "Ann", .Password = "secret"}).Info.ID;
        Game->Realm->Villages->Modify(Ann, [](auto&) {}); // creates the village
    }
    void ResetClockAndRandom() {
        Clock.Now = base::DateTime(2026, 3, 14, 12, 0, 0, base::DateTimeKind::Utc);
        BX::Core::RandomUtils::Seed(1);
    }
    /// Handles a request of the player. If it throws, the real server would disconnect the player, who would then
    /// reconnect.
    void HandleRequest(CmdDesc& request) {
        static const std::vector<VillageRequestHandler> rows = AllVillageRequests();
        const auto row =
            std::ranges::find(rows, &request.TypeInfo(), [](const auto& candidate) { return &candidate.Message(); });
        if (row == rows.end()) return;
        try {
            Store::StoreTransaction transaction(*Game->Store);
            Game->Realm->Villages->Modify(Ann, [&](HostVillage& village) {
                row->Handle({*Game->Village, *Game->Realm, village, request});
            });
            transaction.Commit();
        } catch (const std::exception&) {
        }
    }

    TestTime Clock;
    std::optional<GameServers::Servers> Game;
    int32_t Ann = 0;
};
Host* s_host = nullptr; // never destroyed, since the services that it uses end earlier
}

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    s_host = new Host;
    return 0;
}

/// The input is what a player sends: each message is preceded by its length in two bytes. An empty message stands for
/// an hour. Whatever happens, silver and gold must not become negative.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    Host& host = *s_host;
    host.ResetClockAndRandom();
    // Never committed, so the village stays as it was. This also undoes the committed transactions of the requests.
    const Store::StoreTransaction transaction(*host.Game->Store);
    for (size_t at = 0; at + 2 <= size;) {
        const size_t length = std::min<size_t>(data[at] | data[at + 1] << 8, size - at - 2);
        const base::ByteView bytes(data + at + 2, length);
        at += 2 + length;
        if (length == 0) {
            host.Clock.Now = host.Clock.Now.AddHours(1);
            continue;
        }
        const auto request = BX::Network::NetMessageModule::TryDeserializeNetMessage(bytes);
        if (!request) continue;
        request->InitializeReceiveInfo({});
        host.HandleRequest(*request);
    }
    const auto isInDebt = [](const HostVillage& village) {
        return village.VillageController->Silver() < 0 || village.VillageController->Gold() < 0;
    };
    if (host.Game->Realm->Villages->Modify(host.Ann, isInDebt)) std::abort();
    return 0;
}
