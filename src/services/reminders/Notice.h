#pragma once

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/DateTime.h"

#include <filesystem>
#include <optional>
#include <vector>

/// A notice that the desktop shows while the game is closed or in the background.
struct Notice {
    std::string Title, Text;
    std::string Icon; // an image file, or the name of a standard icon
    base::DateTime FireTime;
    int32_t Number = 0;     // the badge on the game's icon, if the desktop supports it
    std::string IntentData; // passed to the game when the player clicks on the notice
    std::string Channel;    // the ID of its NotificationChannel
    std::string Sender;     // the name of the channel, which desktops show
    bool IsUrgent = false;  // also shown in "do not disturb" mode

    void WriteTo(base::BinaryWriter& writer) const;
    void ReadFrom(base::BinaryReader& reader);
};

/// The folder where the game stores notices for rimehold-reminders, the program that shows them. The name of each file
/// is the ID of the notice, such as "12". The file is renamed to "12.shown" when the notice is shown, and to "clicked"
/// when the player clicks on it. Removing the file removes the notice, from the desktop as well.
class NoticeFolder {
public:
    enum class State { Waiting, Shown };

    explicit NoticeFolder(std::filesystem::path path) : m_path(std::move(path)) {}
    const std::filesystem::path& Path() const noexcept { return m_path; }

    /// Creates the folder if necessary. Throws IOException if the file can't be written.
    void Add(int32_t id, const Notice& notice) const;
    std::vector<int32_t> GetIds(State state) const;
    bool Has(int32_t id, State state) const;
    /// Returns nullopt if the notice doesn't exist or is damaged.
    std::optional<Notice> Read(int32_t id, State state) const;
    void Remove(int32_t id, State state) const;
    void RemoveAll(State state) const;

    void SetShown(int32_t id) const;
    void SetClicked(int32_t id) const;
    bool HasClicked() const;
    /// Returns the last clicked notice, only once.
    std::optional<Notice> PopClicked() const;

private:
    std::filesystem::path File(int32_t id, State state) const;
    std::filesystem::path Clicked() const { return m_path / "clicked"; }

    std::filesystem::path m_path;
};
