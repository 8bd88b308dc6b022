#pragma once

#include "app/sound/SoundItem.h"
#include "game/data/kinds/Metagame.h"
#include "ui/panels/UIBehaviour.h"

/// The animated image of an emote, and its sound.
class BattleSmiley final : public UIBehaviourBase {
public:
    SmileyType Type() const noexcept { return m_type; }
    SoundItem& Sound() noexcept { return m_sound; }
    RECORD(BattleSmiley)

private:
    SmileyType m_type{};
    SoundItem m_sound;
};
