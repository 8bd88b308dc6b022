/*
 * Keeps the files of a folder in memory and answers requests whose URL matches a path exactly.
 */
#include "servers/sites/ComicsSite.h"

#include "base/Zip.h"

namespace GameServers {

ComicsSite::ComicsSite(const std::filesystem::path& folder) {
    std::map<std::string, base::Bytes> files;
    if (is_directory(folder))
        for (base::PackedFile& file : base::ReadFolder(folder)) files[Path + file.Name] = std::move(file.Content);
    // Copies of the site share this map, which can't change any more, so copying doesn't duplicate
    // the archives.
    m_files = std::make_shared<const std::map<std::string, base::Bytes>>(std::move(files));
}

base::HttpResponse ComicsSite::operator()(const base::HttpRequest& request) const {
    const auto file = m_files->find(request.Url);
    return file == m_files->end() ? base::HttpResponse{.Code = 404}
                                  : base::HttpResponse{.Code = 200, .Body = file->second};
}

}
