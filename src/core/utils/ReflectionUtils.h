#pragma once

#include "base/Record.h"

#include <any>
#include <span>

namespace BX::Core {

struct ReflectionUtils {
    /// Calls an operation that the object's class or a base class describes. Throws MissingMemberException if there is
    /// none, and ArgumentException if the arguments don't match.
    static std::any Call(base::AnyRecord object, std::string_view methodName, std::span<const std::any> args = {});
    /// Throws InvalidCastException if the result has another type. If the operation returns nothing, returns a default
    /// M.
    template <class M>
    static M Call(base::AnyRecord object, std::string_view methodName, std::span<const std::any> args = {}) {
        const std::any result = Call(object, methodName, args);
        if (!result.has_value()) return M();
        const M* typed = std::any_cast<M>(&result);
        if (!typed) ThrowWrongResultType();
        return *typed;
    }

private:
    [[noreturn]] static void ThrowWrongResultType();
};

}
