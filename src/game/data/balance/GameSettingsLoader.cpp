#include "game/data/balance/GameSettingsLoader.h"

#include "base/Errors.h"
#include "base/File.h"
#include "game/data/util/TypeNames.h"

namespace ZR_Core {

std::string BalanceFileNameOf(const std::type_info& type) {
    const std::string name = base::TypeName(type);
    return Utils::ToLowerInvariantWithUnderscores(std::string_view(name).substr(name.rfind('.') + 1)) + ".json";
}

void IGameSettingsLoader::Parse(const std::filesystem::path& file,
                                const std::function<bool(std::string_view)>& parse) const {
    const std::string text = ReadText(file);
    try {
        if (parse(text)) return;
    } catch (...) {
        throw base::FormatException("Balance file '" + file.string() + "' can't be read.", std::current_exception());
    }
    throw base::ArgumentNullException("collection", "Balance file '" + file.string() + "' is empty.");
}

std::string GameSettingsLoader::ReadText(const std::filesystem::path& file) const { return base::ReadTextFile(file); }

}
