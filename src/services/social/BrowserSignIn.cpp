/*
 * Signs a player in through the browser and waits on a local socket for the redirect that carries
 * the result. Both public calls hold a SignInAttempt and pass its token to ShowAsync, which
 * creates the listener, opens the page and waits for the answer; AuthorizeAsync then exchanges the
 * received code for a token. ListenAsync and ServeAsync run on the network thread and hand their
 * result over through m_answer. The attempts share s_current, through which a new attempt or the
 * notice cancels the running one.
 */
#include "services/social/BrowserSignIn.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "async/TaskFunctions.h"
#include "base/Base64.h"
#include "base/Cancellation.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/app/Window.h"
#include "engine/web/Links.h"
#include "net/core/LocalPort.h"
#include "net/websockets/Handshake.h"
#include "net/websockets/TcpStream.h"
#include "services/support/ExternalServices.h"
#include "services/support/HTTPUtils.h"

using namespace BX::Network;
using namespace BX::Network::WebSockets;
using base::Ref;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

// ---- The redirect

namespace {

using Fields = BXDictionary<std::string, std::string>;

/// Waits for the browser to be redirected back to the game. Other requests can reach the port too, such as for an icon,
/// so only those with the correct state are accepted.
class RedirectListener final : public NetworkObject {
public:
    /// `finalPage` is the page that the browser shows at the end.
    explicit RedirectListener(std::string finalPage) : m_finalPage(std::move(finalPage)) {}

    // Created anew for each listener, so a late redirect that belongs to an earlier attempt
    // doesn't match and gets a 404.
    const std::string State = base::NewSecret();
    std::string Url() const { return UrlOf(m_socket) + std::string(Path); }
    Task<Fields> Answer() const { return m_answer.Task(); }
    // Has no effect once ServeAsync has set a result: whichever comes first decides.
    void Cancel() const { m_answer.TrySetException(std::make_exception_ptr(SignInException())); }

    FireAndForget ListenAsync();
    // Cancels first, so that the loop condition in ListenAsync is already false when it is checked
    // after the abort. Cancelling also runs the callbacks registered by ServeAsync, which abort
    // clients that are still connected.
    void Close() {
        m_cancellation.Cancel();
        m_socket.Abort();
    }

private:
    static constexpr std::string_view Path = "/signed-in";
    FireAndForget ServeAsync(Ref<TcpStream> client);
    std::optional<Fields> Read(const base::HttpRequest& request) const;

