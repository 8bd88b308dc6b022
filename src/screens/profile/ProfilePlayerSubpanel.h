#pragma once

#include "game/data/kinds/TextMessage.h"
#include "screens/profile/PlayerPage.h"
#include "screens/shared/ItemSelector.h"
#include "screens/shared/subpanels/Subpanels.h"
#include "ui/texts/TextAdapter.h"

struct ResourceChangedDetailedInfo;

namespace ZR_Client::UI::Village {

/// The player's profile, where they can change their name and picture.
class ProfilePlayerSubpanel final : public PlayerPage, public IProfilePlayerSubpanel {
public:
    void Show() override;
    void Hide() override;
    void SetPlayer(const ZR_Core::PlayerDesc& player, bool isBattlePassPremium) override;
    void ShowTaskArrow() override { m_taskArrow->ShowTaskArrow(); }

    void OnChangeNameClick();
    void OnChangeAvatarClick();
    RECORD(ProfilePlayerSubpanel)

private:
    void OnInit() override;
    void UpdateCost();
    void OnGoldChanged(int32_t, int32_t, const ResourceChangedDetailedInfo&) { UpdateCost(); }

    void ShowRenameMessage(const std::string& startName);
    void TryRename();
    void Rename(const std::string& name);
    void OnChangeNameAnswer(TextMessage error, const std::string& newName);

    /// Called when the player has logged out of a social network, whose picture is then no longer available.
    void OnNetworkLoggedOut(AvatarType networkPicture);

    engine::Handle<ZRText> m_clanName, _playerId;
    TextAdapter m_renameCost;
    engine::Handle<engine::SceneObject> m_renameSilver, m_renameGold;
    engine::Handle<TaskArrow> m_taskArrow; // points at the name button

    const ZR_Core::PlayerDesc* Desc = nullptr; // owned by the village session
    bool IsBattlePassPremium = false;
    Subscriptions m_shownSubscriptions;
};

}
