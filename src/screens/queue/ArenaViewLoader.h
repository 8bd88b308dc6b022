#pragma once

#include "engine/ui/Slider.h"
#include "screens/queue/ArenaViews.h"

/// Shows the download progress of the scenes that an arena card needs. Not used by any template yet.
class ArenaViewLoader final : public UIBehaviour {
public:
    static constexpr const char* SceneFolder = "scenes/";
    /// Returns the archive of an arena's scene. Throws KeyNotFoundException for a disabled arena.
    static const std::string& ArenaPath(ArenaType arena);

    /// `card` must be a single arena or the random one.
    void Init(ArenaViewBase& card);

    bool Loaded = false;
    ActionNative<bool> EventLoadingStateChanged;
    RECORD(ArenaViewLoader)

private:
    using UIBehaviour::Init;
    bool UsesArchive(const std::string& archive) const;
    void OnArchiveChanged(const std::string& archive);
    void UpdateLoaded();
    void ShowProgress(float progress);

    engine::Handle<engine::SceneObject> _downloadingSceneObject; // shown until the download is complete
    engine::Handle<ZRText> _downloadingLabel;
    engine::Handle<engine::Slider> _downloadingProgressBar;

    engine::Handle<ArenaViewBase> m_card;
};