    const std::string m_finalPage;
    // Listens from construction on, so Url() can be used before ListenAsync is called.
    Socket m_socket{Listen()};
    base::CancellationSource m_cancellation;
    const Duskel::Async::TaskCompletionSource<Fields> m_answer;
};

// Accepts all pending clients before it waits again. Each one is served by its own coroutine, so a
// connection that sends nothing doesn't hold up the browser's.
FireAndForget RedirectListener::ListenAsync() {
    co_await NetworkThread::Enter();
    while (!m_cancellation.IsCancellationRequested())
        if (const std::optional<int> client = TryAccept(m_socket))
            ServeAsync(base::Make<TcpStream>(*client));
        else
            co_await m_socket.WhenReadable();
}

std::optional<Fields> RedirectListener::Read(const base::HttpRequest& request) const {
    // For "/signed-in?code=a&state=b", queryStart is 10: the first 10 characters are compared with
    // Path, and parsing starts at 11. A request without a query can't be the redirect.
    const size_t queryStart = request.Url.find('?');
    if (queryStart == request.Url.npos || request.Url.substr(0, queryStart) != Path) return std::nullopt;
    try {
        Fields fields = StringExt::ParseQueryString(std::string_view(request.Url).substr(queryStart + 1));
        const std::string* const state = fields.Find("state");
        // A redirect that reports an "error" is accepted too if its state matches; AuthorizeAsync
        // evaluates it.
        return state && *state == State ? std::optional(std::move(fields)) : std::nullopt;
    } catch (const base::ArgumentException&) {
        // A malformed query counts as a foreign request and doesn't end the sign-in.
        return std::nullopt;
    }
}

/// The browser gets its page before the game continues, because the game then closes the port.
FireAndForget RedirectListener::ServeAsync(Ref<TcpStream> client) {
    // Without this, a client that never finishes its request would keep this coroutine waiting
    // after Close.
    const auto closing = m_cancellation.Token().Register([client] { client->Abort(); });
    try {
        const auto stream = base::Make<BufferedStream>(client);
        const std::optional<Fields> fields = Read(co_await Handshake::ReadRequestHeadAsync(stream));
        base::HttpResponse page{.Code = fields ? 200 : 404};
        page.Headers.Add("Connection", "close");
        if (fields) {
            page.Headers.Add("Content-Type", "text/html; charset=utf-8");
            page.Body = base::ToBytes(base::AsBytes(m_finalPage));
        }
        stream->Outgoing = Handshake::BuildAnswer(std::move(page));
        // If this throws, no result is set, and ShowAsync keeps waiting for another request or a
        // cancellation.
        co_await stream->FlushAsync();
        if (fields) m_answer.TrySetResult(*fields);
    } catch (const base::IOException&) { // the connection was closed, or isn't from a browser
    }
}

/// The sign-in in progress, which can be cancelled. Hides the ISignInNotice when it ends.
class SignInAttempt {
public:
    SignInAttempt() {
        // Must come before the assignment: s_current still points to the previous attempt here,
        // and afterwards this one would cancel itself.
        BrowserSignIn::Cancel();
        s_current = this;
    }
    // s_current holds the address of the object, so a copy would not be the registered attempt.
    SignInAttempt(const SignInAttempt&) = delete;
    ~SignInAttempt() {
        // Also keeps an OpenAsync that is still waiting from showing its message after the end.
        m_end.Cancel();
        // Example: attempt B starts while A is running. B cancels A and becomes s_current; if A is
        // destroyed after that, it finds B here and must not hide B's notice.
        if (s_current != this) return; // the notice already belongs to the next attempt
        s_current = nullptr;
        CallIfRegistered(&ISignInNotice::Hide);
    }
    static void Cancel() {
        if (s_current) s_current->m_end.Cancel();
    }
    base::CancellationToken End() const { return m_end.Token(); }

private:
    // Not owned; null while no sign-in is in progress.
    static inline SignInAttempt* s_current = nullptr;
    base::CancellationSource m_end;
};

/// The final page looks like those where the player has signed in.
std::string BuildFinalPage() {
    return base::Format(R"(<!doctype html>
<html><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{0}</title><link rel="stylesheet" href="{2}"></head>
<body><main><h1>{0}</h1><p>{1}</p></main></body></html>
)",
                        StringExt::Translate("sign_in_done_title"), StringExt::Translate("sign_in_done"),
                        HTTPUtils::Gateway("outside/look/pages/page.css"));
}

/// If no browser can be started, the notice tells the player so.
FireAndForget OpenAsync(std::string page, base::CancellationToken token) {
    const Duskel::Async::TaskCompletionSource<bool> opened;
    // The callback reports the outcome later, but if the call itself returns false, the task is
    // completed here so that the wait below ends.
    if (!engine::OpenLink(page, [opened](bool hasOpened) { opened.TrySetResult(hasOpened); }))
        opened.TrySetResult(false);
    // The token is checked after the wait, because the attempt may have ended in the meantime.
    if (!co_await opened.Task() && !token.IsCancellationRequested()) CallIfRegistered(&ISignInNotice::ShowNoBrowser);
}

