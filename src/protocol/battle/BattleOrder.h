#pragma once

#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/VillageActions.h"
#include "protocol/battle/BattleHostCommands.h"

#include <filesystem>

// What the lobby and a battle host have to say to each other. Each battle has a process of its own and a folder of its
// own, so nothing is lost when either of them is killed:
//
// 1. The lobby makes the folder, writes its order there, and starts
//        rimehold-battle-host FOLDER --content DIR
//    which lies beside the other programs. When who has started it ends, it ends too: a battle that has begun comes to
//    its end first, within seconds.
// 2. The first line that it writes, some seconds later, is its address: "rudp://127.0.0.1:40123/". Players can come.
//    Another line, or none, says why they can't. The host notes in the folder who has left the battle for good.
// 3. When the battle is decided, the report appears in the folder, at once and whole, before any player hears of it.
//    Only where the disk is full, it comes as soon as there is room, and the lobby waits for it. Without a report the
//    battle came to nothing, and pays nobody.
// 4. Some seconds later the replay lies beside it, which shows these seconds too. Then the program ends by itself.
// 5. The lobby books the report and notes the battle's number in one turn of its store. Once the program has ended, it
//    takes the replay and deletes the folder. The folders that it finds when it starts are treated alike, once nobody
//    works in them. What has a known number isn't booked again.

struct BattleOrder {
    using Player = ZR_MultiplayerCore::CmdStartBattleSessionDesc::Player;
    /// Plays with heroes that the battle host draws for him.
    struct Bot {
        TeamType Team{};
        std::string Name;
        AvatarType Avatar{};
        int32_t AccountID = 0; ///< below those of players; the battle host draws a missing one
        int32_t Level = 1;     ///< of his account, which others read
        WIRE_RECORD(Bot)
    };

    int32_t BattleID = 0;
    ::ArenaType ArenaType = FirstArena;
    ::BattleMode BattleMode = ::BattleMode::RealtimeMultiplayer;
    std::optional<ZR_Core::BattleModsArenaDesc> Mods; ///< what the week changes in the rules
    int32_t BalanceVersion = 0;                       ///< for who plays the replay
    int32_t Level = 1;                                ///< the league's number: how strong villagers and bots are
    int32_t SeasonNumber = 1;                         ///< no bot has heroes of later ones
    bool FatalityEnabled = true;
    /// Only account, team, name and platform of a SessionInfo count. GameplayInfo has what a player brings from his
    /// village, with the private half, and in it the SecretKey that lets him in (ClientBattleInfo::SecretKey).
    /// ExitSecretKey is what his client shows the lobby once he may play elsewhere
    /// (CmdCanConnectLobbyServerDesc::BattleExitToken).
    BXList<Player> Players;
    BXList<Bot> Bots;
    /// By account, for the bonuses of leagues: on the day on which the battle begins, as the servers' clock has it.
    BXDictionary<int32_t, int32_t> VictoriesToday;
    WIRE_RECORD(BattleOrder)

    /// Of the players. Bots are as good as they on average.
    int32_t MeanTrophies() const;

    /// Nobody else may read it: it has the players' keys.
    void Write(const std::filesystem::path& folder) const;
    /// Throws when it is missing or damaged.
    static BattleOrder Read(const std::filesystem::path& folder);
};

struct BattleReport {
    int32_t BattleID = 0;
    BXList<ZR_Core::VillageActionDesc> Actions; ///< for OpenVillages::Book, in this order: pay, statistics, used glyphs
    ZR_Core::BattleResultDesc Result;
    BXList<ZR_Core::PlayerBattleResultDesc> PlayerResults;
    WIRE_RECORD(BattleReport)

    void Write(const std::filesystem::path& folder) const;
    /// None while there is no report.
    static std::optional<BattleReport> Read(const std::filesystem::path& folder);
    /// See ReplayUtils.
    static void WriteReplay(const std::filesystem::path& folder, base::ByteView replay);
    /// Empty while there is none.
    static base::Bytes ReadReplay(const std::filesystem::path& folder);
};

/// A player's key to his battle after he has chosen another password. Who has come with the former one is thrown out.
struct NewBattleKey {
    static void Write(const std::filesystem::path& folder, int32_t account, std::string_view key);
    /// Once; none while there is none.
    static std::optional<std::string> Take(const std::filesystem::path& folder, int32_t account);
};

/// A player has left his battle for good. His client has the ExitSecretKey then, and his other devices haven't.
struct LeftBattle {
    static void Write(const std::filesystem::path& folder, int32_t account);
    static bool IsIn(const std::filesystem::path& folder, int32_t account);
};

/// A battle host has it while he works in the folder.
class BattleAtWork {
public:
    explicit BattleAtWork(const std::filesystem::path& folder);
    ~BattleAtWork();
    BattleAtWork(const BattleAtWork&) = delete;
    BattleAtWork& operator=(const BattleAtWork&) = delete;

    /// The battle is decided. The lobby knows it also where the disk takes nothing.
    void SetDecided() const;

    static bool IsIn(const std::filesystem::path& folder);
    static bool IsDecidedIn(const std::filesystem::path& folder);

private:
    const std::filesystem::path m_folder;
    int m_file;
};
