#include "servers/sites/SupportPages.h"

#include "base/Describe.h"
#include "base/Text.h"
#include "servers/accounts/Letters.h"
#include "servers/sites/WebService.h"

namespace GameServers {

DESCRIBE(SupportTexts::Page, Title, Text)
DESCRIBE(SupportTexts, Code, Pages, Send, Thanks)

Duskel::Async::Task<base::HttpResponse> SupportPages::operator()(const base::HttpRequest& request) const {
    return m_store->RunTransactionAsync([pages = *this, request] { return pages.Answer(request); });
}

/// Uses the language that the browser requests.
const SupportTexts& SupportPages::TextsFor(const base::HttpRequest& request) const {
    const std::string* const wanted = request.Headers.Find("Accept-Language");
    for (const auto& [language, texts] : m_texts)
        if (wanted && wanted->starts_with(texts.Code)) return texts;
    return m_texts["english"];
}

base::HttpResponse SupportPages::Answer(const base::HttpRequest& request) const {
    const SupportTexts& texts = TextsFor(request);
    const std::string path = request.Url.substr(0, request.Url.find('?'));
    const SupportTexts::Page& page = texts.Pages[path];
    const std::string letter(base::Trim(ReadParameters(base::AsText(request.Body))["letter"]));
    std::string content = "<p>" + Letters::EscapeHtml(letter.empty() ? page.Text : texts.Thanks) + "</p>";
    if (letter.empty())
        content += "<form method=\"post\"><textarea name=\"letter\" rows=\"8\" autofocus></textarea><button>" +
                   Letters::EscapeHtml(texts.Send) + "</button></form>";
    else
        m_reports->StoreLetter(path, letter);
    const std::string whole = Letters::Page(page.Title, content);
    base::HttpResponse answer{.Code = 200, .Body = base::ToBytes(base::AsBytes(whole))};
    answer.Headers.Add("Content-Type", "text/html; charset=utf-8");
    return answer;
}

}
