/*
 * Implements the reference counts behind strong and weak references. An object starts with one
 * reference; releasing the last one first marks its control block as expired, then calls
 * OnUnreferenced. The block has its own count, so it can outlive the object.
 */
#include "base/Object.h"

#include "base/Errors.h"

namespace base {

void ThrowNullReference() { throw NullReferenceException(); }

const Object* ControlBlock::TryLock() noexcept {
    std::lock_guard guard(m_lock);
    const Object* object = m_object.load(std::memory_order_relaxed);
    // The count may already be zero although the pointer is still set, because Release decrements
    // before it calls Expire.
    return object && object->TryAddRef() ? object : nullptr;
}

const std::type_info& ControlBlock::Type() const noexcept {
    const Object* object = Get();
    return object ? typeid(*object) : *m_type;
}

void ControlBlock::MarkExpired(const Object& object) noexcept {
    std::lock_guard guard(m_lock);
    if (!m_type) m_type = &typeid(object); // not again in ~Object, where the type is only Object
    m_object.store(nullptr, std::memory_order_release);
}

void ControlBlock::Release() noexcept {
    if (m_refs.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
}

Object::~Object() {
    // Needed for objects destroyed without Release, such as local variables; after Release, it
    // changes nothing.
    Expire();
    if (base::ControlBlock* block = m_controlBlock.load(std::memory_order_relaxed)) {
        block->m_destroyed.store(true, std::memory_order_release);
        block->Release();
    }
}

bool Object::TryAddRef() const noexcept {
    int32_t refs = m_refs.load(std::memory_order_relaxed);
    // Never raises the count from zero, since destruction has then begun. A failed exchange
    // reloads refs.
    while (refs > 0)
        if (m_refs.compare_exchange_weak(refs, refs + 1, std::memory_order_relaxed)) return true;
    return false;
}

void Object::Release() const noexcept {
    // Most objects have a single owner and no weak references; then no other thread can interfere.
    if (m_refs.load(std::memory_order_acquire) == 1 && !m_controlBlock.load(std::memory_order_acquire)) {
        m_refs.store(0, std::memory_order_relaxed);
        return OnUnreferenced();
    }
    if (m_refs.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    Expire();
    OnUnreferenced();
}

ControlBlock& Object::ControlBlock() const {
    base::ControlBlock* block = m_controlBlock.load(std::memory_order_acquire);
    if (block) return *block;
    auto* newBlock = new base::ControlBlock(this);
    // If two threads create a block at once, the loser deletes its own and uses the winner's,
    // which the failed exchange stored in block.
    if (m_controlBlock.compare_exchange_strong(block, newBlock, std::memory_order_acq_rel)) return *newBlock;
    delete newBlock;
    return *block;
}

void Object::Expire() const noexcept {
    if (base::ControlBlock* block = m_controlBlock.load(std::memory_order_acquire)) block->MarkExpired(*this);
}

void Object::Revive() const noexcept {
    // Drops the expired block, so that the next call to ControlBlock() creates one that is alive.
    if (m_controlBlock.load(std::memory_order_relaxed))
        m_controlBlock.exchange(nullptr, std::memory_order_acq_rel)->Release();
    m_refs.store(1, std::memory_order_relaxed);
}

}
