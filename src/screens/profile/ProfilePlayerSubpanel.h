#pragma once

#include "game/data/kinds/TextMessage.h"
#include "screens/profile/PlayerPage.h"
#include "screens/shared/ItemSelector.h"
#include "screens/shared/halves/Halves.h"
#include "ui/texts/TextAdapter.h"

struct ResourceChangedDetailedInfo;

namespace ZR_Client::UI::Village {

/// Who the player is: here he takes another name or face.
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

    /// The player isn't logged in to a network any more, so that nobody knows whether its picture is still his.
    void OnNetworkLeft(AvatarType itsPicture);

    engine::Handle<ZRText> m_clanName, _playerId;
    TextAdapter m_renameCost;
    engine::Handle<engine::SceneObject> m_renameSilver, m_renameGold;
    engine::Handle<TaskArrow> m_taskArrow; // over the button of the name

    const ZR_Core::PlayerDesc* Desc = nullptr; // that of the village's session
    bool IsBattlePassPremium = false;
    Subscriptions m_whileShown;
};

}
