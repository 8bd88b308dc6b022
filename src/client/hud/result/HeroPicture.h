#pragma once

#include "client/battle/LocalHeroTracker.h"
#include "engine/ui/Image.h"
#include "ui/panels/Panel.h"

/// A full-length picture that is shown while the player has no living hero in the battle, unless the camera follows
/// somebody else. It shows the hero that they controlled last, or at the start, their first one.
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
