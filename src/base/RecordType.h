#pragma once

#include "base/ValueType.h"

#include <any>
#include <span>
#include <string_view>
#include <vector>

namespace base {

struct PropertyAccess {
    using See = void (*)(void* context, const void* value);
    using Change = void (*)(void* context, void* value);

    void (*Get)(const void* object, void* context, See see);
    void (*Set)(void* object, void* context, Change change); // gets the value, has it changed, and sets it
};

// What base/Describe.h says about members.
FLAGS(MemberMarks, uint8_t, None = 0, Secret = 1, Required = 2, InJson = 4, NotInJson = 8, InJsonObject = 16)

/// One described member of a class: a field, or a property with a getter and a setter.
struct Member {
    std::string_view Name;
    std::string_view JsonName;
    const ValueType* Type = nullptr;
    const PropertyAccess* Access = nullptr; // of a property
    const RecordType* DeclaringType = nullptr;
    uint32_t Offset = 0; // of the field in the record, or of the part of the record that has the property
    MemberMarks Marks = MemberMarks::None;
    const char* Column = nullptr; // "a_id Integer key serial"
    const char* Label = nullptr;  // "unit_points main"

    bool Is(MemberMarks mark) const noexcept { return (Marks & mark) != MemberMarks::None; }

    /// Calls see(const void* value).
    template <class F> void Get(const void* record, F see) const {
        const void* at = static_cast<const char*>(record) + Offset;
        if (!Access) return see(at);
        Access->Get(at, &see, [](void* f, const void* value) { (*static_cast<F*>(f))(value); });
    }
    /// Calls change(void* value), then sets the value of a property.
    template <class F> void Set(void* record, F change) const {
        void* at = static_cast<char*>(record) + Offset;
        if (!Access) return change(at);
        Access->Set(at, &change, [](void* f, void* value) { (*static_cast<F*>(f))(value); });
    }
};

/// A member function that is called by its name, as by templates, clip events and bound texts.
struct Operation {
    using Arguments = std::span<const std::any>;

    std::string_view Name;
    uint32_t Offset = 0; // of the part of the record that has the function
    std::any (*Function)(void* object, Arguments arguments) = nullptr;

    /// Numbers and texts may come in any of their types, and objects as const Object*. Throws ArgumentException when
    /// the arguments don't fit.
    std::any Call(void* record, Arguments arguments = {}) const {
        return Function(static_cast<char*>(record) + Offset, arguments);
    }
};

struct EventKind; // core/events/FoundEvent.h knows what can be done with it

/// An event that is found by its name, as by texts that follow what they show.
struct EventMember {
    std::string_view Name;
    uint32_t Offset = 0; // in the record
    const EventKind* Kind = nullptr;
};

/// What the compiler knows of a described class.
struct ClassTraits {
    const std::type_info& Info;
    size_t Size;
    size_t Alignment;
    const RecordType& (*Type)();
    void (*ListMembers)(MemberList& members);
    void (*Create)(void* place) = nullptr; // none for an abstract class
    void (*Destroy)(void* record) = nullptr;
    void (*OnDeserialization)(void* record) = nullptr;                   // none for a class without this callback
    const void* Callbacks = nullptr;                                     // what its family knows of them
    void (*WriteTo)(const void* record, BinaryWriter& writer) = nullptr; // none for a class without a binary form
    void (*ReadFrom)(void* record, BinaryReader& reader) = nullptr;
};

/// The description of a class. There is one object for each class, and it lives for ever.
class RecordType {
public:
    /// `text` names the described members in their order.
    RecordType(const ClassTraits& traits, std::string_view text);
    RecordType(const RecordType&) = delete;

    /// By "Namespace.Class" or, where only one class has it, by the name alone. Null when there is no such class.
    static const RecordType* Find(std::string_view name);
    /// Every described class of the program.
    static const std::vector<const RecordType*>& All();

    /// With namespace: "BX.Core.Vector3f".
    const std::string& Name() const noexcept { return m_name; }
    std::string_view SimpleName() const noexcept { return std::string_view(m_name).substr(m_name.rfind('.') + 1); }
    const ClassTraits& Traits() const noexcept { return m_traits; }
    const RecordType* Base() const noexcept { return m_base; }
    bool Is(const RecordType& base) const noexcept;

    /// The members of the class itself, then those of its bases.
    std::span<const Member> Members() const noexcept { return m_members; }
    const Member* FindMember(std::string_view name) const noexcept;
    /// Null when neither the class nor a base has it.
    const Operation* FindOperation(std::string_view name) const noexcept;
    /// The same for an event.
    const EventMember* FindEvent(std::string_view name) const noexcept;
    /// The members that take part in JSON, in their order.
    std::span<const Member* const> JsonMembers() const noexcept { return m_jsonMembers; }

    /// The table "schema.name" whose rows these records are, and the queries it allows; null for no table.
    const char* Table() const noexcept { return m_table; }
    const char* TableQueries() const noexcept { return m_tableQueries; }

    /// A new record of this class, as one of its base classes. The caller adopts it: Ref<B>::Adopt, or a unique_ptr.
    /// Throws InvalidCastException when B is no base, and NotSupportedException for an abstract class.
    template <Described B> B* New() const { return static_cast<B*>(NewAs(RecordTypeOf<B>())); }
    /// Where a base class lies in the record. Throws InvalidCastException when it is no base.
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
    MemberMarks m_marks = MemberMarks::None;
};

}
