/*
 * Fills the bubble with a character's name, type and level, and opens the arsenal on a click.
 * SetCharacterDesc must receive a character, because it reads the level at once.
 */
#include "screens/hall/CharacterBubbleBehaviour.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/SmallBuildings.h"

DESCRIBE(CharacterBubbleBehaviour, Base<UIBehaviourBase>, m_nameLabel, m_typeLabel, m_levelLabel, m_levelIcon,
         m_taskArrow)

void CharacterBubbleBehaviour::OnInit() {
    m_subscriptions.Add(Control()->EventClick, [] {
        VillageSubpanels::Open([](VillageSubpanels& subpanels) { subpanels.ShowStartArsenal(); });
    });
}

void CharacterBubbleBehaviour::SetCharacterDesc(base::Ref<ZR_Core::CharacterDesc> hero) {
    m_characterDesc = std::move(hero);
    const int32_t level = m_characterDesc->Level();
    m_nameLabel->SetText(TextProvider::GetCharacterName(*m_characterDesc));
    m_typeLabel->SetText(TextProvider::Get(m_characterDesc->Type));
    m_levelLabel->SetText(base::ToText(level));
    // The color depends on the character's level together with Drakkar's level, so it is only as
    // current as the last SetCharacterDesc call. The label and the icon share it.
    const engine::Color color =
        UIManager::Instance().ColorSettings().GetCharacterLevel(level, Village().Drakkar().Level());
    m_levelLabel->SetStyleColor(color);
    m_levelIcon->Color = color;
}
