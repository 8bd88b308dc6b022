#include "standin/sites/AdvertSite.h"

#include "base/File.h"
#include "base/Json.h"
#include "base/Zip.h"
#include "core/utils/RandomUtils.h"

namespace StandIn {

struct AdvertSite::Shelf {
    std::vector<std::string> Adverts; // JSON
    size_t Next = 0;
    std::map<std::string, base::Bytes, std::less<>> Files;
};

AdvertSite::AdvertSite(const std::filesystem::path& content) : m_shelf(std::make_shared<Shelf>()) {
    const std::filesystem::path made = content / "generated/adverts";
    if (!is_directory(made)) return;
    for (base::PackedFile& file : base::ReadFolder(made)) m_shelf->Files[file.Name] = std::move(file.Content);
    const auto all =
        base::Json::Parse(base::ReadTextFile(content / "server/adverts.json"), base::JsonSource::HandWritten);
    for (const base::Json& advert : all.Items()) m_shelf->Adverts.push_back(advert.ToString());
    m_shelf->Next = size_t(BX::Core::RandomUtils::GetRandomNumber(0, int32_t(m_shelf->Adverts.size())));
}

base::HttpResponse AdvertSite::operator()(const base::HttpRequest& request) const {
    const std::string_view name = std::string_view(request.Url).substr(std::string_view(Path).size());
    if (name.substr(0, name.find('?')) == "next" && !m_shelf->Adverts.empty()) {
        const std::string& advert = m_shelf->Adverts[m_shelf->Next++ % m_shelf->Adverts.size()];
        return {.Code = 200, .Body = base::ToBytes(base::AsBytes(advert))};
    }
    const auto file = m_shelf->Files.find(name);
    return file == m_shelf->Files.end() ? base::HttpResponse{.Code = 404}
                                        : base::HttpResponse{.Code = 200, .Body = file->second};
}

}
