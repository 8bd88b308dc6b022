#pragma once

#include "base/ChildProcess.h"
#include "protocol/battle/BattleSetup.h"
#include "servers/village/Realm.h"

namespace GameServers {

/// A battle whose results have been applied. Stored as long as its folder exists, so that this happens only once.
struct SettledBattle {
    int32_t ID = 0;
    RECORD(SettledBattle)
};

/// The running battles, each in its own process, and the results of those that have ended.
class Battles : public base::Object {
public:
    struct Settings {
        std::filesystem::path Folder;              ///< contains a subfolder for each battle
        std::filesystem::path Content = "content"; ///< the game's content
        std::filesystem::path Balance = {};        ///< the balance that clients get; if empty, hosts read the content's
        std::string Program = "rimehold-battle-host";
        int32_t MaxBattles = 4; ///< the maximum number of battles at the same time
        /// The address for players on other machines, such as "192.168.1.20:8471". If it is empty, they can't join.
        std::string Listen;
    };
    /// Also applies the results of battles that ended while the servers weren't running.
    Battles(base::Ref<GameServers::Realm> realm, Settings settings);
    /// Running battles still finish. Their results are applied when the servers run again.
    ~Battles() override;

    enum class State : uint8_t { Starting, Running, Over };
    struct Battle : base::Object {
        BattleSetup Setup;
        State CurrentState = State::Starting;
        ZR_Core::ClientBattleInfo BattleInfo; ///< the same for all players; set once the battle runs

    private:
        friend class Battles;
        BattleSetup::Player* Find(int32_t account); // returns null if the player isn't in this battle
        std::filesystem::path Folder;
        base::Ref<base::ChildProcess> Host;
        std::optional<Duskel::Async::Task<std::string>> Address;
        base::TimeSpan Deadline;      // when its host must have ended, by Clock::Elapsed, not by date
        base::TimeSpan NextAttempt{}; // when to try again to apply the results, if the disk is full
    };

    bool HasCapacity() const;
    /// Called when the game that has started the servers has ended. From now on, battles don't wait long for players
    /// who aren't connected.
    void Close();
    /// Assigns an ID to the battle and a key to each player.
    base::Ref<const Battle> Start(BattleSetup setup);
    /// Updates all battles.
    void Tick();

    /// Returns the battle that is waiting for a player, with the player's key.
    std::optional<ZR_Core::ClientBattleInfo> FindBattle(int32_t account) const;
    /// Lets a player leave a battle for good. `exitToken` must be the player's ExitSecretKey, or their SecretKey if
    /// they couldn't connect to the battle. Returns false if a battle is still waiting for the player.
    bool Leave(int32_t account, const std::string& exitToken);
    /// Like Leave, but needs no token.
    void ReleasePlayer(int32_t account);
    /// Replaces the player's key, so that anybody who fights in their place is disconnected and only the player can
    /// take over.
    void ChangeKey(int32_t account);
    /// True if nobody is in a battle or on the way back from one.
    bool IsEmpty() const { return m_battles.empty() && m_fighters.empty(); }
    int32_t PlayersCount() const;

private:
    void OnHostStarted(Battle& battle, const std::string& firstLine) const;
    static bool HasEnded(Battle& battle);
    void UpdateFighters();
    /// Returns false if the disk is full. In that case, the folder is kept for another attempt.
    bool ApplyReportAndDelete(const std::filesystem::path& folder);
    void ApplyReport(const std::filesystem::path& folder);
    void StoreReplay(const std::filesystem::path& folder) const;
    /// Keeps the logs of battles that ended without a report.
    void StoreLog(const std::filesystem::path& folder) const;
    std::filesystem::path FailedBattlesFolder() const;

    const base::Ref<GameServers::Realm> m_realm;
    const Settings m_settings;
    Records<SettledBattle> m_settled;
    std::vector<base::Ref<Battle>> m_battles;
    struct Fighter {
        ArenaType Arena{};
        base::TimeSpan Until; // how long the player may look at the result
    };
    std::map<int32_t, Fighter> m_fighters; // until they are back in their villages
};

}
