#include "app/profile/FriendLink.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Hex.h"
#include "base/InviteKey.h"
#include "base/Text.h"
#include "engine/device/Folders.h"

using engine::Folders;

static std::string ReadLink(const std::filesystem::path& file) {
    std::error_code error;
    return exists(file, error) ? base::ReadTextFile(file) : "";
}

static void WriteLink(const std::filesystem::path& file, const std::string& link) {
    Folders::MakePersistentData();
    base::WriteFile(file, base::AsBytes(link), base::FilePermissions::OwnerOnly);
}

/// Removes surrounding whitespace and trailing slashes.
static std::string TrimLink(std::string_view link) {
    link = base::Trim(link);
    return std::string(link.substr(0, link.find_last_not_of('/') + 1));
}

void FriendLink::Choose(const std::string& chosen) {
    const std::filesystem::path last = Folders::PersistentData / "last link";
    if (chosen == "none") {
        std::error_code error;
        remove(last, error);
        return;
    }
    const std::string link = chosen.empty() ? ReadLink(last) : TrimLink(chosen);
    if (link.empty()) return;
    const auto key = base::InviteKey::FindIn(link);
    if (!key || !link.starts_with("https://") || !link.ends_with(key->ToPath()))
        throw base::Exception(
            "The link to your friend's servers isn't valid. Copy all of it, from \"https\" to the end. "
            "To play in your own village, use --server none.");
    if (!chosen.empty()) WriteLink(last, link);
    Folders::PersistentData /= "friends/" + base::ToHex(key->Server).substr(0, 16);
    WriteLink(Folders::PersistentData / "link", link);
}

std::string FriendLink::Current() { return ReadLink(Folders::PersistentData / "link"); }
