#pragma once

#include "client/battle/PlayersHero.h"
#include "engine/ui/Image.h"
#include "ui/panels/Panel.h"

/// The hero whom the player steers, or has steered last, from head to foot. Before that the first of those whom he has
/// brought along.
class HeroFigure final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_hero.Stop(); }
    RECORD(HeroFigure)

private:
    void Show(CharacterViewType type);

    engine::Handle<engine::Image> m_image;

    PlayersHero m_hero;
};
