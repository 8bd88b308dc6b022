/*
 * Fills the global BalanceManager from strings in memory, so that tests need no balance files. The
 * constructor creates the singleton and the destructor frees it, so the lifetimes of two objects
 * must not overlap. Load stores the texts and passes this object as the loader, which then asks
 * ReadText for each file it wants.
 */
#pragma once

#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"

namespace ZR_Core::Managers {

/// The balance manager with files that the test provides. All other files contain only defaults.
class TestBalance : public IGameSettingsLoader {
public:
    TestBalance() { BalanceManager::InitInstance(); }
    ~TestBalance() override { BalanceManager::FreeInstance(); }

    /// The keys are file names without extension.
    BalanceManager& Load(std::map<std::string, std::string> files) {
        m_files = std::move(files);
        BalanceManager::Instance().Load(*this, "balance");
        return BalanceManager::Instance();
    }

private:
    std::string ReadText(const std::filesystem::path& file) const override {
        // The test's own text comes first. Otherwise "season" yields one record with defaults, and
        // a name outside the set yields an empty list. The league file needs its own text because
        // its record must contain a nested settings record.
        const auto found = m_files.find(file.stem());
        if (found != m_files.end()) return found->second;
        if (file.stem() == "league") return R"([{"LeaguesSettings":[{}]}])";
        static const std::set<std::string> OneRecord{"weekly_battle_mods",
                                                     "general_settings",
                                                     "schedule_settings",
                                                     "obscene_censor",
                                                     "challenges",
                                                     "knorr_store",
                                                     "smileys",
                                                     "battle_pass",
                                                     "daily_rewards",
                                                     "season",
                                                     "ads",
                                                     "glyphs_balance_desc",
                                                     "replays"};
        return OneRecord.contains(file.stem()) ? "[{}]" : "[]";
    }

    std::map<std::string, std::string> m_files;
};

}
