#pragma once

#include "app/effects/GraphicEffect.h"
#include "base/Cancellation.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/kit/ItemView.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// A card with a character, its strength and its pending level-ups, or with an empty slot.
class HeroCard final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    /// `levelUps` is shown as "+2".
    void Show(const ZR_Core::ICharacterInfo& hero, const std::string& metascore, int32_t levelUps);
    /// For a character that can be hired. Its strength isn't calculated, so the card shows 0. The badge shows how
    /// many levels above the first the player has chosen.
    void Show(const ZR_Core::StoreCharacterInfo& hero) { Show(hero, "0", hero.Level - 1); }
    /// Highlights the slot if the player should hire a character for it.
    void ShowEmpty(bool isWanted);
    RECORD(HeroCard)

private:
    void ShowPicture(CharacterType type);
    void ShowLevelUps(int32_t count);

    engine::Handle<ItemView> m_view;
    engine::Handle<engine::Image> m_picture;
    engine::Handle<engine::SceneObject> m_hero, m_free; // shown with a character, and without one
    engine::Handle<engine::SceneObject> m_drakkarIcon, m_levelUpBadge;
    engine::Handle<ZRText> m_levelUpCount;
    GraphicEffect m_levelUpEffect, m_hireEffect;

    std::optional<CharacterType> m_pictureType; // the character in the picture
    base::CancellationSource m_cancellation;
};
