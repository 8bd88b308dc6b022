#pragma once

#include "client/battle/PlayersHero.h"
#include "engine/ui/Image.h"
#include "ui/panels/Panel.h"

/// The hero whom the player has steered last, from head to foot, where he doesn't stand in the battle any more. Before
/// that the first of those whom he has brought along.
class HeroFigure final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_hero.Stop(); }
    void Tick() override;
    RECORD(HeroFigure)

private:
    void Show(CharacterViewType type);

    engine::Handle<engine::SceneObject> m_look;
    engine::Handle<engine::Image> m_image;

    PlayersHero m_hero;
};
