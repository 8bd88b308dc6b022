#pragma once

#include "screens/shared/BuildingPanel.h"
#include "ui/texts/ZRText.h"

/// The building of clans. It leads to the player's own, and to the ranking of all.
class ClanHallPanel final : public BuildingPanel {
public:
    void OnInit() override;
    void Show() override;
    static void ShowClan();
    static void ShowClan(int32_t clanId);

    // What its buttons do.

    void OnClanButtonClick() { ShowClan(); }
    void OnClanLeaderboardsButtonClick();
    RECORD(ClanHallPanel)

private:
    void ShowMembership();

    engine::Handle<engine::SceneObject> _createClanInfo; // for who has none
    engine::Handle<ZRText> _clanText;                    // where the way to clans leads him
};
