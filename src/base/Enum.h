#pragma once

#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Enumerations that know the names of their values. Values and names come from the same list:
//
//   ENUM(PanelState, int32_t, Show, Showing, Hide = 5)         at namespace scope
//   INNER_ENUM(Side, uint8_t, Left, Right)                     inside a class
//   FLAGS(Service, int32_t, None = 0, Mail = 1, Chat = 2)      a set such as "Mail, Chat", with | & ~ and HasAnyFlag
//   INNER_FLAGS(...)                                           a set inside a class
//
// If two names have the same value, the first is written and both can be read. A value can be a decimal or hexadecimal
// number, or earlier names and numbers combined with | or <<.
//
// If adding a value would recompile half of the program, put the values into a separate header, since most code needs
// only the name of the enumeration:
//
//   ENUM_WITHOUT_VALUES(EffectType, int32_t)                   in the header that everything includes
//   ENUM_VALUES(EffectType, int32_t, None = -1, Stun, Heal)    in the header for code that uses the values
//   ENUM_NAMES(EffectType)                                     in a source file
//
// For sets, use FLAGS_VALUES and FLAGS_NAMES instead.
#define ENUM(Name, Type, ...) BASE_ENUM(inline, Name, Type, false, __VA_ARGS__)
#define INNER_ENUM(Name, Type, ...) BASE_ENUM(friend, Name, Type, false, __VA_ARGS__)
#define FLAGS(Name, Type, ...)                                                                                         \
    BASE_ENUM(inline, Name, Type, true, __VA_ARGS__)                                                                   \
    BASE_FLAG_OPERATORS(inline, Name, Type)
#define INNER_FLAGS(Name, Type, ...)                                                                                   \
    BASE_ENUM(friend, Name, Type, true, __VA_ARGS__)                                                                   \
    BASE_FLAG_OPERATORS(friend, Name, Type)

#define ENUM_WITHOUT_VALUES(Name, Type)                                                                                \
    enum class Name : Type;                                                                                            \
    const base::EnumInfo& EnumInfoOf(Name);
#define ENUM_VALUES(Name, Type, ...)                                                                                   \
    enum class Name : Type { __VA_ARGS__ };                                                                            \
    inline constexpr char ValuesOf##Name[] = #__VA_ARGS__;
#define ENUM_NAMES(Name)                                                                                               \
    const base::EnumInfo& EnumInfoOf(Name) BASE_ENUM_INFO(Name, std::underlying_type_t<Name>, false, ValuesOf##Name)
#define FLAGS_VALUES(Name, Type, ...)                                                                                  \
    ENUM_VALUES(Name, Type, __VA_ARGS__)                                                                               \
    BASE_FLAG_OPERATORS(inline, Name, Type)
#define FLAGS_NAMES(Name)                                                                                              \
    const base::EnumInfo& EnumInfoOf(Name) BASE_ENUM_INFO(Name, std::underlying_type_t<Name>, true, ValuesOf##Name)

// The names are parsed on first use, so including a header with enumerations costs almost nothing. They are never
// destroyed, since other threads may still write to the log while the process exits.
#define BASE_ENUM(Scope, Name, Type, IsFlags, ...)                                                                     \
    enum class Name : Type { __VA_ARGS__ };                                                                            \
    [[maybe_unused]] Scope const base::EnumInfo& EnumInfoOf(Name) BASE_ENUM_INFO(Name, Type, IsFlags, #__VA_ARGS__)
#define BASE_ENUM_INFO(Name, Type, IsFlags, text)                                                                      \
    {                                                                                                                  \
        [[clang::no_destroy]] static const base::EnumInfo info(#Name, text, sizeof(Type), Type(-1) < Type(0),          \
                                                               IsFlags);                                               \
        return info;                                                                                                   \
    }
#define BASE_FLAG_OPERATORS(Scope, Name, Type)                                                                         \
    [[maybe_unused]] Scope constexpr Name operator|(Name a, Name b) { return Name(Type(a) | Type(b)); }                \
    [[maybe_unused]] Scope constexpr Name operator&(Name a, Name b) { return Name(Type(a) & Type(b)); }                \
    [[maybe_unused]] Scope constexpr Name operator~(Name a) { return Name(~Type(a)); }                                 \
    [[maybe_unused]] Scope constexpr Name& operator|=(Name& a, Name b) { return a = a | b; }                           \
    [[maybe_unused]] Scope constexpr Name& operator&=(Name& a, Name b) { return a = a & b; }                           \
    [[maybe_unused]] Scope constexpr bool HasAnyFlag(Name set, Name flags) { return Type(set & flags) != 0; }

namespace base {

/// The values of one enumeration, as 64-bit numbers, and their names.
class EnumInfo {
public:
    struct Entry {
        std::string_view Name;
        int64_t Value;
    };

    /// `text` is the text between the braces of the enumeration. It must have static lifetime.
    EnumInfo(const char* name, const char* text, size_t size, bool isSigned, bool isFlags);

    std::string_view Name() const noexcept { return m_name; }
    /// In order of declaration, including several names for one value.
    const std::vector<Entry>& Entries() const noexcept { return m_entries; }

    int64_t Load(const void* value) const noexcept;
    void Store(int64_t number, void* value) const noexcept { std::memcpy(value, &number, m_size); }

    /// Empty if the value has no name.
    std::string_view NameOf(int64_t value) const noexcept;
    /// The name; for a set, its names as "A, B"; otherwise the decimal number.
    std::string TextOf(int64_t value) const;
    /// Reads a name, several names separated by commas, or a decimal number. Case-sensitive.
    std::optional<int64_t> Parse(std::string_view text) const;

private:
    std::optional<int64_t> ValueOf(std::string_view name) const noexcept;
    std::optional<int64_t> ParseNumber(std::string_view text) const;
    int64_t Evaluate(std::string_view expression) const;
    std::optional<int64_t> EvaluateOperand(std::string_view text) const;

    std::string_view m_name;
    uint8_t m_size;
    bool m_isSigned;
    bool m_isFlags;
    std::vector<Entry> m_entries;
    std::vector<Entry> m_byValue; // one name for each value
    std::vector<Entry> m_byName;
};

template <class E>
concept NamedEnum = std::is_enum_v<E> && requires(E value) {
    EnumInfoOf(value);
};

/// Empty if the value has no name.
template <NamedEnum E> std::string_view EnumName(E value) {
    return EnumInfoOf(value).NameOf(static_cast<int64_t>(value));
}
/// The name; for a set, its names as "A, B"; otherwise the decimal number.
template <NamedEnum E> std::string EnumText(E value) { return EnumInfoOf(value).TextOf(static_cast<int64_t>(value)); }

template <NamedEnum E> std::optional<E> TryParseEnum(std::string_view text) {
    const std::optional<int64_t> value = EnumInfoOf(E{}).Parse(text);
    return value ? std::optional(static_cast<E>(*value)) : std::nullopt;
}
[[noreturn]] void ThrowNoSuchName(const EnumInfo& info, std::string_view text);
/// Throws ArgumentException if the text isn't a valid value.
template <NamedEnum E> E ParseEnum(std::string_view text) {
    const std::optional<E> value = TryParseEnum<E>(text);
    if (!value) ThrowNoSuchName(EnumInfoOf(E{}), text);
    return *value;
}

/// Each distinct value, in order of declaration.
template <NamedEnum E> std::vector<E> EnumValues() {
    std::vector<E> values;
    for (const auto& [name, value] : EnumInfoOf(E{}).Entries())
        if (EnumInfoOf(E{}).NameOf(value) == name) values.push_back(static_cast<E>(value));
    return values;
}

}
