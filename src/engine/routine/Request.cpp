/*
 * Sets the flag before raising the event, so handlers already see IsDone as true, and a repeated
 * call does nothing.
 */
#include "engine/routine/Request.h"

namespace engine {

void Request::Complete() {
    if (!std::exchange(m_isDone, true)) EventCompleted.SafeInvoke();
}

}
