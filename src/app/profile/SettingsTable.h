/*
 * Loads, saves and resets the fields of a group through a table, so that a new setting needs only
 * a field and a row. A row keeps the key, member pointer, default values and format behind a
 * virtual interface, and the table calls its rows in order. From there, the field's type selects
 * the storage call at compile time in settings::Read and settings::Write, which must agree on
 * every type. The table holds no current values and never changes, so one instance serves all
 * objects of a group.
 */
#pragma once

#include "base/DateTime.h"
#include "base/Guid.h"
#include "base/Text.h"
#include "core/serialization/JsonSerializer.h"
#include "core/storage/IStorage.h"

#include <memory>

// A group of the profile is a class with plain fields and a table that defines how each field is stored:
//
//     const SettingsTable<SoundSettings> Table{
//         {"MusicEnabled", &SoundSettings::MusicEnabled, {.Absent = true}},
//         {"MusicVolume", &SoundSettings::MusicVolume, {.Absent = 0.33f}},
//     };
//
// Bools, integers and floats are stored directly, enumerations as integers, 64-bit integers as strings, dates as
// "12/31/2026 23:59:59", lists and records as JSON. Values that can't be read are treated as missing.

/// The default values of a setting.
template <class T> struct SettingValues {
    T Absent{};       ///< used if no value is stored
    // Relies on being declared after Absent: {.Absent = true} also resets to true, while {.Reset =
    // -1} gives 0 for a missing integer and -1 after a reset.
    T Reset = Absent; ///< used after a reset of the group
    /// Used after a change of the account; if not set, the setting keeps its value.
    std::optional<T> ResetAccountData = {};
};

// Ticks only affects dates, and Secret only strings and values that are stored as JSON. Other
// combinations act like Default, so a secret must have one of those types.
enum class SettingFormat : uint8_t {
    Default,
    Ticks, ///< a date in full precision
    Secret ///< a password or key, which is only stored in the device's secure storage
};

namespace settings {
std::string ReadText(const BX::Core::IStorage& storage, const std::string& key, SettingFormat format);
void WriteText(BX::Core::IStorage& storage, const std::string& key, SettingFormat format, const std::string& text);
base::DateTime ReadDate(const BX::Core::IStorage& storage, const std::string& key, SettingFormat format,
                        const base::DateTime& absent);
void WriteDate(BX::Core::IStorage& storage, const std::string& key, SettingFormat format, const base::DateTime& date);

// Lets Write recognize optional fields, for which an empty text stands for "no value".
template <class T> constexpr bool IsOptional = false;
template <class T> constexpr bool IsOptional<std::optional<T>> = true;

// An empty text means that nothing was stored, so it isn't parsed. Malformed JSON gives the
// default too; other exceptions are left to SettingOf::Load.
template <class T> T ReadJson(const std::string& text, const T& absent) {
    if (text.empty()) return absent;
    try {
        return JsonSerializer::FromJson<T>(text);
    } catch (const base::FormatException&) {
        return absent;
    }
}

// Enumerations are stored by number, so their existing values must keep their numbers. A malformed
// 64-bit integer makes Parse throw, which SettingOf::Load handles. For a secret string, `absent`
// isn't used: the result is whatever the device's store returns.
template <class T>
T Read(const BX::Core::IStorage& storage, const std::string& key, SettingFormat format, const T& absent) {
    if constexpr (std::same_as<T, bool>)
        return storage.GetBool(key, absent);
    else if constexpr (std::same_as<T, float>)
        return storage.GetFloat(key, absent);
    else if constexpr (std::is_enum_v<T>)
        return static_cast<T>(storage.GetInt(key, static_cast<int32_t>(absent)));
    else if constexpr (std::same_as<T, int32_t>)
        return storage.GetInt(key, absent);
    else if constexpr (std::same_as<T, uint64_t>)
        return base::Parse<uint64_t>(storage.GetString(key, std::to_string(absent)));
    else if constexpr (std::same_as<T, base::Guid>)
        return storage.GetGuid(key, absent);
    else if constexpr (std::same_as<T, base::DateTime>)
        return ReadDate(storage, key, format, absent);
    else if constexpr (std::same_as<T, std::string>)
        return format == SettingFormat::Secret ? ReadText(storage, key, format) : storage.GetString(key, absent);
    else
        return ReadJson(ReadText(storage, key, format), absent);
}

// Each branch must store what the same branch of Read expects. An optional without a value is
// written as an empty text, which ReadJson turns into the row's Absent value when it is loaded.
template <class T>
void Write(BX::Core::IStorage& storage, const std::string& key, SettingFormat format, const T& value) {
    if constexpr (std::same_as<T, bool>)
        storage.SetBool(key, value);
    else if constexpr (std::same_as<T, float>)
        storage.SetFloat(key, value);
    else if constexpr (std::is_enum_v<T> || std::same_as<T, int32_t>)
        storage.SetInt(key, static_cast<int32_t>(value));
    else if constexpr (std::same_as<T, uint64_t>)
        storage.SetString(key, std::to_string(value));
    else if constexpr (std::same_as<T, base::Guid>)
        storage.SetGuid(key, value);
    else if constexpr (std::same_as<T, base::DateTime>)
        WriteDate(storage, key, format, value);
    else if constexpr (std::same_as<T, std::string>)
        WriteText(storage, key, format, value);
    else if constexpr (IsOptional<T>)
        WriteText(storage, key, format, value ? JsonSerializer::ToJson(*value) : "");
    else
        WriteText(storage, key, format, JsonSerializer::ToJson(value));
}
}

