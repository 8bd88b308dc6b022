#include "servers/village/Replays.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "logging/AotLog.h"

namespace GameServers {

using Aldermoor::Logging::AotLog;

DESCRIBE(StoredReplay, Data, Views)
DESCRIBE(ReplayViews, Count)

constexpr int64_t KeptReplays = 100; // each is up to 2.4 MB

Replays::Replays(base::Ref<Store> store, std::filesystem::path folder)
    : m_store(std::move(store)), m_folder(std::move(folder)) {
    try {
        MoveStoredReplays();
    } catch (const std::exception&) {
        AotLog::Warning(std::current_exception(), "Failed to move the replays out of the database.");
    }
}

std::filesystem::path Replays::PathOf(int64_t battle) const { return m_folder / base::ToText(battle); }

/// If this is interrupted, or the disk has no space, the next start continues. Until then, the rest can be watched in
/// the database.
void Replays::MoveStoredReplays() {
    constexpr uintmax_t ReservedSpace = 50 << 20; // for the game
    const std::vector<int64_t> battles = m_store->FindIds("replays");
    if (battles.empty()) return;
    m_store->Save();
    m_store->RemoveFromBackup("replays"); // otherwise, they would need more space until the next backup
    std::filesystem::create_directories(m_folder);
    for (int64_t left = std::ssize(battles); const int64_t battle : battles) {
        const std::optional<StoredReplay> replay = m_stored.Find(battle);
        if (left-- <= KeptReplays && replay) {
            if (space(m_folder).available < ReservedSpace) return;
            base::WriteFile(PathOf(battle), replay->Data, base::FilePermissions::OwnerOnly);
            AddViews(battle, replay->Views);
        }
        m_stored.Remove(battle);
        m_store->Save(); // after each replay, or the log would grow to the size of all replays
    }
}

/// The oldest replays are those that were written first: if the database is lost, the battle IDs start again.
void Replays::Add(int32_t battle, const std::filesystem::path& file) {
    std::filesystem::create_directories(m_folder);
    std::filesystem::rename(file, PathOf(battle));
    std::multimap<std::filesystem::file_time_type, std::filesystem::path> replays;
    for (const auto& replay : std::filesystem::directory_iterator(m_folder))
        replays.emplace(replay.last_write_time(), replay);
    for (; std::ssize(replays) > KeptReplays; replays.erase(replays.begin()))
        std::filesystem::remove(replays.begin()->second);
}

std::optional<base::Bytes> Replays::Watch(int32_t battle) {
    std::optional<base::Bytes> replay = Read(battle);
    if (replay) AddViews(battle, 1);
    return replay;
}

std::optional<base::Bytes> Replays::Read(int32_t battle) const {
    if (std::optional<StoredReplay> stored = m_stored.Find(battle)) return std::move(stored->Data);
    try {
        return base::ReadFile(PathOf(battle));
    } catch (const base::IOException&) { // deleted
        return {};
    }
}

void Replays::AddViews(int64_t battle, int32_t count) {
    m_views.Put(battle, {m_views.Find(battle).value_or(ReplayViews()).Count + count});
    m_views.KeepNewest(KeptReplays);
}

}
