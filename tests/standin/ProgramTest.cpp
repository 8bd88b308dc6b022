#include "../TempFolder.h"
#include "../net/connections/MainThread.h"
#include "base/HttpClient.h"
#include "net/websockets/WebSocketClient.h"
#include "standin/accounts/MasterServer.h"

#include <fstream>

#include <gmock/gmock.h>
#include <signal.h>
#include <stdio.h>
#include <sys/wait.h>

namespace StandIn {
namespace {

using testing::HasSubstr;
using testing::StartsWith;

/// Started by a shell, with all that it prints.
class Program {
public:
    explicit Program(const std::string& arguments, const std::string& after = "")
        : m_output(popen(("echo $$; " + Path() + " " + arguments + " 2>&1 " + after).c_str(), "r")) {
        m_shell = std::stoi(ReadLine());
    }
    Program(const Program&) = delete;
    ~Program() { pclose(m_output); }

    std::string ReadLine() {
        char line[300] = "";
        return fgets(line, sizeof line, m_output) ? line : "";
    }
    /// Whoever has started it ends, and doesn't say a word.
    void EndParent() const { kill(m_shell, SIGKILL); }
    /// Its process is a child of the shell.
    void Ask(int signal) const {
        std::ifstream children("/proc/" + std::to_string(m_shell) + "/task/" + std::to_string(m_shell) + "/children");
        pid_t child = 0;
        children >> child;
        kill(child, signal);
    }

private:
    static std::string Path() {
        return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "rimehold-servers";
    }
    FILE* const m_output;
    pid_t m_shell = 0;
};

struct ProgramTest : testing::Test, BX::Network::test::MainThread {
    int64_t CodeOf(const std::string& url) {
        const auto answer = base::HttpClient::SendAsync(base::HttpRequest::Get(url));
        RunUntil(answer);
        return answer.GetResult().Code;
    }
    const TempFolder Folder;
};

TEST_F(ProgramTest, ServesUntilItsParentEnds) {
    std::string url;
    for (const bool isAsked : {true, false, true}) {
        Program servers(Folder.Path, "; echo ended with $?");
        const std::string line = servers.ReadLine();
        ASSERT_THAT(line, StartsWith("http://127.0.0.1:"));
        if (url.empty()) url = line.substr(0, line.size() - 1);
        EXPECT_EQ(line, url + "\n"); // clients find them again
        EXPECT_EQ(CodeOf(url + "/metagame/countries/"), 200);

        const auto client = BX::Network::WebSockets::CreateWebSocketClientConnection({.Url = url + MasterServer::Path});
        RunUntil(client->ConnectAsync());
        isAsked ? servers.Ask(SIGTERM) : servers.EndParent();
        RunUntil([&] { return !client->Connected(); });
        EXPECT_EQ(servers.ReadLine(), isAsked ? "ended with 0\n" : "");
    }
}

TEST_F(ProgramTest, TellsWhyItCannotStart) {
    Program servers(Folder.Path);
    const std::string url = servers.ReadLine(), port = url.substr(url.rfind(':') + 1, 5);
    EXPECT_THAT(Program(Folder.Path).ReadLine(), HasSubstr("Other servers use"));
    EXPECT_THAT(Program(Folder / "other --port " + port).ReadLine(), HasSubstr("uses port " + port));
    EXPECT_THAT(Program(Folder / "other --content /nowhere").ReadLine(), HasSubstr("/nowhere"));
    EXPECT_THAT(Program("").ReadLine(), StartsWith("Usage: "));
    servers.EndParent();
}

}
}