/// Returns the parameters with which the service redirects the browser back to the game, and the "redirect_uri" itself.
Task<Fields> ShowAsync(std::string service, std::string path, base::HttpForm fields, base::CancellationToken end) {
    if (!ExternalServices::CanRequest(service)) throw SignInException(StringExt::Translate("sign_in_unreachable"));
    const auto listener = base::Make<RedirectListener>(BuildFinalPage());
    // Kept for the result as well: the token request has to repeat the same redirect_uri as the
    // page request.
    const std::string address = listener->Url();
    fields.insert(fields.end(), {{"client_id", ExternalServices::Find(service).Id},
                                 {"redirect_uri", address},
                                 {"state", listener->State},
                                 {"ui_locales", BX::Core::Engine::TextManager::Instance().CurrentLanguage()}});
    // Starts before the page is opened, since a browser that is already signed in can redirect at
    // once.
    listener->ListenAsync();
    const Task<Fields> answer = listener->Answer();
    const std::string page = ExternalServices::UrlOf(service, path) + "?" + base::ToText(fields);
    {
        // Turns a cancelled attempt into an exception in the answer, which ends the wait below.
        const auto registration = end.Register([listener] { listener->Cancel(); });
        CallIfRegistered(&ISignInNotice::Show, base::Action([=] { OpenAsync(page, end); }),
                         base::Action(&BrowserSignIn::Cancel));
        OpenAsync(page, end);
        // Waits for completion only. GetResult below throws if the attempt was cancelled, so the
        // port is closed and the window raised in that case too.
        co_await Duskel::Async::CompletionOf(answer);
    }
    listener->Close();
    engine::Window::Raise(); // the player is done in the browser
    Fields result = answer.GetResult();
    // Replaces any field of this name that the redirect itself contained.
    result.Set("redirect_uri", address);
    co_return result;
}

}

// ---- Sign-in

void BrowserSignIn::Cancel() { SignInAttempt::Cancel(); }

Task<Fields> BrowserSignIn::ShowPageAsync(std::string service, std::string path, base::HttpForm fields) {
    SignInAttempt attempt;
    // Has to await here instead of returning the inner task: attempt must live until the answer
    // arrives, as its destructor cancels the token.
    co_return co_await ShowAsync(std::move(service), std::move(path), std::move(fields), attempt.End());
}

Task<base::Json> BrowserSignIn::AuthorizeAsync(std::string service, std::string scope) {
    SignInAttempt attempt;
    // Only the hash of the verifier passes through the browser. The verifier itself is sent with
    // the code later, so the code is useless to anyone who merely sees the redirect.
    const std::string verifier = base::NewSecret();
    base::HttpForm request{{"response_type", "code"},
                           {"scope", scope},
                           {"code_challenge", base::ToBase64Url(base::Sha256(base::AsBytes(verifier)))},
                           {"code_challenge_method", "S256"}};
    const Fields fields = co_await ShowAsync(service, "authorize", std::move(request), attempt.End());
    // Checked before the code, which such an answer lacks. "access_denied" means that the player
    // declined, so it is reported like a cancellation.
    if (const std::string* const error = fields.Find("error"))
        throw SignInException(*error == "access_denied" ? Canceled : *error);
    const std::string* const code = fields.Find("code");
    if (!code) throw SignInException("The service's answer contains no code.");

    auto exchange = base::HttpRequest::Post("token", {{"grant_type", "authorization_code"},
                                                      {"client_id", ExternalServices::Find(service).Id},
                                                      {"code", *code},
                                                      {"redirect_uri", fields["redirect_uri"]},
                                                      {"code_verifier", verifier}});
    try {
        // Uses the token of the same attempt, so the player can still cancel during the exchange.
        const auto answer = co_await ExternalServices::RequestAsync(service, std::move(exchange), attempt.End());
        if (answer.Code != 200) throw SignInException(answer.Error);
        base::Json credentials = base::Json::Parse(answer.Text());
        credentials.Set("code", *code);
        co_return credentials;
    } catch (const base::OperationCanceledException&) {
        // Callers get the same exception whether the player cancels in the browser phase or during
        // this request.
        throw SignInException();
    }
}
