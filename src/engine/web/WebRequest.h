#pragma once

#include "base/HttpTransfer.h"
#include "engine/routine/Request.h"

#include <atomic>
#include <filesystem>
#include <mutex>
#include <optional>

namespace engine {

/// A web request of game code, on its way as soon as it exists:
///
///     const auto request = base::Make<engine::WebRequest>(base::HttpRequest::Get(url));
///     co_await request;                                                         // in a routine
///     if (request->Answer().IsNetworkError() || request->Answer().IsHttpError()) ...
///
/// An address "file://..." reads a file in the game's own folders, and a folder there as a ZIP file. Dropping the
/// request closes its connection.
class WebRequest final : public Request {
public:
    /// With a version, the answer is kept on the disk for the next who asks for that version of the address.
    explicit WebRequest(base::HttpRequest request, const std::string& version = {});

    /// The share of the answer that has come.
    float Progress() const override;
    /// Empty until the answer is there.
    const base::HttpResponse& Answer() const;
    /// The request ends without an answer, if none has come.
    void Cancel() noexcept;
    /// Blocks the main thread until the answer is there. The request still counts as done only when the frame says so.
    void Wait() const;
    /// The answer was no good, as the page of a hotel that wants a password: it isn't kept for the next.
    void RefuseAnswer() const;

private:
    struct Share : base::Object {
        std::atomic<float> Come = 0;
        std::mutex Keeping;
        bool IsRefused = false;
    };

    void ReadFile(const std::filesystem::path& path);
    void KeepAnswer() const;

    const base::Ref<Share> m_share = base::Make<Share>(); // the transfer may outlive this object for a moment
    base::HttpResponse m_answer;                          // of a file
    std::optional<base::HttpTransfer> m_transfer;
    std::filesystem::path m_keptFile; // none: the answer isn't kept
};

}
