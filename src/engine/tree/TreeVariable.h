#pragma once

#include "core/collections/BXList.h"
#include "core/math/Vector3f.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// A value shared by the tasks of a behaviour tree. Each variable has its own object below the tree's object, and that
/// object's name is the variable's name.
class TreeVariable : public Component {
public:
    /// Resets the value to the one that was last remembered.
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
    void Restore() override { Value = m_rememberedValue; }

protected:
    void Remember() override { m_rememberedValue = Value; }

private:
    T m_rememberedValue{};
};

/// A field of a task that holds its own value or refers to a variable of the tree: { "Value": 5 } or { "Variable":
/// "@variables/Time" }.
template <class V> struct TreeField {
    Handle<V> Variable;
    typename V::ValueType Value{};

    const typename V::ValueType& Get() const { return Variable ? Variable->Value : Value; }
    void Set(typename V::ValueType value) { (Variable ? Variable->Value : Value) = std::move(value); }
};

// Defines a variable type and the type of the fields that use it: SHARED_VARIABLE(SharedFloat, float) in the header,
// DESCRIBE_SHARED(SharedFloat) in the source. A task then has a member of type SharedFloat::Field.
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
