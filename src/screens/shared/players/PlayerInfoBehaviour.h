#pragma once

#include "engine/ui/CanvasGroup.h"
#include "game/data/balance/VillageBalance.h"
#include "game/data/kinds/TextMessage.h"
#include "game/data/records/SocialRecords.h"
#include "ui/context/ContextItemType.h"
#include "ui/context/ContextMenuOpener.h"
#include "ui/texts/FontReplacementSettings.h"
#include "ui/texts/ZRText.h"

/// Shows the members of the player's battle group in the village's header. The PlayerInfoBehaviour looks for this
/// component on its child objects.
struct IBattleGroupView {
    virtual ~IBattleGroupView() = default;
    ActionNative<> EventGroupViewUpdated;
};

namespace ZR_Client::UI::Village {

/// The local player's name, level, trophies, title and battle group in the header. A click opens a menu.
class PlayerInfoBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    /// Updates the name, the level and the trophies.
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

    std::optional<ContextButtonSettings> MakeOption(ContextItemType type);
    void OpenProfile();
    static void InviteToBattleGroup();

    engine::Handle<ContextMenuOpener> _contextMenuOpener;
    // All labels are optional.
    engine::Handle<ZRText> m_name, m_level, m_trophiesCount, m_currentVipStatusTitle, m_vipPointsLabel;
    engine::Handle<engine::SceneObject> m_vipPointsDummy; // parent of the points label
    engine::Handle<engine::SceneObject> _readyIndicator, _adminIndicator;
    engine::Handle<engine::CanvasGroup> _avatarCanvasGroup;
    BXList<engine::Handle<engine::SceneObject>> m_vipStatusIcons; // one for each status, the lowest first
    BXList<ContextItemType> _playerContextMenuItems;
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
};

}

using ZR_Client::UI::Village::PlayerInfoBehaviour;
