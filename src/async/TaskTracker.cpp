/*
 * Turns a refused TryTrackSingly into an exception; the check must pass before the scope is moved
 * out of the optional.
 */
#include "async/TaskTracker.h"

#include "core/diagnostics/Guards.h"

namespace BX::Core::Asynchrony {

TaskSingleTrackScope TaskTracker::TrackSingly() {
    std::optional<TaskSingleTrackScope> track = TryTrackSingly();
    MemberGuard::Verify(track.has_value(), /*memberName*/ {}, "not be invoked when TaskTracker is already tracking");
    return *std::move(track);
}

}
