#include "services/support/DefaultFirebaseApplication.h"

#include "engine/resources/Resources.h"
#include "services/support/OutsideServices.h"

Duskel::Async::Task<std::string> DefaultFirebaseApplication::Setup() {
    if (!SetupError)
        SetupError = engine::Resources::Load<OutsideServices>(OutsideServices::Path)
                         ? ""
                         : "Failed to resolve firebase dependencies, status: UnavailableMissing";
    return *SetupError;
}
