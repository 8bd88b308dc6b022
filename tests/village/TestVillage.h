#pragma once

#include "base/ManualClock.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ITimeController.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"

/// The balance of the game, and one clock for all villages of a test: device and servers agree.
class VillageWorld : public ITimeController {
public:
    VillageWorld();
    ~VillageWorld() override;

    base::ManualClock Clock;
    base::DateTime UtcNow() const override { return Clock.UtcNow(); }

    /// Other prices or rules, until the last village of the test has gone:
    ///
    ///     village.World->Adjust(&BalanceManager::GeneralSettings, [](auto& settings) { settings.MaxChestsCount = 1;
    ///     });
    template <class M, class F> void Adjust(M ZR_Core::Managers::BalanceManager::*part, F change) {
        M& place = ZR_Core::Managers::BalanceManager::Instance().*part;
        m_before.emplace_back([&place, before = place] { place = before; });
        if constexpr (requires { place.Owner(); }) {
            auto record = *place;
            change(record);
            place = ZR_Core::Share(std::move(record));
        } else
            change(place);
    }

private:
    std::vector<std::function<void()>> m_before;
};

/// A village of its own, without servers and with all that content/server/village/ has:
///
///     TestVillage village;
///     village.VillageController->Smithy().StartUpgrade();
///     village.Wait(1h);
///     TestVillage another(village.Packed()); // goes on from there
class TestVillage : public VillageSessionBase {
public:
    TestVillage() : TestVillage(Stored()) {}
    /// Where no `cards` are given, rewards bring cards with numbers of their own.
    explicit TestVillage(const VillageSessionDesc& desc, base::Ref<CardsControllerBase> cards = nullptr);
    ~TestVillage() override;

    /// What the file holds, to begin with something else.
    static VillageSessionDesc Stored();
    VillageSessionDesc Packed() const;

    /// The time goes on, and the village ticks once.
    void Wait(base::TimeSpan time);

    const std::shared_ptr<VillageWorld> World; ///< the same for all that live at one time
};
