#pragma once

#include "engine/ui/Slider.h"
#include "screens/queue/ArenaViews.h"

/// Shows whether the scenes of a card are there, and how much of them has come. Its owner starts it. No template has
/// one yet.
class ArenaViewLoader final : public UIBehaviour {
public:
    static constexpr const char* SceneFolder = "scenes/";
    /// The archive of an arena's scene. Throws KeyNotFoundException for an arena that is switched off.
    static const std::string& ArenaPath(ArenaType arena);

    /// Throws NotSupportedException for a card that is neither that of an arena nor that of any.
    void Init(ArenaViewBase& card);

    bool Loaded = false;
    ActionNative<bool> EventLoadingStateChanged;
    RECORD(ArenaViewLoader)

private:
    using UIBehaviour::Init;
    bool IsConcernedBy(const std::string& archive) const;
    void OnArchiveChanged(const std::string& archive);
    void UpdateLoaded();
    void ShowProgress(float progress);

    engine::Handle<engine::SceneObject> _downloadingSceneObject; // while it isn't there
    engine::Handle<ZRText> _downloadingLabel;
    engine::Handle<engine::Slider> _downloadingProgressBar;

    engine::Handle<ArenaViewBase> m_card;
};
