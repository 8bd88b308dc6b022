#pragma once

#include "base/HttpMessage.h"

#include <filesystem>

namespace GameServers {

/// Serves what makes web pages look like the game: a style sheet, fonts, frames and portraits.
class WebAssetsSite {
public:
    static constexpr char Path[] = "/outside/look/";

    explicit WebAssetsSite(std::filesystem::path content) : m_content(std::move(content)) {}
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;

private:
    std::filesystem::path m_content;
};

}
