/*
 * Runs web requests against a local server and against files, while the tests drive the
 * application's frames by hand. An answer can arrive at any time, but a request is done only once
 * a frame has been stepped, so the tests alternate between short sleeps and steps. Tests that
 * redirect one of the global Folders put the previous value back at the end.
 */
#include "engine/web/WebRequest.h"

#include "WaitUntil.h"
#include "WebServer.h"
#include "base/Thread.h"
#include "engine/app/Application.h"
#include "engine/device/Folders.h"

#include <gtest/gtest.h>

namespace engine {
namespace {

using base::HttpRequest;

struct WebRequestTest : testing::Test {
    static void SetUpTestSuite() {
        // The second location answers without a Content-Length and without chunks, so the client
        // can't tell whether the text is complete. The third keeps a request pending for a minute.
        s_server = std::make_unique<WebServer>("location /hello { return 200 hello; }"
                                               "location /unmeasured { chunked_transfer_encoding off; echo hello; }"
                                               "location /asleep { echo_sleep 60; echo done; }");
    }
    static void TearDownTestSuite() { s_server.reset(); }

    // Request completion depends on frames, so waiting without stepping the application would
    // never end.
    void StepUntilDone(const WebRequest& request) {
        WaitUntil([&] { return request.IsDone(); },
                  [&] {
                      base::Thread::Sleep(std::chrono::milliseconds(1));
                      Application.Step(0.02);
                  });
    }

    // Shared by the tests of the suite, which saves starting a server for each of them. The
    // application below is created anew for each test.
    static inline std::unique_ptr<WebServer> s_server;
    engine::Application Application{{.IsHeadless = true}};
};

TEST_F(WebRequestTest, CompletesDuringAFrame) {
    const auto request = base::Make<WebRequest>(HttpRequest::Get(s_server->Url("/hello")));
    int completed = 0;
    request->EventCompleted += [&] { ++completed; };
    request->Wait();
    EXPECT_EQ(request->Response().Text(), "hello");
    // Wait() makes the response available, but the completion and its event are left to the next
    // frame.
    EXPECT_FALSE(request->IsDone());
    StepUntilDone(*request);
    EXPECT_EQ(completed, 1);
    EXPECT_EQ(request->Progress(), 1);
}

TEST_F(WebRequestTest, CanBeCancelledAndDropped) {
    auto request = base::Make<WebRequest>(HttpRequest::Get(s_server->Url("/asleep")));
    request->Cancel();
    // The server would take 60 seconds, so finishing earlier shows that the request doesn't wait
    // for the answer.
    StepUntilDone(*request);
    EXPECT_TRUE(request->Response().IsNetworkError());

    request = base::Make<WebRequest>(HttpRequest::Get(s_server->Url("/asleep")));
    request->EventCompleted += [] { ADD_FAILURE(); };
    // This drops the test's only reference. The frame after it would be the occasion for calling
    // the handler by mistake.
    request = nullptr;
    Application.Step(0.02);
}

/// The answer may be the login page of a hotel's network.
TEST_F(WebRequestTest, ARejectedAnswerIsNotCached) {
    const TempFolder folder;
    const auto previousFolder = std::exchange(Folders::PersistentData, folder.Path);
    const auto countCachedFiles = [&] {
        const std::filesystem::recursive_directory_iterator files(folder.Path);
        return std::ranges::count_if(files, [](const auto& file) {
            return file.is_regular_file() && file.path().extension() != ".new"; // a file that is still being written
        });
    };
    const auto get = [&](const std::string& version, const std::string& path = "/hello") {
        const auto request = base::Make<WebRequest>(HttpRequest::Get(s_server->Url(path)), version);
        StepUntilDone(*request);
        return request;
    };
    get("1");
    // The file may be written after the request is done, so its appearance has to be awaited.
    WaitUntil([&] { return countCachedFiles() > 0; });
    const auto cached = get("1");
    EXPECT_EQ(cached->Response().Text(), "hello");
    cached->RejectResponse();
    // Checked without waiting: rejecting has to remove the file before it returns.
    EXPECT_EQ(countCachedFiles(), 0);
    get("2")->RejectResponse();                                       // possibly before the answer was cached
    EXPECT_EQ(get("1", "/unmeasured")->Response().Text(), "hello\n"); // without a length, the answer may be incomplete
    // Gives a late write the time to show up, since there's no event to wait for when nothing
    // should happen.
    base::Thread::Sleep(std::chrono::milliseconds(20));
    EXPECT_EQ(countCachedFiles(), 0);
    Folders::PersistentData = previousFolder;
}

TEST_F(WebRequestTest, ReadsOnlyTheGamesOwnFiles) {
    const TempFolder content;
    // The temporary stream is closed at the end of this statement, so the text is on disk before
    // it is requested. The space in the name has to work without being encoded.
    std::ofstream(content / "a b") << "text";
    const auto previousFolder = std::exchange(Folders::Content, content.Path);
    const auto get = [&](const std::string& url) {
        const auto request = base::Make<WebRequest>(HttpRequest::Get(url));
        // Even a local file isn't reported as done before the first frame.
        EXPECT_FALSE(request->IsDone());
        StepUntilDone(*request);
        return request->Response();
    };
    const base::HttpResponse answer = get("file://" + content / "a b");
    EXPECT_EQ(answer.Code, 200);
    EXPECT_EQ(answer.Text(), "text");
    std::filesystem::create_symlink("/etc", content / "link");
    // These are an absolute path elsewhere, a way out through "..", one through a symbolic link, a
    // missing file, a path that merely begins with the same characters as the folder's, and no
    // path at all.
    for (const std::string& path :
         {std::string("/etc/hostname"), content / "../../etc/hostname", content / "link/hostname", content / "missing",
          content.Path + "x", std::string()}) {
        EXPECT_TRUE(get("file://" + path).IsNetworkError()) << path;
    }
    Folders::Content = previousFolder;
}

}
}
