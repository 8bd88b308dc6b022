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

base::Bytes Load(const std::string& path) {
    return BX::Core::SingletonManual<ZR_Core::IEngineBridge>::Instance()->Resources().LoadBytes(path);
}

void Save(const std::string& path, const base::BinaryWriter& writer) {
    const std::filesystem::path file = std::filesystem::path(Pathes::ResourcesPath) / path;
    std::filesystem::create_directories(file.parent_path());
    base::WriteFile(file, writer.Written());
}

int32_t Checked(int32_t index, size_t count) {
    if (index < 0 || static_cast<size_t>(index) >= count)
        throw base::IndexOutOfRangeException(base::Format("{0} is none of {1}.", index, count));
    return index;
}

uint8_t AsByte(int64_t value) {
    if (value < 0 || value > std::numeric_limits<uint8_t>::max())
        throw base::OverflowException(base::Format("{0} doesn't fit in a byte.", value));
    return static_cast<uint8_t>(value);
}

pugi::xml_document LoadXml(const std::string& path) {
    const std::filesystem::path file = std::filesystem::path(Pathes::ConfigPath) / path;
    pugi::xml_document document;
    const std::string text = base::ReadTextFile(file);
    if (const pugi::xml_parse_result parsed = document.load_buffer(text.data(), text.size()); !parsed)
        throw base::FormatException(file.string() + ": " + parsed.description());
    return document;
}

pugi::xml_node Child(const pugi::xml_node& parent, const char* name) {
    const pugi::xml_node child = parent.child(name);
    if (!child) throw base::FormatException(std::string(parent.name()) + " has no " + name);
    return child;
}

}
