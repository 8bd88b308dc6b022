#pragma once

#include "engine/ui/CanvasGroup.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/kinds/TextMessage.h"
#include "game/data/records/SocialRecords.h"
#include "ui/context/ContextItemType.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

/// Shows the members of the player's battle group in the village's header. A part of the block below.
struct IBattleGroupView {
    virtual ~IBattleGroupView() = default;
    ActionNative<> EventGroupViewUpdated;
};

namespace ZR_Client::UI::Village {

/// The player himself, in the header: his name, level, trophies and title, and how it stands with his battle group. A
/// click opens a menu.
class PlayerInfoBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    /// All but the group.
    void RefreshPlayerInfo();
    void ShowContextMenu();
    const engine::Handle<ZRText>& NameLabel() const noexcept { return m_name; }
    RECORD(PlayerInfoBehaviour)

private:
    void OnChangeNameAnswer(TextMessage result, const std::string&);
    void OnBattlePointsChanged();
    void OnVIPPointsChanged(int32_t) { UpdateVipStatus(); }
    void OnVillageTitleDisplayChanged(bool) { UpdateVipStatus(); }
    void OnBattlePassRefresh();
    void OnChangeReadyState(const ZR_Core::BattleGroupDesc&) { UpdateReadyState(); }
    void OnChangeAdminBattleGroup(const ZR_Core::BattleGroupDesc&) { OnGroupViewUpdated(); }
    void OnGroupViewUpdated();
    void UpdateReadyState();
    void UpdateVipStatus();
    void ShowVipStatus(ZR_Core::VIPStatus status) const;

    std::optional<ContextButtonSettings> OptionOf(ContextItemType type);
    void OpenProfile();
    static void InviteToBattleGroup();

    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    // The labels are there or not.
    engine::Handle<ZRText> m_name, m_level, m_trophiesCount, m_currentVipStatusTitle, m_vipPointsLabel;
    engine::Handle<engine::SceneObject> m_vipPointsDummy; // with the label of the points
    engine::Handle<engine::SceneObject> _readyIndicator, _adminIndicator;
    engine::Handle<engine::CanvasGroup> _avatarCanvasGroup;
    BXList<engine::Handle<engine::SceneObject>> m_vipStatusIcons; // one for each status, from the lowest on
    BXList<ContextItemType> _playerContextMenuItems;
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

}

using ZR_Client::UI::Village::PlayerInfoBehaviour;
