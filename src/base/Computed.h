#pragma once

#include "base/Describe.h"

/// In a description: a member that follows from others and has only a getter. It's found by its name, and stays out of
/// JSON.
#define COMPUTED(Name) NotInJson(base::Property<&Self::Name, nullptr>(this))

namespace base {

template <auto Getter> class Property<Getter, nullptr> {
public:
    using Class = ClassOfFunction<Getter>;
    using Value = std::remove_cvref_t<std::invoke_result_t<decltype(Getter), const Class&>>;

    explicit Property(const Class* object) noexcept : m_object(object) {}
    const Class* Object() const noexcept { return m_object; }
    decltype(auto) Get() const { return (m_object->*Getter)(); }
    void Set(const Value&) const {}

private:
    const Class* m_object;
};

}
