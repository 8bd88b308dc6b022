#pragma once

#include "base/ManualClock.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ITimeController.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"

/// The game's balance, and a common clock for all villages of a test: device and servers agree on the time.
class TestEnvironment : public ITimeController {
public:
    TestEnvironment();
    ~TestEnvironment() override;

    base::ManualClock Clock;
    base::DateTime UtcNow() const override { return Clock.UtcNow(); }

    /// Changes prices or rules until the last village of the test has been destroyed:
    ///
    ///     village.Environment->ChangeBalance(&BalanceManager::GeneralSettings,
    ///                                  [](auto& settings) { settings.MaxChestsCount = 1; });
    template <class M, class F> void ChangeBalance(M ZR_Core::Managers::BalanceManager::*part, F change) {
        M& setting = ZR_Core::Managers::BalanceManager::Instance().*part;
        m_restoreActions.emplace_back([&setting, before = setting] { setting = before; });
        if constexpr (requires { setting.Owner(); }) { // a reference to a constant record
            auto record = *setting;
            change(record);
            setting = ZR_Core::MakeRecord(std::move(record));
        } else
            change(setting);
    }

private:
    std::vector<std::function<void()>> m_restoreActions;
};

/// An independent village without servers, with everything that content/server/village/ contains:
///
///     TestVillage village;
///     village.VillageController->Smithy().StartUpgrade();
///     village.AdvanceTime(1h);
///     TestVillage another(village.Save()); // continues from there
class TestVillage : public VillageSessionBase {
public:
    TestVillage() : TestVillage(LoadStored()) {}
    /// By default, the village creates the cards of rewards itself. For a client's copy of a village, pass a
    /// CardsControllerBase, which leaves that to the host.
    explicit TestVillage(const VillageSessionDesc& desc, base::Ref<CardsControllerBase> cards = nullptr);
    ~TestVillage() override;

    /// Returns the village from content/server/village/, so that tests can start with a modified one.
    static VillageSessionDesc LoadStored();
    VillageSessionDesc Save() const;

    /// Advances the clock, and updates the village once.
    void AdvanceTime(base::TimeSpan time);

    const std::shared_ptr<TestEnvironment> Environment; ///< shared by all villages that exist at the same time
};
