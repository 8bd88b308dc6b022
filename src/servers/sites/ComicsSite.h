#pragma once

#include "base/HttpMessage.h"

#include <filesystem>
#include <map>
#include <memory>

namespace GameServers {

/// Serves the archives of the comics: the files of a folder, which are read when this is created. The folder may be
/// missing.
class ComicsSite {
public:
    static constexpr char Path[] = "/support/static/comics/assetBundles/";

    explicit ComicsSite(const std::filesystem::path& folder);
    base::HttpResponse operator()(const base::HttpRequest& request) const;

private:
    std::shared_ptr<const std::map<std::string, base::Bytes>> m_files; // by path
};

}
