/*
 * Turns a repeated disposal into an AssertionException, relying on the atomic flag behind TrySet.
 */
#include "core/utils/DisposeHelper.h"

#include "core/diagnostics/AssertBuild.h"

namespace BX::Core {

void DisposeHelper::Set(std::string_view disposeMethodName) {
    if (!TrySet()) throw AssertionException(AssertBuild::MemberAssertion(disposeMethodName, "not be invoked twice"));
}

}
