#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Record.h"
#include "core/collections/BXDictionary.h"

#include <filesystem>

namespace StandIn {

ENUM(LetterKind, int32_t, ConfirmAddress, NewPassword)

/// What letters say in a language, and the pages to which they lead. People write it in content/server/letters.json.
struct LetterTexts {
    struct Letter {
        std::string Title, Text, Link;
        RECORD(Letter)
    };
    BXDictionary<LetterKind, Letter> Letters;
    // What is said on the pages behind the links of letters.
    std::string Wanted, Again, Save, Saved, Confirmed, Expired, Refused, Different;
    RECORD(LetterTexts)
};
using LetterLanguages = BXDictionary<std::string, LetterTexts>;

/// Letters to players. Nothing here can send them: each is a page in a folder, which its reader opens in his browser.
class Letters : public base::Object {
public:
    Letters(std::filesystem::path folder, LetterLanguages texts)
        : m_folder(std::move(folder)), m_texts(std::move(texts)) {}

    /// Where the servers listen, "http://127.0.0.1:40123".
    std::string ServerUrl;

    /// Writes a letter, which takes the place of an earlier one of that kind. The secret proves that its reader has got
    /// it. False when it can't be written.
    bool Send(LetterKind kind, int32_t account, const std::string& language, const std::string& secret);
    /// That of the letter which lies there. Empty when there is none that leads to these servers.
    std::string SecretIn(LetterKind kind, int32_t account) const;
    void Forget(int32_t account);

    /// English for any that nobody has written.
    const LetterTexts& TextsIn(const std::string& language) const;
    /// A whole page of HTML. The content is HTML too.
    static std::string Page(const std::string& title, const std::string& content);
    /// A text as a page can hold it, whatever it says.
    static std::string Escaped(std::string_view text);
    /// The page to which a letter leads.
    static std::string PathOf(LetterKind kind);

private:
    std::filesystem::path FileOf(LetterKind kind, int32_t account) const;
    std::string LinkOf(LetterKind kind) const;

    const std::filesystem::path m_folder;
    const LetterLanguages m_texts;
};

}
