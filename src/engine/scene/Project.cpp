#include "engine/scene/Project.h"

#include "base/Describe.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"

namespace engine {

DESCRIBE(Project::Area, Name, Cost)
DESCRIBE(Project, Required(Layers), Required(Tags), Required(SortingLayers), Required(GeneratedTemplates), Collisions,
         NavigationAreas)

const Project& Project::Current() {
    static const Project& project = [&]() -> Project& {
        auto read = std::make_unique<Project>();
        base::ReadJsonFile(read->AsRecord(), Folders::Content / "project.json");
        return *read.release(); // never destroyed, so that it can be used until the program ends
    }();
    return project;
}

}
