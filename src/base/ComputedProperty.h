#pragma once

#include "base/Describe.h"

/// Describes a computed member, which has only a getter. It can be found by its name, and is left out of JSON.
#define COMPUTED(Name) NotInJson(base::Property<&Self::Name, nullptr>(this))

namespace base {

/// A property whose Set does nothing. It inherits the rest from the general template, with 0 as a placeholder for the
/// missing setter.
template <auto Getter> class Property<Getter, nullptr> : public Property<Getter, 0> {
public:
    using Property<Getter, 0>::Property;
    void Set(const typename Property<Getter, 0>::Value&) const {}
};

}
