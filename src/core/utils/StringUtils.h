#pragma once

#include "base/Errors.h"
#include "base/Format.h"

namespace BX::Core {

struct StringUtils {
    /// Puts the stack trace between two separator lines for the log.
    static std::string WrapStackTrace(std::string_view stackTrace);
    /// Returns the object's text or type name, with a number that distinguishes it from objects with the same text.
    template <class T> static std::string ObjectToString(const T& obj) {
        using base::ToText;
        if constexpr (requires { ToText(obj); })
            return WithIdentity(ToText(obj), &obj);
        else
            return WithIdentity(base::TypeName(typeid(obj)), &obj);
    }

    /// Returns `size` random characters from `chars`. Secure enough for passwords.
    static std::string RandomString(int32_t size, std::string_view chars);
    /// True if every character is in `allowedSymbols` or `chars`, and there are leading or trailing spaces only if
    /// allowed. Throws ArgumentException if the text is empty.
    static bool IsAllowedAllSymbols(std::string_view text, std::string_view allowedSymbols, std::string_view chars,
                                    bool allowSpaceLeft, bool allowSpaceRight);

private:
    static std::string WithIdentity(const std::string& text, const void* object);
};

}
