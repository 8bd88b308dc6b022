#pragma once

#include "servers/Store.h"

namespace GameServers {

struct ReplayViews {
    int32_t Count = 0;
    RECORD(ReplayViews)
};

/// The replays of the latest battles, by battle ID. Each is a file of its own: they would make the database a hundred
/// times larger, and delay its copies.
class Replays : public base::Object {
public:
    Replays(const base::Ref<Store>& store, std::filesystem::path folder);

    /// Moves the file to the replays, and deletes the oldest ones.
    void Add(int32_t battle, const std::filesystem::path& file);
    /// Returns a replay (see ReplayUtils) and counts the view. Returns nullopt if the replay was deleted.
    std::optional<base::Bytes> Watch(int32_t battle);
    /// Returns nullopt if it was never watched.
    std::optional<ReplayViews> FindViews(int32_t battle) const { return m_views.Find(battle); }

private:
    std::filesystem::path PathOf(int32_t battle) const;

    const std::filesystem::path m_folder;
    Records<ReplayViews> m_views;
};

}
