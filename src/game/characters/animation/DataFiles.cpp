/*
 * Builds the paths of character files, loads and saves their content, and checks the numbers that
 * go into or come out of them. Loading goes through the engine's resources, while saving writes
 * directly to the resources folder on disk.
 */
#include "game/characters/animation/DataFiles.h"

#include "base/File.h"
#include "core/utils/Singleton.h"
#include "game/data/util/EngineServices.h"
#include "game/data/util/Pathes.h"

#include <limits>

using ZR_Core::PlatformUtils::Pathes;

namespace DataFiles {

std::string PathOf(CharacterViewType type, std::string_view file) {
    return "characters/" + base::ToLower(base::EnumText(type)) + "/" + std::string(file);
}

std::string XmlPathOf(CharacterViewType type, std::string_view file) {
    return (std::filesystem::path(Pathes::ConfigPath) / PathOf(type, file)).string();
}

base::Bytes Load(const std::string& path) {
    return BX::Core::SingletonManual<ZR_Core::IEngineBridge>::Instance()->Resources().LoadBytes(path);
}

void Save(const std::string& path, const base::BinaryWriter& writer) {
    const std::filesystem::path file = std::filesystem::path(Pathes::ResourcesPath) / path;
    // The folder of a character may not exist yet, and writing a file doesn't create it.
    std::filesystem::create_directories(file.parent_path());
    base::WriteFile(file, writer.Written());
}

int32_t Checked(int32_t index, size_t count) {
    // With a count of 3, the indices 0 to 2 pass, while -1 and 3 throw.
    if (index < 0 || static_cast<size_t>(index) >= count)
        throw base::IndexOutOfRangeException(base::Format("Index {0} is out of range: there are {1}.", index, count));
    return index;
}

uint8_t AsByte(int64_t value) {
    // 255 still fits; 256 and -1 throw instead of being cut to another value.
    if (value < 0 || value > std::numeric_limits<uint8_t>::max())
        throw base::OverflowException(base::Format("{0} doesn't fit in a byte.", value));
    return static_cast<uint8_t>(value);
}

base::XmlElement LoadXml(const std::string& path) {
    try {
        return base::XmlElement::Parse(base::ReadTextFile(path));
    } catch (const base::FormatException& error) {
        // The parser doesn't know the file, so its path is put in front of the message.
        throw base::FormatException(path + ": " + error.what());
    }
}

}
