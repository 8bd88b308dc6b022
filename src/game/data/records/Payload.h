#pragma once

#include "base/Enum.h"
#include "base/Object.h"
#include "base/Record.h"

#include <map>

namespace ZR_Core {

/// A record that several others may hold, also as one of its base classes.
struct SharedRecord : base::Object, base::IRecord {};

/// Makes a payload for its type. Who owns the classes registers them at start-up.
template <base::NamedEnum Type, class Payload> class PayloadFactory {
public:
    template <class T> static void Register(Type type) {
        Makers()[type] = []() -> base::Ref<Payload> { return base::Make<T>(); };
    }
    /// None for a type without a class.
    static base::Ref<Payload> Create(Type type) {
        const auto found = Makers().find(type);
        return found == Makers().end() ? nullptr : found->second();
    }

private:
    static std::map<Type, base::Ref<Payload> (*)()>& Makers() {
        static std::map<Type, base::Ref<Payload> (*)()> makers;
        return makers;
    }
};

}
