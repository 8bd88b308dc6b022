#include "servers/village/Replays.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "base/Text.h"
#include "logging/AotLog.h"

namespace GameServers {

using Aldermoor::Logging::AotLog;

DESCRIBE(ReplayViews, Count)

constexpr int64_t KeptReplays = 100; // each is up to 2.4 MB

/// Deletes the replays that previous versions have stored in the database, since this version can't show them.
Replays::Replays(const base::Ref<Store>& store, std::filesystem::path folder)
    : m_folder(std::move(folder)), m_views(store, "replay views") {
    try {
        // Deleting writes up to 7 MB to the database's log, which would leave no space for the players' changes.
        if (space(m_folder.parent_path()).available < 20 << 20) return;
        for (const int64_t battle : store->FindIds("replays")) {
            store->Save(); // before each replay, or the log would grow to the size of all replays
            store->Remove("replays", battle);
        }
    } catch (const std::exception&) { // the servers start in any case
        AotLog::Warning(std::current_exception(), "Failed to delete the replays in the database.");
    }
}

std::filesystem::path Replays::PathOf(int32_t battle) const { return m_folder / base::ToText(battle); }

/// Keeps the replays whose battle IDs are closest to the new one. Much higher IDs are older, too: if the database is
/// lost, the IDs start again.
void Replays::Add(int32_t battle, const std::filesystem::path& file) {
    std::filesystem::create_directories(m_folder);
    std::filesystem::rename(file, PathOf(battle));
    std::vector<std::filesystem::path> replays(std::filesystem::directory_iterator(m_folder), {});
    std::ranges::sort(replays, {}, [=](const auto& replay) {
        return std::abs(battle - base::TryParse<int32_t>(replay.filename().string()).value_or(0));
    });
    for (size_t i = KeptReplays; i < replays.size(); ++i) std::filesystem::remove(replays[i]);
}

std::optional<base::Bytes> Replays::Watch(int32_t battle) {
    base::Bytes replay;
    try {
        replay = base::ReadFile(PathOf(battle));
    } catch (const base::IOException&) { // deleted
        return {};
    }
    m_views.Put(battle, {FindViews(battle).value_or(ReplayViews()).Count + 1});
    m_views.KeepNewest(KeptReplays);
    return replay;
}

}
