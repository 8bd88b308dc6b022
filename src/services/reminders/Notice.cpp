#include "services/reminders/Notice.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Text.h"

void Notice::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(Title);
    writer.Write(Text);
    writer.Write(Icon);
    writer.Write(FireTime);
    writer.Write(Number);
    writer.Write(IntentData);
    writer.Write(Channel);
    writer.Write(Sender);
    writer.Write(IsUrgent);
}

void Notice::ReadFrom(base::BinaryReader& reader) {
    reader.Read(Title);
    reader.Read(Text);
    reader.Read(Icon);
    reader.Read(FireTime);
    reader.Read(Number);
    reader.Read(IntentData);
    reader.Read(Channel);
    reader.Read(Sender);
    reader.Read(IsUrgent);
}

// ---- Files. Both the game and the reminder program change them, so any file can disappear at any time.

namespace {
constexpr std::string_view ShownExtension = ".shown";

void Rename(const std::filesystem::path& from, const std::filesystem::path& to) {
    std::error_code error;
    std::filesystem::rename(from, to, error);
}
void Delete(const std::filesystem::path& file) {
    std::error_code error;
    std::filesystem::remove(file, error);
}
bool Exists(const std::filesystem::path& file) {
    std::error_code error;
    return std::filesystem::exists(file, error);
}
std::optional<Notice> ReadNotice(const std::filesystem::path& file) {
    try {
        const base::Bytes content = base::ReadFile(file);
        return base::BinaryReader(content).Read<Notice>();
    } catch (const base::Exception&) {
        return {};
    }
}
}

std::filesystem::path NoticeFolder::File(int32_t id, State state) const {
    return m_path / (std::to_string(id) += state == State::Shown ? ShownExtension : "");
}

/// Doesn't wait for the disk, so a power failure can lose notices. They wouldn't be shown afterwards anyway: only the
/// game starts the reminder program, and deletes old notices first.
void NoticeFolder::Add(int32_t id, const Notice& notice) const {
    std::error_code error; // ignored: without a folder, writing the file throws
    create_directories(m_path, error);
    base::BinaryWriter writer;
    writer.Write(notice);
    const std::filesystem::path next = m_path / "new";
    base::File(next, base::File::Access::Replace, base::FilePermissions::OwnerOnly).Write(writer.Written());
    Rename(next, File(id, State::Waiting));
}

std::vector<int32_t> NoticeFolder::GetIds(State state) const {
    std::vector<int32_t> ids;
    std::error_code error; // the folder doesn't exist before the first notice
    for (const auto& file : std::filesystem::directory_iterator(m_path, error)) {
        const std::string name = file.path().filename();
        const size_t end = name.ends_with(ShownExtension) ? name.size() - ShownExtension.size() : name.size();
        if ((end < name.size()) != (state == State::Shown)) continue;
        if (const auto id = base::TryParse<int32_t>(name.substr(0, end))) ids.push_back(*id);
    }
    std::ranges::sort(ids);
    return ids;
}

bool NoticeFolder::Has(int32_t id, State state) const { return Exists(File(id, state)); }
std::optional<Notice> NoticeFolder::Read(int32_t id, State state) const { return ReadNotice(File(id, state)); }
void NoticeFolder::Remove(int32_t id, State state) const { Delete(File(id, state)); }
void NoticeFolder::RemoveAll(State state) const {
    for (const int32_t id : GetIds(state)) Remove(id, state);
}

void NoticeFolder::SetShown(int32_t id) const { Rename(File(id, State::Waiting), File(id, State::Shown)); }
void NoticeFolder::SetClicked(int32_t id) const { Rename(File(id, State::Shown), Clicked()); }
bool NoticeFolder::HasClicked() const { return Exists(Clicked()); }
std::optional<Notice> NoticeFolder::PopClicked() const {
    auto notice = ReadNotice(Clicked());
    Delete(Clicked());
    return notice;
}
