#pragma once

#include "base/RecordJson.h"
#include "core/utils/IBalanceDesc.h"
#include "game/balance/BalanceRecords.h"

#include <concepts>
#include <filesystem>

// The balance is what designers decide: levels, costs, rewards and so on. Each kind of record has a file of its own, a
// JSON array, in the folder that the download keeps up to date.

namespace ZR_Core {

/// A kind of record that has a file of its own.
struct BalanceKind {
    std::string (*FileName)();
    const base::ValueType& Record;
    const base::RecordType& (*Type)();
};

/// The name of a file without a name of its own comes from its type: "equipment_crafting_desc.json".
std::string BalanceFileNameOf(const std::type_info& type);

/// A kind that has `static constexpr const char* FileBaseName = "recipes"` lies in "recipes.json".
template <std::derived_from<BX::Core::IBalanceDesc> T> std::string GetBalanceDescFileName() {
    if constexpr (requires { T::FileBaseName; })
        return T::FileBaseName + std::string(".json");
    else
        return BalanceFileNameOf(typeid(T));
}

template <class T>
    requires base::RecordAccess::HasOwnDescription<T>
inline constexpr BalanceKind BalanceKindOf{GetBalanceDescFileName<T>, base::ValueTypeOf<T>, base::RecordTypeOf<T>};

/// The records of a file. They live together, as long as one of them is held. One class serves all kinds, which keeps
/// the balance quick to compile.
class BalanceFile : public base::Object {
public:
    /// With so many new records.
    explicit BalanceFile(const base::RecordType& type, int32_t count = 0);
    ~BalanceFile() override;

    template <class T> BalanceRecord<T> First() const { return {static_cast<const T*>(m_records[0]), this}; }
    template <class T, class Action> void ForEach(Action action) const {
        for (const void* record : m_records) action(BalanceRecord<T>(static_cast<const T*>(record), this));
    }
    template <class T> BalanceList<T> All() const {
        BalanceList<T> all;
        ForEach<T>([&all](const BalanceRecord<T>& record) { all.Add(record); });
        return all;
    }
    void* Add();

private:
    const base::RecordType& m_type;
    BXList<void*> m_records;
};

/// Where the texts of balance files come from.
struct IGameSettingsLoader {
    virtual ~IGameSettingsLoader() = default;
    virtual std::string ReadText(const std::filesystem::path& file) const = 0;

    /// Every record of the kind in the folder, in the order of the file. An error names the file.
    base::Ref<const BalanceFile> LoadDescs(const BalanceKind& kind, const std::filesystem::path& folder,
                                           const base::JsonStyle& style = {}) const;
};

/// Reads them from the disk.
struct GameSettingsLoader : IGameSettingsLoader {
    std::string ReadText(const std::filesystem::path& file) const override;
};

}
