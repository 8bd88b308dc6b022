#pragma once

#include "app/effects/GraphicEffect.h"
#include "base/Cancellation.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/kit/ItemView.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// A hero on a card: who he is, how strong, and how many levels wait for his dice. Or a place that nobody has.
class HeroCard final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;

    /// Levels are the text's own: "+2".
    void Show(const ZR_Core::ICharacterInfo& hero, const std::string& metascore, int32_t levelUps);
    /// A hero who is for sale comes with the levels that the player has chosen.
    void Show(const ZR_Core::StoreCharacterInfo& hero) { Show(hero, "0", hero.Level - 1); }
    /// A wanted one shines: somebody has to be hired for it.
    void ShowFree(bool isWanted);
    RECORD(HeroCard)

private:
    void ShowPicture(CharacterType type);
    void ShowLevelUps(int32_t count);

    engine::Handle<ItemView> m_view;
    engine::Handle<engine::Image> m_picture;
    engine::Handle<engine::SceneObject> m_hero, m_free; // what only a hero has, and what stands there without one
    engine::Handle<engine::SceneObject> m_drakkarIcon, m_levelUpBadge;
    engine::Handle<ZRText> m_levelUpCount;
    GraphicEffect m_levelUpEffect, m_hireEffect;

    std::optional<CharacterType> m_pictured; // whom the picture shows
    base::CancellationSource m_there;
};
