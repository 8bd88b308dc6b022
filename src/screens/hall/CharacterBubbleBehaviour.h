#pragma once

#include "engine/ui/Image.h"
#include "game/data/records/CharacterRecords.h"
#include "screens/shared/ItemSelector.h"
#include "ui/texts/ZRText.h"

/// The bubble above a character for hire in the great hall, with its name. A click doesn't select this character, but
/// opens the screen with the player's own heroes.
class CharacterBubbleBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_taskArrow->HideTaskArrow(); }

    const base::Ref<ZR_Core::CharacterDesc>& CharacterDesc() const noexcept { return m_characterDesc; }
    void SetCharacterDesc(base::Ref<ZR_Core::CharacterDesc> hero);
    const engine::Handle<::TaskArrow>& TaskArrow() const noexcept { return m_taskArrow; }
    RECORD(CharacterBubbleBehaviour)

private:
    engine::Handle<ZRText> m_nameLabel, m_typeLabel, m_levelLabel;
    engine::Handle<engine::Image> m_levelIcon;
    engine::Handle<::TaskArrow> m_taskArrow;

    base::Ref<ZR_Core::CharacterDesc> m_characterDesc;
};
