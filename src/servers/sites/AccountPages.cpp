/*
 * Answers the pages in two steps: the request is first reduced to a password that may need
 * hashing, then answered in a Store transaction with the finished hash. The path and the `key`
 * parameter decide which page is made. For a new password, a GET shows a form that carries the key
 * in a hidden field, and its POST brings the key back together with both entries.
 */
#include "servers/sites/AccountPages.h"

#include "servers/accounts/Letters.h"
#include "servers/sites/WebService.h"

namespace GameServers {

Duskel::Async::Task<base::HttpResponse> AccountPages::operator()(const base::HttpRequest& request) const {
    // The callbacks hold copies of the pages and the request, so that they don't depend on how
    // long the caller's objects live.
    return m_accounts->HashPasswords(
        [pages = *this, request] { return pages.ReadNewPassword(request); },
        [pages = *this, request](const auto& hashed) { return pages.Answer(request, hashed); });
}

/// Returns a password only if the request comes from the recipient of a letter, so that strangers can't make the
/// servers hash anything.
PlainPasswords AccountPages::ReadNewPassword(const base::HttpRequest& request) const {
    auto parameters = ReadParameters(base::AsText(request.Body));
    // Decides only what gets hashed. MakePage looks up the key again before it shows or changes
    // anything.
    return {.NewPassword =
                m_accounts->FindRecipient(LetterKind::NewPassword, parameters["key"]) ? parameters["password"] : ""};
}

base::HttpResponse AccountPages::Answer(const base::HttpRequest& request, const HashedPasswords& hashed) const {
    Store::StoreTransaction transaction(*m_accounts->Store);
    // Must run before the commit, because making the page can also confirm the address or replace
    // the password. If it throws, neither Commit nor Save is reached.
    const std::string page = MakePage(request, hashed);
    transaction.Commit();
    m_accounts->Store->Save();
    return PageResponse(page, page.empty() ? NotFound : Done);
}

static std::string Form(const LetterTexts& texts, const std::string& key, const std::string& mistake) {
    const auto field = [](const char* name, const std::string& label) {
        return "<input type=\"password\" name=\"" + std::string(name) + "\" placeholder=\"" +
               Letters::EscapeHtml(label) + "\">";
    };
    // The key comes from the request, so it is escaped like the texts before it enters an
    // attribute.
    return "<form method=\"post\"><b>" + Letters::EscapeHtml(mistake) +
           "</b><input type=\"hidden\" name=\"key\" value=\"" + Letters::EscapeHtml(key) + "\">" +
           field("password", texts.Wanted) + field("again", texts.Again) + "<button>" +
           Letters::EscapeHtml(texts.Save) + "</button></form>";
}

/// Returns an empty string if there is no such page.
std::string AccountPages::MakePage(const base::HttpRequest& request, const HashedPasswords& hashed) const {
    const std::string path = request.Url.substr(0, request.Url.find('?'));
    const bool isPassword = path == Letters::PathOf(LetterKind::NewPassword);
    if (!m_accounts->Letters || (!isPassword && path != Letters::PathOf(LetterKind::ConfirmAddress))) return "";
    const bool isSent = request.Method == "POST";
    // The `+ 1` skips the "?". Without a query it would point past the end and substr would throw:
    // a URL of 20 characters gives min(21, 20) = 20, an empty query.
    auto parameters =
        isSent ? ReadParameters(base::AsText(request.Body))
               : ReadParameters(std::string_view(request.Url).substr(std::min(path.size() + 1, request.Url.size())));

    const LetterKind kind = isPassword ? LetterKind::NewPassword : LetterKind::ConfirmAddress;
    const auto recipient = m_accounts->FindRecipient(kind, parameters["key"]);
    // Without a recipient no language is known, so the page about an expired letter is in English.
    const LetterTexts& texts = m_accounts->Letters->TextsIn(recipient ? recipient->Player.Language : "english");
    const std::string title = texts.Letters[kind].Title;
    const auto makeTextPage = [&](const std::string& text) {
        return Letters::Page(title, "<p>" + Letters::EscapeHtml(text) + "</p>");
    };
    if (!recipient) return makeTextPage(texts.Expired);
    // Opening the link is enough to confirm. The comma operator runs ConfirmAddress before the
    // page is made.
    if (!isPassword) return m_accounts->ConfirmAddress(parameters["key"]), makeTextPage(texts.Confirmed);
    if (!isSent) return Letters::Page(title, Form(texts, parameters["key"], ""));
    switch (m_accounts->ReplacePassword(parameters["key"], parameters["password"], parameters["again"], hashed)) {
    case TextMessage::None: return makeTextPage(texts.Saved);
    case TextMessage::PasswordConfirmFailed:
        // The form keeps the key, so the player can try again without opening the letter anew.
        return Letters::Page(title, Form(texts, parameters["key"], texts.Different));
    default: return Letters::Page(title, Form(texts, parameters["key"], texts.Refused));
    }
}

}
