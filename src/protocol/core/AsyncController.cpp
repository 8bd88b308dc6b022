/*
 * Takes controllers through Init, Tick and DeInit, and allows for calls that change the list while
 * it is being processed.
 */
#include "protocol/core/AsyncController.h"

namespace ZR_MultiplayerCore {

using base::Ref;

void AsyncControllerContainer::AddAsyncController(Ref<AsyncController> controller) {
    controller->Init();
    if (!controller->Complete) m_controllers.push_back(std::move(controller));
}

void AsyncControllerContainer::Tick() {
    for (size_t i = 0; i < m_controllers.size();) {
        // A copy of the reference, because Tick may change the list and the controller must
        // outlive its own removal.
        const Ref<AsyncController> controller = m_controllers[i];
        if (!controller->Complete) controller->Tick();
        // The index stays where it is after a removal, since the next controller moves into this
        // place.
        if (!controller->Complete)
            ++i;
        else if (m_controllers.Remove(controller)) // its Tick may have removed all controllers
            controller->DeInit();
    }
}

void AsyncControllerContainer::DeInit() {
    std::exception_ptr failure;
    // The list is emptied first, so a DeInit that changes it can't disturb this loop. A Tick that
    // is still running then finds nothing to remove and doesn't call DeInit a second time.
    for (const auto& controller : std::exchange(m_controllers, {})) {
        controller->Complete = true;
        try {
            controller->DeInit();
        } catch (...) {
            if (!failure) failure = std::current_exception();
        }
    }
    if (failure) std::rethrow_exception(failure);
}

}
