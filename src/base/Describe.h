#pragma once

#include "base/JsonScalar.h"
#include "base/MemberLists.h"
#include "base/RecordType.h"

#include <initializer_list>

// The description of a record, in its source file:
//
//   DESCRIBE(AccountDesc, Base<JsonDesc>, Table("player_data.accounts", "SelectAllByKey"),
//            Column(ID, "a_id Integer key serial"), Column(Secret(Token), "a_token Text"), PROPERTY(Mail), Expires,
//            OPERATION(OnExpired), EventExpired)
//
// List the base class first, then the members by name, in order of declaration. All of them are cleared, copied,
// compared and, unless marked Secret, logged. They are also included in JSON, with these exceptions:
//
//   NotInJson(member)      is never included.
//   InJsonObject(member)   is only included if the class or one of its bases is marked JsonObject.
//   Table(...)             includes only members with a Column, and those marked InJson.
//
// An event (core/events/Event.h) is only listed so that it can be found by its name.
//
// In JSON, a member marked Required, or any member of a class marked JsonObjectRequired, must be present and not null.

#define DESCRIBE(Class, ...) BASE_DESCRIBE(Class, #__VA_ARGS__, __VA_ARGS__)

#define BASE_DESCRIBE(Class, Text, ...)                                                                                \
    const base::RecordType& Class::StaticRecordType() {                                                                \
        [[clang::no_destroy]] static const base::RecordType type(base::ClassTraitsOf<Class>, Text);                    \
        return type;                                                                                                   \
    }                                                                                                                  \
    BASE_RUNS_ONCE void Class::ListMembers(base::MemberList& members) const {                                          \
        using namespace base::describe;                                                                                \
        using Self [[maybe_unused]] = Class;                                                                           \
        __VA_OPT__(members.Add(this, OffsetOfBase(this, BASE_FIRST(__VA_ARGS__)), {__VA_ARGS__});)                     \
    }                                                                                                                  \
    static const base::RecordRegistration BASE_UNIQUE(registration)(base::ClassTraitsOf<Class>);

/// A member function that can be called by its name.
#define OPERATION(Name) (base::OperationEntry<&Self::Name>(this))

#define BASE_FIRST(First, ...) First
#define BASE_UNIQUE(Name) BASE_JOIN(Name, __COUNTER__)
#define BASE_JOIN(A, B) BASE_JOIN_NOW(A, B)
#define BASE_JOIN_NOW(A, B) A##B
// Descriptions run only once, so optimising them isn't worth it: this saves a third of their compile time.
#define BASE_RUNS_ONCE [[clang::optnone, clang::no_sanitize("address", "undefined", "thread")]]

namespace base {

template <auto Getter, auto Setter> struct PropertyAccessOf {
    using P = Property<Getter, Setter>;

    static void Get(const void* object, void* context, PropertyAccess::Visitor visitor) {
        const typename P::Value& value = P(static_cast<const typename P::Class*>(object)).Get();
        visitor(context, &value);
    }
    static void Set(void* object, void* context, PropertyAccess::Change change) {
        const P property(static_cast<typename P::Class*>(object));
        typename P::Value value = property.Get();
        change(context, &value);
        property.Set(std::move(value));
    }
    static constexpr PropertyAccess Access{Get, Set};
};

JsonScalar ScalarOf(const std::any& argument);
[[noreturn]] void ThrowBadArguments();

/// Converts the argument to the parameter type of a function.
template <class T> T ConvertArgument(const std::any& argument) {
    if (const T* exact = std::any_cast<T>(&argument)) return *exact;
    if constexpr (std::is_arithmetic_v<T> || std::same_as<T, std::string>)
        if (const auto value = ConvertJson<T>(ScalarOf(argument))) return *value;
    if constexpr (IsReference<T>)
        if (const auto* object = std::any_cast<const Object*>(&argument))
            if (T reference; ReferenceAccessOf<T>.Set(&reference, *object, /*owner*/ *object)) return reference;
    ThrowBadArguments();
}

template <auto Function> struct OperationEntry {
    using Class = ClassOfFunction<Function>;

    explicit OperationEntry(const Class* object) noexcept : Object(object) {}
    const Class* Object;
    static std::any Call(void* object, Operation::Arguments arguments) { return Call(Function, object, arguments); }

private:
    template <class A>
    using Argument = std::conditional_t<std::same_as<A, std::string_view>, std::string, std::decay_t<A>>;

    template <class R, class... A>
    static std::any Call(R (Class::*)(A...), void* object, Operation::Arguments arguments) {
        return Call<A...>(object, arguments, std::index_sequence_for<A...>());
    }
    template <class R, class... A>
    static std::any Call(R (Class::*)(A...) const, void* object, Operation::Arguments arguments) {
        return Call<A...>(object, arguments, std::index_sequence_for<A...>());
    }
    template <class... A, size_t... I>
    static std::any Call(void* object, Operation::Arguments arguments, std::index_sequence<I...>) {
        if (arguments.size() != sizeof...(A)) ThrowBadArguments();
        const auto call = [&] {
            return (static_cast<Class*>(object)->*Function)(ConvertArgument<Argument<A>>(arguments[I])...);
        };
        if constexpr (std::is_void_v<decltype(call())>)
            return call(), std::any();
        else
            return call();
    }
};

/// One entry of a description: a member, an event, the base class, or a marker for the class itself.
struct DescribeEntry {
    template <class V> DescribeEntry(const V& member) : Address(&member), Type(&ValueTypeOf<V>) {}
    template <class V>
    requires requires { V::Kind.Signature; }
    DescribeEntry(const V& event) : Address(&event), Event(&V::Kind) {}
    template <auto Getter, auto Setter>
    DescribeEntry(const Property<Getter, Setter>& property)
        : Address(property.Object()), Type(&ValueTypeOf<typename Property<Getter, Setter>::Value>),
          Access(&PropertyAccessOf<Getter, Setter>::Access) {}
    template <class B> DescribeEntry(BaseClass<B>) : Base(&RecordAccess::TypeOf<B>) {}
    template <auto Function>
    DescribeEntry(const OperationEntry<Function>& operation)
        : Address(operation.Object), Operation(&OperationEntry<Function>::Call) {}
    constexpr explicit DescribeEntry(MemberMarks classMarks) : Marks(classMarks) {}

