#pragma once

#include "base/ChildProcess.h"
#include "protocol/battle/BattleOrder.h"
#include "standin/village/Realm.h"

namespace StandIn {

/// A battle that has paid. It is remembered as long as its report could turn up again.
struct BookedBattle {
    int32_t ID = 0;
    RECORD(BookedBattle)
};

/// The battles that run now, each in a process of its own, and what players have won in those that have ended.
class Battles : public base::Object {
public:
    struct Settings {
        std::filesystem::path Folder;              ///< has a folder for each
        std::filesystem::path Content = "content"; ///< of the game
        std::filesystem::path Balance = {};        ///< a folder for a copy of the players'; empty: that of the content
        std::string Program = "rimehold-battle-host";
        int32_t Most = 4;   ///< at the same time
        std::string Listen; ///< "192.168.1.20:8471", where players on other machines come too; empty: they don't
    };
    /// Also books what was won while the servers didn't run.
    Battles(base::Ref<StandIn::Realm> realm, Settings settings);
    /// Battles that have begun come to their end all the same, and are booked when the servers run again.
    ~Battles() override;

    enum class State : uint8_t { Starts, Runs, Over };
    struct Battle : base::Object {
        BattleOrder Order;
        State Now = State::Starts;
        ZR_Core::ClientBattleInfo Place; ///< for everybody, once it runs

    private:
        friend class Battles;
        BattleOrder::Player* Find(int32_t account); // null for who doesn't belong to it
        std::filesystem::path Folder;
        base::Ref<base::ChildProcess> Host;
        std::optional<Duskel::Async::Task<std::string>> Address;
        base::TimeSpan Latest;  // its host has ended by then, whatever the date is meanwhile
        base::TimeSpan Again{}; // the disk was full, and is asked no sooner
        std::set<int32_t> Away; // players who have left it for good
    };

    bool HasRoom() const;
    /// Gives it its number, and all players their keys.
    base::Ref<const Battle> Start(BattleOrder order);
    /// Goes on with all of them.
    void Tick();

    /// The battle that waits for a player, with his key to it.
    std::optional<ZR_Core::ClientBattleInfo> Of(int32_t account) const;
    /// A player shows that they may play elsewhere now: with the token from the battle, or with the key to it, if they
    /// can't get there. False if they may not.
    bool Leave(int32_t account, const std::string& exitToken);
    /// Frees a player from his battle: he needn't fight at all.
    void LetGo(int32_t account);
    /// Whoever fights for a player has to go, and only he can take his place.
    void ChangeKey(int32_t account);
    /// Nobody fights, or is on his way home.
    bool IsEmpty() const { return m_battles.empty() && m_fighters.empty(); }
    int32_t PlayersCount() const;

private:
    void Open(Battle& battle, const std::string& address) const;
    static bool HasEnded(Battle& battle);
    void NoteWhoFights();
    /// False when the disk is full. Then the folder stays for another time.
    bool BookAndForget(const std::filesystem::path& folder);
    void Book(const std::filesystem::path& folder);
    void KeepReplay(const std::filesystem::path& folder) const;
    /// Keeps the logs of battles that have no report.
    void KeepLog(const std::filesystem::path& folder) const;
    std::filesystem::path LostBattles() const;

    const base::Ref<StandIn::Realm> m_realm;
    const Settings m_settings;
    Records<BookedBattle> m_booked;
    std::vector<base::Ref<Battle>> m_battles;
    struct Fighter {
        ArenaType Arena{};
        base::TimeSpan Until; // he may look at the result
    };
    std::map<int32_t, Fighter> m_fighters; // until they are home again
};

}
