/*
 * Signs the player in at an outside service through the browser, with the OAuth authorization code
 * flow and PKCE. Each public request creates a Question, which ends the one before it, and calls
 * ShowAsync. That opens a ReturnPort, sends the browser to the service's page and waits until the
 * redirect arrives or the player gives up. AskAsync then exchanges the received code for the
 * service's JSON answer, while ShowPageAsync returns the redirect's parameters as they are.
 */
#include "services/networks/BrowserSignIn.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "async/TaskFunctions.h"
#include "base/Base64.h"
#include "base/Cancellation.h"
#include "base/OpenSsl.h"
#include "base/SecureRandom.h"
#include "core/utils/Ask.h"
#include "engine/app/Window.h"
#include "engine/web/Links.h"
#include "net/core/LocalPort.h"
#include "net/websockets/Handshake.h"
#include "net/websockets/TcpStream.h"
#include "services/support/HTTPUtils.h"
#include "services/support/OutsideServices.h"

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
class ReturnPort final : public NetworkObject {
public:
    /// `farewell` is the page that the browser shows at the end.
    explicit ReturnPort(std::string farewell) : m_farewell(std::move(farewell)) {}

    // Made anew for each port and sent along with the page's address. The service repeats it in
    // the redirect, which ties the answer to this sign-in.
    const std::string State = base::NewSecret();
    std::string Url() const { return UrlOf(m_socket) + std::string(Path); }
    Task<Fields> Answer() const { return m_answer.Task(); }
    // Has no effect once an answer has arrived; otherwise whoever reads the answer gets the
    // exception.
    void GiveUp() const { m_answer.TrySetException(std::make_exception_ptr(SignInException())); }

    FireAndForget ListenAsync();
    void Close() {
        // Cancelling aborts the connections that ServeAsync still handles and ends the loop in
        // ListenAsync at its next check.
        m_closed.Cancel();
        m_socket.Abort();
    }

private:
    static constexpr std::string_view Path = "/signed-in";
    FireAndForget ServeAsync(Ref<TcpStream> client);
    std::optional<Fields> Read(const base::HttpRequest& request) const;

    const std::string m_farewell;
    // Opened together with the object, because Url() needs it for the redirect address before
    // ListenAsync runs.
    Socket m_socket{Listen()};
    base::CancellationSource m_closed;
    const Duskel::Async::TaskCompletionSource<Fields> m_answer;
};

// Accepts every waiting connection before it waits again. ServeAsync isn't awaited, so a browser
// that opens a connection and stays silent doesn't hold up the one with the redirect.
FireAndForget ReturnPort::ListenAsync() {
    co_await NetworkThread::Enter();
    while (!m_closed.IsCancellationRequested())
        if (const std::optional<int> client = TryAccept(m_socket))
            ServeAsync(base::Make<TcpStream>(*client));
        else
            co_await m_socket.WhenReadable();
}

// Accepts "/signed-in?state=...&code=..." if the state is right. Another path, a missing query or
// one that can't be parsed gives nullopt, which ServeAsync answers with 404 while the port goes on
// waiting.
std::optional<Fields> ReturnPort::Read(const base::HttpRequest& request) const {
    const size_t question = request.Url.find('?');
    if (question == request.Url.npos || request.Url.substr(0, question) != Path) return std::nullopt;
    try {
        Fields fields = StringExt::ParseQueryString(std::string_view(request.Url).substr(question + 1));
        const std::string* const state = fields.Find("state");
        return state && *state == State ? std::optional(std::move(fields)) : std::nullopt;
    } catch (const base::ArgumentException&) {
        return std::nullopt;
    }
}

/// The browser gets its page before the game continues, because the port is closed then.
FireAndForget ReturnPort::ServeAsync(Ref<TcpStream> client) {
    const auto closing = m_closed.Token().Register([client] { client->Abort(); });
    try {
        const auto stream = base::Make<BufferedStream>(client);
        const std::optional<Fields> fields = Read(co_await Handshake::ReadRequestHeadAsync(stream));
        base::HttpResponse page{.Code = fields ? 200 : 404};
        // Only one request is read from each connection, so the browser must not keep it open for
        // more.
        page.Headers.Add("Connection", "close");
        if (fields) {
            page.Headers.Add("Content-Type", "text/html; charset=utf-8");
            page.Body = base::ToBytes(base::AsBytes(m_farewell));
        }
        stream->Outgoing = Handshake::BuildAnswer(std::move(page));
        co_await stream->FlushAsync();
        // If the browser repeats the redirect, the first answer stays.
        if (fields) m_answer.TrySetResult(*fields);
    } catch (const base::IOException&) { // the connection was closed, or isn't from a browser
    }
}

/// The sign-in in progress. Shows the notice while it exists, and can be cancelled.
class Question {
public:
    // Cancels the previous sign-in before taking its place. The older Question can outlive this
    // moment, until its coroutine has unwound, which is why the destructor compares s_current.
    Question() {
        BrowserSignIn::GiveUp();
        s_current = this;
    }
    Question(const Question&) = delete;
    ~Question() {
        // Also tells an OpenAsync that is still waiting that its result no longer matters.
        m_end.Cancel();
        if (s_current != this) return; // the notice already belongs to the next one
        s_current = nullptr;
        Ask(&ISignInNotice::Hide);
    }
    // Only requests the end. The notice disappears when the coroutine that owns the Question
    // finishes.
    static void GiveUp() {
        if (s_current) s_current->m_end.Cancel();
    }
    base::CancellationToken End() const { return m_end.Token(); }

private:
    static inline Question* s_current = nullptr;
    base::CancellationSource m_end;
};

