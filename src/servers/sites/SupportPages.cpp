/*
 * Shows a support page with a form for a letter, or stores the letter that was sent and shows
 * thanks instead.
 */
#include "servers/sites/SupportPages.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "servers/accounts/Letters.h"
#include "servers/sites/WebService.h"

namespace GameServers {

DESCRIBE(SupportTexts::Page, Title, Text)
DESCRIBE(SupportTexts, Code, Pages, Send, Thanks)

Duskel::Async::Task<base::HttpResponse> SupportPages::operator()(const base::HttpRequest& request) const {
    // The lambda copies both the pages and the request, because it can run after this call has
    // returned.
    return m_store->RunTransactionAsync([pages = *this, request] { return pages.Answer(request); });
}

base::HttpResponse SupportPages::Answer(const base::HttpRequest& request) const {
    const SupportTexts& texts = m_texts[LanguageFor(request, /*wanted*/ "", m_texts)];
    const std::string path = request.Url.substr(0, request.Url.find('?'));
    const SupportTexts::Page& page = texts.Pages[path];
    // A letter of nothing but spaces becomes empty here, so it isn't stored and the form appears
    // again.
    const std::string letter(base::Trim(ReadParameters(base::AsText(request.Body))["letter"]));
    std::string content = "<p>" + Letters::EscapeHtml(letter.empty() ? page.Text : texts.Thanks) + "</p>";
    if (letter.empty())
        content += "<form method=\"post\"><textarea name=\"letter\" rows=\"8\" autofocus></textarea><button>" +
                   Letters::EscapeHtml(texts.Send) + "</button></form>";
    else
        m_reports->StoreLetter(path, letter);
    return PageResponse(Letters::Page(page.Title, content));
}

}
