/*
 * Finds an operation by name in the type description of a record and calls it on the record's
 * object.
 */
#include "core/utils/ReflectionUtils.h"

#include "base/Errors.h"
#include "base/Format.h"
#include "base/RecordType.h"

namespace BX::Core {

std::any ReflectionUtils::Call(base::AnyRecord object, std::string_view methodName, std::span<const std::any> args) {
    const base::Operation* found = object.Type.FindOperation(methodName);
    if (!found)
        throw base::MissingMemberException(
            base::Format("Method '{0}' is missed in '{1}'", methodName, object.Type.Name()));
    // The record holds a const pointer, but operations take a mutable one. An operation that
    // modifies its object must therefore not be called on one defined as const.
    return found->Call(const_cast<void*>(object.Object), args);
}

void ReflectionUtils::ThrowWrongResultType() { throw base::InvalidCastException(); }

}
