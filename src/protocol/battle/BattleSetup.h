#pragma once

#include "game/data/records/BattleHostRecords.h"
#include "game/data/records/VillageActions.h"
#include "protocol/battle/BattleHostCommands.h"

#include <filesystem>

// The files that the lobby and a battle host exchange. Each battle has its own process and its own folder. So if the
// lobby is killed, no results are lost, and if a battle host is killed, other battles continue:
//
// 1. The lobby creates the folder, writes the BattleSetup there, and starts
//        rimehold-battle-host FOLDER --content DIR
//    which is located next to the other programs. If the process that started it ends, the battle host only continues
//    while players are connected; they have a minute to connect again. Then players who quit a battle against bots have
//    lost it. Other battles continue as fast as possible, usually for seconds.
// 2. The first line of its output, some seconds later, is its address: "rudp://127.0.0.1:40123/". Players can connect
//    now. If the host fails to start, the line contains the reason instead, or is missing. The host records in the
//    folder which players have left the battle for good. It also writes its address there, so that players can return
//    to the battle even if the lobby has restarted.
// 3. When the battle is decided, the complete report appears in the folder atomically, before any player learns the
//    result. If the disk is full, it appears as soon as there is space, and the lobby waits for it. A battle without a
//    report doesn't count, and its players get no rewards.
// 4. The replay follows some seconds later, because it includes these seconds. Then the program ends.
// 5. The lobby applies the report and stores the battle's number in one transaction. After the program has ended, it
//    stores the replay and deletes the folder. It handles the folders that it finds at start-up in the same way, as
//    soon as no battle host works in them. Reports of battles with a known number aren't applied again.

struct BattleSetup {
    using Player = ZR_MultiplayerCore::CmdStartBattleSessionDesc::Player;
    /// Plays with heroes that the battle host generates.
    struct Bot {
        TeamType Team{};
        std::string Name;
        AvatarType Avatar{};
        int32_t AccountID = 0; ///< lower than those of players; the battle host assigns missing ones
        int32_t Level = 1;     ///< of the account, as others see it
        WIRE_RECORD(Bot)
    };

    int32_t BattleID = 0;
    ::ArenaType ArenaType = FirstArena;
    ::BattleMode BattleMode = ::BattleMode::RealtimeMultiplayer;
    std::optional<ZR_Core::BattleModsArenaDesc> Mods; ///< this week's changes to the rules
    int32_t BalanceVersion = 0;                       ///< for playing the replay
    int32_t Level = 1;                                ///< league number; sets the strength of villagers and bots
    int32_t SeasonNumber = 1;                         ///< bots have no heroes of later seasons
    bool FatalityEnabled = true;
    /// Only account, team, name, platform and battle pass of a SessionInfo are used. GameplayInfo contains what a
    /// player brings from the village, including the private part with the SecretKey for connecting
    /// (ClientBattleInfo::SecretKey). With the ExitSecretKey, the client later proves to the lobby that the player may
    /// join another battle (CmdCanConnectLobbyServerDesc::BattleExitToken).
    BXList<Player> Players;
    BXList<Bot> Bots;
    /// How many victories with a league bonus each account already has on the day on which the battle starts, by the
    /// servers' clock. Only a few per day bring this bonus.
    BXDictionary<int32_t, int32_t> VictoriesToday;
    WIRE_RECORD(BattleSetup)

    /// The average of the players' trophies. Bots get about the same number.
    int32_t MeanTrophies() const;

    /// Only the current user can read the file, because it contains the players' keys. The lobby writes it again if a
    /// key changes after a change of the password. The battle host then closes connections that used the previous key.
    void Write(const std::filesystem::path& folder) const;
    /// Throws if the file is missing or damaged.
    static BattleSetup Read(const std::filesystem::path& folder);
    /// Contains the battle host's address, as long as players can join. Its name contains the version of the protocol,
    /// because players with another version can't join.
    static std::filesystem::path AddressFile(const std::filesystem::path& folder);
};

struct BattleReport {
    int32_t BattleID = 0;
    BXList<ZR_Core::VillageActionDesc> Actions; ///< in order: rewards, statistics, used glyphs
    ZR_Core::BattleResultDesc Result;
    BXList<ZR_Core::PlayerBattleResultDesc> PlayerResults;
    WIRE_RECORD(BattleReport)

    void Write(const std::filesystem::path& folder) const;
    /// nullopt if there is no report yet.
    static std::optional<BattleReport> Read(const std::filesystem::path& folder);
    /// See ReplayUtils.
    static void WriteReplay(const std::filesystem::path& folder, base::ByteView replay);
};

/// Records that a player has left the battle for good, so that the servers still know it after a restart. The battle
/// host also writes it, since the player may continue on another device, which doesn't have the ExitSecretKey.
struct LeftBattle {
    static void Write(const std::filesystem::path& folder, int32_t account);
    static bool Exists(const std::filesystem::path& folder, int32_t account);
};

/// The lock that a battle host holds while it works in the folder.
class BattleFolderLock {
public:
    explicit BattleFolderLock(const std::filesystem::path& folder);
    ~BattleFolderLock();
    BattleFolderLock(const BattleFolderLock&) = delete;
    BattleFolderLock& operator=(const BattleFolderLock&) = delete;

    /// Marks the battle as decided. The lobby learns this even if the disk is full.
    void SetDecided() const;

    static bool IsHeld(const std::filesystem::path& folder);
    static bool IsDecidedIn(const std::filesystem::path& folder);

private:
    const std::filesystem::path m_folder;
    int m_file;
};
