/*
 * Writes each letter as an HTML page with a secret in its link, and reads that secret back from
 * the page. Send and ReadSecret depend on each other: both build the file name with FileOf and the
 * link with LinkOf, so a change to the format of the page has to suit both. Page and EscapeHtml
 * can also serve other code that builds pages.
 */
#include "servers/accounts/Letters.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/Format.h"
#include "base/HttpMessage.h"
#include "logging/AotLog.h"

namespace GameServers {

DESCRIBE(LetterTexts::Letter, Title, Text, Link)
DESCRIBE(LetterTexts, Letters, Wanted, Again, Save, Saved, Confirmed, Expired, Refused, Different)

std::string Letters::PathOf(LetterKind kind) {
    return kind == LetterKind::NewPassword ? "/account/password" : "/account/address";
}

std::filesystem::path Letters::FileOf(LetterKind kind, int32_t account) const {
    return m_folder / base::Format("{0}_{1}.html", account, base::EnumText(kind));
}

const LetterTexts& Letters::TextsIn(const std::string& language) const {
    // The fallback needs an entry for english. The returned reference points into m_texts, so it
    // is valid as long as this object.
    const LetterTexts* const texts = m_texts.Find(language);
    return texts ? *texts : m_texts["english"];
}

/// The link in a letter, without the secret at its end. EscapeHtml changes neither, so ReadSecret finds both.
std::string Letters::LinkOf(LetterKind kind) const { return ServerUrl + PathOf(kind) + "?key="; }

bool Letters::Send(LetterKind kind, int32_t account, const std::string& language, const std::string& secret) {
    const LetterTexts::Letter& letter = TextsIn(language).Letters[kind];
    const std::string link = LinkOf(kind) + secret;
    // Page escapes the title itself, so it is passed unescaped; escaped twice, an & would show up
    // as &amp; in the browser.
    const std::string page =
        Page(letter.Title, base::Format("<p>{0}</p><p><a href=\"{1}\">{2}</a></p>", EscapeHtml(letter.Text),
                                        EscapeHtml(link), EscapeHtml(letter.Link)));
    try {
        std::filesystem::create_directories(m_folder);
        base::WriteFile(FileOf(kind, account), base::AsBytes(page), base::FilePermissions::OwnerOnly);
        return true;
    } catch (const std::exception&) {
        Aldermoor::Logging::AotLog::Error(std::current_exception(), "Failed to write an e-mail.");
        return false;
    }
}

std::string Letters::ReadSecret(LetterKind kind, int32_t account) const {
    try {
        const std::string letter = base::ReadTextFile(FileOf(kind, account)), link = LinkOf(kind);
        const size_t linkStart = letter.find(link);
        // A letter written under another ServerUrl doesn't match either.
        if (linkStart == letter.npos) return "";
        const size_t start = linkStart + link.size();
        // The secret ends at the quote that closes href: in key=abc"> the search starts at the a,
        // and the three characters before the quote are returned.
        return letter.substr(start, letter.find('"', start) - start);
    } catch (const base::IOException&) { // there is no letter
        return "";
    }
}

void Letters::DeleteLetters(int32_t account) {
    // With an error code, remove doesn't throw, and a missing letter is no error.
    std::error_code ignored;
    for (const LetterKind kind : base::EnumValues<LetterKind>())
        std::filesystem::remove(FileOf(kind, account), ignored);
}

std::string Letters::EscapeHtml(std::string_view text) {
    std::string escaped;
    // One pass, so the & of an inserted entity isn't escaped again: a<b becomes a&lt;b. Single
    // quotes stay, so attribute values need double ones.
    for (const char character : text) switch (character) {
        case '&': escaped += "&amp;"; break;
        case '<': escaped += "&lt;"; break;
        case '>': escaped += "&gt;"; break;
        case '"': escaped += "&quot;"; break;
        default: escaped += character;
        }
    return escaped;
}

std::string Letters::Page(const std::string& title, const std::string& content) {
    constexpr const char* Start = R"(<!doctype html><html><head><meta charset="utf-8"><title>{0}</title><style>
body { background: #16212c; color: #f6ebd0; font: 20px sans-serif; max-width: 30em; margin: 4em auto; padding: 0 1em }
h1 { color: #ffefc6 } a { color: #9ccbff } b { color: #ff9a86 }
input, textarea, button { display: block; font: inherit; padding: .5em; margin: 1em 0; width: 100%; box-sizing: border-box }
</style></head><body><h1>{0}</h1>)";
    std::string page = Start;
    for (size_t position; (position = page.find("{0}")) != page.npos;) page.replace(position, 3, EscapeHtml(title));
    // Added after the replacement, so a {0} in the content stays as it is.
    return page + content + "</body></html>\n";
}

}
