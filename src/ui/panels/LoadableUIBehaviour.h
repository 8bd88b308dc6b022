#pragma once

#include "app/assets/SpriteLoading.h"
#include "engine/scene/Component.h"

/// What shows a reward: its pictures come by their paths.
class LoadableUIBehaviour : public engine::Component {
public:
    /// `onLoaded` is called at once, also when there is no such picture.
    static void SetSprite(const SpriteTarget& target, const std::string& spritePath, Handler<> onLoaded = nullptr) {
        SpriteLoading::SetSprite(target, spritePath);
        onLoaded.SafeInvoke();
    }
    RECORD(LoadableUIBehaviour)
};
