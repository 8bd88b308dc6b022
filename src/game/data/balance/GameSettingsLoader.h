#pragma once

#include "core/collections/BXList.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/IBalanceDesc.h"

#include <concepts>
#include <filesystem>

// The balance is what designers decide: levels, costs, rewards and so on. Each kind of record has a file of its own, a
// JSON array, in the folder that the download keeps up to date.

namespace ZR_Core {

template <class T>
concept BalanceKind = std::derived_from<T, BX::Core::IBalanceDesc>;

/// The name of a file without a name of its own comes from its type: "equipment_crafting_desc.json".
std::string BalanceFileNameOf(const std::type_info& type);

/// A kind that has `static constexpr const char* FileBaseName = "recipes"` lies in "recipes.json".
template <BalanceKind T> std::string GetBalanceDescFileName() {
    if constexpr (requires { T::FileBaseName; })
        return T::FileBaseName + std::string(".json");
    else
        return BalanceFileNameOf(typeid(T));
}

/// Where the texts of balance files come from.
struct IGameSettingsLoader {
    virtual ~IGameSettingsLoader() = default;
    virtual std::string ReadText(const std::filesystem::path& file) const = 0;

    /// Every record of the kind in the folder, in the order of the file. An error names the file.
    template <BalanceKind T> BXList<T> LoadDescs(const std::filesystem::path& folder) const {
        BXList<T> records;
        Read(folder, GetBalanceDescFileName<T>(), base::ValueTypeOf<BXList<T>>, &records);
        return records;
    }

private:
    void Read(const std::filesystem::path& folder, const std::string& fileName, const base::ValueType& type,
              void* records) const;
};

/// Reads them from the disk.
struct GameSettingsLoader : IGameSettingsLoader {
    std::string ReadText(const std::filesystem::path& file) const override;
};

}
