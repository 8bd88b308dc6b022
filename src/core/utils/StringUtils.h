#pragma once

#include "base/Errors.h"
#include "base/Format.h"

namespace BX::Core {

struct StringUtils {
    /// The stack trace between two lines that set it off in a log.
    static std::string WrapStackTrace(std::string_view stackTrace);
    /// The object's text, or its type's name, and a number that tells it from others of the same text.
    template <class T> static std::string ObjectToString(const T& obj) {
        using base::ToText;
        if constexpr (requires { ToText(obj); })
            return WithIdentity(ToText(obj), &obj);
        else
            return WithIdentity(base::TypeName(typeid(obj)), &obj);
    }

    /// Each character is drawn by itself, and nobody can foresee them: passwords are made here.
    static std::string RandomString(int32_t size, std::string_view chars);
    /// Whether every character is among `allowedSymbols` or `chars`, and a blank begins or ends the text only where it
    /// may. Throws ArgumentException for an empty text.
    static bool IsAllowedAllSymbols(std::string_view text, std::string_view allowedSymbols, std::string_view chars,
                                    bool allowSpaceLeft, bool allowSpaceRight);

private:
    static std::string WithIdentity(const std::string& text, const void* object);
};

}
