#pragma once

#include "base/Object.h"
#include "base/Record.h"

#include <cstdint>
#include <string>

namespace engine {

/// What the engine keeps and game code refers to: scene objects, their components, and assets. Game code holds the
/// first two by Handle, which reads as none once they are destroyed, and assets by base::Ref. The memory of each is
/// freed on the main thread.
class Object : public base::Object, public base::IRecord {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    /// No other object of this run has the same number, also after this one has gone.
    int32_t Id() const noexcept { return m_id; }
    virtual const std::string& Name() const = 0;
    RECORD(Object)

protected:
    Object() noexcept;
    void OnUnreferenced() const noexcept override;

private:
    friend class SceneObject;
    friend class World;
    /// From now on every handle reads as none, also those made later.
    void ReadAsNone() const;

    const int32_t m_id;
};

}
