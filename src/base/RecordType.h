#pragma once

#include "base/ValueType.h"

#include <any>
#include <span>
#include <string_view>
#include <vector>

namespace base {

struct PropertyAccess {
    using Visitor = void (*)(void* context, const void* value);
    using Change = void (*)(void* context, void* value);

    void (*Get)(const void* object, void* context, Visitor visitor);
    void (*Set)(void* object, void* context, Change change); // reads the value, lets `change` edit it, and writes it
};

// The markers for members from base/Describe.h.
FLAGS(MemberMarks, uint8_t, None = 0, Secret = 1, Required = 2, InJson = 4, NotInJson = 8, InJsonObject = 16)

/// One described member of a class: a field, or a property with a getter and a setter.
struct Member {
    std::string_view Name;
    std::string_view JsonName;
    const ValueType* Type = nullptr;
    const PropertyAccess* Access = nullptr; // only for properties
    const RecordType* DeclaringType = nullptr;
    uint32_t Offset = 0; // of the field, or of the base class that has the property, within the record
    MemberMarks Marks = MemberMarks::None;
    const char* Column = nullptr; // the database column: "a_id Integer key serial"
    const char* Label = nullptr;  // how players see the value: "unit_points main"; see Localizable in base/Describe.h

    bool Is(MemberMarks mark) const noexcept { return (Marks & mark) != MemberMarks::None; }

    /// Calls visit(const void* value).
    template <class F> void Get(const void* record, F visit) const {
        const void* address = static_cast<const char*>(record) + Offset;
        if (!Access) return visit(address);
        Access->Get(address, &visit, [](void* f, const void* value) { (*static_cast<F*>(f))(value); });
    }
    /// Calls change(void* value). For a property, then calls its setter.
    template <class F> void Set(void* record, F change) const {
        void* address = static_cast<char*>(record) + Offset;
        if (!Access) return change(address);
        Access->Set(address, &change, [](void* f, void* value) { (*static_cast<F*>(f))(value); });
    }
};

/// A member function that is called by its name, for example by templates, animation events and data-bound text.
struct Operation {
    using Arguments = std::span<const std::any>;

    std::string_view Name;
    uint32_t Offset = 0; // of the base class that has the function, within the record
    std::any (*Function)(void* object, Arguments arguments) = nullptr;

    /// Numbers and text can be passed as any numeric or text type, and objects as const Object*. Throws
    /// ArgumentException if the arguments don't match.
    std::any Call(void* record, Arguments arguments = {}) const {
        return Function(static_cast<char*>(record) + Offset, arguments);
    }
};

struct EventTypeInfo; // defined in core/events/EventReference.h

/// An event that can be found by its name, for example by text that updates when its data changes.
struct EventMember {
    std::string_view Name;
    uint32_t Offset = 0; // within the record
    const EventTypeInfo* Kind = nullptr;
};

/// Compile-time information about a described class.
struct ClassTraits {
    const std::type_info& Info;
    size_t Size;
    size_t Alignment;
    const RecordType& (*Type)();
    void (*ListMembers)(MemberList& members);
    void (*Create)(void* memory) = nullptr; // null for an abstract class
    void (*Destroy)(void* record) = nullptr;
    void (*OnDeserialization)(void* record) = nullptr;                   // null for a class without this callback
    const void* Callbacks = nullptr;                                     // see RecordAccess::Callbacks
    void (*WriteTo)(const void* record, BinaryWriter& writer) = nullptr; // null for a class without a binary format
    void (*ReadFrom)(void* record, BinaryReader& reader) = nullptr;
};

/// The description of a class. There is one object per class, which is never destroyed.
class RecordType {
public:
    /// `text` is the source text of the entries in DESCRIBE, from which they get their names.
    RecordType(const ClassTraits& traits, std::string_view text);
    RecordType(const RecordType&) = delete;

    /// Finds a class by "Namespace.Class", or by the short name if it is unique. Null if there is no such class.
    static const RecordType* Find(std::string_view name);
    /// All described classes of the program.
    static const std::vector<const RecordType*>& All();

    /// The full name with its namespace: "BX.Core.Vector3f".
    const std::string& Name() const noexcept { return m_name; }
    std::string_view SimpleName() const noexcept { return std::string_view(m_name).substr(m_name.rfind('.') + 1); }
    const ClassTraits& Traits() const noexcept { return m_traits; }
    const RecordType* Base() const noexcept { return m_base; }
    bool Is(const RecordType& base) const noexcept;

    /// The members of the class itself, then those of its bases.
    std::span<const Member> Members() const noexcept { return m_members; }
    const Member* FindMember(std::string_view name) const noexcept;
    /// Returns null if neither the class nor a base has it.
    const Operation* FindOperation(std::string_view name) const noexcept;
    /// Returns null if neither the class nor a base has it.
    const EventMember* FindEvent(std::string_view name) const noexcept;
    /// The members that are included in JSON, in order.
    std::span<const Member* const> JsonMembers() const noexcept { return m_jsonMembers; }

    /// The database table "schema.name" whose rows these records are, and the queries it allows. Null if there is no
    /// table.
    const char* Table() const noexcept { return m_table; }
    const char* TableQueries() const noexcept { return m_tableQueries; }

    /// Creates a new record of this class and returns it as one of its base classes. The caller adopts it with
    /// Ref<B>::Adopt or a unique_ptr. Throws InvalidCastException if B isn't a base class, and NotSupportedException
    /// for an abstract class.
    template <Described B> B* New() const { return static_cast<B*>(NewAs(RecordTypeOf<B>())); }
    /// The offset of a base class within the record. Throws InvalidCastException if it isn't a base class.
    size_t OffsetOf(const RecordType& base) const;

private:
    friend class MemberList;
    void Inherit(const RecordType& base, size_t offset);
    bool Is(MemberMarks mark) const noexcept { return (m_marks & mark) != MemberMarks::None; }
    void ChooseJsonMembers();
    bool IsInJson(const Member& member) const;
    void* NewAs(const RecordType& base) const;

    const ClassTraits& m_traits;
    std::string m_name;
    const RecordType* m_base = nullptr;
    size_t m_baseOffset = 0;
    std::vector<Member> m_members;
    std::vector<const Member*> m_jsonMembers;
    std::vector<Operation> m_operations;
    std::vector<EventMember> m_events;
    const char* m_table = nullptr;
    const char* m_tableQueries = nullptr;
    MemberMarks m_marks = MemberMarks::None; // set by the class markers JsonObject and JsonObjectRequired
};

}
