#pragma once

#include "base/BinaryWriter.h"
#include "base/Enum.h"
#include "base/Object.h"
#include "base/Record.h"

#include <memory>
#include <optional>
#include <typeinfo>

// Type information about members, for code that doesn't know their class.

namespace base {

class DateTime;
class Decimal;
class Json;

ENUM(ValueKind, uint8_t, Bool, Int8, UInt8, Int16, UInt16, Int32, UInt32, Int64, UInt64, Float, Double, Decimal, Text,
     Bytes, DateTime, AsText, Json, Enum, Record, Holder, Reference, List, Dictionary)

/// A value that is written as text: an identifier, a duration, an address, or a reference by name.
struct TextAccess {
    std::string (*Write)(const void* value);
    void (*Parse)(std::string_view text, void* value);
    void (*Copy)(const void* from, void* to);
    bool (*AreEqual)(const void* a, const void* b);
};

/// An optional, or a pointer that keeps its object alive: a Ref, shared_ptr or unique_ptr.
struct HolderAccess {
    void* (*Get)(const void* holder);          // null if it is empty
    void* (*Make)(void* holder);               // creates a new value; null if the class can't be created
    void (*Reset)(void* holder);               // makes it empty
    void (*Share)(void* to, const void* from); // null for an optional or unique_ptr, whose value is copied
};

/// A reference to an object: a Weak or a Ref.
struct ReferenceAccess {
    const std::type_info& Class;
    bool KeepsAlive;                             // true for a Ref
    const Object* (*Get)(const void* reference); // null if there is no object or it has expired
    /// Returns false if the object has the wrong class. The owner is the object itself, or the object that it is a part
    /// of.
    bool (*Set)(void* reference, const Object* object, const Object* owner);
};

/// A list, set or dictionary.
struct ContainerAccess {
    using Visitor = void (*)(void* context, const void* key, const void* item);
    using Fill = void (*)(void* context, void* key, void* item);

    size_t (*Count)(const void* container);
    void (*Clear)(void* container);
    void (*Each)(const void* container, void* context, Visitor visitor);
    void (*Add)(void* container, void* context, Fill fill); // the key is null if the container has no keys
};

struct ValueType {
    ValueKind Kind;
    uint32_t Size;
    const std::type_info* Info;
    const EnumInfo& (*Enum)() = nullptr;
    AnyRecord (*Record)(const void* value) = nullptr;
    const ValueType* Item = nullptr; // of a holder, list or dictionary
    const ValueType* Key = nullptr;  // of a dictionary
    const TextAccess* Text = nullptr;
    const HolderAccess* Holder = nullptr;
    const ReferenceAccess* Reference = nullptr; // also set for a Ref, which is a holder as well
    const ContainerAccess* Container = nullptr;

