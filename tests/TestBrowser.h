#pragma once

#include "TempFolder.h"
#include "base/File.h"
#include "base/HttpClient.h"

#include <cstdlib>

/// Replaces the player's browser. It records the pages that the program opens, and the test submits their forms.
class TestBrowser {
public:
    TestBrowser() {
        const std::string page = m_folder / "page";
        InstallScript("printf '%s' \"$1\" > " + page + ".new\nmv " + page + ".new " + page);
        setenv("PATH", (m_folder.Path + ":" + m_previousPath).c_str(), 1);
    }
    TestBrowser(const TestBrowser&) = delete;
    ~TestBrowser() { setenv("PATH", m_previousPath.c_str(), 1); }

    /// From now on, starting the browser fails.
    void FailOnStart() const { InstallScript("exit 4"); }
    /// From now on, no browser is installed.
    void Uninstall() const { setenv("PATH", m_folder.Path.c_str(), 1), std::filesystem::remove(m_folder / "xdg-open"); }
    /// Returns the address of the latest page that was opened since the last call, or an empty text.
    std::string PopPage() const {
        const std::string page = m_folder / "page";
        if (!std::filesystem::exists(page)) return "";
        std::string address = base::ReadTextFile(page);
        std::filesystem::remove(page);
        return address;
    }

    /// Submits the form of a page and follows the redirect back to the program. On a sign-in page, the field "person"
    /// selects who signs in. Without it, the player declines.
    static Duskel::Async::Task<base::HttpResponse> SubmitFormAsync(std::string page, base::HttpForm form) {
        auto request = base::HttpRequest::Post(std::move(page), form);
        request.RedirectLimit = 0;
        const auto answer = co_await base::HttpClient::SendAsync(std::move(request));
        const std::string* const redirect = answer.Headers.Find("Location");
        co_return redirect ? co_await base::HttpClient::SendAsync(base::HttpRequest::Get(*redirect)) : answer;
    }

private:
    void InstallScript(const std::string& script) const {
        const std::string opener = m_folder / "xdg-open";
        base::WriteFile(opener, base::AsBytes("#!/bin/sh\n" + script + "\n"));
        std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    }

    const TempFolder m_folder;
    const std::string m_previousPath = std::getenv("PATH");
};
