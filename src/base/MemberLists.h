#pragma once

#include <type_traits>
#include <utility>

// Shared by the lists of DESCRIBE and WIRE. Both are expanded inside a member function of the class, so members can be
// named as usual.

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
/// The members of a base class. DESCRIBE lists them first; WIRE lists all members in the order of the binary data.
template <class B> inline constexpr BaseClass<B> Base{};
}

}
