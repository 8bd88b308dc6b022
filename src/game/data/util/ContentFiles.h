#pragma once

#include "core/utils/Singleton.h"
#include "game/data/util/EngineServices.h"

#include <filesystem>
#include <vector>

namespace ZR_Core {

/// Provides content to programs without an engine, from files in folders. If several folders have a file, the first one
/// wins. Registered for the game logic as long as this object exists.
class ContentFiles : public IEngineBridge, private IEngineResources {
public:
    explicit ContentFiles(std::vector<std::filesystem::path> folders = {"content/resources",
                                                                        "content/generated/resources"})
        : m_folders(std::move(folders)) {}
    ContentFiles(const ContentFiles&) = delete;

    const IEngineResources& Resources() const override { return *this; }

private:
    /// Throws FileNotFoundException if the file doesn't exist.
    base::Bytes LoadBytes(const std::string& path) const override;
    std::string LoadText(const std::string& path) const override;
    /// Ignores the file extension.
    std::filesystem::path Find(const std::filesystem::path& path) const;

    const std::vector<std::filesystem::path> m_folders;
    BX::Core::Registered<IEngineBridge> m_registered{*this};
};

}
