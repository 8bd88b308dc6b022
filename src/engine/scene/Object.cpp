/*
 * Numbers objects from an atomic counter, starting at 1, and hands over the deletion of those
 * whose last reference is dropped outside the main thread.
 */
#include "engine/scene/Object.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "engine/routine/MainThread.h"
#include "engine/scene/Handle.h"

namespace engine {

DESCRIBE(Object)

static int32_t NextId() noexcept {
    static constinit std::atomic<int32_t> last = 0;
    return ++last;
}

Object::Object() noexcept : m_id(NextId()) {}

void Object::OnUnreferenced() const noexcept {
    if (MainThread::IsCurrent()) return base::Object::OnUnreferenced();
    // The function does nothing when called; it owns the object, which is deleted together with
    // it.
    MainThread::Post([owned = std::unique_ptr<const Object>(this)] {});
}

void Object::InvalidateHandles() const {
    ControlBlock(); // creates it, so that handles that are made later are invalid, too
    Expire();
}

std::string ClassNameOf(const base::ControlBlock* block) {
    if (!block) base::ThrowNullReference();
    return base::TypeName(block->Type());
}

}
