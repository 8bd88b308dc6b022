/*
 * Imitates the sign-in, sharing and invitation pages of social networks with simulated people. The
 * table Pages binds a path to functions for its title, form, choice and validity, and AddTo
 * registers each entry for the services it supports. Answer checks the request, then shows the
 * form or, for a POST, turns the choice into a redirect to the game. Before that, HashPasswords
 * gets the password of an account that a sign-in may create.
 */
#include "servers/sites/SimulatedNetworkPages.h"

#include "base/Describe.h"
#include "base/Format.h"
#include "net/core/Uri.h"
#include "servers/sites/WebAssetsSite.h"
#include "servers/sites/WebService.h"

namespace GameServers {

using base::Format;
using base::HttpForm;
using ZR_MultiplayerCore::AuthorizeType;
using PageRequest = SimulatedNetworkPages::PageRequest;

DESCRIBE(SimulatedNetworkTexts, Code, SignInTitles, Choose, IsPlayer, IsNew, ShareTitle, Share, InviteTitle, Invite,
         NobodyToInvite, NotNow, Wrong, Closed)

// ---- Building blocks

static std::string Escaped(std::string_view text) { return Letters::EscapeHtml(text); }

// The title is escaped here, but `content` is inserted as it is. Callers must escape the plain
// text in it.
static std::string MakeHtmlPage(const SimulatedNetworkTexts& texts, const std::string& title,
                                const std::string& content) {
    return Format(R"(<!doctype html>
<html lang="{0}"><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{1}</title><link rel="stylesheet" href="{2}pages/page.css"></head>
<body><main><h1>{1}</h1>{3}</main></body></html>
)",
                  texts.Code, Escaped(title), WebAssetsSite::Path, content);
}

/// The last button declines and leads back to the game.
static std::string Form(const SimulatedNetworkTexts& texts, const std::string& text, const std::string& content) {
    // Without an action, the form is posted to its own URL. The parameters of the game thus stay
    // in the query and Answer can read them again, while the body holds only the choice.
    return Format(R"(<p>{0}</p><form method="post">{1}<button class="no" name="no" value="no">{2}</button></form>)",
                  Escaped(text), content, Escaped(texts.NotNow));
}

static std::string MakeUserCard(const SimulatedUser& person, const std::string& language,
                                const std::string& note = "") {
    return Format(R"(<img src="{0}" alt=""><b>{1}</b><i>{2}</i>)", SimulatedNetworks::PortraitOf(person),
                  Escaped(person.NameIn(language)), Escaped(note));
}

// ---- Signing in

static std::string MakeSignInForm(const PageRequest& request) {
    // A closed service offers nobody to choose, which leaves only the button that declines.
    if (request.Networks.Service(request.Service).IsClosed) return Form(request.Texts, request.Texts.Closed, "");
    std::string people;
    // Each person is a submit button, so one click both chooses the person and sends the form.
    for (const SimulatedUser& person : request.Networks.Service(request.Service).People)
        people += Format(R"(<button name="person" value="{0}">{1}</button>)", person.Id,
                         MakeUserCard(person, request.Language,
                                      request.Networks.IsPlayer(request.Service, person) ? request.Texts.IsPlayer
                                                                                         : request.Texts.IsNew));
    return Form(request.Texts, request.Texts.Choose, people);
}

static const SimulatedUser* FindChosenUser(const SimulatedNetworks& networks, AuthorizeType service,
                                           SimulatedNetworkPages::Fields& choice) {
    // A missing or unreadable number is looked up as ID 0.
    return networks.Find(service, base::TryParse<int64_t>(choice["person"]).value_or(0));
}

static std::optional<HttpForm> SignIn(const PageRequest& request) {
    const SimulatedUser* const person = FindChosenUser(request.Networks, request.Service, request.Choice);
    // The closed state is checked again, because a POST can arrive without the form having been
    // shown, or after the service has closed.
    if (!person || request.Networks.Service(request.Service).IsClosed) return std::nullopt;
    // The code is granted together with the address and the challenge of this request, so the
    // values from the query must reach GrantCode unchanged.
    const SimulatedNetworks::Application game{request.Parameters["redirect_uri"], request.Parameters["code_challenge"],
                                              request.Language};
    return HttpForm{{"code", request.Networks.GrantCode(request.Service, *person, game, request.Hashed)}};
}

