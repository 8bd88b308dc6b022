#pragma once

#include "app/assets/SpriteTarget.h"
#include "base/Cancellation.h"
#include "core/events/Handler.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"

/// Shows the sprite at a path on a target. The sprite stays loaded, since the screens use the same ones repeatedly.
struct SpriteLoading {
    /// Returns null if there is no such sprite.
    static base::Ref<engine::Sprite> LoadSprite(const std::string& path);
    /// Loads synchronously. If the sprite is missing, the target has none, and an image is then a white box.
    static void SetSprite(const SpriteTarget& target, const std::string& path);
    /// Loads in the background; the target is empty until then. Another call for the same target replaces this one.
    /// `onLoaded` isn't called if the sprite is missing or the token is cancelled. The target must exist when the
    /// sprite arrives, so cancel the token before destroying it.
    static void SetSpriteAsync(const SpriteTarget& target, const std::string& path, base::CancellationToken token = {},
                               Handler<> onLoaded = nullptr);
};
