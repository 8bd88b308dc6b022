/*
 * Finds an event by its described name and pairs its address with its type information, against
 * which += and -= check the handler's signature.
 */
#include "core/events/EventReference.h"

#include "base/Errors.h"
#include "base/RecordType.h"

namespace BX::Core {

EventReference EventReference::Find(base::AnyRecord owner, std::string_view name) {
    EventReference found;
    if (const base::EventMember* event = owner.Type.FindEvent(name)) {
        // The offset counts in bytes from the object's start, hence the char pointer.
        found.m_event =
            reinterpret_cast<AnyEvent*>(static_cast<char*>(const_cast<void*>(owner.Object)) + event->Offset);
        found.m_typeInfo = event->Kind;
    }
    return found;
}

AnyEvent& EventReference::Require(const std::type_info& signature) const {
    if (!m_event) base::ThrowNullReference();
    if (signature != m_typeInfo->Signature) throw base::InvalidCastException();
    return *m_event;
}

}