    const void* Address = nullptr;
    const ValueType* Type = nullptr;
    const PropertyAccess* Access = nullptr;
    const RecordType& (*Base)() = nullptr;
    std::any (*Operation)(void* object, base::Operation::Arguments arguments) = nullptr;
    const EventTypeInfo* Event = nullptr;
    MemberMarks Marks = MemberMarks::None;
    const char* JsonName = nullptr;
    const char* Column = nullptr;  // for a Table entry, the name of the table
    const char* Queries = nullptr; // only set for a Table entry
    const char* Label = nullptr;
};

/// Collects the entries of a description. `text` is its source text, from which they get their names.
class MemberList {
public:
    MemberList(RecordType& type, std::string_view text) : m_type(type), m_text(text) {}
    void Add(const void* record, size_t offsetOfBase, std::initializer_list<DescribeEntry> entries);

private:
    RecordType& m_type;
    std::string_view m_text;
};

namespace describe {
using namespace members;

/// The database table whose rows these records are, and the queries that it allows, such as "SelectAll".
inline DescribeEntry Table(const char* name, const char* queries = "None") {
    DescribeEntry entry(MemberMarks::None);
    entry.Column = name;
    entry.Queries = queries;
    return entry;
}
inline constexpr DescribeEntry JsonObject(MemberMarks::InJsonObject);
inline constexpr DescribeEntry JsonObjectRequired(MemberMarks::InJsonObject | MemberMarks::Required);

/// `column` has the column's name and type, followed by "key" and "serial" where they apply: "a_id Integer key serial".
inline DescribeEntry Column(DescribeEntry member, const char* column) {
    member.Column = column;
    return member;
}
/// A value that is shown to players. `label` has the text that formats it, followed by "main", "weapon" and "key=..."
/// where they apply, as in "unit_points main". See LocalizableInfoAttribute.
inline DescribeEntry Localizable(DescribeEntry member, const char* label) {
    member.Label = label;
    return member;
}
inline DescribeEntry Named(DescribeEntry member, const char* jsonName) {
    member.JsonName = jsonName;
    return member;
}
inline DescribeEntry Marked(DescribeEntry member, MemberMarks mark) {
    member.Marks |= mark;
    return member;
}
/// Excludes the member from logs and from all other text that people read.
inline DescribeEntry Secret(DescribeEntry member) { return Marked(member, MemberMarks::Secret); }
inline DescribeEntry Required(DescribeEntry member) { return Marked(member, MemberMarks::Required); }
inline DescribeEntry InJson(DescribeEntry member) { return Marked(member, MemberMarks::InJson); }
inline DescribeEntry NotInJson(DescribeEntry member) { return Marked(member, MemberMarks::NotInJson); }
inline DescribeEntry InJsonObject(DescribeEntry member) { return Marked(member, MemberMarks::InJsonObject); }

template <class T, class B> size_t OffsetOfBase(const T* record, BaseClass<B>) {
    return reinterpret_cast<const char*>(static_cast<const B*>(record)) - reinterpret_cast<const char*>(record);
}
inline size_t OffsetOfBase(const void*, const DescribeEntry&) { return 0; }

}

/// Needs no object, since only the addresses of the members are used.
template <class T> BASE_RUNS_ONCE void ListMembersOf(MemberList& members) {
    alignas(T) std::byte memory[sizeof(T)];
    RecordAccess::ListMembers<T>(memory, members);
}

template <class T> consteval ClassTraits MakeClassTraits() {
    ClassTraits traits{typeid(T), sizeof(T), alignof(T), &RecordAccess::TypeOf<T>, &ListMembersOf<T>};
    if constexpr (std::is_default_constructible_v<T>) {
        traits.Create = [](void* memory) { new (memory) T(); };
        traits.Destroy = [](void* record) { static_cast<T*>(record)->~T(); };
    }
    if constexpr (requires(T & record) { record.OnDeserialization(); })
        traits.OnDeserialization = [](void* record) { static_cast<T*>(record)->OnDeserialization(); };
    if constexpr (requires { typename T::CallbackFamily; })
        traits.Callbacks = RecordAccess::Callbacks<typename T::CallbackFamily>::template Of<T>();
    if constexpr (requires(T & record, BinaryWriter & writer, BinaryReader & reader) {
                      record.WriteTo(writer);
                      record.ReadFrom(reader);
                  }) {
        traits.WriteTo = [](const void* record, BinaryWriter& writer) {
            static_cast<const T*>(record)->WriteTo(writer);
        };
        traits.ReadFrom = [](void* record, BinaryReader& reader) { static_cast<T*>(record)->ReadFrom(reader); };
    }
    return traits;
}
template <class T> inline constexpr ClassTraits ClassTraitsOf = MakeClassTraits<T>();

/// Registers a described class, so that it can be found by its name.
class RecordRegistration {
public:
    explicit RecordRegistration(const ClassTraits& traits);
};

}
