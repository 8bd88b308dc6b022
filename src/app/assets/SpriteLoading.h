#pragma once

#include "app/assets/SpriteTarget.h"
#include "base/Cancellation.h"
#include "core/events/Handler.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"

/// Puts the sprite of a path on a target. It stays loaded, since screens show the same ones again and again.
struct SpriteLoading {
    /// None when there is no such sprite.
    static base::Ref<engine::Sprite> LoadSprite(const std::string& path);
    /// Now. A missing sprite leaves the target empty.
    static void SetSprite(const SpriteTarget& target, const std::string& path);
    /// In the background: until then the target is empty. Another call for the same target takes the place of this one.
    /// `onLoaded` is not called for a missing sprite, or once the token is cancelled. A target that goes before its
    /// sprite comes is an error: who ends it cancels the token.
    static void SetSpriteAsync(const SpriteTarget& target, const std::string& path, base::CancellationToken token = {},
                               Handler<> onLoaded = nullptr);
};
