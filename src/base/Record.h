#pragma once

#include <concepts>
#include <string>

// Records are classes whose members are described in one place. JSON, clearing, copying, comparing, log text, access
// by name and templates all use that description. The binary format has a separate list, since its order differs.
//
//   header   struct CmdUpgradeBuildingDesc : CmdTimeDesc {
//                ::VillageBuildingType BuildingType{};
//                WIRE_RECORD(CmdUpgradeBuildingDesc)
//            };
//   source   DESCRIBE(CmdUpgradeBuildingDesc, Base<CmdTimeDesc>, BuildingType)                 base/Describe.h
//            WIRE(CmdUpgradeBuildingDesc, Base<CmdTimeDesc>, As<uint8_t>(BuildingType))        base/Wire.h
//
// A class without its own binary format uses RECORD instead of WIRE_RECORD, and no WIRE.
//
// A record that is stored or passed as one of its base classes must derive from base::IRecord. All others remain plain
// values.

#define RECORD(Class)                                                                                                  \
    friend struct base::RecordAccess;                                                                                  \
    static const base::RecordType& StaticRecordType();                                                                 \
    void ListMembers(base::MemberList& members) const;                                                                 \
    MAY_OVERRIDE_BASE(base::AnyRecord AsRecord() const { return {StaticRecordType(), this}; })

#define WIRE_RECORD(Class)                                                                                             \
    RECORD(Class)                                                                                                      \
    MAY_OVERRIDE_BASE(void WriteTo(base::BinaryWriter& writer) const; void ReadFrom(base::BinaryReader& reader);)

// The functions are virtual if a base class declares them so, and otherwise plain.
#define MAY_OVERRIDE_BASE(...)                                                                                         \
    _Pragma("clang diagnostic push") _Pragma("clang diagnostic ignored \"-Winconsistent-missing-override\"")           \
        __VA_ARGS__ _Pragma("clang diagnostic pop")

namespace base {

class BinaryReader;
class BinaryWriter;
class MemberList;
class Object;
class RecordType;

/// A record of any class, with the description of that class.
struct AnyRecord {
    const RecordType& Type;
    const void* Object;
};

struct IRecord {
    virtual ~IRecord() = default;
    virtual AnyRecord AsRecord() const = 0;
};

/// Gives access to the members that RECORD declares, even if the macro is in a private section.
struct RecordAccess {
    template <class T> static constexpr bool IsDescribed = requires(const T& record) { record.AsRecord(); };
    /// False for a class that only inherits its base's description.
    template <class T>
    static constexpr bool HasOwnDescription = std::same_as<decltype(&T::AsRecord), AnyRecord (T::*)() const>;
    template <class T> static const RecordType& TypeOf() { return T::StaticRecordType(); }
    template <class T> static AnyRecord Of(const T& record) { return record.AsRecord(); }
    /// `memory` has the size of a T but needn't contain one, since only the addresses of the members are used.
    template <class T> [[clang::no_sanitize("undefined")]] static void ListMembers(void* memory, MemberList& members) {
        static_cast<const T*>(memory)->T::ListMembers(members);
    }
    /// Specialised for base classes with callbacks, such as engine::Component. Of<T>() returns which callbacks the
    /// derived class T overrides, including private ones. ClassTraits stores the result.
    template <class Family> struct Callbacks;
};

template <class T>
concept Described = RecordAccess::IsDescribed<T>;

template <Described T> const RecordType& RecordTypeOf() { return RecordAccess::TypeOf<T>(); }

// Functions for all records. They work on all described members, including those of the object's derived class.

/// Resets every member to its value in a new record. Lists keep their memory.
void ClearRecord(AnyRecord record);
/// Maps objects to their copies when several objects that refer to each other are copied together.
class IObjectCopies {
public:
    virtual ~IObjectCopies() = default;
    /// Returns what a reference to `object` should refer to in the copy: the same object or another one. Null if the
    /// member owns the object exclusively, so that it must be copied as well.
    virtual const Object* CopyOf(const Object& object) const = 0;
};
/// Copies the members that both records have. Referenced objects are shared, unless `copies` provides others.
void CopyMembers(AnyRecord from, AnyRecord to, const IObjectCopies* copies = nullptr);
/// True if both records have the same class and equal members. Objects that members refer to are compared in the same
/// way.
bool AreEqual(AnyRecord a, AnyRecord b);
/// One line of JSON for logs, without secret members.
std::string RecordText(AnyRecord record);

template <Described T> void ClearRecord(T& record) { ClearRecord(RecordAccess::Of(record)); }
template <Described T> void CopyMembers(const T& from, T& to) {
    CopyMembers(RecordAccess::Of(from), RecordAccess::Of(to));
}
template <Described T> bool AreEqual(const T& a, const T& b) {
    return AreEqual(RecordAccess::Of(a), RecordAccess::Of(b));
}
template <Described T> std::string RecordText(const T& record) { return RecordText(RecordAccess::Of(record)); }

}
