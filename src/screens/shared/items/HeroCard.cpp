/*
 * Fills a card with a character or an empty slot and switches between the two layouts. `Show`
 * hands the character's type to `ShowPicture` and its pending level-ups to `ShowLevelUps`.
 * `OnInit` has to run before the card is used, and `OnDeInit` cancels the picture loads that are
 * still running.
 */
#include "screens/shared/items/HeroCard.h"

#include "app/assets/AssetPathProvider.h"
#include "app/assets/SpriteLoading.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "ui/panels/ShowEither.h"

DESCRIBE(HeroCard, Base<UIBehaviourBase>, m_view, m_picture, m_hero, m_free, m_drakkarIcon, m_levelUpBadge,
         m_levelUpCount, m_levelUpEffect, m_hireEffect)

void HeroCard::OnInit() {
    // `OnDeInit` cancels the old source for good, so a card that is initialized again needs a new
    // one for its loads.
    m_cancellation = base::CancellationSource();
    m_pictureType.reset();
    m_levelUpEffect.TryInit();
    m_hireEffect.TryInit();
}

void HeroCard::OnDeInit() {
    m_cancellation.Cancel();
    m_levelUpEffect.TryDeInit();
    m_hireEffect.TryDeInit();
}

void HeroCard::Show(const ZR_Core::ICharacterInfo& hero, const std::string& metascore, int32_t levelUps) {
    ShowEither(/*isFirst*/ true, m_hero, m_free);
    m_view->Show({.Name = TextProvider::GetCharacterName(hero), .Count = metascore, .Rank = hero.Level()});
    ShowPicture(hero.CharacterType());
    m_drakkarIcon->SetActive(hero.OnDrakkar());
    // The card may have shown a wanted empty slot before, and its highlight would otherwise go on.
    m_hireEffect.StopEffects();
    ShowLevelUps(levelUps);
}

/// Loads the picture in the background, because there may be many large ones.
void HeroCard::ShowPicture(CharacterType type) {
    // `std::exchange` stores the new type and returns the old one, so showing the same character
    // again starts no second load. After `OnInit` the old value is empty, which differs from every
    // type.
    if (std::exchange(m_pictureType, type) != type)
        SpriteLoading::SetSpriteAsync(m_picture, AssetPathProvider::CharacterIcon(type), m_cancellation.Token());
}

void HeroCard::ShowLevelUps(int32_t count) {
    m_levelUpBadge->SetActive(count > 0);
    m_levelUpEffect.StopEffects();
    // The badge is already hidden here, so its old text can stay.
    if (count <= 0) return;
    m_levelUpCount->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_levelups_count"),
                                                      ZR_Client::Utils::StringUtils::ToSignedString(count)));
    m_levelUpEffect.TryPlayEffect();
}

void HeroCard::ShowEmpty(bool isWanted) {
    ShowEither(/*isFirst*/ false, m_hero, m_free);
    m_view->Show({.Name = StringExt::Translate("lbl_free_hero_place")});
    m_hireEffect.StopEffects();
    if (isWanted) m_hireEffect.TryPlayEffect();
}
