/*
 * Reads a JSON array of balance records into one object that owns them, without knowing their C++
 * type. A record type description supplies size, creation and destruction, and a value type
 * description tells the JSON reader how to fill each record. The loader gets the text from a
 * virtual method, so another source can replace the disk.
 */
#include "game/balance/GameSettingsLoader.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/RecordType.h"
#include "game/data/util/TypeNames.h"

namespace ZR_Core {

std::string BalanceFileNameOf(const std::type_info& type) {
    const std::string name = base::TypeName(type);
    // Without a dot, rfind gives npos, and npos + 1 wraps to 0, so the whole name is used.
    return Utils::ToLowerInvariantWithUnderscores(std::string_view(name).substr(name.rfind('.') + 1)) + ".json";
}

BalanceFile::BalanceFile(const base::RecordType& type, int32_t count) : m_type(type) {
    while (count-- > 0) Add();
}

// Add constructs each record in raw memory, so destroying it and freeing that memory are separate
// steps, in this order.
BalanceFile::~BalanceFile() {
    for (void* record : m_records) {
        m_type.Traits().Destroy(record);
        operator delete(record);
    }
}

void* BalanceFile::Add() {
    void* record = operator new(m_type.Traits().Size);
    m_type.Traits().Create(record);
    return m_records.Add(record);
}

namespace {
/// Lets the JSON reader fill a balance file like a list.
constexpr base::ContainerAccess RecordsAccess{
    .Clear = [](void*) {}, // the file is always empty at this point
    .Add = [](void* file, void* context,
              base::ContainerAccess::Fill fill) { fill(context, nullptr, static_cast<BalanceFile*>(file)->Add()); },
};
}

base::Ref<const BalanceFile> IGameSettingsLoader::LoadDescs(const BalanceFileInfo& info,
                                                            const std::filesystem::path& folder,
                                                            const base::JsonStyle& style) const {
    const std::filesystem::path path = folder / info.FileName();
    const std::string text = ReadText(path);
    const auto file = base::Make<BalanceFile>(info.Type());
    // Item describes one array element; Container makes the reader call Add for each, which
    // creates a default record to fill.
    const base::ValueType records{.Kind = base::ValueKind::List, .Item = &info.Record, .Container = &RecordsAccess};
    try {
        if (base::ReadJson(text, records, file.Get(), style, base::JsonSource::Machine)) return file;
    } catch (...) {
        throw base::FormatException("Balance file '" + path.string() + "' can't be read.", std::current_exception());
    }
    // Reached when ReadJson returns false instead of throwing.
    throw base::ArgumentNullException("collection", "Balance file '" + path.string() + "' is empty.");
}

std::string GameSettingsLoader::ReadText(const std::filesystem::path& file) const { return base::ReadTextFile(file); }

}
