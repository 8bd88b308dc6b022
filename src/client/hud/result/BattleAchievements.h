#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

/// The player's achievements in the battle, and a mark for the most valor in the battle or in their team.
class BattleAchievements final : public UIBehaviourBase {
public:
    /// A row with one type of achievement.
    struct Deed {
        ZR_Core::StatisticsActionType m_type{};
        engine::Handle<ZRText> m_count;
        engine::Handle<engine::SceneObject> m_line;
        RECORD(Deed)
    };

    void OnInit() override { SubscribeToPanel(); }
    RECORD(BattleAchievements)

private:
    void OnAppearStart() override;
    void Show();

    BXList<Deed> m_deeds;
    engine::Handle<engine::SceneObject> m_bestOfBattle, m_bestOfTeam;
};
