#pragma once

#include "app/assets/SpriteLoading.h"
#include "engine/scene/Component.h"

/// Displays a reward whose images are loaded by their paths.
class LoadableUIBehaviour : public engine::Component {
public:
    /// `onLoaded` is called immediately, even if the image doesn't exist.
    static void SetSprite(const SpriteTarget& target, const std::string& spritePath, Handler<> onLoaded = nullptr) {
        SpriteLoading::SetSprite(target, spritePath);
        onLoaded.SafeInvoke();
    }
    RECORD(LoadableUIBehaviour)
};
