#pragma once

#include "base/Format.h"
#include "base/Object.h"
#include "base/Record.h"

#include <any>
#include <initializer_list>
#include <ranges>
#include <vector>

namespace BX::Core::Engine::UILegacy {

class MessageBoardArgs;

/// A text argument whose tags are interpreted. In all other arguments, tags are shown as plain text, because the text
/// could come from a player.
struct TaggedText {
    std::string Text;
};

/// An argument of any type for a message board: number, text, enumeration, record, list, object or function.
class MessageBoardArg {
public:
    MessageBoardArg() = default;
    template <class T>
    requires(!std::same_as<T, MessageBoardArg> && !std::same_as<T, MessageBoardArgs>) MessageBoardArg(const T& value)
        : m_value(MakeStoredValue(value)), m_text(MakePlaceholderText(value)) {
        if constexpr (IsRef<T>) m_object = base::Ref<const base::Object>(value.Owner());
    }

    /// The text for placeholders. Lists are separated by commas, and functions are empty.
    const std::string& Text() const noexcept { return m_text; }

    /// Converts numbers if the value fits, and objects to any of their base classes. Throws InvalidCastException for
    /// other types.
    template <class T> T As() const {
        if (const T* exact = std::any_cast<T>(&m_value)) return *exact;
        if constexpr (std::integral<T> && !std::same_as<T, bool>)
            if (const auto* number = std::any_cast<int64_t>(&m_value); number && std::in_range<T>(*number))
                return T(*number);
        if constexpr (std::floating_point<T>) {
            if (const auto* number = std::any_cast<double>(&m_value)) return T(*number);
            if (const auto* number = std::any_cast<int64_t>(&m_value)) return T(*number);
        }
        if constexpr (IsRef<T>) {
            if (!m_value.has_value()) return nullptr;
            auto* const object = dynamic_cast<typename T::element_type*>(const_cast<base::Object*>(m_object.Get()));
            if (object) return T(object, m_object.Get());
        }
        ThrowInvalidCast(typeid(T));
    }
    /// True if the argument is stored as exactly this type: integers as int64_t, other numbers as double, and texts as
    /// std::string.
    template <class T> bool Is() const { return std::any_cast<T>(&m_value); }

private:
    template <class T> static constexpr bool IsRef = false;
    template <class T> static constexpr bool IsRef<base::Ref<T>> = true;

    template <class T> static std::any MakeStoredValue(const T& value) {
        if constexpr (std::same_as<T, std::nullptr_t>)
            return {};
        else if constexpr (IsRef<T>)
            return value ? std::any(value) : std::any();
        else if constexpr (std::same_as<T, TaggedText>)
            return value.Text;
        else if constexpr (std::convertible_to<const T&, std::string_view>)
            return std::string(std::string_view(value));
        else if constexpr (std::integral<T> && !std::same_as<T, bool>)
            return int64_t(value);
        else if constexpr (std::floating_point<T>)
            return double(value);
        else
            return value;
    }
    template <class T> static std::string MakePlaceholderText(const T& value) {
        if constexpr (std::same_as<T, std::nullptr_t>) // otherwise it would be converted to a text
            return {};
        else if constexpr (std::same_as<T, TaggedText>)
            return value.Text;
        else if constexpr (std::convertible_to<const T&, std::string_view>)
            return Escape(value);
        else if constexpr (requires { base::ToText(value); })
            return base::ToText(value);
        else if constexpr (base::Described<T>)
            return Escape(base::RecordText(value));
        else if constexpr (std::ranges::range<const T>) {
            std::string text;
            for (const auto& item : value) text += (text.empty() ? "" : ", ") + MakePlaceholderText(item);
            return text;
        } else
            return {};
    }
    static std::string Escape(std::string_view text);
    [[noreturn]] void ThrowInvalidCast(const std::type_info& type) const;

    std::any m_value; // empty for null pointers
    std::string m_text;
    base::Ref<const base::Object> m_object;
};

/// The arguments for a message board, in order. The settings class of the board removes the ones it needs, and the
/// others replace the placeholders {0}, {1} and so on in the texts.
class MessageBoardArgs {
public:
    MessageBoardArgs() = default;
    MessageBoardArgs(std::initializer_list<MessageBoardArg> values) : m_values(values) {}

    size_t Count() const noexcept { return m_values.size(); }
    void Add(MessageBoardArg value) { m_values.push_back(std::move(value)); }
    // These throw ArgumentOutOfRangeException if the argument doesn't exist, and InvalidCastException if it has another
    // type.
    template <class T> T At(size_t index) const { return ValueAt(index).As<T>(); }
    /// Removes the first argument and returns it.
    template <class T> T PopFirst() {
        T value = At<T>(0);
        m_values.erase(m_values.begin());
        return value;
    }
    const MessageBoardArg& ValueAt(size_t index) const;
    /// Empty if the argument doesn't exist.
    std::string TextAt(size_t index) const { return index < Count() ? m_values[index].Text() : ""; }
    std::string Fill(std::string_view text) const;

private:
    std::vector<MessageBoardArg> m_values;
};

}

using BX::Core::Engine::UILegacy::MessageBoardArgs;
using BX::Core::Engine::UILegacy::TaggedText;
