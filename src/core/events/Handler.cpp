/*
 * Holds the signature-independent construction and copying of handlers; the constructors of
 * Handler pick one of the two below.
 */
#include "core/events/Handler.h"

namespace BX::Core {

// Defined here to keep the callers small, since handlers are created and copied everywhere.
AnyHandler::AnyHandler(const AnyHandler&) noexcept = default;
AnyHandler::AnyHandler(AnyHandler&&) noexcept = default;
AnyHandler& AnyHandler::operator=(const AnyHandler&) noexcept = default;
AnyHandler& AnyHandler::operator=(AnyHandler&&) noexcept = default;
AnyHandler::~AnyHandler() = default;

// With keepsAlive, the owner goes into the strong reference and m_owner starts empty; otherwise
// only the weak one is set.
AnyHandler::AnyHandler(AnyCode code, void* target, const void* method, const base::Object* owner, bool keepsAlive)
    : m_target(target), m_method(method), m_code(code), m_owner(keepsAlive ? nullptr : owner),
      m_ownedObject(keepsAlive ? owner : nullptr) {}

// m_method stays null, so Target() returns null for closures.
AnyHandler::AnyHandler(AnyCode code, void* target, const base::Object* newClosure) noexcept
    : m_target(target), m_code(code), m_ownedObject(base::Ref<const base::Object>::Adopt(newClosure)) {}

}
