/*
 * Chooses the folder that holds the player's profile by changing Folders::PersistentData, and
 * remembers the choice in small text files. Choose keeps "last link" in the folder that is current
 * on entry, and writes "link" into the friend's folder, where Current finds it. It appends to the
 * current path, so it must run at most once with a friend's link; a second folder would be nested
 * in the first.
 */
#include "app/profile/FriendLink.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Hex.h"
#include "base/InviteKey.h"
#include "base/Text.h"
#include "engine/device/Folders.h"
#include "net/core/Uri.h"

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
    // If only slashes are left, find_last_not_of returns npos, and npos + 1 wraps to 0, which
    // gives an empty link.
    link = base::Trim(link);
    return std::string(link.substr(0, link.find_last_not_of('/') + 1));
}

/// Returns the key at the end of the link, or nullopt if the link is incomplete or wrong.
static std::optional<base::InviteKey> KeyOf(const std::string& link) {
    const auto key = base::InviteKey::FindIn(link);
    // The key must end the link, so words that were copied along after it make the link invalid.
    if (!key || !link.starts_with("https://") || !link.ends_with(key->ToPath())) return {};
    try {
        BX::Network::Uri::Parse(link);
    } catch (const base::FormatException&) { // for example, there is no port 99999
        return {};
    }
    return key;
}

void FriendLink::Choose(const std::string& chosen) {
    const std::filesystem::path last = Folders::PersistentData / "last link";
    // PersistentData stays unchanged here. Deleting the file also makes a later start with an
    // empty argument use the player's own profile; that the file may not exist is no error.
    if (chosen == "none") {
        std::error_code error;
        remove(last, error);
        return;
    }
    const std::string link = chosen.empty() ? ReadLink(last) : TrimLink(chosen);
    if (link.empty()) return;
    const auto key = KeyOf(link);
    if (!key)
        throw base::Exception(
            "The link to your friend's servers is incomplete or wrong. Copy all of it, from \"https\" to the end. "
            "To play in your own village, start the game with --server none.");
    if (!chosen.empty()) WriteLink(last, link);
    // Only the Server part of the key names the folder, by its first 8 bytes as 16 hex digits. A
    // link with another address but the same Server value therefore leads to the same profile.
    Folders::PersistentData /= "friends/" + base::ToHex(key->Server).substr(0, 16);
    WriteLink(Folders::PersistentData / "link", link);
}

std::string FriendLink::Current() { return ReadLink(Folders::PersistentData / "link"); }
