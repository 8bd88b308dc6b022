#include "standin/sites/SignInPages.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "net/core/Uri.h"
#include "standin/sites/WebService.h"

namespace StandIn {

using ZR_MultiplayerCore::AuthorizeType;

DESCRIBE(SignInTexts, Code, Titles, Choose, IsPlayer, IsNew, NotNow, Wrong)

Duskel::Async::Task<base::HttpResponse> SignInPages::operator()(const base::HttpRequest& request) const {
    return m_people->Store->AskAsync([pages = *this, request] { return pages.Answer(request); });
}

// ---- What is asked

static auto FieldsOf(const base::HttpRequest& request) {
    const size_t start = request.Url.find('?');
    return start == std::string::npos ? ReadParameters("")
                                      : ReadParameters(std::string_view(request.Url).substr(start + 1));
}

/// The code must come to a program of this machine.
static bool IsHere(const std::string& redirect) {
    try {
        const auto address = BX::Network::Uri::Parse(redirect);
        return address.Scheme == "http" && address.Port != 0 &&
               (address.Host == "127.0.0.1" || address.Host == "localhost");
    } catch (const base::FormatException&) {
        return false;
    }
}

static bool IsGood(std::map<std::string, std::string>& wish, const OutsideService& service) {
    constexpr size_t ChallengeSize = 43; // of 32 bytes
    return wish["response_type"] == "code" && wish["client_id"] == service.AppId && IsHere(wish["redirect_uri"]) &&
           wish["code_challenge_method"] == "S256" && wish["code_challenge"].size() == ChallengeSize;
}

/// The game names its own, or else the browser does.
std::string SignInPages::LanguageFor(const base::HttpRequest& request, const std::string& wanted) const {
    const std::string* const header = request.Headers.Find("Accept-Language");
    const std::string code = wanted.empty() && header ? *header : wanted;
    for (const auto& [language, texts] : m_texts)
        if (language == wanted || code.starts_with(texts.Code)) return language;
    return "english";
}

// ---- Pages

static std::string Page(const SignInTexts& texts, const std::string& title, const std::string& content) {
    return base::Format(R"(<!doctype html>
<html lang="{0}"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{1}</title><link rel="stylesheet" href="/outside/look/pages/page.css"></head>
<body><main><h1>{1}</h1>{2}</main></body></html>
)",
                        texts.Code, Letters::Escaped(title), content);
}

static std::string Button(const Outsider& person, const std::string& name, const std::string& note) {
    return base::Format(R"(<button name="person" value="{0}"><img src="{1}" alt=""><b>{2}</b><i>{3}</i></button>)",
                        person.Id, Outsiders::PortraitOf(person), Letters::Escaped(name), Letters::Escaped(note));
}

static base::HttpResponse Shown(const std::string& page, Status code) {
    base::HttpResponse answer{.Code = code, .Body = base::ToBytes(base::AsBytes(page))};
    answer.Headers.Add("Content-Type", "text/html; charset=utf-8");
    answer.Headers.Add("Cache-Control", "no-store");
    return answer;
}

/// Back to the game.
static base::HttpResponse Redirected(const std::string& to, const base::HttpForm& fields) {
    base::HttpResponse answer{.Code = 303};
    answer.Headers.Add("Location", to + (to.find('?') == to.npos ? "?" : "&") + base::ToText(fields));
    return answer;
}

std::string SignInPages::Form(const std::string& language) const {
    const SignInTexts& texts = m_texts[language];
    std::string people;
    for (const Outsider& person : m_people->Service(m_service).People)
        people += Button(person, person.NameIn(language),
                         m_people->IsPlayer(m_service, person) ? texts.IsPlayer : texts.IsNew);
    return base::Format(
        R"(<p>{0}</p><form method="post">{1}<button class="no" name="person" value="">{2}</button></form>)",
        Letters::Escaped(texts.Choose), people, Letters::Escaped(texts.NotNow));
}

base::HttpResponse SignInPages::SignIn(Fields& wish, const std::string& language, const std::string& person) const {
    const std::string& game = wish["redirect_uri"];
    const Outsider* const chosen = m_people->Find(m_service, base::TryParse<int64_t>(person).value_or(0));
    if (!chosen) return Redirected(game, {{"error", "access_denied"}, {"state", wish["state"]}});
    const std::string code = m_people->GrantCode(m_service, *chosen, {game, wish["code_challenge"], language});
    return Redirected(game, {{"code", code}, {"state", wish["state"]}});
}

base::HttpResponse SignInPages::Answer(const base::HttpRequest& request) const {
    Fields wish = FieldsOf(request);
    const std::string language = LanguageFor(request, wish["ui_locales"]);
    const SignInTexts& texts = m_texts[language];
    const auto show = [&](const std::string& content, Status code) {
        return Shown(Page(texts, texts.Titles[m_service], content), code);
    };
    if (!IsGood(wish, m_people->Service(m_service)))
        return show("<p>" + Letters::Escaped(texts.Wrong) + "</p>", BadRequest);
    if (request.Method == "POST") return SignIn(wish, language, ReadParameters(base::AsText(request.Body))["person"]);
    return show(Form(language), Done);
}

}
