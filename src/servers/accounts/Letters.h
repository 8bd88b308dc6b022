#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Record.h"
#include "core/collections/BXDictionary.h"

#include <filesystem>

namespace GameServers {

ENUM(LetterKind, int32_t, ConfirmAddress, NewPassword)

/// The texts of letters, and of the pages they link to, in one language. Edited by hand in content/server/letters.json.
struct LetterTexts {
    struct Letter {
        std::string Title, Text, Link;
        RECORD(Letter)
    };
    BXDictionary<LetterKind, Letter> Letters;
    // The texts of the pages behind the links in letters. Wanted and Again are the names of the two fields for the new
    // password. Refused says that this password isn't allowed, and Different that the fields don't match.
    std::string Wanted, Again, Save, Saved, Confirmed, Expired, Refused, Different;
    RECORD(LetterTexts)
};
using LetterLanguages = BXDictionary<std::string, LetterTexts>;

/// The e-mails to players. There is no mail server: each letter is an HTML page in a folder, which the player opens in
/// a browser.
class Letters : public base::Object {
public:
    Letters(std::filesystem::path folder, LetterLanguages texts)
        : m_folder(std::move(folder)), m_texts(std::move(texts)) {}

    /// The address of the servers, such as "http://127.0.0.1:40123".
    std::string ServerUrl;

    /// Writes a letter, which replaces an earlier one of the same kind. The secret in its link proves that the player
    /// has received the letter. Returns false if it can't be written.
    bool Send(LetterKind kind, int32_t account, const std::string& language, const std::string& secret);
    /// Returns the secret of the player's last letter of this kind, or an empty string if there is none that links to
    /// these servers.
    std::string ReadSecret(LetterKind kind, int32_t account) const;
    void DeleteLetters(int32_t account);

    /// Returns the English texts if there are none in this language.
    const LetterTexts& TextsIn(const std::string& language) const;
    /// Returns a complete HTML page. `content` is HTML.
    static std::string Page(const std::string& title, const std::string& content);
    /// Escapes a text for HTML.
    static std::string EscapeHtml(std::string_view text);
    /// The path of the page to which a letter links.
    static std::string PathOf(LetterKind kind);

private:
    std::filesystem::path FileOf(LetterKind kind, int32_t account) const;
    std::string LinkOf(LetterKind kind) const;

    const std::filesystem::path m_folder;
    const LetterLanguages m_texts;
};

}
