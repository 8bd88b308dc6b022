#pragma once

#include "base/HttpMessage.h"

#include <filesystem>
#include <map>
#include <memory>

namespace GameServers {

/// An advert network that shows adverts from the game's own world. The URL "next" returns one advert after the
/// other. Their pictures and sounds have URLs in the same folder.
class AdvertSite {
public:
    static constexpr char Path[] = "/outside/adverts/";

    /// There are no adverts until the build has generated their pictures.
    explicit AdvertSite(const std::filesystem::path& contentFolder);
    /// Answers a request, on the network thread.
    base::HttpResponse operator()(const base::HttpRequest& request) const;

private:
    struct Content;
    std::shared_ptr<Content> m_content; // shared by all copies
};

}
