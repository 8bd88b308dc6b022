#pragma once

#include "base/Object.h"
#include "base/Record.h"

#include <cstdint>
#include <string>

namespace engine {

/// The base class of scene objects, their components, and assets. Game code refers to scene objects and components with
/// Handle, which becomes null when they are destroyed, and to assets with base::Ref. All of them are freed on the main
/// thread.
class Object : public base::Object, public base::IRecord {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// Unique for the whole run, even after the object is destroyed.
    int32_t Id() const noexcept { return m_id; }
    virtual const std::string& Name() const = 0;
    RECORD(Object)

protected:
    Object() noexcept;
    void OnUnreferenced() const noexcept override;

private:
    friend class SceneObject;
    friend class World;
    /// Makes all existing and future handles to this object null.
    void InvalidateHandles() const;

    const int32_t m_id;
};

}