template <class Group> class SettingsTable {
public:
    class Row {
    public:
        // T is deduced from the member pointer alone; type_identity_t excludes `values` from the
        // deduction, so that a row can give them in plain braces. The constructor isn't explicit,
        // because the rows of a table are themselves written as braces.
        template <class T>
        Row(std::string key, T Group::*field, std::type_identity_t<SettingValues<T>> values = {},
            SettingFormat format = SettingFormat::Default)
            : m_setting(std::make_shared<SettingOf<T>>(std::move(key), field, std::move(values), format)) {}

    private:
        friend SettingsTable;
        // Hides the type of the field, so that rows for bools, dates and lists fit into one
        // vector.
        struct Setting {
            virtual ~Setting() = default;
            virtual void Load(Group& group, const BX::Core::IStorage& storage) const = 0;
            virtual void Save(const Group& group, BX::Core::IStorage& storage) const = 0;
            virtual void Reset(Group& group) const = 0;
            virtual void ResetAccountData(Group& group) const = 0;
        };
        template <class T> struct SettingOf final : Setting {
            SettingOf(std::string key, T Group::*field, SettingValues<T> values, SettingFormat format)
                : Key(std::move(key)), Field(field), Values(std::move(values)), Format(format) {}
            void Load(Group& group, const BX::Core::IStorage& storage) const override {
                try {
                    group.*Field = settings::Read(storage, Key, Format, Values.Absent);
                } catch (const base::Exception&) {
                    group.*Field = Values.Absent;
                }
            }
            void Save(const Group& group, BX::Core::IStorage& storage) const override {
                settings::Write(storage, Key, Format, group.*Field);
            }
            void Reset(Group& group) const override { group.*Field = Values.Reset; }
            void ResetAccountData(Group& group) const override {
                // An unset optional keeps the field, whereas an optional that holds an empty list
                // clears it.
                if (Values.ResetAccountData) group.*Field = *Values.ResetAccountData;
            }
            const std::string Key;
            T Group::*const Field;
            const SettingValues<T> Values;
            const SettingFormat Format;
        };
        // Shared because the elements of an initializer_list can only be copied, not moved, into
        // m_rows. The copies can use the same object, since it is constant.
        std::shared_ptr<const Setting> m_setting;
    };

    SettingsTable(std::initializer_list<Row> rows) : m_rows(rows) {}

    void Load(Group& group, const BX::Core::IStorage& storage) const {
        for (const Row& row : m_rows) row.m_setting->Load(group, storage);
    }
    // Secret rows go to the device's store at once. The others only reach `storage`, which the
    // caller must then save itself, as Profile::Save does.
    void Save(const Group& group, BX::Core::IStorage& storage) const {
        for (const Row& row : m_rows) row.m_setting->Save(group, storage);
    }
    void Reset(Group& group) const {
        for (const Row& row : m_rows) row.m_setting->Reset(group);
    }
    // Calls every row, but those without an account value do nothing, so preferences survive a
    // change of account.
    void ResetAccountData(Group& group) const {
        for (const Row& row : m_rows) row.m_setting->ResetAccountData(group);
    }

private:
    const std::vector<Row> m_rows;
};
