/*
 * Loads balance records from JSON files. LoadDescs picks the file name by record type and passes
 * its list to Read, which gets the text from the virtual ReadText and parses it into that list.
 */
#include "game/data/balance/GameSettingsLoader.h"

#include "base/Errors.h"
#include "base/File.h"
#include "game/data/util/TypeNames.h"

namespace ZR_Core {

std::string BalanceFileNameOf(const std::type_info& type) {
    const std::string name = base::TypeName(type);
    // Without a dot, rfind returns npos, and adding 1 wraps to 0, so the whole name is kept.
    return Utils::ToLowerInvariantWithUnderscores(std::string_view(name).substr(name.rfind('.') + 1)) + ".json";
}

void IGameSettingsLoader::Read(const std::filesystem::path& folder, const std::string& fileName,
                               const base::ValueType& type, void* records) const {
    const std::filesystem::path file = folder / fileName;
    const std::string text = ReadText(file);
    try {
        const base::JsonStyle& style = JsonSerializer::SerializerSettings(JsonSettingsType::Default);
        if (base::ReadJson(text, type, records, style, base::JsonSource::Machine)) return;
    } catch (...) {
        // The original exception is nested so that its cause stays available beside the file name.
        throw base::FormatException("Balance file '" + file.string() + "' can't be read.", std::current_exception());
    }
    throw base::ArgumentNullException("collection", "Balance file '" + file.string() + "' is empty.");
}

std::string GameSettingsLoader::ReadText(const std::filesystem::path& file) const { return base::ReadTextFile(file); }

}
