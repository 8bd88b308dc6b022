#pragma once

#include "engine/ui/Image.h"
#include "game/data/kinds/EffectGroups.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Client::UI::Common {

/// A slot for a glyph, which can be locked, empty or in use.
class GlyphSlotIndicator : public UIBehaviour {
public:
    void SetLocked() { Show(_lockedDummy); }
    void SetEmpty() { Show(_emptyDummy); }
    void SetGlyph(CharacterEffectType glyph);
    RECORD(GlyphSlotIndicator)

private:
    void Show(const engine::Handle<engine::SceneObject>& activeDummy);

    engine::Handle<engine::SceneObject> _lockedDummy, _glyphDummy, _emptyDummy;
    engine::Handle<engine::Image> _glyphIcon;
};

/// Also shows what the glyph does.
class GlyphSlotInfo final : public GlyphSlotIndicator {
public:
    void SetGlyph(CharacterEffectType glyph, int32_t level);
    RECORD(GlyphSlotInfo)

private:
    engine::Handle<ZRText> _glyphDesc;
};

}
