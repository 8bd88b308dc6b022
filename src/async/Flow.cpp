/*
 * Keeps each thread's set marks as an immutable linked list; a scope replaces the thread's list
 * head and its destructor puts the old one back.
 */
#include "async/Flow.h"

#include <atomic>

namespace Duskel::Async {

namespace {
std::atomic<uint64_t> s_lastMark;
thread_local base::Ref<const Flow> t_flow;
}

FlowMark::FlowMark() noexcept : m_id(++s_lastMark) {}

bool FlowMark::IsSet() const noexcept {
    const Flow* flow = t_flow.Get();
    while (flow && flow->Mark != m_id) flow = flow->Outer.Get();
    return flow;
}

// The new node points to the current list, so outer marks stay set.
FlowScope::FlowScope(const FlowMark& mark) : FlowScope(base::Make<const Flow>(mark.m_id, t_flow)) {}

FlowScope::FlowScope(base::Ref<const Flow> flow) noexcept : m_previous(std::move(t_flow)) { t_flow = std::move(flow); }

const base::Ref<const Flow>& FlowScope::Current() noexcept { return t_flow; }

void FlowScope::SetCurrent(base::Ref<const Flow> flow) noexcept { t_flow = std::move(flow); }

}
