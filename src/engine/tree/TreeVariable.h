#pragma once

#include "core/collections/BXList.h"
#include "core/math/Vector3f.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// A value that the steps of a behaviour tree share: a component of an object below the tree's, whose name it has.
class TreeVariable : public Component {
public:
    /// Back to what the template says.
    virtual void Restore() = 0;
    RECORD(TreeVariable)

protected:
    friend class BehaviourTree;
    virtual void Remember() = 0;
};

template <class T> class TreeVariableOf : public TreeVariable {
public:
    using ValueType = T;
    T Value{};
    void Restore() override { Value = m_first; }

protected:
    void Remember() override { m_first = Value; }

private:
    T m_first{};
};

/// A field of a step: a variable of the tree, or a value of its own. { "Variable": "@variables/Time" } or { "Value": 5
/// }
template <class V> struct TreeField {
    Handle<V> Variable;
    typename V::ValueType Value{};

    const typename V::ValueType& Get() const { return Variable ? Variable->Value : Value; }
    void Set(typename V::ValueType value) { (Variable ? Variable->Value : Value) = std::move(value); }
};

// A kind of variable, and the kind of field that takes it: in the header SHARED_VARIABLE(SharedFloat, float), in the
// source DESCRIBE_SHARED(SharedFloat). A step then has the member SharedFloat::Field.
#define SHARED_VARIABLE(Name, ...)                                                                                     \
    struct Name final : engine::TreeVariableOf<__VA_ARGS__> {                                                          \
        struct Field : engine::TreeField<Name> {                                                                       \
            RECORD(Field)                                                                                              \
        };                                                                                                             \
        RECORD(Name)                                                                                                   \
    };
#define DESCRIBE_SHARED(Name)                                                                                          \
    DESCRIBE(Name::Field, Variable, Value)                                                                             \
    DESCRIBE(Name, Base<engine::TreeVariable>, Value)

SHARED_VARIABLE(SharedBool, bool)
SHARED_VARIABLE(SharedInt, int32_t)
SHARED_VARIABLE(SharedFloat, float)
SHARED_VARIABLE(SharedVector3, Vector3f)
SHARED_VARIABLE(SharedString, std::string)
SHARED_VARIABLE(SharedVector3List, BXList<Vector3f>)
SHARED_VARIABLE(SharedStringList, BXList<std::string>)

}
