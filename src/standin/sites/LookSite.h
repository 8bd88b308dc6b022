#pragma once

#include "base/HttpMessage.h"

#include <filesystem>

namespace StandIn {

/// Serves the game's fonts, frames and portraits for web pages.
class LookSite {
public:
    static constexpr char Path[] = "/outside/look/";

    explicit LookSite(std::filesystem::path content) : m_content(std::move(content)) {}
    Duskel::Async::Task<base::HttpResponse> operator()(const base::HttpRequest& request) const;

private:
    std::filesystem::path m_content;
};

}
