#pragma once

#include "engine/animation/Animation.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Village {

/// Shows a new glyph and floats away.
class ShrineGlyphPopup final : public engine::Component {
public:
    void Show(const std::string& text);
    /// True if the animation has ended.
    bool IsFinished() const;
    RECORD(ShrineGlyphPopup)

private:
    engine::Handle<engine::Animation> _animator;
    engine::Handle<ZRText> _label;
};

/// Shows the glyphs that the player has just crafted. If there is no space, replaces the oldest one.
class ShrineGlyphPopupQueue final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    void Show(CharacterEffectType glyph, int32_t count);
    RECORD(ShrineGlyphPopupQueue)

private:
    using Popups = BXList<engine::Handle<ShrineGlyphPopup>>;

    base::Ref<engine::SceneObject> _prototype;
    engine::Handle<engine::SceneObject> _spawnPoint;
    int32_t _maxPopupAmount = 3;

    Popups _idlePopups, _activePopups; // the oldest first
};

}
