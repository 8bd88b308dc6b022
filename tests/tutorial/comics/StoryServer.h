#pragma once

#include "game/data/web/HttpUtils.h"
#include "servers/Gateway.h"
#include "servers/sites/ComicsSite.h"

/// An update server with the story archives in a folder. By default, these are the game's own.
class StoryServer {
public:
    explicit StoryServer(const std::filesystem::path& folder = "content/generated/comics")
        : StoryServer(GameServers::ComicsSite(folder)) {}
    explicit StoryServer(GameServers::Gateway::Site site)
        : m_server(GameServers::Gateway::Services(),
                   GameServers::Gateway::Sites{{GameServers::ComicsSite::Path, std::move(site)}}) {
        HTTP::Utils::UpdateServerUrl = m_server.Url() + "/support";
    }
    StoryServer(const StoryServer&) = delete;
    ~StoryServer() { HTTP::Utils::UpdateServerUrl = m_previousUrl; }

private:
    const std::string m_previousUrl = HTTP::Utils::UpdateServerUrl;
    const GameServers::Gateway m_server;
};
