#pragma once

#include <type_traits>
#include <utility>

// What the lists of DESCRIBE and WIRE have in common. Both run inside a member function of the class, so members are
// named as anywhere else in it.

/// A member with a getter and a setter: Level() and SetLevel(value).
#define PROPERTY(Name) (base::Property<&Self::Name, &Self::Set##Name>(this))

namespace base {

template <class B> struct BaseClass {};

template <class C, class F> C* PointerToClassOf(F C::*);
template <auto Function> using ClassOfFunction = std::remove_pointer_t<decltype(PointerToClassOf(Function))>;

template <auto Getter, auto Setter> class Property {
public:
    using Class = ClassOfFunction<Getter>;
    using Value = std::remove_cvref_t<std::invoke_result_t<decltype(Getter), const Class&>>;

    explicit Property(const Class* object) noexcept : m_object(object) {}
    const Class* Object() const noexcept { return m_object; }
    decltype(auto) Get() const { return (m_object->*Getter)(); }
    void Set(Value value) const { (const_cast<Class*>(m_object)->*Setter)(std::move(value)); }

private:
    const Class* m_object;
};

namespace members {
/// The members of a base class: first in DESCRIBE, and where they are written in WIRE.
template <class B> inline constexpr BaseClass<B> Base{};
}

}
