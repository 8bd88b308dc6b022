/*
 * Reads and writes one member of a record through untyped pointers. Get and Set both call
 * CastObject to check the type and locate the object, then give the member a callback that copies
 * the value.
 */
#include "core/serialization/Accessors.h"

#include "base/Errors.h"
#include "base/Format.h"

namespace BX::Core::Serialization {

std::string MemberAccessor::ToString() const {
    return base::Format("{0} for {1} {2} ({3})", m_className, m_member.DeclaringType->Name(), m_member.Name,
                        base::TypeName(*m_member.Type->Info));
}

/// Checks the member's type, and casts the object to m_type, the class that has the member.
void* MemberAccessor::CastObject(base::AnyRecord object, const base::ValueType& type) const {
    // This check has to come before the copy, because the callbacks see only void pointers and
    // rely on `type` matching the member.
    if (*type.Info != *m_member.Type->Info)
        throw base::InvalidCastException(ToString() + " isn't a " + base::TypeName(*type.Info) + ".");
    return static_cast<char*>(const_cast<void*>(object.Object)) + object.Type.OffsetOf(m_type);
}

void MemberAccessor::Get(base::AnyRecord object, const base::ValueType& type, void* value) const {
    m_member.Get(CastObject(object, type), [&](const void* held) { base::CopyValue(type, held, value); });
}

void MemberAccessor::Set(base::AnyRecord object, const base::ValueType& type, const void* value) const {
    m_member.Set(CastObject(object, type), [&](void* held) { base::CopyValue(type, value, held); });
}

}