static bool IsSignInValid(const PageRequest& request) {
    constexpr size_t ChallengeSize = 43; // 32 bytes in Base64 without padding
    // The challenge is a SHA-256 hash. Its 256 bits at 6 bits per character need 43 characters, so
    // another length can't be a complete one.
    return request.Parameters["response_type"] == "code" && request.Parameters["code_challenge_method"] == "S256" &&
           request.Parameters["code_challenge"].size() == ChallengeSize;
}

// ---- Sharing

static std::string MakeShareForm(const PageRequest& request) {
    const std::string picture = request.Parameters["picture"].empty()
                                    ? ""
                                    : Format(R"(<img src="{0}" alt="">)", Escaped(request.Parameters["picture"]));
    // `picture` is HTML already and must not be escaped again. The other parameters are plain text
    // from the game.
    return Form(
        request.Texts, request.Parameters["title"],
        Format(R"(<article>{0}<p>{1}</p><i>{2}</i></article><button class="yes" name="yes" value="yes">{3}</button>)",
               picture, Escaped(request.Parameters["description"]), Escaped(request.Parameters["href"]),
               Escaped(request.Texts.Share)));
}

static std::optional<HttpForm> HandleShare(const PageRequest& request) {
    // The button that declines sends "no" instead, so a missing "yes" means that nothing is shared
    // and no ID is used up.
    if (request.Choice["yes"].empty()) return std::nullopt;
    return HttpForm{{"post_id", base::ToText(request.Networks.Store->NewId("outside posts", 1))}};
}

// ---- Inviting friends

static std::string MakeInviteForm(const PageRequest& request) {
    std::string friends;
    // The filter "app_non_users" leaves out people who play already. With another value or none,
    // everybody is listed.
    for (const SimulatedUser& person : request.Networks.Service(request.Service).People)
        if (request.Parameters["filters"] != "app_non_users" || !request.Networks.IsPlayer(request.Service, person))
            friends += Format(R"(<label><input type="checkbox" name="{0}">{1}</label>)", person.Id,
                              MakeUserCard(person, request.Language));
    // Without this, the player would get a button to invite but nobody to tick.
    if (friends.empty()) return Form(request.Texts, request.Texts.NobodyToInvite, "");
    return Form(request.Texts, request.Parameters["message"],
                Format(R"({0}<button class="yes" name="yes" value="yes">{1}</button>)", friends,
                       Escaped(request.Texts.Invite)));
}

static std::optional<HttpForm> HandleInvite(const PageRequest& request) {
    std::string friends;
    // Browsers send only ticked boxes, named by the person's ID. Going through the known people
    // instead of the sent fields drops unknown IDs: ticking 12 and 15 gives "12,15".
    for (const SimulatedUser& person : request.Networks.Service(request.Service).People)
        if (request.Choice.contains(base::ToText(person.Id)))
            friends += (friends.empty() ? "" : ",") + base::ToText(person.Id);
    // Pressing the button with nobody ticked counts as declining.
    if (request.Choice["yes"].empty() || friends.empty()) return std::nullopt;
    return HttpForm{{"request", base::ToText(request.Networks.Store->NewId("outside requests", 1))}, {"to", friends}};
}

// ---- All pages

struct SimulatedNetworkPages::Page {
    // A combination of flags: the page exists once for each simulated service among them.
    AuthorizeType Services;
    // Follows the service's own path from SimulatedNetworks::PathOf.
    const char* Path;
    std::string (*Title)(const PageRequest& request);
    std::string (*Show)(const PageRequest& request);
    /// Returns the answer for the game, or nullopt if the player has declined.
    std::optional<HttpForm> (*Choose)(const PageRequest& request);
    // Pages that don't set this accept all parameters. Answer checks the client and the return
    // address for every page anyway.
    bool (*IsValid)(const PageRequest& request) = [](const PageRequest&) { return true; };
};

// The lambdas in AddTo keep references to these entries, which works because the array is static
// and never moves.
const SimulatedNetworkPages::Page SimulatedNetworkPages::Pages[] = {
    {AuthorizeType::Facebook | AuthorizeType::Vkontakte | AuthorizeType::Apple, "/authorize",
     [](const PageRequest& request) { return request.Texts.SignInTitles[request.Service]; }, MakeSignInForm, SignIn,
     IsSignInValid},
    {AuthorizeType::Facebook, "/dialog/share", [](const PageRequest& request) { return request.Texts.ShareTitle; },
     MakeShareForm, HandleShare},
    {AuthorizeType::Facebook, "/dialog/apprequests",
     [](const PageRequest& request) { return request.Texts.InviteTitle; }, MakeInviteForm, HandleInvite},
};

