/*
 * Loads the generated files and the list of adverts once and answers from memory. Copies of the
 * site share this content, including the position in the rotation.
 */
#include "servers/sites/AdvertSite.h"

#include "base/File.h"
#include "base/Json.h"
#include "base/Zip.h"
#include "core/utils/RandomUtils.h"

namespace GameServers {

struct AdvertSite::Content {
    std::vector<std::string> Adverts; // JSON
    size_t Next = 0;
    std::map<std::string, base::Bytes, std::less<>> Files;
};

AdvertSite::AdvertSite(const std::filesystem::path& contentFolder) : m_content(std::make_shared<Content>()) {
    const std::filesystem::path generated = contentFolder / "generated/adverts";
    // Leaves both collections empty. "next" is then looked up like a file name and answered with
    // 404.
    if (!is_directory(generated)) return;
    for (base::PackedFile& file : base::ReadFolder(generated)) m_content->Files[file.Name] = std::move(file.Content);
    const auto adverts =
        base::Json::Parse(base::ReadTextFile(contentFolder / "server/adverts.json"), base::JsonSource::HandWritten);
    for (const base::Json& advert : adverts.Items()) m_content->Adverts.push_back(advert.ToString());
    // Starts the rotation at a random advert. The modulo in operator() keeps any start in range.
    m_content->Next = size_t(BX::Core::RandomUtils::GetRandomNumber(0, int32_t(m_content->Adverts.size())));
}

base::HttpResponse AdvertSite::operator()(const base::HttpRequest& request) const {
    const std::string_view name = std::string_view(request.Url).substr(std::string_view(Path).size());
    if (name.substr(0, name.find('?')) == "next" && !m_content->Adverts.empty()) {
        // Next only counts up and the modulo wraps it: with 3 adverts and a start of 2, the
        // indexes are 2, 0, 1.
        const std::string& advert = m_content->Adverts[m_content->Next++ % m_content->Adverts.size()];
        return {.Code = 200, .Body = base::ToBytes(base::AsBytes(advert))};
    }
    const auto file = m_content->Files.find(name);
    return file == m_content->Files.end() ? base::HttpResponse{.Code = 404}
                                          : base::HttpResponse{.Code = 200, .Body = file->second};
}

}