/// The last page looks like those where the player has signed in.
std::string Farewell() {
    return base::Format(R"(<!doctype html>
<html><head><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>{0}</title><link rel="stylesheet" href="{2}"></head>
<body><main><h1>{0}</h1><p>{1}</p></main></body></html>
)",
                        StringExt::Translate("sign_in_done_title"), StringExt::Translate("sign_in_done"),
                        HTTPUtils::Gateway("outside/look/pages/page.css"));
}

/// If no browser can be started, the notice tells the player so.
FireAndForget OpenAsync(std::string page, base::CancellationToken end) {
    const Duskel::Async::TaskCompletionSource<bool> opened;
    // A link that is refused at once and one that fails later both end as false.
    if (!engine::OpenLink(page, [opened](bool hasOpened) { opened.TrySetResult(hasOpened); }))
        opened.TrySetResult(false);
    // After the end, the notice is hidden or belongs to another sign-in, so it must not be
    // changed.
    if (!co_await opened.Task() && !end.IsCancellationRequested()) Ask(&ISignInNotice::TellNoBrowser);
}

/// Returns the parameters that the service adds to the redirect address, and that address.
Task<Fields> ShowAsync(std::string service, std::string path, base::HttpForm fields, base::CancellationToken end) {
    // Checked first, so that no port is opened and no notice shown for a service that can't be
    // asked.
    if (!OutsideServices::MayAsk(service)) throw SignInException(StringExt::Translate("sign_in_unreachable"));
    const auto port = base::Make<ReturnPort>(Farewell());
    const std::string address = port->Url();
    fields.insert(fields.end(), {{"client_id", OutsideServices::Find(service).Id},
                                 {"redirect_uri", address},
                                 {"state", port->State},
                                 {"ui_locales", BX::Core::Engine::TextManager::Instance().CurrentLanguage()}});
    port->ListenAsync();
    const Task<Fields> answer = port->Answer();
    const std::string page = OutsideServices::UrlOf(service, path) + "?" + base::ToText(fields);
    {
        // Holds only during the wait: once the block is left, a cancellation no longer reaches the
        // port.
        const auto givingUp = end.Register([port] { port->GiveUp(); });
        // The notice gets two actions: opening the same page again, such as after the player has
        // closed it, and giving up.
        Ask(&ISignInNotice::Show, base::Action([=] { OpenAsync(page, end); }), base::Action(&BrowserSignIn::GiveUp));
        OpenAsync(page, end);
        co_await Duskel::Async::Ended(answer);
    }
    port->Close();
    engine::Window::Raise(); // the player is done in the browser
    // Throws if the player gave up. It is read only now, so that the port is closed and the window
    // raised in that case too.
    Fields result = answer.GetResult();
    // OAuth requires the token request to repeat this address exactly, and the port that knew it
    // is closed.
    result.Set("redirect_uri", address);
    co_return result;
}

}

// ---- Sign-in

void BrowserSignIn::GiveUp() { Question::GiveUp(); }

// Awaits ShowAsync instead of returning its task, because the Question must live until the sign-in
// is over.
Task<Fields> BrowserSignIn::ShowPageAsync(std::string service, std::string path, base::HttpForm fields) {
    Question question;
    co_return co_await ShowAsync(std::move(service), std::move(path), std::move(fields), question.End());
}

Task<base::Json> BrowserSignIn::AskAsync(std::string service, std::string scope) {
    Question question;
    // Stays in the game until the code is exchanged. The page's address carries only its SHA-256
    // hash, with which the service can check that the same program asks for the token.
    const std::string verifier = base::NewSecret();
    base::HttpForm wish{{"response_type", "code"},
                        {"scope", scope},
                        {"code_challenge", base::ToBase64Url(base::Sha256(base::AsBytes(verifier)))},
                        {"code_challenge_method", "S256"}};
    // The service's name is copied here, not moved, since the exchange below needs it again.
    const Fields fields = co_await ShowAsync(service, "authorize", std::move(wish), question.End());
    if (const std::string* const error = fields.Find("error"))
        throw SignInException(*error == "access_denied" ? Canceled : *error);
    const std::string* const code = fields.Find("code");
    if (!code) throw SignInException("The service gives no code.");

    auto exchange = base::HttpRequest::Post("token", {{"grant_type", "authorization_code"},
                                                      {"client_id", OutsideServices::Find(service).Id},
                                                      {"code", *code},
                                                      {"redirect_uri", fields["redirect_uri"]},
                                                      {"code_verifier", verifier}});
    try {
        const auto answer = co_await OutsideServices::AskAsync(service, std::move(exchange), question.End());
        if (answer.Code != 200) throw SignInException(answer.Error);
        base::Json given = base::Json::Parse(answer.Text());
        // The code isn't part of the token answer, so it is added for callers that need it.
        given.Set("code", *code);
        co_return given;
    } catch (const base::OperationCanceledException&) {
        // Giving up during the exchange thus ends in the same type of exception as giving up while
        // the page is open.
        throw SignInException();
    }
}
