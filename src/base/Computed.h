#pragma once

#include "base/Describe.h"

/// In a description: a member that follows from others and has only a getter. It's found by its name, and stays out of
/// JSON.
#define COMPUTED(Name) NotInJson(base::Property<&Self::Name, nullptr>(this))

namespace base {

template <auto Getter> class Property<Getter, nullptr> : public Property<Getter, 0> {
public:
    using Property<Getter, 0>::Property;
    void Set(const typename Property<Getter, 0>::Value&) const {}
};

}
