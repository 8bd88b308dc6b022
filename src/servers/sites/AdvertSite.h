#pragma once

#include "base/HttpMessage.h"

#include <filesystem>
#include <map>
#include <memory>

namespace GameServers {

/// An advert network that shows adverts from the game's own world. "next" returns one after the other. The URLs of
/// their pictures and sounds are in the same folder as "next".
class AdvertSite {
public:
    static constexpr char Path[] = "/outside/adverts/";

    /// There are no adverts until the build has generated their pictures.
    explicit AdvertSite(const std::filesystem::path& content);
    /// Answers a request, on the network thread.
    base::HttpResponse operator()(const base::HttpRequest& request) const;

private:
    struct Content;
    std::shared_ptr<Content> m_content; // shared by all copies
};

}
