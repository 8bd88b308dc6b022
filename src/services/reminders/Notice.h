#pragma once

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/DateTime.h"

#include <filesystem>
#include <optional>
#include <vector>

/// What the desktop is to tell the player while he doesn't look at the game.
struct Notice {
    std::string Title, Text;
    std::string Icon; // a picture's file, or the name of an icon that desktops have
    base::DateTime FireTime;
    int32_t Number = 0;     // on the game's icon, where a desktop shows one
    std::string IntentData; // what the game hears when he clicks on it
    std::string Channel;    // the game's own name for it
    std::string Sender;     // and the one that desktops show
    bool IsUrgent = false;  // he wants to hear of it at any time

    void WriteTo(base::BinaryWriter& writer) const;
    void ReadFrom(base::BinaryReader& reader);
};

/// Where the game leaves notices for rimehold-reminders, which shows them. Each has a file with its number for a name,
/// which becomes "12.shown" when its time has come, and "clicked" when the player has clicked on it. Who removes the
/// file takes the notice away, also from the desktop.
class NoticeFolder {
public:
    enum class State { Waiting, Shown };

    explicit NoticeFolder(std::filesystem::path path) : m_path(std::move(path)) {}
    const std::filesystem::path& Path() const noexcept { return m_path; }

    /// Makes the folder too. Throws IOException when the disk takes nothing.
    void Add(int32_t id, const Notice& notice) const;
    std::vector<int32_t> All(State state) const;
    bool Has(int32_t id, State state) const;
    /// None for one that has gone, or is damaged.
    std::optional<Notice> Read(int32_t id, State state) const;
    void Remove(int32_t id, State state) const;
    void RemoveAll(State state) const;

    void SetShown(int32_t id) const;
    void SetClicked(int32_t id) const;
    bool HasClicked() const;
    /// The last one, once.
    std::optional<Notice> TakeClicked() const;

private:
    std::filesystem::path File(int32_t id, State state) const;
    std::filesystem::path Clicked() const { return m_path / "clicked"; }

    std::filesystem::path m_path;
};
