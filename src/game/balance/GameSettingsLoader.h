#pragma once

#include "base/RecordJson.h"
#include "core/utils/IBalanceDesc.h"
#include "game/balance/BalanceRecords.h"

#include <concepts>
#include <filesystem>

// The balance is defined by designers: levels, costs, rewards and so on. Each record type has its own file, a JSON
// array, in the folder that GameSettingsUpdater keeps current.

namespace ZR_Core {

/// A record type that has its own file.
struct BalanceFileInfo {
    std::string (*FileName)();
    const base::ValueType& Record;     ///< for reading a record from JSON
    const base::RecordType& (*Type)(); ///< for creating and destroying records
};

/// The default file name, derived from the type name, such as "equipment_crafting_desc.json".
std::string BalanceFileNameOf(const std::type_info& type);

/// A type that declares `static constexpr const char* FileBaseName = "recipes"` is stored in "recipes.json".
template <std::derived_from<BX::Core::IBalanceDesc> T> std::string GetBalanceDescFileName() {
    if constexpr (requires { T::FileBaseName; })
        return T::FileBaseName + std::string(".json");
    else
        return BalanceFileNameOf(typeid(T));
}

template <class T>
requires base::RecordAccess::HasOwnDescription<T>
inline constexpr BalanceFileInfo BalanceFileInfoOf{GetBalanceDescFileName<T>, base::ValueTypeOf<T>,
                                                   base::RecordTypeOf<T>};

/// The records of a file. All of them stay alive as long as one is referenced. A single class for all record types
/// keeps compile times low.
class BalanceFile : public base::Object {
public:
    /// Creates `count` default records.
    explicit BalanceFile(const base::RecordType& type, int32_t count = 0);
    ~BalanceFile() override;

    template <class T> BalanceRecord<T> First() const { return {static_cast<const T*>(m_records[0]), this}; }
    template <class T, class Action> void ForEach(Action action) const {
        for (const void* record : m_records) action(BalanceRecord<T>(static_cast<const T*>(record), this));
    }
    template <class T> BalanceList<T> GetRecords() const {
        BalanceList<T> all;
        ForEach<T>([&all](const BalanceRecord<T>& record) { all.Add(record); });
        return all;
    }
    void* Add();

private:
    const base::RecordType& m_type;
    BXList<void*> m_records;
};

/// Provides the text of balance files.
struct IGameSettingsLoader {
    virtual ~IGameSettingsLoader() = default;
    virtual std::string ReadText(const std::filesystem::path& file) const = 0;

    /// Loads all records of the type, in file order. Errors include the file name.
    base::Ref<const BalanceFile> LoadDescs(const BalanceFileInfo& info, const std::filesystem::path& folder,
                                           const base::JsonStyle& style = {}) const;
};

/// Reads the files from disk.
struct GameSettingsLoader : IGameSettingsLoader {
    std::string ReadText(const std::filesystem::path& file) const override;
};

}
