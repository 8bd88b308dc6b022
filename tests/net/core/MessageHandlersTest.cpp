/*
 * Tests the two ways to handle a message and the result that both return. CmdHandlerContainer
 * picks a handler class and runs a single one, while NetMessageHandlerContainer calls each
 * matching function that was added. In both, exceptions from handlers do not reach the caller but
 * are collected in a NetMessageHandleResult, whose errors ErrorsOf turns into texts for
 * comparison.
 */
#include "base/Describe.h"
#include "base/Wire.h"
#include "net/core/CmdHandler.h"
#include "net/core/NetExceptions.h"
#include "net/core/NetMessageHandlerContainer.h"

#include <gmock/gmock.h>

namespace BX::Network::test {
namespace {

using testing::ElementsAre;

struct CmdGreetDesc : CmdDesc {
    std::string Who;
    WIRE_RECORD(CmdGreetDesc)
};
DESCRIBE(CmdGreetDesc, Base<CmdDesc>, Who)
WIRE(CmdGreetDesc, Who)
MESSAGE(CmdGreetDesc, 110)

std::vector<std::string> s_greetings;

struct CmdGreet : CmdHandler<CmdGreetDesc> {
    // Runs before Execute. If it throws, Execute is skipped and the exception becomes an error of
    // the result.
    void Validate() override {
        if (Desc->Who.empty()) throw ValidateException("no name");
    }
    void Execute() override { s_greetings.push_back("hello " + Desc->Who); }
};
// Inherits the check but greets differently, so it would be noticed in s_greetings if it ran as
// well.
struct CmdGreetAgain : CmdGreet {
    void Execute() override { s_greetings.push_back("hello again " + Desc->Who); }
};

base::Ref<CmdGreetDesc> MakeGreeting(std::string who) {
    auto message = CmdDesc::Get<CmdGreetDesc>();
    message->Who = std::move(who);
    return message;
}

// Keeps the order of the errors, which the tests compare too.
std::vector<std::string> ErrorsOf(const NetMessageHandleResult& result) {
    std::vector<std::string> texts;
    for (const auto& error : result.Exceptions()) texts.push_back(base::ErrorMessage(error));
    return texts;
}

TEST(CmdHandlerContainer, RunsOnlyTheFirstHandlerOfAMessage) {
    // The list is shared by the tests in this process, so it has to be emptied first.
    s_greetings.clear();
    CmdHandlerContainer handlers;
    // With nothing registered the message is reported as not handled, which is not an error.
    EXPECT_FALSE(handlers.Handle(MakeGreeting("Ulf")).IsHandled());
    // The order matters: CmdGreet comes first and is the one that runs.
    handlers.Register<CmdGreet, CmdGreetAgain>();
    EXPECT_TRUE(handlers.Handle(MakeGreeting("Ulf")).IsHandled());
    EXPECT_THAT(ErrorsOf(handlers.Handle(MakeGreeting(""))), ElementsAre("no name"));
    // One entry from three messages: the first had no handler, and the last failed its check.
    EXPECT_THAT(s_greetings, ElementsAre("hello Ulf"));
}

struct GreetingReceiver : base::Object {
    // Appends without a separator, so a second call would show as "UlfUlf".
    void OnGreet(CmdGreetDesc& message) { GreetedNames += message.Who; }
    std::string GreetedNames;
};

TEST(NetMessageHandlerContainer, CallsAllHandlersAndCollectsTheirErrors) {
    NetMessageHandlerContainer container;
    // Makes a function that throws the given text. It serves as a handler and as a check below.
    const auto fail = [](const char* why) { return [why](CmdGreetDesc&) { throw base::Exception(why); }; };
    GreetingReceiver receiver;
    // The arguments are a check, the handler, and whether it is removed after its first message.
    container.TryAddGeneric<CmdGreetDesc>({}, fail("one"), /*oneOff*/ false);
    // The check throws, so the handler is not called, yet the registration is used up by this
    // message.
    container.TryAddGeneric<CmdGreetDesc>(fail("invalid"), Method<&GreetingReceiver::OnGreet>(&receiver),
                                          /*oneOff*/ true);
    container.TryAddGeneric<CmdGreetDesc>({}, Method<&GreetingReceiver::OnGreet>(&receiver), /*oneOff*/ false);

    NetMessageHandleResult result = container.Handle(*MakeGreeting("Ulf"));
    // The errors come in the order of registration, and a failing handler does not keep the later
    // ones from running.
    EXPECT_THAT(ErrorsOf(result), ElementsAre("one", "invalid"));
    // OnGreet was added twice, but the failed check stopped one of the calls.
    EXPECT_EQ(receiver.GreetedNames, "Ulf");
    result = container.Handle(*MakeGreeting("Eir"));
    EXPECT_THAT(ErrorsOf(result), ElementsAre("one"))
        << "the handler with the check was only registered for one message";
}

TEST(NetMessageHandlerContainer, HandlersAreComparedByValue) {
    NetMessageHandlerContainer container;
    auto receiver = base::Make<GreetingReceiver>();
    // Builds a new handler on each call, so the container can't recognize it by identity, just by
    // receiver and method.
    const auto makeHandler = [&] { return Method<&GreetingReceiver::OnGreet>(receiver.Get()); };
    EXPECT_TRUE(container.TryAddGeneric<CmdGreetDesc>({}, makeHandler(), /*oneOff*/ false));
    EXPECT_FALSE(container.TryAddGeneric<CmdGreetDesc>({}, makeHandler(), /*oneOff*/ false));
    // Whether a handler is one-off is part of the comparison, so this one is not a duplicate of
    // the first.
    EXPECT_TRUE(container.TryAddGeneric<CmdGreetDesc>({}, makeHandler(), /*oneOff*/ true));
    EXPECT_TRUE(container.TryRemoveGeneric<CmdGreetDesc>({}, makeHandler(), /*oneOff*/ true));
    EXPECT_FALSE(container.TryRemoveGeneric<CmdGreetDesc>({}, makeHandler(), /*oneOff*/ true));
    // Removing the one-off handler has left the lasting one in place.
    EXPECT_TRUE(container.Handle(*MakeGreeting("Ulf")).IsHandled());
    // This was the last strong reference. The container does not keep receivers alive, and it
    // skips those that are gone.
    receiver = nullptr;
    EXPECT_FALSE(container.Handle(*MakeGreeting("Ulf")).IsHandled()) << "the receiver no longer exists";
}

TEST(NetMessageHandlerContainer, AOneOffHandlerIsCalledOnceForSimultaneousMessages) {
    NetMessageHandlerContainer container;
    // Atomic, because the handler could run on several of the threads if the container failed to
    // prevent it.
    std::atomic<int> calls = 0;
    container.TryAddGeneric<CmdGreetDesc>(
        {}, [&](CmdGreetDesc&) { ++calls; }, /*oneOff*/ true);
    std::vector<std::thread> threads;
    for (int i = 0; i < 4; ++i) threads.emplace_back([&] { container.Handle(*MakeGreeting("Ulf")); });
    // All threads must be done before the count is read, or a late second call would be missed.
    for (std::thread& thread : threads) thread.join();
    EXPECT_EQ(calls, 1);
}

TEST(NetMessageHandleResult, AddsUp) {
    const auto& handled = NetMessageHandleResult::Handled;
    const auto& notHandled = NetMessageHandleResult::NotHandled;
    // Takes the left side by value, so += changes a copy and not the shared constants.
    const auto sum = [](NetMessageHandleResult a, const NetMessageHandleResult& b) { return a += b; };
    EXPECT_TRUE(sum(notHandled, handled).IsHandled());
    EXPECT_FALSE(sum(notHandled, notHandled).IsHandled());

    const auto error = [](const char* why) { return std::make_exception_ptr(base::Exception(why)); };
    // An exception that bundles two others is unpacked, so the result lists "one" and "two" and
    // not the bundle.
    const auto two =
        NetMessageHandleResult::Failed(std::make_exception_ptr(AggregateException({error("one"), error("two")})));
    // Adding keeps the errors of the left side in front: "one" and "two" from the first sum, then
    // "three".
    EXPECT_THAT(ErrorsOf(sum(sum(handled, two), NetMessageHandleResult::Failed(error("three")))),
                ElementsAre("one", "two", "three"));
}

}
}
