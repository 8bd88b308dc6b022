#pragma once

#include "app/sound/SoundItem.h"
#include "game/data/kinds/States.h"
#include "ui/panels/UIBehaviour.h"

/// An emote, as its template shows it: AssetPathProvider::Emoji tells where that is.
class BattleSmiley final : public UIBehaviourBase {
public:
    SmileyType Type() const noexcept { return m_type; }
    /// To be played when it is shown in a battle.
    SoundItem& Sound() noexcept { return m_sound; }
    RECORD(BattleSmiley)

private:
    SmileyType m_type{};
    SoundItem m_sound;
};
