#include "engine/routine/Request.h"

namespace engine {

void Request::Complete() {
    if (std::exchange(m_isDone, true)) return;
    const base::Ref<Request> self(this); // a handler may release the last reference
    EventCompleted.SafeInvoke();
}

}
