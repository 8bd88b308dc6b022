#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// A character's name, type and level, and why the level can't increase. All parts are optional.
class CharacterDescAvatar final : public UIBehaviourBase {
public:
    void SetCharacter(const ZR_Core::ICharacterInfo& hero, bool isOtherPlayer);
    void RefreshLevel(int32_t level, bool isOtherPlayer) const;
    RECORD(CharacterDescAvatar)

private:
    engine::Handle<ZRText> m_name, m_level, m_type;
    engine::Handle<engine::Image> m_levelIcon;
    engine::Handle<engine::SceneObject> m_cannotIncreaseLevelButton, m_maxLevelButton; // show details
};
