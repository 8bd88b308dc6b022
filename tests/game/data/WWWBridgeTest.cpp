/*
 * Checks how a bridge repeats failed reads, moves on to other addresses and reports failures,
 * first with a fake and then with the real implementation on a local web server and a file. The
 * fake overrides only ReadBytesAsync, so the attempts, warnings and final messages under test come
 * from IWWWBridge. PopWarnings empties the log, so each check sees just the warnings since the
 * previous one.
 */
#include "game/data/web/WWWBridge.h"

#include "WebServer.h"
#include "async/TaskFunctions.h"
#include "base/Errors.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace ZR_Core::Utils {
namespace {

using base::Bytes;
using Duskel::Async::Task;
using testing::ElementsAre;
using testing::HasSubstr;

/// Fails as often as the URL says: "2" can be read at the third attempt.
struct FlakyBridge : IWWWBridge {
    // Counts the reads of each URL across calls, so a URL that has been read once keeps working
    // until the map is cleared. Mutable because the read method is const.
    mutable std::map<std::string, int> Attempts;

    Task<Bytes> ReadBytesAsync(std::string url, base::CancellationToken, OnProgress) const override {
        // For "2" the counts 0 and 1 fail and 2 succeeds. The URL must be a number, or std::stoi
        // throws.
        if (Attempts[url]++ < std::stoi(url)) throw base::IOException("no " + url);
        co_return base::ToBytes(base::AsBytes(url));
    }
};

struct WWWBridgeTest : testing::Test {
    /// Returns the new warnings, without the errors at their end.
    std::vector<std::string> PopWarnings() {
        std::vector<std::string> warnings;
        for (const auto& event : std::exchange(Log.Events(), {})) {
            const std::string text = event.RenderMessage("l"); // without quotes around the URLs
            // If a marker isn't found, substr gets npos as the length and keeps the whole text.
            warnings.push_back(text.substr(0, text.find(". Exc")).substr(0, text.find(", error")));
        }
        return warnings;
    }
    static Bytes Read(const IWWWBridge& bridge, std::vector<std::string> urls) {
        // Wait blocks until the task is done, and GetResult then returns the bytes or throws the
        // task's error.
        const Task<Bytes> bytes = bridge.ReadAllBytesAsync(std::move(urls), {});
        Duskel::Async::Wait(bytes);
        return bytes.GetResult();
    }
    // Returns an empty text if nothing was thrown.
    static std::string FailureOf(const std::function<void()>& read) {
        try {
            read();
            return "";
        } catch (const base::Exception& error) {
            return error.Message();
        }
    }

    Aldermoor::Logging::RecordedLog Log{Aldermoor::Logging::LogEventLevel::Warning};
    const base::Ref<FlakyBridge> Bridge = base::Make<FlakyBridge>();
};

TEST_F(WWWBridgeTest, TriesThreeTimes) {
    EXPECT_EQ(Bridge->ReadAllText("2"), "2");
    // The numbers count down the attempts that remain, so two failures leave two warnings.
    EXPECT_THAT(PopWarnings(), ElementsAre(HasSubstr("Read to 2 new attempt 2"), HasSubstr("Read to 2 new attempt 1")));
    EXPECT_EQ(FailureOf([&] { Bridge->ReadAllBytes("9"); }), "Read to 9 is failed. Exception: ");
    EXPECT_EQ(Bridge->Attempts["9"], 3);

    Bridge->Attempts.clear();
    // "1" needs a second attempt while "0" would work at once. Getting "1" shows that the attempts
    // at one address are used up before the next is tried.
    EXPECT_EQ(Bridge->ReadAllBytes(std::vector<std::string>{"8", "1", "0"}), Bytes{'1'});
    EXPECT_EQ(FailureOf([&] {
                  // "8" has failed three times already, and three more attempts make six, still
                  // short of the eight failures it needs.
                  Bridge->ReadAllBytes(std::vector<std::string>{"8", "9"});
              }),
              "ReadAllBytes to 8;9; is failed.");
}

TEST_F(WWWBridgeTest, TriesAllAddressesInOrder) {
    EXPECT_EQ(Read(*Bridge, {"9", "2"}), Bytes{'2'});
    // "9" fails at all three attempts and "2" at its first two, which makes five warnings.
    EXPECT_THAT(PopWarnings(), ElementsAre(HasSubstr("[9], attempts left: 2"), HasSubstr("[9], attempts left: 1"),
                                           HasSubstr("[9], attempts left: 0"), HasSubstr("[2], attempts left: 2"),
                                           HasSubstr("[2], attempts left: 1")));
    EXPECT_THAT(FailureOf([&] { Read(*Bridge, {"9"}); }),
                testing::AllOf(HasSubstr("ReadAsync failed. Error: "), HasSubstr("no 9")));
}

TEST_F(WWWBridgeTest, ReadsTheWebAndFiles) {
    // The server sends back the client version header of the request, or an empty body if there is
    // none.
    const WebServer server("location /version { return 200 \"$http_x_client_version\"; }");
    const auto bridge = base::Make<WWWBridgeImplementation>();
    EXPECT_EQ(bridge->ReadAllText(server.Url("/version")), "");
    WWWBridgeImplementation::GetClientVersion = [] { return 1234; };
    EXPECT_EQ(bridge->ReadAllText(server.Url("/version")), "1234");
    // The function is static, so it would otherwise stay set for later tests.
    WWWBridgeImplementation::GetClientVersion = nullptr;
    EXPECT_THAT(FailureOf([&] { Read(*bridge, {server.Url("/gone")}); }), HasSubstr("404"));
    // The same method reads a local file when it is given a path instead of a URL.
    EXPECT_THAT(bridge->ReadAllText(server.Certificate()), HasSubstr("BEGIN CERTIFICATE"));
}

}
}
