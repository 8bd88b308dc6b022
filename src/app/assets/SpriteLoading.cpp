/*
 * Loads sprites through AssetProvider and puts them on an image or a sprite renderer, at once or
 * in the background. Background loads are tracked in a table by the ID of the target, so a new
 * request for a target cancels the one still running.
 */
#include "app/assets/SpriteLoading.h"

#include "app/assets/AssetProvider.h"
#include "base/Errors.h"
#include "core/diagnostics/Guards.h"

using engine::Handle;
using engine::Image;
using engine::Sprite;

static void AssignSprite(const SpriteTarget& target, const base::Ref<Sprite>& sprite) {
    std::visit([&](const auto& component) { component->Sprite = sprite; }, target);
}

/// Hides images without a sprite, which would be white boxes.
static void ShowSprite(const SpriteTarget& target, const base::Ref<Sprite>& sprite) {
    AssignSprite(target, sprite);
    if (const auto* image = std::get_if<Handle<Image>>(&target)) (*image)->SetOn(bool(sprite));
}

static int32_t IdOf(const SpriteTarget& target) {
    return std::visit([](const auto& component) { return component ? component->Id() : 0; }, target);
}

base::Ref<Sprite> SpriteLoading::LoadSprite(const std::string& path) {
    return AssetProvider::Instance().LoadAsset<Sprite>(path, LoadingParams::DefaultCachedUnimportant);
}

void SpriteLoading::SetSprite(const SpriteTarget& target, const std::string& path) {
    AssignSprite(target, LoadSprite(path));
}

void SpriteLoading::SetSpriteAsync(const SpriteTarget& target, const std::string& path, base::CancellationToken token,
                                   Handler<> onLoaded) {
    [[clang::no_destroy]] static BXDictionary<int32_t, base::CancellationSource> loads; // by the ID of the target
    const int32_t id = IdOf(target);
    BX::Core::BooleanGuard::ShouldBeTrue(id != 0, "component");
    BX::Core::StringGuard::ShouldNotBeEmpty(path, "assetPath");
    // The old load is cancelled before its entry goes. Its callbacks are then no longer called, so
    // they can't remove the entry added below under the same key.
    if (auto* previousLoad = loads.Find(id)) previousLoad->Cancel();
    loads.Remove(id);
    loads.Add(id, base::CancellationSource());
    ShowSprite(target, nullptr);
    AssetProvider::Instance().StartAssetLoading<Sprite>(
        path, LoadingParams::DefaultCachedUnimportant, Priority::Medium,
        [=](const base::Ref<Sprite>& sprite) {
            // Removed first, so that no entry is left behind if the target turns out to be gone.
            loads.Remove(id);
            // The caller's token is tested only here; the load itself watches the token from the
            // table.
            if (!sprite || token.IsCancellationRequested()) return;
            if (!IdOf(target)) throw base::Exception("Object is already destroyed! ");
            ShowSprite(target, sprite);
            onLoaded.SafeInvoke();
        },
        [id](const std::string&) { loads.Remove(id); }, loads[id].Token());
}
