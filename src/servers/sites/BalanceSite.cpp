/*
 * Reads a folder once, derives a version from its contents and keeps everything in one map by URL
 * path. Requests, ReadText and WriteTo all use this map, so clients, servers and battle hosts see
 * the same bytes.
 */
#include "servers/sites/BalanceSite.h"

#include "base/BinaryReader.h"
#include "base/File.h"
#include "base/Hex.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/CryptoUtils.h"
#include "game/balance/BalanceFolder.h"
#include "game/balance/GameSettingsUpdater.h"

namespace GameServers {

using BX::Core::CryptoUtils;

BalanceSite::BalanceSite(const std::filesystem::path& folder) {
    std::vector<base::PackedFile> files;
    for (const auto& file : std::filesystem::directory_iterator(folder))
        files.push_back({file.path().filename(), base::ReadFile(file)});
    // The order of a directory iterator is unspecified. Sorting makes equal files give equal lists
    // and so the same version.
    std::ranges::sort(files, {}, &base::PackedFile::Name);

    ZR_Core::GameSettingsUpdateInfo list;
    for (const auto& [name, content] : files)
        list.HashesByFileName.Add(name, base::ToHex(CryptoUtils::GetMD5(content)));
    // Hashed before Version is set, so the result depends only on the names and contents of the
    // files.
    const base::Bytes hash = CryptoUtils::GetMD5(base::AsBytes(JsonSerializer::ToJson(list)));
    // Never negative: -1 stands for a missing version.
    m_version = list.Version = base::BinaryReader(hash).Read<int32_t>() & INT32_MAX;

    const ZR_Core::DownloadSettings names;
    m_files[Path + names.CompressedFileName] = base::WriteZip(files);
    m_files[Path + names.UpdateInfoFileName] = base::ToBytes(base::AsBytes(JsonSerializer::ToJson(list)));
    // Moves the contents away, so this must come after the hashes and the archive, which still
    // read them.
    for (auto& [name, content] : files) m_files[Path + name] = std::move(content);
}

base::HttpResponse BalanceSite::operator()(const base::HttpRequest& request) const {
    const auto file = m_files.find(request.Url);
    return file == m_files.end() ? base::HttpResponse{.Code = 404}
                                 : base::HttpResponse{.Code = 200, .Body = file->second};
}

std::string BalanceSite::ReadText(const std::filesystem::path& file) const {
    // Only the file name counts; the folder in the argument is ignored.
    const auto found = m_files.find(Path + file.filename().string());
    if (found == m_files.end()) throw base::FileNotFoundException("Missing balance file '" + file.string() + "'.");
    return std::string(base::AsText(found->second));
}

void BalanceSite::WriteTo(const std::filesystem::path& folder) const {
    std::filesystem::create_directories(folder);
    // Also writes the archive and the list of hashes, since they are in the same map.
    for (const auto& [path, content] : m_files)
        base::WriteFile(folder / std::filesystem::path(path).filename(), content);
}

}
