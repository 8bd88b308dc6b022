/*
 * Exercises HttpTransfer against real servers: a web server shared by the suite, separate ones
 * where a test disturbs connections or stops the server, and bare sockets where the test controls
 * each byte. A transfer starts when it is constructed, Wait blocks until it has ended, and only
 * then is Response read. Failures to get a response show up as network errors in the response,
 * while an HTTP status such as 404 is an answer with a body. The certificate check and environment
 * variables are shared by the whole process, so tests that set them restore them.
 */
#include "base/HttpTransfer.h"

#include "WaitUntil.h"
#include "WebServer.h"
#include "base/Errors.h"
#include "base/Thread.h"

#include <set>

#include <gmock/gmock.h>
#include <openssl/ssl.h>

namespace base {
namespace {

using namespace std::chrono_literals;
using testing::AllOf;
using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

constexpr char ServerLocations[] = R"(
    location /hello { add_header X-Side north; return 200 "hello"; }
    location /gone { return 404 "no such thing"; }
    location /moved { return 302 /hello; }
    location /loop { return 302 /loop; }
    location /elsewhere { return 302 https://127.0.0.1:$server_port/hello; }
    location /trickle/ { limit_rate 100; alias ./; }
    location /asleep { echo_sleep 60; echo done; }
    location /slow/ { limit_rate 1m; alias ./; }
    location /mirror { client_body_buffer_size 8m; echo_read_request_body;
                       echo -n $echo_client_request_headers; echo_request_body; }
)";

class HttpTransferTest : public testing::Test {
protected:
    // Started once for the suite, so a test must not stop this server or rely on its having no
    // open connections.
    static void SetUpTestSuite() { s_server = std::make_unique<WebServer>(ServerLocations); }
    static void TearDownTestSuite() { s_server.reset(); }

    static HttpResponse Send(HttpRequest request) {
        // Zero is taken as "not set". The limit keeps a hanging transfer from blocking the suite,
        // and a test's own timeout stays in force.
        if (request.Timeout == 0ms) request.Timeout = 60s;
        const HttpTransfer transfer(std::move(request));
        transfer.Wait();
        return std::move(transfer.Response());
    }
    static HttpResponse Get(const std::string& url) { return Send(HttpRequest::Get(url)); }
    static std::string Url(const std::string& path) { return s_server->Url(path); }

