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

/// A text that is shown with its tags. Any other text could come from players, whose tags stay letters.
struct TaggedText {
    std::string Text;
};

/// A value of any kind that a board is asked with: number, text, enumeration, record, list, object or function.
class MessageBoardArg {
public:
    MessageBoardArg() = default;
    template <class T>
    requires(!std::same_as<T, MessageBoardArg> && !std::same_as<T, MessageBoardArgs>) MessageBoardArg(const T& value)
        : m_value(ValueOf(value)), m_text(TextOf(value)) {
        if constexpr (IsRef<T>) m_object = base::Ref<const base::Object>(value.Owner());
    }

    /// What stands in a text of the board for it: the items of a list, one after the other, and nothing for functions.
    const std::string& Text() const noexcept { return m_text; }

    /// A number may have any type that it fits into, and an object may be asked for as any of its classes. Throws
    /// InvalidCastException for what is of another kind.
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
    /// Whether As<T>() gives it as it came.
    template <class T> bool Is() const { return std::any_cast<T>(&m_value); }

private:
    template <class T> static constexpr bool IsRef = false;
    template <class T> static constexpr bool IsRef<base::Ref<T>> = true;

    template <class T> static std::any ValueOf(const T& value) {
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
    template <class T> static std::string TextOf(const T& value) {
        if constexpr (std::same_as<T, std::nullptr_t>) // which a text could be made of
            return {};
        else if constexpr (std::same_as<T, TaggedText>)
            return value.Text;
        else if constexpr (std::convertible_to<const T&, std::string_view>)
            return Quote(value);
        else if constexpr (requires { base::ToText(value); })
            return base::ToText(value);
        else if constexpr (base::Described<T>)
            return Quote(base::RecordText(value));
        else if constexpr (std::ranges::range<const T>) {
            std::string text;
            for (const auto& item : value) text += (text.empty() ? "" : ", ") + TextOf(item);
            return text;
        } else
            return {};
    }
    static std::string Quote(std::string_view text);
    [[noreturn]] void ThrowInvalidCast(const std::type_info& wanted) const;

    std::any m_value; // none for a null pointer
    std::string m_text;
    base::Ref<const base::Object> m_object;
};

/// What a board is asked with, in order. The settings of its kind take what they know, and the rest fills the places
/// {0}, {1} and so on in its texts.
class MessageBoardArgs {
public:
    MessageBoardArgs() = default;
    MessageBoardArgs(std::initializer_list<MessageBoardArg> values) : m_values(values) {}

    size_t Count() const noexcept { return m_values.size(); }
    void Add(MessageBoardArg value) { m_values.push_back(std::move(value)); }
    // Both throw ArgumentOutOfRangeException where there is none, and InvalidCastException for another kind of value.
    template <class T> T At(size_t index) const { return ValueAt(index).As<T>(); }
    /// The first one, which goes.
    template <class T> T Take() {
        T value = At<T>(0);
        m_values.erase(m_values.begin());
        return value;
    }
    const MessageBoardArg& ValueAt(size_t index) const;
    /// Empty where there is none.
    std::string TextAt(size_t index) const { return index < Count() ? m_values[index].Text() : ""; }
    std::string Fill(std::string_view text) const;

private:
    std::vector<MessageBoardArg> m_values;
};

}

using BX::Core::Engine::UILegacy::MessageBoardArgs;
using BX::Core::Engine::UILegacy::TaggedText;
