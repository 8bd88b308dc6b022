#pragma once

#include <concepts>
#include <string>

// Records are classes that are described once, member by member. JSON, clearing, copying, comparing, log text, access
// by name and templates all come from that description. The binary form is a second list, since its order differs.
//
//   header   struct CmdUpgradeBuildingDesc : CmdTimeDesc {
//                ::VillageBuildingType BuildingType{};
//                WIRE_RECORD(CmdUpgradeBuildingDesc)
//            };
//   source   DESCRIBE(CmdUpgradeBuildingDesc, Base<CmdTimeDesc>, BuildingType)                 base/Describe.h
//            WIRE(CmdUpgradeBuildingDesc, Base<CmdTimeDesc>, As<uint8_t>(BuildingType))        base/Wire.h
//
// A class without a binary form of its own has RECORD in place of WIRE_RECORD, and no WIRE.
//
// A record that is held or passed as one of its base classes derives from base::IRecord. All others stay plain values.

#define RECORD(Class)                                                                                                  \
    friend struct base::RecordAccess;                                                                                  \
    static const base::RecordType& StaticRecordType();                                                                 \
    void ListMembers(base::MemberList& members) const;                                                                 \
    BASE_MAY_OVERRIDE(base::AnyRecord AsRecord() const { return {StaticRecordType(), this}; })

#define WIRE_RECORD(Class)                                                                                             \
    RECORD(Class)                                                                                                      \
    BASE_MAY_OVERRIDE(void WriteTo(base::BinaryWriter& writer) const; void ReadFrom(base::BinaryReader& reader);)

// Virtual where a base class declares them so, and plain functions elsewhere.
#define BASE_MAY_OVERRIDE(...)                                                                                         \
    _Pragma("clang diagnostic push") _Pragma("clang diagnostic ignored \"-Winconsistent-missing-override\"")           \
        __VA_ARGS__ _Pragma("clang diagnostic pop")

namespace base {

class BinaryReader;
class BinaryWriter;
class MemberList;
class Object;
class RecordType;

/// A record of any class, together with the description of that class.
struct AnyRecord {
    const RecordType& Type;
    const void* Object;
};

struct IRecord {
    virtual ~IRecord() = default;
    virtual AnyRecord AsRecord() const = 0;
};

/// The way to what RECORD declares, wherever in a class the macro stands.
struct RecordAccess {
    template <class T> static constexpr bool IsDescribed = requires(const T& record) { record.AsRecord(); };
    /// False for a class that only inherits the description of its base.
    template <class T>
    static constexpr bool HasOwnDescription = std::same_as<decltype(&T::AsRecord), AnyRecord (T::*)() const>;
    template <class T> static const RecordType& TypeOf() { return T::StaticRecordType(); }
    template <class T> static AnyRecord Of(const T& record) { return record.AsRecord(); }
    /// `place` has room for a T and needs no T in it: only the members' places are asked for.
    template <class T> [[clang::no_sanitize("undefined")]] static void ListMembers(void* place, MemberList& members) {
        static_cast<const T*>(place)->T::ListMembers(members);
    }
    /// For a family of classes that wants to know which of its callbacks each of them overrides, private ones too: the
    /// base class names itself as CallbackFamily, and Callbacks<Family>::Of<T>() gives what ClassTraits keeps of them.
    template <class Family> struct Callbacks;
};

template <class T>
concept Described = RecordAccess::IsDescribed<T>;

template <Described T> const RecordType& RecordTypeOf() { return RecordAccess::TypeOf<T>(); }

// What every record can do. Each works on all described members, those of the object's own class included.

/// Gives every member the value that a new record has. Lists keep their memory.
void ClearRecord(AnyRecord record);
/// Which copy stands for which object, where several are copied that refer to each other.
class IObjectCopies {
public:
    virtual ~IObjectCopies() = default;
    /// What a member that refers to the object is to refer to in the copy: the same object or another. Null for an
    /// object that the member has for itself, which is then copied as well.
    virtual const Object* CopyOf(const Object& object) const = 0;
};
/// Copies the members that both have. What a member only refers to is shared, unless `copies` knows better.
void CopyMembers(AnyRecord from, AnyRecord to, const IObjectCopies* copies = nullptr);
/// True for two records of one class with equal members. Objects that members refer to are compared just so.
bool AreEqual(AnyRecord a, AnyRecord b);
/// For logs: one line of JSON, without the secret members.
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
