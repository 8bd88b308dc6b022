/*
 * Connects a client to a server whose ping handler succeeds or throws, and checks what the
 * disconnect middleware does then: what the client is told, what is logged, and with which status
 * the connection closes. The fixture puts the handler and the middleware on the server's end while
 * the connection is made, and collects the kicks that reach the client. The last test needs no
 * connection and checks the close status for each number of a reason.
 */
#include "protocol/login/DisconnectService.h"

#include "net/core/BuiltInMessages.h"
#include "protocol/core/PeersTest.h"
#include "protocol/core/ValidateException.h"
#include "protocol/login/Handshakes.h"

namespace ZR_MultiplayerCore::test {
namespace {

using BX::Network::CmdPingDesc;

/// Stores each line, and then throws an error. The client must be kicked anyway.
struct TestDisconnectLogger : IDisconnectLogger {
    Duskel::Async::Task<> LogDisconnect(base::Ref<ClientNetworkConnection>, DisconnectMessage reason,
                                        std::string text) override {
        Lines.push_back(base::EnumText(reason) + " " + text);
        // This isn't a coroutine, so the error leaves the call itself rather than being stored in
        // the returned task. The line is stored first, so that tests can still read it.
        throw base::IOException("The disk is full.");
    }
    std::vector<std::string> Lines;
};

class DisconnectServiceTest : public PeersTest {
protected:
    using enum DisconnectMessage;
    /// The server calls `handle` for each CmdPingDesc.
    void Connect(DisconnectService service, bool toleratesInvalidMessages, void (*handle)(CmdPingDesc& ping)) {
        // The name must be qualified, because this overload hides the template of the base class.
        // The lambda copies `service` and `handle`, as the server calls it after the parameters
        // were passed on.
        PeersTest::Connect([=](ClientNetworkConnection& client) {
            client.AddHandler<CmdPingDesc>([handle](CmdPingDesc& ping) { handle(ping); });
            service.UseDisconnectMiddlewareOn(client, toleratesInvalidMessages);
        });
        Client->AddHandler<CmdDisconnectDesc>([this](CmdDisconnectDesc& kick) {
            Kicks.push_back(base::EnumText(kick.Error) + "\n" + kick.DeveloperInfo);
        });
    }
    std::vector<std::string> Kicks;
};

TEST_F(DisconnectServiceTest, AnInvalidCommandKicksItsSender) {
    const auto journal = base::Make<TestDisconnectLogger>();
    // Outside development, the client learns which command failed but not why. The exact match on
    // the kick proves that the exception's text isn't sent, while the log does get it.
    Connect({.DisconnectLogger = journal}, /*toleratesInvalidMessages*/ false,
            [](CmdPingDesc& ping) { throw ValidateException(ping, "not now"); });
    Send<CmdPingDesc>();
    EXPECT_EQ(GetDisconnectReason(), "PolicyViolation DisconnectedByReason NotValidated");
    EXPECT_THAT(Kicks, testing::ElementsAre("NotValidated\nReason: NotValidated\n"
                                            "Comment: Failed to handle command CmdPingDesc[1]."));
    // The logger threw after storing this line. One line means that the error neither caused a
    // second attempt nor, as the kick above shows, stopped the disconnection.
    ASSERT_EQ(journal->Lines.size(), 1u);
    EXPECT_THAT(journal->Lines[0], testing::HasSubstr("\nException:\n"));
}

TEST_F(DisconnectServiceTest, AnInvalidCommandIsIgnoredIfTolerated) {
    Connect({}, /*toleratesInvalidMessages*/ true, [](CmdPingDesc& ping) { throw ValidateException(ping, "not now"); });
    // The server neither accepts this message nor kicks the client, so Send<CmdPingDesc>() would wait in vain.
    Client->Send(CmdDesc::Get<CmdPingDesc>());
    Send<PingResponse>(); // returns when the server has dealt with both messages
    EXPECT_FALSE(IsClosed());
    EXPECT_THAT(Kicks, testing::IsEmpty());
}

TEST_F(DisconnectServiceTest, ErrorsAreSentToTheClientInDevelopment) {
    // Tolerance doesn't cover a KickValidateException, even when it is wrapped with other errors.
    // Its reason is used although the plain exception comes first in the list.
    Connect({.IsDevelopment = true}, /*toleratesInvalidMessages*/ true, [](CmdPingDesc& ping) {
        throw BX::Network::AggregateException(
            {std::make_exception_ptr(base::Exception("a bug")),
             std::make_exception_ptr(KickValidateException(ping, InvalidIndexOrUID, "no such gate", 5))});
    });
    Send<CmdPingDesc>();
    EXPECT_EQ(GetDisconnectReason(), "ProtocolError DisconnectedByReason InvalidIndexOrUID");
    ASSERT_EQ(Kicks.size(), 1u);
    EXPECT_THAT(Kicks[0], testing::StartsWith("InvalidIndexOrUID\nReason: InvalidIndexOrUID\nComment: Failed"));
    // The text of the exception begins with "NotValidated", whatever the reason.
    for (const char* part : {"\nException:\n", "a bug", "NotValidated CmdPingDesc: no such gate"})
        EXPECT_THAT(Kicks[0], testing::HasSubstr(part));
}

TEST_F(DisconnectServiceTest, AServerKicksOnceAndOnlyOnItsCondition) {
    Connect({}, /*toleratesInvalidMessages*/ true, [](CmdPingDesc&) {});
    Send<CmdPingDesc>();
    const auto kick = [this](bool condition) {
        // The predicate decides whether the server kicks, and the task's result tells whether it
        // did.
        const auto task = DisconnectService().TryExecuteDisconnectAsync(
            ServerConnection, [=](auto&) { return condition; }, KcOtherDeviceLogined, "another login");
        RunUntil([&] { return task.IsCompleted(); });
        return task.GetResult();
    };
    // The order matters: the refused kick must leave the connection open for the second one, and
    // the third returns false although its condition holds, because the client has been kicked
    // already.
    EXPECT_FALSE(kick(false));
    EXPECT_TRUE(kick(true));
    EXPECT_FALSE(kick(true));
    EXPECT_EQ(GetDisconnectReason(), "PolicyViolation DisconnectedByReason KcOtherDeviceLogined");
    EXPECT_EQ(Kicks.size(), 1u);
}

TEST(DisconnectMessage, HasItsCloseStatus) {
    using enum BX::Network::NetTransportCloseStatus;
    const std::string_view endpointUnavailable = "2 11 15 16 21 22", policy = "3 4 5 8 9 14 17 19 20",
                           protocol = "12 13 23 24";
    // Both the list and the number are put between spaces, so that a number matches as a whole: 1
    // is searched as " 1 " and isn't found in "11" or "21".
    const auto has = [](std::string_view list, int reason) {
        return (" " + std::string(list) + " ").find(" " + std::to_string(reason) + " ") != std::string::npos;
    };
    // Numbers that are in none of the lists, such as 0, 6 and 25, are expected to give
    // InternalError.
    for (int reason = 0; reason <= 25; ++reason)
        EXPECT_EQ(ToCloseStatus(static_cast<DisconnectMessage>(reason)), has(endpointUnavailable, reason)
                                                                             ? EndpointUnavailable
                                                                         : has(policy, reason)   ? PolicyViolation
                                                                         : has(protocol, reason) ? ProtocolError
                                                                                                 : InternalError)
            << reason;
}

}
}
