#pragma once

#include "base/HttpMessage.h"

#include <filesystem>

namespace GameServers {

/// Serves the style sheet, fonts, frames and portraits that make web pages look like the game.
class WebAssetsSite {
public:
    static constexpr char Path[] = "/outside/look/";

    explicit WebAssetsSite(std::filesystem::path content) : m_content(std::move(content)) {}
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;

private:
    std::filesystem::path m_content;
};

}
