#pragma once

#include "engine/scene/SceneObject.h"

/// Shows one of two alternative objects. Designers can leave out either of them.
inline void ShowEither(bool isFirst, const engine::Handle<engine::SceneObject>& first,
                       const engine::Handle<engine::SceneObject>& second) {
    if (first) first->SetActive(isFirst);
    if (second) second->SetActive(!isFirst);
}
