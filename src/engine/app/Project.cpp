/*
 * Reads the project's settings from a JSON file in the content folder on first use and shares that
 * one copy.
 */
#include "engine/app/Project.h"

#include "base/Describe.h"
#include "base/File.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"

namespace engine {

DESCRIBE(Project, Layers, Tags, SortingLayers, GeneratedTemplates, Collisions)

static Project ReadProject() {
    const std::filesystem::path file = Folders::Content / "project.json";
    try {
        return base::FromJson<Project>(base::ReadTextFile(file), {}, base::JsonSource::HandWritten);
    } catch (const base::JsonException& error) {
        throw base::FormatException("'" + file.string() + "': " + error.Message());
    }
}

const Project& Project::Current() {
    // Never deleted, so it stays usable while other statics are destroyed. If reading throws, the
    // next call tries again.
    static const Project& project = *new Project(ReadProject());
    return project;
}

}
