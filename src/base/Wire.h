#pragma once

#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Enum.h"
#include "base/Errors.h"
#include "base/MemberLists.h"
#include "base/Record.h"

// The binary format of a record, in its source file. A single list serves WriteTo and ReadFrom:
//
//   WIRE(PlayerDesc, Base<PersonDesc>, AccountID, Name, As<uint8_t>(Avatar), AsName(InputType), PROPERTY(TrialShareID),
//        PresentFlag(ClanName), Materials)
//
// PROPERTY(TrialShareID) is a member with a getter and a setter: TrialShareID() and SetTrialShareID(value).
//
// By default, a member is written in the format of its type: an enumeration as an int32, a list as an int32 count and
// its items, a record in its own format. An object in a Ref is read in place. The other formats, which can be combined,
// are:
//
//   As<T>(x)                 a number or enumeration as a T, or each item of a list
//   AsName(x)                an enumeration as the text of its name
//   AsText(x)                an identifier or duration as its text
//   AsJson(x)                a record as one text of JSON
//   Minutes(x)               a TimeSpan as a double
//   NullAsEmpty(x)           an optional text as "" if it has no value
//   PresentFlag(x)           an optional value, after a bool that is true if there is a value
//   MissingFlag(x)           an optional value, after a bool that is true if there is no value
//   New(x)                   the object of a Ref, read into a new one, in case others still refer to the old one
//   Count<T>(x)              a list or dictionary whose count is a T; throws if it is too long
//
// If the format has conditions, write WriteTo and ReadFrom by hand. WIRE_JSON(Class) is for a record whose complete
// binary form is one text of JSON.

// For functions that don't access memory themselves, and only call others that do. Without sanitizer checks, they
// compile in half the time.
#define BASE_UNCHECKED [[clang::no_sanitize("address", "undefined", "thread")]]

#define WIRE(Class, ...)                                                                                               \
    BASE_UNCHECKED void Class::WriteTo(base::BinaryWriter& writer) const {                                             \
        using namespace base::wire;                                                                                    \
        using Self [[maybe_unused]] = Class;                                                                           \
        __VA_OPT__(WriteFields(writer, this, __VA_ARGS__);)                                                            \
    }                                                                                                                  \
    BASE_UNCHECKED void Class::ReadFrom(base::BinaryReader& reader) {                                                  \
        using namespace base::wire;                                                                                    \
        using Self [[maybe_unused]] = Class;                                                                           \
        __VA_OPT__(ReadFields(reader, this, __VA_ARGS__);)                                                             \
    }

#define WIRE_JSON(Class)                                                                                               \
    void Class::WriteTo(base::BinaryWriter& writer) const { base::wire::JsonFormat::Write(writer, *this); }            \
    void Class::ReadFrom(base::BinaryReader& reader) { base::wire::JsonFormat::Read(reader, *this); }

