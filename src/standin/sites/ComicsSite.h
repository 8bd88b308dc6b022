#pragma once

#include "base/HttpMessage.h"

#include <filesystem>
#include <map>
#include <memory>

namespace StandIn {

/// The archives of the drawn stories: the files of a folder, which may be missing, as they are when this begins.
class ComicsSite {
public:
    static constexpr char Path[] = "/support/static/comics/assetBundles/";

    explicit ComicsSite(const std::filesystem::path& folder);
    base::HttpResponse operator()(const base::HttpRequest& request) const;

private:
    std::shared_ptr<const std::map<std::string, base::Bytes>> m_files; // by their paths
};

}
