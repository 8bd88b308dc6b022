#pragma once

#include "app/assets/SpriteLoading.h"
#include "engine/scene/Component.h"

/// The base of widgets that load their images by path, such as rewards.
class LoadableUIBehaviour : public engine::Component {
public:
    /// `onLoaded` is called immediately, even if the image doesn't exist.
    static void SetSprite(const SpriteTarget& target, const std::string& spritePath, Handler<> onLoaded = nullptr) {
        SpriteLoading::SetSprite(target, spritePath);
        onLoaded.SafeInvoke();
    }
    RECORD(LoadableUIBehaviour)
};
