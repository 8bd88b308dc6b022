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
        return std::string(T::FileBaseName) + ".json";
    else
        return BalanceFileNameOf(typeid(T));
}

/// Where the texts of balance files come from.
struct IGameSettingsLoader {
    virtual ~IGameSettingsLoader() = default;
    virtual std::string ReadText(const std::filesystem::path& file) const = 0;

    /// Every record of the kind in the folder, in the order of the file. An error names the file.
    template <BalanceKind T> BXList<T> LoadDescs(const std::filesystem::path& folder) const {
        const std::filesystem::path file = folder / GetBalanceDescFileName<T>();
        std::optional<BXList<T>> records;
        Parse(file, [&records](std::string_view text) {
            records = JsonSerializer::FromJson<std::optional<BXList<T>>>(text);
            return records.has_value();
        });
        return *std::move(records);
    }

private:
    /// `parse` answers false for a file that holds nothing.
    void Parse(const std::filesystem::path& file, const std::function<bool(std::string_view)>& parse) const;
};

/// Reads them from the disk.
struct GameSettingsLoader : IGameSettingsLoader {
    std::string ReadText(const std::filesystem::path& file) const override;
};

}
