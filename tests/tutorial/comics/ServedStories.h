#pragma once

#include "game/data/web/HttpUtils.h"
#include "standin/Gateway.h"
#include "standin/sites/ComicsSite.h"

/// An update server with the archives of a folder. The default are the game's own archives.
class ServedStories {
public:
    explicit ServedStories(const std::filesystem::path& folder = "content/generated/comics")
        : ServedStories(StandIn::ComicsSite(folder)) {}
    explicit ServedStories(StandIn::Gateway::Site site)
        : m_server(StandIn::Gateway::Services(),
                   StandIn::Gateway::Sites{{StandIn::ComicsSite::Path, std::move(site)}}) {
        HTTP::Utils::UpdateServerUrl = m_server.Url() + "/support";
    }
    ServedStories(const ServedStories&) = delete;
    ~ServedStories() { HTTP::Utils::UpdateServerUrl = m_urlBefore; }

private:
    const std::string m_urlBefore = HTTP::Utils::UpdateServerUrl;
    const StandIn::Gateway m_server;
};
