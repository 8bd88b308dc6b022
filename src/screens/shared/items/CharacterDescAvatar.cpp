#include "screens/shared/items/CharacterDescAvatar.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/balance/BalanceManager.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/SmallBuildings.h"
#include "village/session/TutorialController.h"

DESCRIBE(CharacterDescAvatar, Base<UIBehaviourBase>, m_name, m_level, m_type, m_levelIcon, m_cannotIncreaseLevelButton,
         m_maxLevelButton)

void CharacterDescAvatar::SetCharacter(const ZR_Core::ICharacterInfo& hero, bool isOtherPlayer) {
    if (m_name) m_name->SetText(TextProvider::GetCharacterName(hero));
    const bool isVisitor = hero.Character && hero.Character->IsTrial();
    if (m_type)
        m_type->SetText(isVisitor ? StringExt::Translate("lbl_only_visiting")
                                  : TextProvider::Get(ToCharacterViewType(hero.CharacterType())));
    RefreshLevel(hero.Level(), isOtherPlayer);
}

void CharacterDescAvatar::RefreshLevel(int32_t level, bool isOtherPlayer) const {
    const int32_t shipLevel = Village().Drakkar().Level();
    const auto color = UIManager::Instance().ColorSettings().GetCharacterLevel(level, shipLevel);
    if (m_level) {
        m_level->SetText(base::ToText(level));
        m_level->Color = color;
    }
    if (m_levelIcon) m_levelIcon->Color = color;
    // Hints about levels appear after the great hall's tutorial, which also unlocks tasks.
    const bool hasHints = !isOtherPlayer && PlayerTutorial().IsTasksAvailable(),
               isHighest = Balance().IsCharacterMaxLevel(level, shipLevel);
    if (m_maxLevelButton) m_maxLevelButton->SetActive(hasHints && isHighest);
    if (m_cannotIncreaseLevelButton)
        m_cannotIncreaseLevelButton->SetActive(hasHints && !isHighest &&
                                               !Balance().CanCharacterIncreaseLevel(level, shipLevel));
}
