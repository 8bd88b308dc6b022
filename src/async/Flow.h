#pragma once

#include "base/Object.h"

#include <cstdint>

namespace Duskel::Async {

/// A mark that flows with asynchronous work. Everything that is called inside a FlowScope of the mark sees it as set,
/// and so does all work started there: after every await, on every thread. Use one object per meaning, usually a
/// member.
class FlowMark {
public:
    FlowMark() noexcept;
    bool IsSet() const noexcept;

private:
    friend class FlowScope;
    uint64_t m_id;
};

/// The marks that are set on a thread, as a linked list. Null if there are none, which is the usual case.
class Flow : public base::Object {
public:
    Flow(uint64_t mark, base::Ref<const Flow> outer) noexcept : Mark(mark), Outer(std::move(outer)) {}
    const uint64_t Mark;
    const base::Ref<const Flow> Outer;
};

/// Sets the marks of the calling thread until the scope ends. Must not be held across an await.
class FlowScope {
public:
    explicit FlowScope(const FlowMark& mark);                ///< adds this mark
    explicit FlowScope(base::Ref<const Flow> flow) noexcept; ///< replaces all marks
    FlowScope(const FlowScope&) = delete;
    ~FlowScope() { SetCurrent(std::move(m_previous)); }

    static const base::Ref<const Flow>& Current() noexcept;
    static void SetCurrent(base::Ref<const Flow> flow) noexcept;

private:
    base::Ref<const Flow> m_previous;
};

}