namespace base::wire {
using namespace members;

// Inlined for speed, except with sanitizers, where inlining would triple the compile time.
#if __has_feature(address_sanitizer) || __has_feature(thread_sanitizer)
#define BASE_WIRE_CALL [[gnu::noinline]]
#else
#define BASE_WIRE_CALL
#endif

// Formats: how a value of any type is converted to bytes and back.

template <class Form, class V> V NewItem(BinaryReader& reader) {
    V value{};
    Form::Read(reader, value);
    return value;
}

template <class V> constexpr bool IsOptional = false;
template <class T> constexpr bool IsOptional<std::optional<T>> = true;

struct DefaultFormat {
    template <class V> static void Write(BinaryWriter& writer, const V& value) {
        static_assert(!IsOptional<V>, "An optional member needs PresentFlag, MissingFlag or NullAsEmpty");
        const auto write = [&writer](const auto& part) { Write(writer, part); };
        if constexpr (std::is_enum_v<V>)
            writer.Write(static_cast<int32_t>(value));
        else if constexpr (DictionaryLike<V>)
            writer.Write(value, write, write);
        else if constexpr (ListLike<V> && !NumberArray<V>)
            writer.Write(value, write);
        else
            writer.Write(value);
    }
    template <class V> static void Read(BinaryReader& reader, V& value) {
        if constexpr (std::is_enum_v<V>)
            value = static_cast<V>(reader.Read<int32_t>());
        else if constexpr (DictionaryLike<V>)
            reader.Read(
                value, [&reader] { return NewItem<DefaultFormat, typename V::key_type>(reader); },
                [&reader] { return NewItem<DefaultFormat, typename V::mapped_type>(reader); });
        else if constexpr (ListLike<V> && !NumberArray<V>)
            reader.Read(value, [&reader] { return NewItem<DefaultFormat, typename V::value_type>(reader); });
        else
            reader.Read(value);
    }
    template <class T> static void Read(BinaryReader& reader, Ref<T>& object) {
        if constexpr (std::is_default_constructible_v<T>)
            if (!object) object = Make<T>();
        reader.Read(*object);
    }
};

template <class T> struct NumberFormat {
    template <class V> static void Write(BinaryWriter& writer, const V& value) {
        if constexpr (ListLike<V>)
            writer.Write(value, [&writer](auto item) { writer.Write(static_cast<T>(item)); });
        else
            writer.Write(static_cast<T>(value));
    }
    template <class V> static void Read(BinaryReader& reader, V& value) {
        if constexpr (ListLike<V>)
            reader.Read(value, [&reader] { return static_cast<typename V::value_type>(reader.Read<T>()); });
        else
            value = static_cast<V>(reader.Read<T>());
    }
};

struct NameFormat {
    template <NamedEnum E> static void Write(BinaryWriter& writer, E value) { writer.Write(EnumText(value)); }
    template <NamedEnum E> static void Read(BinaryReader& reader, E& value) {
        value = ParseEnum<E>(reader.Read<std::string>());
    }
};

struct TextFormat {
    template <class V> static void Write(BinaryWriter& writer, const V& value) { writer.Write(value.ToString()); }
    template <class V> static void Read(BinaryReader& reader, V& value) {
        value = V::Parse(reader.Read<std::string>());
    }
};

struct JsonFormat {
    template <Described T> static void Write(BinaryWriter& writer, const T& record) {
        WriteRecord(writer, RecordAccess::Of(record));
    }
    template <Described T> static void Read(BinaryReader& reader, T& record) {
        ReadRecord(reader, RecordAccess::Of(record));
    }

private:
    static void WriteRecord(BinaryWriter& writer, AnyRecord record);
    static void ReadRecord(BinaryReader& reader, AnyRecord record);
};

struct MinutesFormat {
    template <class V> static void Write(BinaryWriter& writer, V span) { writer.Write(span.TotalMinutes()); }
    template <class V> static void Read(BinaryReader& reader, V& span) { span = V::FromMinutes(reader.Read<double>()); }
};

struct NullAsEmptyFormat {
    static void Write(BinaryWriter& writer, const std::optional<std::string>& text) { writer.Write(text.value_or("")); }
    static void Read(BinaryReader& reader, std::optional<std::string>& text) {
        reader.Read(text.emplace());
        if (text->empty()) text.reset();
    }
};

/// `Flag` is the bool that is written before an existing value.
template <bool Flag, class Form> struct PresenceFlagFormat {
    template <class V> static void Write(BinaryWriter& writer, const V& holder) {
        writer.Write(holder ? Flag : !Flag);
        if (holder) Form::Write(writer, *holder);
    }
    template <class V> static void Read(BinaryReader& reader, V& holder) {
        if (reader.Read<bool>() != Flag)
            holder = V();
        else if constexpr (requires { holder.emplace(); })
            Form::Read(reader, holder.emplace());
        else
            Form::Read(reader, *(holder ? holder : holder = Make<typename V::element_type>()));
    }
};

struct NewObjectFormat {
    template <class T> static void Write(BinaryWriter& writer, const Ref<T>& object) { writer.Write(object); }
    template <class T> static void Read(BinaryReader& reader, Ref<T>& object) { reader.Read(object); }
};

/// `C` is the type of the count, `Form` the format of an item.
template <class C, class Form> struct CountedFormat {
    template <class V> static void Write(BinaryWriter& writer, const V& items) {
        if (items.size() > std::numeric_limits<C>::max())
            throw InvalidOperationException("The list has too many items for its count field.");
        writer.Write(static_cast<C>(items.size()));
        if constexpr (DictionaryLike<V>)
            for (const auto& [key, item] : items) DefaultFormat::Write(writer, key), Form::Write(writer, item);
        else
            for (const auto& item : items) Form::Write(writer, item);
    }
    template <class V> static void Read(BinaryReader& reader, V& items) {
        items.clear();
        for (auto left = reader.Read<C>(); left > 0; --left) {
            if constexpr (DictionaryLike<V>) {
                auto key = NewItem<DefaultFormat, typename V::key_type>(reader);
                items.Add(std::move(key), NewItem<Form, typename V::mapped_type>(reader));
            } else {
                items.push_back(NewItem<Form, typename V::value_type>(reader));
            }
        }
    }
};

/// A member and its format. `P` is a reference to the member, or its PROPERTY.
template <class Form, class P> struct Field { P Target; };

template <class V> Field<DefaultFormat, V&> AsField(V& member) { return {member}; }
template <auto G, auto S> Field<DefaultFormat, Property<G, S>> AsField(const Property<G, S>& property) {
    return {property};
}
template <class Form, class P> Field<Form, P> AsField(const Field<Form, P>& field) { return {field.Target}; }
template <class F> using FieldOf = decltype(AsField(std::declval<F>()));

template <class Form, class F> auto WithFormat(F&& field) {
    using Target = decltype(FieldOf<F>::Target);
    return Field<Form, Target>{AsField(std::forward<F>(field)).Target};
}
template <class F> struct FormatOfField;
template <class Form, class P> struct FormatOfField<Field<Form, P>> { using Type = Form; };
template <class F> using FormatOf = typename FormatOfField<FieldOf<F>>::Type;

template <class T, class F> auto As(F&& field) { return WithFormat<NumberFormat<T>>(std::forward<F>(field)); }
template <class F> auto AsName(F&& field) { return WithFormat<NameFormat>(std::forward<F>(field)); }
template <class F> auto AsText(F&& field) { return WithFormat<TextFormat>(std::forward<F>(field)); }
template <class F> auto AsJson(F&& field) { return WithFormat<JsonFormat>(std::forward<F>(field)); }
template <class F> auto Minutes(F&& field) { return WithFormat<MinutesFormat>(std::forward<F>(field)); }
template <class F> auto NullAsEmpty(F&& field) { return WithFormat<NullAsEmptyFormat>(std::forward<F>(field)); }
template <class F> auto PresentFlag(F&& field) {
    return WithFormat<PresenceFlagFormat<true, FormatOf<F>>>(std::forward<F>(field));
}
template <class F> auto MissingFlag(F&& field) {
    return WithFormat<PresenceFlagFormat<false, FormatOf<F>>>(std::forward<F>(field));
}
template <class F> auto New(F&& field) { return WithFormat<NewObjectFormat>(std::forward<F>(field)); }
template <class C, class F> auto Count(F&& field) {
    return WithFormat<CountedFormat<C, FormatOf<F>>>(std::forward<F>(field));
}

// Only a base class needs the record's type. Members get a void pointer, so that all records share the same functions.

template <class V> BASE_WIRE_CALL void WriteField(BinaryWriter& writer, const void*, const V& member) {
    DefaultFormat::Write(writer, member);
}
template <class Form, class P>
BASE_WIRE_CALL void WriteField(BinaryWriter& writer, const void*, const Field<Form, P>& field) {
    if constexpr (std::is_reference_v<P>)
        Form::Write(writer, field.Target);
    else
        Form::Write(writer, field.Target.Get());
}
template <auto G, auto S> void WriteField(BinaryWriter& writer, const void* record, const Property<G, S>& property) {
    WriteField(writer, record, AsField(property));
}
template <class T, class B> void WriteField(BinaryWriter& writer, const T* record, const BaseClass<B>&) {
    record->B::WriteTo(writer);
}

template <class V> BASE_WIRE_CALL void ReadField(BinaryReader& reader, void*, V& member) {
    DefaultFormat::Read(reader, member);
}
template <class Form, class P> BASE_WIRE_CALL void ReadField(BinaryReader& reader, void*, const Field<Form, P>& field) {
    if constexpr (std::is_reference_v<P>) {
        Form::Read(reader, field.Target);
    } else {
        typename P::Value value = field.Target.Get();
        Form::Read(reader, value);
        field.Target.Set(std::move(value));
    }
}
template <auto G, auto S> void ReadField(BinaryReader& reader, void* record, const Property<G, S>& property) {
    ReadField(reader, record, AsField(property));
}
template <class T, class B> void ReadField(BinaryReader& reader, T* record, const BaseClass<B>&) {
    record->B::ReadFrom(reader);
}

template <class T, class... F>
[[gnu::always_inline]] BASE_UNCHECKED inline void WriteFields(BinaryWriter& writer, const T* record,
                                                              const F&... fields) {
    (WriteField(writer, record, fields), ...);
}
template <class T, class... F>
[[gnu::always_inline]] BASE_UNCHECKED inline void ReadFields(BinaryReader& reader, T* record, F&&... fields) {
    (ReadField(reader, record, std::forward<F>(fields)), ...);
}

}
