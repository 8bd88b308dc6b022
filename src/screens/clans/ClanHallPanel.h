#pragma once

#include "screens/shared/BuildingPanel.h"
#include "ui/texts/ZRText.h"

/// The clan hall, which leads to the player's clan and to the clan ranking.
class ClanHallPanel final : public BuildingPanel {
public:
    void OnInit() override;
    void Show() override;
    static void ShowClan();
    static void ShowClan(int32_t clanId);

    // Button handlers.

    void OnClanButtonClick();
    void OnClanLeaderboardsButtonClick();
    RECORD(ClanHallPanel)

private:
    void ShowMembership();

    engine::Handle<engine::SceneObject> _createClanInfo; // for players without a clan
    engine::Handle<ZRText> _clanText;                    // the label of the clan button
};
