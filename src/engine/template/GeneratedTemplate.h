#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

/// Generates a template for a path that has no file yet, so that every screen can be opened before its file exists. The
/// template has the component that the last part of the path names. For each field that refers to an object or
/// component, including fields of records, it has a child with that component, named after the field. Lists get one
/// item, and sprites are white. Returns null if the project doesn't generate templates for this path, or if there is no
/// such class.
base::Ref<SceneObject> GenerateTemplate(std::string_view path);
bool CanGenerateTemplate(std::string_view path);

}
