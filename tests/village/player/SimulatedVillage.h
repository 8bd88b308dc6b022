#pragma once

#include "village/TestVillage.h"
#include "village/buildings/VillageController.h"
#include "village/player/RandomPlayer.h"
#include "village/player/TestHost.h"

/// Complete days of a village: ten battles each, and random actions of the player in between.
///
///     SimulatedVillage simulation(SimulatedVillage::MakeNewPlayer());
///     simulation.PlayDay();
class SimulatedVillage {
public:
    static VillageSessionDesc MakeNewPlayer() {
        VillageSessionDesc desc = TestVillage::LoadStored();
        desc.AccountInfo.CreateDate = base::Clock::Device().UtcNow();
        desc.PrevLastLogin = desc.AccountInfo.CreateDate.AddYears(1); // in the future: no blessing for a long absence
        return desc;
    }
    /// New items and heroes get IDs above `lastID`.
    explicit SimulatedVillage(const VillageSessionDesc& desc, int32_t lastID = 100'000)
        : Village(desc), Host(Village, lastID) {}

    TestVillage Village;
    TestHost Host;
    RandomPlayer Player{Village, Host};
    VillageController& Owner = *Village.VillageController;
    /// Called after each action.
    std::function<void()> OnAction = [] {};

    void PlayDay() {
        using namespace std::chrono_literals;
        for (int32_t battle = 0; battle < 10; ++battle) {
            Host.Fight();
            OnAction();
            for (int32_t i = 0; i < 8; ++i) {
                Player.DoRandomAction();
                AdvanceTime(10min);
            }
        }
        AdvanceTime(24h - 10 * 80min);
    }
    void AdvanceTime(base::TimeSpan time) {
        Village.AdvanceTime(time);
        Host.Tick();
        Owner.UpdatePrevVIPPoints(); // the player sees each new title immediately
        OnAction();
    }
};
