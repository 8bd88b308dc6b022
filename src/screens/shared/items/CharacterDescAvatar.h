#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// Who a hero is: his name, his kind and his level, and why that can't rise. Each part is there or not.
class CharacterDescAvatar final : public UIBehaviourBase {
public:
    void SetCharacter(const ZR_Core::ICharacterInfo& hero, bool isOtherPlayer);
    void RefreshLevel(int32_t level, bool isOtherPlayer) const;
    RECORD(CharacterDescAvatar)

private:
    engine::Handle<ZRText> m_name, m_level, m_type;
    engine::Handle<engine::Image> m_levelIcon;
    engine::Handle<engine::SceneObject> m_cannotIncreaseLevelButton, m_maxLevelButton; // tell more
};