void SimulatedNetworkPages::AddTo(Gateway::Sites& sites) const {
    for (const Page& page : Pages)
        for (const AuthorizeType service : SimulatedNetworks::SimulatedTypes)
            if (HasAnyFlag(page.Services, service))
                sites.emplace(SimulatedNetworks::PathOf(service) + page.Path, [pages = *this, service, &page](
                                                                                  const base::HttpRequest& request) {
                    // Everything except the page is captured by copy, so the callbacks don't
                    // depend on the caller's request.
                    return pages.m_networks->Accounts->HashPasswords(
                        [=] { return pages.GetNewPassword(service, request); },
                        [=, &page](const auto& hashed) { return pages.Answer(service, page, request, hashed); });
                });
}

/// Signing in for the first time can create an account in the game. Returns its password, which has to be hashed.
PlainPasswords SimulatedNetworkPages::GetNewPassword(AuthorizeType service, const base::HttpRequest& request) const {
    Fields choice = ReadParameters(base::AsText(request.Body));
    // This runs for every page and method. Showing a form, sharing or inviting sends no "person",
    // so the lookup uses ID 0.
    const SimulatedUser* const person = FindChosenUser(*m_networks, service, choice);
    return {.NewPassword = person ? m_networks->MakeNewAccountPassword(service, *person) : ""};
}

/// The answer may only be sent to a program on the player's machine.
static bool IsLocalAddress(const std::string& address) {
    try {
        const auto game = BX::Network::Uri::Parse(address);
        return game.Scheme == "http" && game.Port != 0 && (game.Host == "127.0.0.1" || game.Host == "localhost");
    } catch (const base::FormatException&) {
        return false;
    }
}

static base::HttpResponse UncachedResponse(const std::string& page, Status code) {
    base::HttpResponse answer = PageResponse(page, code);
    // The forms show who plays already and whether a service is closed. A stored copy could be
    // outdated after the next sign-in.
    answer.Headers.Add("Cache-Control", "no-store");
    return answer;
}

static base::HttpResponse RedirectToGame(const std::string& address, const HttpForm& fields) {
    // 303 makes the browser fetch the address with GET, although it has just sent a POST.
    base::HttpResponse answer{.Code = 303};
    answer.Headers.Add("Location", address + (address.find('?') == address.npos ? "?" : "&") + base::ToText(fields));
    return answer;
}

base::HttpResponse SimulatedNetworkPages::Answer(AuthorizeType service, const Page& page,
                                                 const base::HttpRequest& request,
                                                 const HashedPasswords& hashed) const {
    // Without a "?", this is the last character, so that there are no parameters.
    const size_t pathEnd = std::min(request.Url.find('?'), request.Url.size() - 1);
    Fields parameters = ReadParameters(std::string_view(request.Url).substr(pathEnd + 1));
    Fields choice = ReadParameters(base::AsText(request.Body));
    // The language must be known first, because it selects the texts for the page, including the
    // one for errors.
    const std::string language = LanguageFor(request, parameters["ui_locales"], m_texts);
    const PageRequest pageRequest{*m_networks, service, m_texts[language], language, parameters, choice, hashed};
    const bool isFromGame =
        parameters["client_id"] == m_networks->Service(service).AppId && IsLocalAddress(parameters["redirect_uri"]);
    // The error is shown as a page instead of being sent to the game, since the address for the
    // redirect may be the very thing that failed the check.
    if (!isFromGame || !page.IsValid(pageRequest))
        return UncachedResponse(
            MakeHtmlPage(pageRequest.Texts, page.Title(pageRequest), "<p>" + Escaped(pageRequest.Texts.Wrong) + "</p>"),
            BadRequest);
    // Only a POST reaches Choose, so opening or reloading a form grants no code and creates no ID.
    if (request.Method != "POST")
        return UncachedResponse(MakeHtmlPage(pageRequest.Texts, page.Title(pageRequest), page.Show(pageRequest)), Done);
    // A declined page still leads back to the game, with an error in place of the result.
    HttpForm answer = page.Choose(pageRequest).value_or(HttpForm{{"error", "access_denied"}});
    // Returned unchanged in both cases, so that the game can match the answer to its request.
    answer.emplace_back("state", parameters["state"]);
    return RedirectToGame(parameters["redirect_uri"], answer);
}

}
