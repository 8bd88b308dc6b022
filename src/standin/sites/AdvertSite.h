#pragma once

#include "base/HttpMessage.h"

#include <filesystem>
#include <map>
#include <memory>

namespace StandIn {

/// A network of adverts, which shows those of the players' own world: "next" tells of one after the other, and their
/// pictures and sounds lie beside it.
class AdvertSite {
public:
    static constexpr char Path[] = "/outside/adverts/";

    /// Without pictures, as before the build has made them, there are no adverts.
    explicit AdvertSite(const std::filesystem::path& content);
    /// Answers a request, on the network thread.
    base::HttpResponse operator()(const base::HttpRequest& request) const;

private:
    struct Shelf;
    std::shared_ptr<Shelf> m_shelf; // of all copies
};

}
