#pragma once

#include "client/battle/LocalHeroTracker.h"
#include "engine/ui/Image.h"
#include "ui/panels/Panel.h"

/// A full-length picture of the hero that the player controlled last, if it isn't in the battle any more. Before that,
/// it shows the first of the player's heroes.
class HeroPicture final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override { m_hero.Stop(); }
    void Tick() override;
    RECORD(HeroPicture)

private:
    void Show(CharacterViewType type);

    engine::Handle<engine::SceneObject> m_look;
    engine::Handle<engine::Image> m_image;

    LocalHeroTracker m_hero;
};
