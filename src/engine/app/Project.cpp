#include "engine/app/Project.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"

namespace engine {

DESCRIBE(Project, Layers, Tags, SortingLayers, GeneratedTemplates)

const Project& Project::Current() {
    static const Project& project = *new Project(base::FromJson<Project>(
        base::ReadTextFile(Folders::Content / "project.json"), {}, base::JsonSource::HandWritten));
    return project;
}

}