    static inline std::unique_ptr<WebServer> s_server;
};

TEST_F(HttpTransferTest, ReturnsTheResponse) {
    const HttpResponse hello = Get(Url("/hello"));
    ASSERT_EQ(hello.Code, 200) << hello.Error;
    EXPECT_EQ(hello.Text(), "hello");
    // The server sends "X-Side", so this also shows that case doesn't matter in the lookup.
    EXPECT_EQ(*hello.Headers.Find("x-side"), "north");
    EXPECT_EQ(hello.Error, "");

    const HttpResponse gone = Get(Url("/gone"));
    EXPECT_TRUE(gone.IsHttpError());
    EXPECT_EQ(gone.Text(), "no such thing");
    // The body stays available next to the error, which here is the status line.
    EXPECT_EQ(gone.Error, "HTTP/1.1 404 Not Found");
}

TEST_F(HttpTransferTest, SendsMethodHeadersAndBodyAsGiven) {
    // In a form, a space becomes "+", and "ö" becomes its two UTF-8 bytes, %c3%b6. The empty value
    // keeps its "=".
    HttpRequest form = HttpRequest::Post(Url("/mirror"), {{"name", "Björn & Co"}, {"empty", ""}, {"b", "1+1=2"}});
    form.Headers.Set("X-Client-Version", "7");
    // Replaces the value despite the different case, and the first spelling of the name is the one
    // sent.
    form.Headers.Set("x-client-version", "1234");
    EXPECT_THAT(std::string(Send(form).Text()),
                AllOf(StartsWith("POST /mirror HTTP/1.1\r\n"),
                      HasSubstr("\r\nContent-Type: application/x-www-form-urlencoded\r\nX-Client-Version: 1234\r\n"),
                      EndsWith("\r\n\r\nname=Bj%c3%b6rn+%26+Co&empty=&b=1%2b1%3d2")));

    for (const std::string method : {"GET", "PUT", "PATCH", "DELETE"}) {
        // In a path, unlike in a form, a space must become %20, because "+" would stand for itself
        // there.
        HttpRequest request = HttpRequest::Get(Url("/mirror/två ord"));
        request.Method = method;
        EXPECT_THAT(std::string(Send(request).Text()), StartsWith(method + " /mirror/tv%c3%a5%20ord HTTP/1.1\r\n"));
        // The same request is sent again with a body, which must go out even with GET and DELETE.
        request.Body = ToBytes(AsBytes("{}"));
        EXPECT_THAT(std::string(Send(request).Text()),
                    AllOf(StartsWith(method), HasSubstr("\r\nContent-Length: 2\r\n"), EndsWith("\r\n\r\n{}")));
    }
}

TEST_F(HttpTransferTest, RejectsUnsafeHeadersMethodsAndUrls) {
    HttpRequest request = HttpRequest::Get(Url("/hello"));
    // A line break in a value or name would start another header, so it is refused as soon as the
    // header is added.
    EXPECT_THROW(request.Headers.Add("X-Name", "a\r\nX-Other: b"), FormatException);
    EXPECT_THROW(request.Headers.Set("X-Name: a\nX-Other", "b"), FormatException);
    request.Method = "GET /other HTTP/1.1\r\nX-Name:";
    // A bad method throws, whereas the bad URLs below end as network errors in a normal response.
    EXPECT_THROW(Send(request), ArgumentException);
    for (const std::string url : {"file:///etc/hostname", "ftp://localhost/", "", "http://localhost/\r\nX-Name: a"})
        EXPECT_TRUE(Get(url).IsNetworkError()) << url;
}

TEST_F(HttpTransferTest, FollowsRedirectsUpToALimit) {
    const HttpResponse followed = Get(Url("/moved"));
    EXPECT_EQ(followed.Text(), "hello");
    // The response carries the address that finally answered, not the one requested.
    EXPECT_EQ(followed.Url, Url("/hello"));

    HttpRequest withoutRedirects = HttpRequest::Get(Url("/moved"));
    // With a limit of 0 the redirect itself is the response. Running past the default limit, as
    // /loop does, is an error instead.
    withoutRedirects.RedirectLimit = 0;
    const HttpResponse redirect = Send(withoutRedirects);
    EXPECT_EQ(redirect.Code, 302);
    EXPECT_THAT(*redirect.Headers.Find("Location"), EndsWith("/hello"));

    EXPECT_TRUE(Get(Url("/loop")).IsNetworkError());
}

TEST_F(HttpTransferTest, StaysSecureWithRedirectsAndReusedConnections) {
    // A separate server, since other tests would be affected by the connections that this test keeps open.
    const WebServer server(ServerLocations + ("location /downgrade { return 302 " + Url("/hello") + "; }"));
    const auto trust = [](const ServerCertificate&) { return true; };
    // Accepts any certificate, so the failure on the next line comes from the redirect from https
    // to http and not from the certificate.
    HttpTransfer::SetCertificateCheck(trust);
    EXPECT_TRUE(Get(server.SecureUrl("/downgrade")).IsNetworkError());
    // This connection stays open for further requests.
    EXPECT_EQ(Get(server.SecureUrl("/hello", "127.0.0.1")).Text(), "hello");
    HttpRequest request = HttpRequest::Get(server.SecureUrl("/elsewhere"));
    request.CheckCertificate = [](const ServerCertificate& certificate) { return certificate.Host == "localhost"; };
    EXPECT_TRUE(Send(request).IsNetworkError()) << "the other host must be verified again";
    HttpTransfer::SetCertificateCheck(nullptr);
}

/// A server that starts a TLS renegotiation when the second request arrives.
void ServeWithRenegotiation(int listener, const std::string& certificate, const std::string& key) {
    const std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(SSL_CTX_new(TLS_server_method()), SSL_CTX_free);
    // TLS 1.3 has no renegotiation, so the version must be capped.
    SSL_CTX_set_max_proto_version(context.get(), TLS1_2_VERSION);
    // Forces a full handshake, in which the certificate is sent again. A resumed session would
    // leave the client nothing to check a second time.
    SSL_CTX_set_options(context.get(), SSL_OP_NO_SESSION_RESUMPTION_ON_RENEGOTIATION);
    SSL_CTX_use_certificate_file(context.get(), certificate.c_str(), SSL_FILETYPE_PEM);
    SSL_CTX_use_PrivateKey_file(context.get(), key.c_str(), SSL_FILETYPE_PEM);
    const std::unique_ptr<SSL, decltype(&SSL_free)> tls(SSL_new(context.get()), SSL_free);
    const int connection = accept(listener, nullptr, nullptr);
    SSL_set_fd(tls.get(), connection);
    SSL_accept(tls.get());
    char request[1000];
    constexpr std::string_view answer = "HTTP/1.1 200 OK\r\nContent-Length: 5\r\n\r\nhello";
    SSL_read(tls.get(), request, sizeof request);
    SSL_write(tls.get(), answer.data(), answer.size());
    SSL_read(tls.get(), request, sizeof request);
    // This only marks the renegotiation as wanted. The handshake call sends the request for it,
    // and the read after it takes in the client's reaction.
    SSL_renegotiate(tls.get());
    SSL_do_handshake(tls.get());
    SSL_read(tls.get(), request, sizeof request); // whatever the client answers
    close(connection);
}

TEST_F(HttpTransferTest, EachConnectionHasOneHandshake) {
    const Listener listener;
    std::thread server(ServeWithRenegotiation, listener.Socket, s_server->Certificate(), s_server->Folder / "key.pem");
    // Atomic because the check may run on a different thread from the test.
    std::atomic<int> checks = 0;
    // The comparison holds for each call, so the check trusts every certificate and merely counts.
    HttpTransfer::SetCertificateCheck([&](const ServerCertificate&) { return ++checks > 0; });
    const std::string url = "https://localhost:" + listener.Port;
    EXPECT_EQ(Get(url).Text(), "hello");
    HttpRequest next = HttpRequest::Get(url);
    next.Timeout = 1s; // no answer comes
    EXPECT_TRUE(Send(next).IsNetworkError());
    server.join();
    // A second check would mean that the client had gone along with the new handshake.
    EXPECT_EQ(checks, 1);
    HttpTransfer::SetCertificateCheck(nullptr);
}

TEST_F(HttpTransferTest, UsesNoProxyForTheLocalMachineAndEncodesHostNames) {
    // A request sent to this proxy address would not reach the test server, so an answer proves
    // that the proxy was bypassed.
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    EXPECT_EQ(Get(Url("/hello")).Text(), "hello") << "no proxy is used for the local machine";
    unsetenv("http_proxy");
    // The top-level domain "invalid" is reserved and never resolves. The error therefore shows the
    // host name in the encoded form that was looked up.
    EXPECT_THAT(Get("http://bücher.invalid/").Error, HasSubstr("xn--bcher-kva.invalid"));
}

TEST_F(HttpTransferTest, TransfersLargeBodiesUpToALimit) {
    constexpr size_t Size = 32 << 20;
    // Seeking to the last position and writing one byte gives a file of exactly Size bytes. The
    // temporary stream closes at the end of the statement, before the request is sent.
    std::ofstream(s_server->Folder / "large").seekp(Size - 1).put('x');
    HttpRequest request = HttpRequest::Get(Url("/large"));
    std::vector<float> progress;
    request.OnProgress = [&](float fraction) { progress.push_back(fraction); };
    EXPECT_EQ(Send(request).Body.size(), Size);
    EXPECT_TRUE(std::ranges::is_sorted(progress));
    EXPECT_EQ(progress.back(), 1);

    // One byte less than the file has, to test the exact limit. A refused response must not hand
    // out the part received so far.
    request.MaxResponseSize = Size - 1;
    const HttpResponse refused = Send(request);
    EXPECT_TRUE(refused.IsNetworkError());
    EXPECT_EQ(refused.Error, "The answer is too large.");
    EXPECT_TRUE(refused.Body.empty());

    HttpRequest upload = HttpRequest::Get(Url("/mirror"));
    upload.Method = "POST";
    upload.Body = Bytes(4 << 20, 'y');
    EXPECT_THAT(std::string(Send(upload).Text()), EndsWith("\r\n\r\n" + std::string(upload.Body.size(), 'y')));
}

TEST_F(HttpTransferTest, ReportsWhyThereIsNoResponse) {
    // The temporary listener is gone after this statement, which leaves a port number on which
    // nobody listens.
    const std::string closedPort = Listener().Port;
    const HttpResponse refused = Get("http://127.0.0.1:" + closedPort);

    HttpRequest request = HttpRequest::Get(Url("/asleep"));
    request.Timeout = 100ms;
    const HttpResponse late = Send(request);

    std::ofstream(s_server->Folder / "long").seekp(10'000).put('x');
    HttpRequest trickle = HttpRequest::Get(Url("/trickle/long"));
    // At 100 bytes a second, the 10,001 bytes would take about 100 seconds. The stall limit must
    // end the transfer before the 60 seconds set by Send do, or the reason would equal that of the
    // late response.
    trickle.StallTimeout = 1s;
    const HttpResponse slow = Send(trickle);

    for (const HttpResponse& response : {refused, late, slow}) EXPECT_TRUE(response.IsNetworkError());
    // The empty string is the fourth member, so this also proves that none of the three reasons is
    // empty.
    EXPECT_EQ(std::set({refused.Error, late.Error, slow.Error, std::string()}).size(), 4u) << "each has its own reason";
}

TEST_F(HttpTransferTest, AnIncompleteResponseIsAnError) {
    WebServer server(ServerLocations);
    // At 1 MB a second this takes about half a minute, so the transfer is still under way when the
    // server stops.
    std::ofstream(server.Folder / "large").seekp(32 << 20).put('x');
    HttpRequest request = HttpRequest::Get(server.Url("/slow/large"));
    ManualResetEvent begun;
    request.OnProgress = [&](float) { begun.Set(); };
    const HttpTransfer transfer(request);
    // Stopping only after the first progress makes sure that a response is cut off, not a
    // connection attempt.
    begun.Wait();
    server.Stop();
    transfer.Wait();
    EXPECT_TRUE(transfer.Response().IsNetworkError());
    EXPECT_NE(transfer.Response().Error, "");
    // The part that did arrive must not pass for a complete body.
    EXPECT_TRUE(transfer.Response().Body.empty());
}

TEST_F(HttpTransferTest, ClosesTheConnectionWhenCancelledOrDropped) {
    const Listener server;
    ManualResetEvent done;
    for (const bool isDropped : {false, true}) {
        // The event stays set after the first round, and without a reset the second wait would
        // prove nothing.
        done.Reset();
        // The optional lets the test destroy the transfer at a chosen moment.
        std::optional<HttpTransfer> transfer(std::in_place, HttpRequest::Get("http://127.0.0.1:" + server.Port),
                                             [&] { done.Set(); });
        const int connection = accept(server.Socket, nullptr, nullptr);
        char request[1000];
        EXPECT_GT(read(connection, request, sizeof request), 0);
        if (isDropped)
            transfer.reset();
        else
            transfer->Cancel();
        // The request has been read, so 0 means that the client closed the connection, in the
        // first round by Cancel and in the second by the destructor.
        EXPECT_EQ(read(connection, request, sizeof request), 0);
        close(connection);
        // The callback runs even for a dropped transfer. It refers to the local event, so each
        // round must wait for it before moving on.
        done.Wait();
        if (transfer) EXPECT_EQ(transfer->Response().Error, "The request was canceled.");
    }
}

TEST_F(HttpTransferTest, EndsOnceWheneverItIsCancelled) {
    std::atomic<int> ended = 0;
    const auto sendAndCancel = [&] {
        for (int i = 0; i < 100; ++i) {
            HttpTransfer transfer(HttpRequest::Get(Url("/hello")), [&] { ++ended; });
            // Odd rounds cancel a transfer that has already ended, while even rounds cancel one
            // that may be at any stage.
            if (i % 2) transfer.Wait();
            std::thread([&] { transfer.Cancel(); }).join();
            transfer.Wait();
            // Either side may win the race, but the result must be one or the other: a network
            // error or the full text.
            EXPECT_EQ(transfer.Response().IsNetworkError(), transfer.Response().Text() != "hello");
        }
    };
    std::thread other(sendAndCancel);
    sendAndCancel();
    other.join();
    // Wait may return before the callback has run, so the count needs time to reach 2 × 100. The
    // exact comparison afterwards catches callbacks that ran twice.
    WaitUntil([&] { return ended >= 200; });
    EXPECT_EQ(ended, 200);
}

TEST_F(HttpTransferTest, OnlyTrustsCertificatesOfKnownAuthoritiesForTheRightHost) {
    EXPECT_TRUE(Get(s_server->SecureUrl("/hello")).IsNetworkError());
    // OpenSSL takes its default list of authorities from this file, which makes the server's
    // self-signed certificate a known one.
    setenv("SSL_CERT_FILE", s_server->Certificate().c_str(), 1);
    EXPECT_EQ(Get(s_server->SecureUrl("/hello")).Text(), "hello");
    // The certificate is now trusted, so only the host can be the reason for the failure.
    EXPECT_TRUE(Get(s_server->SecureUrl("/hello", "127.0.0.1")).IsNetworkError());
    unsetenv("SSL_CERT_FILE");
}

TEST_F(HttpTransferTest, ACustomCheckCanDecideWhichServersToTrust) {
    std::vector<std::string> checkedServers;
    const auto check = [&](bool isTrusted) {
        return [&checkedServers, isTrusted](const ServerCertificate& server) {
            // Records each call with its faults, so that the end of the test can tell which
            // connections were checked and why they were in doubt.
            checkedServers.push_back(server.Host + ": " + testing::PrintToString(server.Faults));
            return isTrusted && !server.Der.empty();
        };
    };
    HttpTransfer::SetCertificateCheck(check(true));
    EXPECT_EQ(Get(s_server->SecureUrl("/hello")).Text(), "hello");
    HttpRequest request = HttpRequest::Get(s_server->SecureUrl("/hello", "127.0.0.1"));
    EXPECT_EQ(Send(request).Text(), "hello");
    // The request's own check takes precedence over the general one. It must also be asked
    // although the same host was accepted just before.
    request.CheckCertificate = check(false);
    EXPECT_TRUE(Send(request).IsNetworkError());
    // The check refers to the local list, so it must be removed before the test returns.
    HttpTransfer::SetCertificateCheck(nullptr);
    const std::string selfSigned = X509_verify_cert_error_string(X509_V_ERR_DEPTH_ZERO_SELF_SIGNED_CERT),
                      otherAddress = X509_verify_cert_error_string(X509_V_ERR_IP_ADDRESS_MISMATCH);
    const std::string both = "127.0.0.1: " + testing::PrintToString(std::vector{selfSigned, otherAddress});
    EXPECT_THAT(checkedServers,
                testing::ElementsAre("localhost: " + testing::PrintToString(std::vector{selfSigned}), both, both));
}

}
}
