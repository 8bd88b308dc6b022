#include "core/events/Event.h"

namespace BX::Core {

bool Subscribers::IsEmpty() const noexcept {
    std::lock_guard guard(m_lock);
    return m_list->Handlers.empty();
}

Subscribers::Snapshot Subscribers::Share() const noexcept {
    Snapshot snapshot;
    std::lock_guard guard(m_lock);
    if (m_list->Handlers.size() > 1) {
        m_isShared = true;
        snapshot.m_list = m_list;
    } else if (!m_list->Handlers.empty()) {
        snapshot.m_single = m_list->Handlers[0];
    }
    return snapshot;
}

/// Replaces the list if a raise may still be iterating it. Returns the previous list, which the caller must release
/// outside the lock: this may destroy closures, whose destructors run arbitrary code.
base::Ref<Subscribers::List> Subscribers::Unshare() {
    if (!m_isShared) return nullptr;
    auto list = base::Make<List>();
    list->Handlers = m_list->Handlers.FindAll([](const AnyHandler& handler) { return !handler.HasExpired(); });
    m_isShared = false;
    return std::exchange(m_list, std::move(list));
}

void Subscribers::Add(std::span<const AnyHandler> handlers) {
    base::Ref<List> previous;
    std::lock_guard guard(m_lock);
    // Copies the list from time to time, which drops the handlers of destroyed objects. Otherwise they would accumulate
    // in events that are never raised.
    const size_t size = m_list->Handlers.size();
    m_isShared |= size >= 16 && std::has_single_bit(size);
    previous = Unshare();
    m_list->Handlers.AddRange(handlers);
}

void Subscribers::Remove(std::span<const AnyHandler> handlers, Removal removal) {
    base::Ref<List> previous;
    AnyHandler removed;
    std::lock_guard guard(m_lock);
    m_isShared |= handlers.size() > 1; // then the previous list releases the handlers outside the lock
    previous = Unshare();
    BXList<AnyHandler>& list = m_list->Handlers;
    if (list.Count() == 1) { // removed if it equals any of `handlers`
        if (!std::ranges::count(handlers, list[0])) return;
        removed = std::move(list[0]);
        return list.Clear();
    }
    const AnyHandler* found = removal == Removal::Last
                                  ? std::find_end(list.begin(), list.end(), handlers.begin(), handlers.end())
                                  : std::search(list.begin(), list.end(), handlers.begin(), handlers.end());
    if (found == list.end()) return;
    removed = *found;
    list.RemoveRange(found - list.begin(), handlers.size());
}

void Subscribers::Clear() {
    base::Ref<List> previous = base::Make<List>();
    std::lock_guard guard(m_lock);
    std::swap(m_list, previous);
    m_isShared = false;
}

AnyEvent::~AnyEvent() {
    if (Subscribers* subscribers = Find()) subscribers->Release();
}

AnyEvent::operator bool() const noexcept {
    const Subscribers* subscribers = Find();
    return subscribers && !subscribers->IsEmpty();
}

void AnyEvent::Add(const AnyHandler& handler) {
    if (handler) FindOrMake().Add({&handler, 1});
}

void AnyEvent::Add(const AnyEvent& other) {
    if (other) FindOrMake().Add(other.Find()->Share());
}

void AnyEvent::Remove(const AnyHandler& handler, Removal removal) {
    if (Subscribers* subscribers = Find()) subscribers->Remove({&handler, 1}, removal);
}

void AnyEvent::Remove(const AnyEvent& other, Removal removal) {
    if (Find() && other) Find()->Remove(other.Find()->Share(), removal);
}

void AnyEvent::Clear() {
    if (Subscribers* subscribers = Find()) subscribers->Clear();
}

Subscribers::Snapshot AnyEvent::ShareAll() const {
    const Subscribers* subscribers = Find();
    return subscribers ? subscribers->Share() : Subscribers::Snapshot();
}

bool AnyEvent::HasEqualHandlers(std::span<const AnyHandler> handlers) const {
    return std::ranges::equal(ShareAll(), handlers);
}

size_t AnyEvent::GetHashCode() const {
    if (!*this) base::ThrowNullReference();
    size_t hash = 0;
    for (const Subscribers::Snapshot all = ShareAll(); const AnyHandler& handler : all)
        hash = hash * 31 + handler.GetHashCode();
    return hash;
}

Subscribers& AnyEvent::FindOrMake() {
    Subscribers* found = Find();
    if (found) return *found;
    auto created = base::Make<Subscribers>();
    if (!m_subscribers.compare_exchange_strong(found, created.Get(), std::memory_order_acq_rel)) return *found;
    created.Detach();
    return *m_subscribers;
}

/// Removes expired entries whenever the number of entries has doubled. Otherwise they would accumulate in long-lived
/// subscribers to many short-lived objects.
void Subscriptions::AddEntry(Entry entry) {
    if (std::has_single_bit(m_entries.size()))
        m_entries.RemoveAll([](const Entry& old) { return old.Source.HasExpired(); });
    m_entries.Add(std::move(entry));
}

void Subscriptions::Clear() {
    for (size_t i = 0; i < m_entries.size(); ++i) // by index, since destructors of closures may use the list
        if (const auto subscribers = m_entries[i].Source.Lock())
            subscribers->Remove({&m_entries[i].Callback, 1}, m_entries[i].Order);
    m_entries.Clear();
}

}
