#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

/// The template of a path that has no file yet, so that every screen can be opened from the first day. It has the
/// component that the last part of the path names, and for each field that refers to an object or a component a child
/// with it, named as the field, also in the fields of records. Lists have one item, and sprites are white. None when
/// the project doesn't generate templates there, and when there is no such class.
base::Ref<SceneObject> GenerateTemplate(std::string_view path);
bool CanGenerateTemplate(std::string_view path);

}
