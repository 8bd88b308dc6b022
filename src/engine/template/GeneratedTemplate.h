#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

/// The template of a path that has no file yet, so that every screen can be opened from the first day. It has the
/// component that the last part of the path names, and for each field that refers to an object or a component a child
/// with it, named as the field. None when the project doesn't generate templates there, and when there is no such
/// class.
base::Ref<SceneObject> GenerateTemplate(std::string_view path);

}