    /// Calls visit(const void* key, const void* item) for each item of a container.
    template <class F> void Each(const void* container, F visit) const {
        Container->Each(container, &visit,
                        [](void* f, const void* key, const void* item) { (*static_cast<F*>(f))(key, item); });
    }
    /// Adds an item and calls fill(void* key, void* item) to set it.
    template <class F> void Add(void* container, F fill) const {
        Container->Add(container, &fill, [](void* f, void* key, void* item) { (*static_cast<F*>(f))(key, item); });
    }
};

template <class V> const V& ValueAs(const void* value) { return *static_cast<const V*>(value); }

/// Calls use(T& number) if the value is a bool or number; otherwise returns false.
template <class F> bool UseNumber(ValueKind kind, void* value, F use) {
    switch (kind) {
    case ValueKind::Bool: return use(*static_cast<bool*>(value)), true;
    case ValueKind::Int8: return use(*static_cast<int8_t*>(value)), true;
    case ValueKind::UInt8: return use(*static_cast<uint8_t*>(value)), true;
    case ValueKind::Int16: return use(*static_cast<int16_t*>(value)), true;
    case ValueKind::UInt16: return use(*static_cast<uint16_t*>(value)), true;
    case ValueKind::Int32: return use(*static_cast<int32_t*>(value)), true;
    case ValueKind::UInt32: return use(*static_cast<uint32_t*>(value)), true;
    case ValueKind::Int64: return use(*static_cast<int64_t*>(value)), true;
    case ValueKind::UInt64: return use(*static_cast<uint64_t*>(value)), true;
    case ValueKind::Float: return use(*static_cast<float*>(value)), true;
    case ValueKind::Double: return use(*static_cast<double*>(value)), true;
    default: return false;
    }
}

void CopyValue(const ValueType& type, const void* from, void* to, const IObjectCopies* copies = nullptr);
bool AreEqual(const ValueType& type, const void* a, const void* b);

template <class V> constexpr ValueType MakeValueType();
template <class V> inline constexpr ValueType ValueTypeOf = MakeValueType<V>();

template <class V> constexpr bool IsHolder = false;
template <class T> constexpr bool IsHolder<std::optional<T>> = true;
template <class T> constexpr bool IsHolder<std::unique_ptr<T>> = true;
template <class T> constexpr bool IsHolder<std::shared_ptr<T>> = true;
template <class T> constexpr bool IsHolder<Ref<T>> = true;

template <class V>
concept IsWeak = requires(const V& value) {
    []<class T>(const Weak<T>&) {}(value);
};
template <class V> constexpr bool IsReference = IsWeak<V>;
template <class T> constexpr bool IsReference<Ref<T>> = std::is_polymorphic_v<T>;

template <class V>
concept WrittenAsText = std::copyable<V> && std::equality_comparable<V> &&
    requires(const V& value, std::string_view text) {
    { value.ToString() } -> std::same_as<std::string>;
    { V::Parse(text) } -> std::same_as<V>;
};

template <class V> consteval ValueKind ValueKindOf() {
    if constexpr (std::same_as<V, bool>)
        return ValueKind::Bool;
    else if constexpr (std::integral<V>)
        return ValueKind(int(std::is_signed_v<V> ? ValueKind::Int8 : ValueKind::UInt8) +
                         2 * std::countr_zero(sizeof(V))); // there are two kinds for each size
    else if constexpr (std::floating_point<V>)
        return sizeof(V) == sizeof(float) ? ValueKind::Float : ValueKind::Double;
    else if constexpr (std::same_as<V, std::string>)
        return ValueKind::Text;
    else if constexpr (std::same_as<V, Bytes>)
        return ValueKind::Bytes;
    else if constexpr (std::same_as<V, Decimal>)
        return ValueKind::Decimal;
    else if constexpr (std::same_as<V, DateTime>)
        return ValueKind::DateTime;
    else if constexpr (std::same_as<V, Json>)
        return ValueKind::Json;
    else if constexpr (NamedEnum<V>)
        return ValueKind::Enum;
    else if constexpr (Described<V>)
        return ValueKind::Record;
    else if constexpr (WrittenAsText<V>)
        return ValueKind::AsText;
    else if constexpr (IsHolder<V>)
        return ValueKind::Holder;
    else if constexpr (IsWeak<V>)
        return ValueKind::Reference;
    else if constexpr (DictionaryLike<V>)
        return ValueKind::Dictionary;
    else if constexpr (ListLike<V>)
        return ValueKind::List;
    else
        static_assert(false, "This type can't be a member: its class needs RECORD, or its enumeration ENUM");
}

template <class V> struct HolderOf {
    using Item = std::remove_cvref_t<decltype(*std::declval<V&>())>;
    static constexpr bool IsOptional = requires(V & holder) { holder.has_value(); };
    static_assert(IsOptional || !std::is_polymorphic_v<Item> || std::derived_from<Item, IRecord>,
                  "The object may be of a derived class: its base class must derive from base::IRecord");

    static void* Get(const void* holder) {
        const V& typedHolder = *static_cast<const V*>(holder);
        return typedHolder ? const_cast<Item*>(&*typedHolder) : nullptr;
    }
    static void* Make(void* holder) {
        V& typedHolder = *static_cast<V*>(holder);
        if constexpr (IsOptional)
            typedHolder.emplace();
        else if constexpr (!std::is_default_constructible_v<Item>)
            return nullptr;
        else if constexpr (requires { typedHolder.reset(new Item()); })
            typedHolder.reset(new Item());
        else
            typedHolder = base::Make<Item>();
        return Get(holder);
    }
    static void Reset(void* holder) { *static_cast<V*>(holder) = V(); }
    static void Share(void* to, const void* from) { *static_cast<V*>(to) = *static_cast<const V*>(from); }
    static consteval HolderAccess Access() {
        HolderAccess access{Get, Make, Reset, nullptr};
        if constexpr (!IsOptional && std::is_copy_assignable_v<V>) access.Share = Share;
        return access;
    }
};
template <class V> inline constexpr HolderAccess HolderAccessOf = HolderOf<V>::Access();

template <class V> struct ReferenceOf {
    using Item = std::remove_cvref_t<decltype(*std::declval<V&>())>;

    static const Object* Get(const void* reference) {
        const V& value = *static_cast<const V*>(reference);
        if constexpr (IsWeak<V>)
            return value.ControlBlock() ? value.ControlBlock()->Get() : nullptr;
        else
            return dynamic_cast<const Object*>(value.Get());
    }
    static bool Set(void* reference, const Object* object, const Object* owner) {
        auto* item = dynamic_cast<Item*>(const_cast<Object*>(object));
        *static_cast<V*>(reference) = V(item, owner);
        return item || !object;
    }
};
template <class V>
inline constexpr ReferenceAccess ReferenceAccessOf{typeid(typename ReferenceOf<V>::Item), !IsWeak<V>,
                                                   ReferenceOf<V>::Get, ReferenceOf<V>::Set};

/// A dictionary can create its own items, if they may be of different classes.
template <class V> typename V::mapped_type NewItemOf(const V& dictionary) {
    if constexpr (requires { dictionary.NewItem(); })
        return dictionary.NewItem();
    else
        return {};
}

template <class V> struct ContainerOf {
    static size_t Count(const void* container) { return static_cast<const V*>(container)->size(); }
    static void Clear(void* container) { static_cast<V*>(container)->clear(); }
    static void Each(const void* container, void* context, ContainerAccess::Visitor visitor) {
        if constexpr (DictionaryLike<V>)
            for (const auto& [key, item] : *static_cast<const V*>(container)) visitor(context, &key, &item);
        else
            for (const typename V::value_type& item : *static_cast<const V*>(container))
                visitor(context, nullptr, &item);
    }
    static void Add(void* container, void* context, ContainerAccess::Fill fill) {
        V& to = *static_cast<V*>(container);
        if constexpr (DictionaryLike<V>) {
            typename V::key_type key{};
            typename V::mapped_type item = NewItemOf(to);
            fill(context, &key, &item);
            to.Set(std::move(key), std::move(item));
        } else if constexpr (requires { to.push_back(typename V::value_type()); }) {
            to.push_back(typename V::value_type());
            fill(context, nullptr, &*std::prev(to.end()));
        } else {
            typename V::value_type item{};
            fill(context, nullptr, &item);
            to.insert(std::move(item));
        }
    }
};
template <class V>
inline constexpr ContainerAccess ContainerAccessOf{ContainerOf<V>::Count, ContainerOf<V>::Clear, ContainerOf<V>::Each,
                                                   ContainerOf<V>::Add};

template <class V>
inline constexpr TextAccess TextAccessOf{
    [](const void* value) { return static_cast<const V*>(value)->ToString(); },
    [](std::string_view text, void* value) { *static_cast<V*>(value) = V::Parse(text); },
    [](const void* from, void* to) { *static_cast<V*>(to) = *static_cast<const V*>(from); },
    [](const void* a, const void* b) { return *static_cast<const V*>(a) == *static_cast<const V*>(b); }};

template <class V> constexpr ValueType MakeValueType() {
    constexpr ValueKind kind = ValueKindOf<V>();
    ValueType type{.Kind = kind, .Size = sizeof(V), .Info = &typeid(V)};
    if constexpr (kind == ValueKind::Enum) {
        type.Enum = []() -> const EnumInfo& { return EnumInfoOf(V{}); };
    } else if constexpr (kind == ValueKind::Record) {
        type.Record = [](const void* value) { return RecordAccess::Of(*static_cast<const V*>(value)); };
    } else if constexpr (kind == ValueKind::AsText) {
        type.Text = &TextAccessOf<V>;
    } else if constexpr (kind == ValueKind::Holder) {
        type.Item = &ValueTypeOf<typename HolderOf<V>::Item>;
        type.Holder = &HolderAccessOf<V>;
        if constexpr (IsReference<V>) type.Reference = &ReferenceAccessOf<V>;
    } else if constexpr (kind == ValueKind::Reference) {
        type.Reference = &ReferenceAccessOf<V>;
    } else if constexpr (kind == ValueKind::Dictionary) {
        type.Key = &ValueTypeOf<typename V::key_type>;
        type.Item = &ValueTypeOf<typename V::mapped_type>;
        type.Container = &ContainerAccessOf<V>;
    } else if constexpr (kind == ValueKind::List) {
        type.Item = &ValueTypeOf<typename V::value_type>;
        type.Container = &ContainerAccessOf<V>;
    }
    return type;
}

}
