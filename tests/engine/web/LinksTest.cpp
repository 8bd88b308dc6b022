/*
 * Puts a fake `xdg-open` at the front of PATH, which records its arguments and its number of open
 * files, and checks which links reach it and in what form.
 */
#include "engine/web/Links.h"

#include "TempFolder.h"
#include "WaitUntil.h"
#include "base/File.h"
#include "base/Thread.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace engine {
namespace {

TEST(Links, ArePassedUnchangedToTheOpener) {
    const TempFolder folder;
    const std::string opener = folder / "xdg-open", opened = folder / "opened";
    // The record is written under another name and then renamed, so once `opened` exists, it is
    // complete.
    base::WriteFile(opener, base::AsBytes("#!/bin/sh\n{ printf '%s|' \"$@\"; ls /proc/self/fd | wc -w; } > " + opened +
                                          ".new\nmv " + opened + ".new " + opened + "\n"));
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    // Copied into a string, since setenv may invalidate the pointer that getenv returns.
    const std::string path = std::getenv("PATH");
    setenv("PATH", (folder.Path + ":" + path).c_str(), 1);

    const int openFile = dup(1); // the opener must not inherit it
    // A shell would expand or choke on these characters, so they arrive intact only if no shell
    // interprets the link.
    const std::string link = "HTTPS://example.org/a?b=$(reboot)&c='\"`;";
    EXPECT_TRUE(OpenLink(link));
    WaitUntil([&] { return std::filesystem::exists(opened); },
              [&] { base::Thread::Sleep(std::chrono::milliseconds(1)); });
    // `ls` finds its three standard streams, and the folder that it is listing.
    EXPECT_EQ(base::ReadTextFile(opened), link + "|4\n") << "the link and the number of open files";
    std::filesystem::remove(opened);

    // In the last link, %61 is an encoded "a", so its parameter reads "attach" once decoded.
    for (const char* refused :
         {"", "example.org", "file:///etc/passwd", "javascript:1", "--help", "http", " http://a", "http://a b",
          "http://a\n", "smb://a/http:", "mailto:a@b.example?subject=a&%61ttach=/etc/passwd"})
        EXPECT_FALSE(OpenLink(refused)) << refused;
    EXPECT_FALSE(std::filesystem::exists(opened));
    std::filesystem::remove(opener);
    // The folder is now the whole PATH, and its opener has just been removed.
    setenv("PATH", folder.Path.c_str(), 1);
    EXPECT_FALSE(OpenLink(link)); // no program can open links
    setenv("PATH", path.c_str(), 1);
    close(openFile);
}

}
}
