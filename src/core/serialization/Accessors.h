#pragma once

#include "base/RecordType.h"

#include <string>

namespace BX::Core::Serialization {

/// Accesses a record's member whose name is only known at run time:
///
///     const FieldAccessor level(type, *type.FindMember("Level"));
///     level.SetValue(building, level.GetValue<int32_t>(building) + 1);
class IAccessor {
public:
    virtual ~IAccessor() = default;
    /// The name that was given to the accessor. May be empty.
    virtual const std::string& Name() const = 0;
    virtual const base::Member& MemberInfo() const = 0;
    const base::ValueType& DataType() const { return *MemberInfo().Type; }
    /// "FieldAccessor for Game.Unit m_count (int)"
    virtual std::string ToString() const = 0;

    // GetValue and SetValue throw InvalidCastException if the object has no such member, or one of another type.
    template <class T, base::Described R> T GetValue(const R& object) const {
        T value{};
        Get(base::RecordAccess::Of(object), base::ValueTypeOf<T>, &value);
        return value;
    }
    template <class T, base::Described R> void SetValue(R& object, const T& value) const {
        Set(base::RecordAccess::Of(object), base::ValueTypeOf<T>, &value);
    }

protected:
    virtual void Get(base::AnyRecord object, const base::ValueType& type, void* value) const = 0;
    virtual void Set(base::AnyRecord object, const base::ValueType& type, const void* value) const = 0;
};

class MemberAccessor : public IAccessor {
public:
    const std::string& Name() const override { return m_name; }
    const base::Member& MemberInfo() const override { return m_member; }
    std::string ToString() const override;

protected:
    MemberAccessor(const char* className, const base::RecordType& type, const base::Member& member, std::string name)
        : m_className(className), m_type(type), m_member(member), m_name(std::move(name)) {}
    void Get(base::AnyRecord object, const base::ValueType& type, void* value) const override;
    void Set(base::AnyRecord object, const base::ValueType& type, const void* value) const override;

private:
    void* CastObject(base::AnyRecord object, const base::ValueType& type) const;

    const char* m_className;
    const base::RecordType& m_type;
    const base::Member& m_member;
    std::string m_name;
};

/// `member` must be one of the type's Members.
class FieldAccessor final : public MemberAccessor {
public:
    FieldAccessor(const base::RecordType& type, const base::Member& member, std::string name = {})
        : MemberAccessor("FieldAccessor", type, member, std::move(name)) {}
};

/// Does the same as FieldAccessor; only its ToString differs.
class PropertyAccessor final : public MemberAccessor {
public:
    PropertyAccessor(const base::RecordType& type, const base::Member& member, std::string name = {})
        : MemberAccessor("PropertyAccessor", type, member, std::move(name)) {}
};

}
