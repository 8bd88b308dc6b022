#include "servers/sites/WebAssetsSite.h"

#include "async/TaskFunctions.h"
#include "base/File.h"
#include "base/Text.h"

namespace GameServers {

using Duskel::Async::Task;

/// The beginnings of paths, and their folders in the content.
static constexpr std::pair<std::string_view, const char*> Folders[] = {
    {"pages/", "server/pages"},
    {"fonts/", "resources/fonts"},
    {"kit/", "generated/resources/gui/kit"},
    {"portraits/", "generated/resources/gui/hud/battle_icons/log_default_avatars"},
    {"", "generated/resources/gui"},
};

static Task<base::HttpResponse> ReadAsync(std::filesystem::path file) {
    co_await Duskel::Async::OnThreadPool(Duskel::Async::Yield()); // other requests don't wait for the disk
    if (!is_regular_file(file)) co_return base::HttpResponse{.Code = 404};
    base::HttpResponse answer{.Code = 200, .Body = base::ReadFile(file)};
    // The last page of a sign-in uses these files too, but comes from the game, not from this server.
    answer.Headers.Add("Access-Control-Allow-Origin", "*");
    if (file.extension() == ".css") answer.Headers.Add("Content-Type", "text/css");
    co_return answer;
}

Task<base::HttpResponse> WebAssetsSite::operator()(const base::HttpRequest& request) const {
    const std::string_view path = std::string_view(request.Url).substr(std::string_view(Path).size());
    for (const auto& [name, folder] : Folders) {
        if (!path.starts_with(name)) continue;
        const std::string_view file = path.substr(name.size());
        if (file.find('/') != file.npos || file.starts_with('.')) break; // no files in subfolders or parent folders
        return ReadAsync(m_content / folder / file);
    }
    return base::HttpResponse{.Code = 404};
}

}
