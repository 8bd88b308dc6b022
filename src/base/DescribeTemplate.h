#pragma once

#include "base/DescribeWire.h"

// DESCRIBE and WIRE_JSON for a class template, in its header or in the file where all its classes are instantiated.
// Lists with commas need parentheses:
//
//   DESCRIBE_TEMPLATE((class K, class V), (Pair<K, V>), Key, Value)
//   WIRE_JSON_TEMPLATE((class K, class V), (Pair<K, V>))
//   DESCRIBED_CLASS(Pair<int32_t, std::string>)            instantiates this class and registers its name

#define DESCRIBE_TEMPLATE(Parameters, Class, ...)                                                                      \
    template <BASE_BARE Parameters> const base::RecordType& BASE_BARE Class::StaticRecordType() {                      \
        [[clang::no_destroy]] static const base::RecordType type(base::ClassTraitsOf<BASE_BARE Class>, #__VA_ARGS__);  \
        return type;                                                                                                   \
    }                                                                                                                  \
    template <BASE_BARE Parameters>                                                                                    \
    BASE_RUNS_ONCE void BASE_BARE Class::ListMembers(base::MemberList& members) const {                                \
        using namespace base::describe;                                                                                \
        members.Add(this, OffsetOfBase(this, BASE_FIRST(__VA_ARGS__)), {__VA_ARGS__});                                 \
    }

#define WIRE_JSON_TEMPLATE(Parameters, Class)                                                                          \
    template <BASE_BARE Parameters> void BASE_BARE Class::WriteTo(base::BinaryWriter& writer) const {                  \
        base::wire::JsonFormat::Write(writer, *this);                                                                  \
    }                                                                                                                  \
    template <BASE_BARE Parameters> void BASE_BARE Class::ReadFrom(base::BinaryReader& reader) {                       \
        base::wire::JsonFormat::Read(reader, *this);                                                                   \
    }

#define DESCRIBED_CLASS(...)                                                                                           \
    template struct __VA_ARGS__;                                                                                       \
    static const base::RecordRegistration BASE_UNIQUE(registration)(base::ClassTraitsOf<__VA_ARGS__>);

/// Removes the parentheses around a list: BASE_BARE (a, b) becomes a, b.
#define BASE_BARE(...) __VA_ARGS__
