#include "screens/shared/players/PlayerInfoBehaviour.h"

#include "app/profile/Profile.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/GroupActions.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/ChatChannels.h"
#include "screens/shared/AnimatedMenus.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/screens/PanelType.h"

namespace ZR_Client::UI::Village {

using Utils::StringUtils;

DESCRIBE(PlayerInfoBehaviour, Base<UIBehaviourBase>, _contextMenuOpener, m_name, m_level, m_trophiesCount,
         m_currentVipStatusTitle, m_vipPointsLabel, m_vipPointsDummy, _readyIndicator, _adminIndicator,
         _avatarCanvasGroup, m_vipStatusIcons, _playerContextMenuItems, _premiumFontReplacementSettings,
         OPERATION(ShowContextMenu))

static void Write(const engine::Handle<ZRText>& label, const std::string& text) {
    if (label) label->SetText(text);
}

void PlayerInfoBehaviour::OnInit() {
    using Self = PlayerInfoBehaviour;
    auto& village = ::Village();
    m_subscriptions.Add(PlayerEvents().EventChangeNameAnswer, Method<&Self::OnChangeNameAnswer>(this));
    m_subscriptions.Add(village.EventBattlePointsChanged, Method<&Self::OnBattlePointsChanged>(this));
    m_subscriptions.Add(village.EventVIPPointsChanged, Method<&Self::OnVIPPointsChanged>(this));
    m_subscriptions.Add(PlayerBattlePass().EventOnRefresh, Method<&Self::OnBattlePassRefresh>(this));
    m_subscriptions.Add(PlayerSession().EventChangeBattleGroupReadyState, Method<&Self::OnChangeReadyState>(this));
    m_subscriptions.Add(PlayerSession().EventChangeAdminBattleGroup, Method<&Self::OnChangeAdminBattleGroup>(this));
    m_subscriptions.Add(Profile::Instance().MiscSettings.EventVillageTitleDisplayChanged,
                        Method<&Self::OnVillageTitleDisplayChanged>(this));
    if (const auto group = GetObject().GetInChildren<IBattleGroupView>(engine::Inactive::Included))
        m_subscriptions.Add(group->EventGroupViewUpdated, Method<&Self::OnGroupViewUpdated>(this));
    UpdateVipStatus();
}

// ---- Player

void PlayerInfoBehaviour::RefreshPlayerInfo() {
    OnBattlePassRefresh();
    Write(m_name, PlayerSession().PlayerName());
    Write(m_trophiesCount, StringUtils::FormatNumberByDigitNumber(PlayerLeague().Trophies(), 3));
    OnBattlePointsChanged();
}

void PlayerInfoBehaviour::OnBattlePointsChanged() { Write(m_level, base::ToText(::Village().Level())); }

void PlayerInfoBehaviour::OnChangeNameAnswer(TextMessage result, const std::string&) {
    if (result == TextMessage::None) Write(m_name, PlayerSession().PlayerName());
}

void PlayerInfoBehaviour::OnBattlePassRefresh() {
    if (m_name && _premiumFontReplacementSettings)
        _premiumFontReplacementSettings->SwapFont(*m_name, PlayerBattlePass().IsPremium());
}

void PlayerInfoBehaviour::UpdateVipStatus() {
    if (!Profile::Instance().MiscSettings.VillageTitleDisplayEnabled()) {
        if (m_vipPointsDummy) m_vipPointsDummy->SetActive(false);
        Write(m_currentVipStatusTitle, "");
        return ShowVipStatus(ZR_Core::VIPStatus::Karl); // the picture of the lowest title
    }
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    const int32_t points = ::Village().VIPPoints();
    const ZR_Core::VIPStatus status = balance.GetVIPStatusDescByVIPPoints(points)->VIPStatus;
    const auto next = balance.TryGetNextVIPStatusDescByVIPPoints(points);
    if (m_vipPointsDummy) m_vipPointsDummy->SetActive(bool(next));
    if (next)
        Write(m_vipPointsLabel, StringUtils::FormatNumberByDigitNumber(points, 3) + " / " +
                                    StringUtils::FormatNumberByDigitNumber(next->VIPPointsCount, 3));
    Write(m_currentVipStatusTitle, StringExt::SetMessageArgs(StringExt::Translate("lbl_header_vip_title_format"),
                                                             TextProvider::GetVIPStatusTitle(status)));
    ShowVipStatus(status);
}

void PlayerInfoBehaviour::ShowVipStatus(ZR_Core::VIPStatus status) const {
    for (int32_t i = 0; i < m_vipStatusIcons.Count(); ++i) m_vipStatusIcons[i]->SetActive(i == int32_t(status));
}

// ---- Battle group

void PlayerInfoBehaviour::OnGroupViewUpdated() {
    const bool isInGroup = ::Village().IsInBattleGroup();
    if (m_name) m_name->SetOn(!isInGroup); // the group uses its space
    if (_adminIndicator) _adminIndicator->SetActive(isInGroup && PlayerActions::IsGroupAdmin());
    UpdateReadyState();
}

void PlayerInfoBehaviour::UpdateReadyState() {
    const bool isReady = ::Village().IsInBattleGroup() &&
                         PlayerSession().IsPlayerReadyForBattleInBattleGroup(PlayerSession().PlayerDesc.AccountID);
    if (_readyIndicator) _readyIndicator->SetActive(isReady);
    if (_avatarCanvasGroup) _avatarCanvasGroup->Opacity = isReady ? 0.5f : 1; // the indicator is on top of the avatar
}

// ---- Context menu

void PlayerInfoBehaviour::ShowContextMenu() {
    ContextMenuOpener::Options options;
    for (const ContextItemType type : _playerContextMenuItems)
        if (auto option = MakeOption(type)) options.Add(*option);
    if (!options.empty()) _contextMenuOpener->CreateContextMenu(options);
}

static bool IsProfileShown() {
    const auto* halves = VillageSubpanels::Current();
    const auto left =
        halves ? engine::As<VillageBuildingSubpanel>(halves->GetCurrentSubpanel(PanelSide::Left)) : nullptr;
    return left && left->SubpanelType() == SubpanelType::ProfilePlayer;
}

std::optional<ContextButtonSettings> PlayerInfoBehaviour::MakeOption(ContextItemType type) {
    const bool isInGroup = ::Village().IsInBattleGroup();
    const auto& group = PlayerSession().BattleGroup;
    const auto option = [&](Handler<> action) { return ContextButtonSettings{GetContentItemName(type), action}; };
    switch (type) {
    case ContextItemType::InviteToBattleGroup:
        if (isInGroup && (group.IsFull() || group.ReadyForBattle)) return {};
        return option([] { InviteToBattleGroup(); });
    case ContextItemType::LeaveGroup:
        if (!isInGroup) return {};
        return option([] {
            if (::Village().IsInBattleGroup()) PlayerActions::LeaveBattleGroup();
        });
    case ContextItemType::OpenProfile:
        if (IsProfileShown()) return {};
        return option([this] { OpenProfile(); });
    default: return {};
    }
}

void PlayerInfoBehaviour::OpenProfile() {
    if (IsProfileShown()) return;
    const Handler<> show = [] {
        VillageSubpanels::Open([](auto& halves) { halves.ShowProfileFull(/*showWithNameArrow*/ false); });
    };
    if (auto* header = dynamic_cast<MenuHeader*>(Panel().Get()))
        header->HideCurrentMenu(show);
    else
        show.SafeInvoke();
}

/// Opens the list of friends, where the player can invite them.
void PlayerInfoBehaviour::InviteToBattleGroup() {
    SubpanelsContainer::Open<ICommunicationsPanel>(
        PanelType::CommunicationsPanel, [](auto& chats) { chats.OpenChatSubpanel(ChatChannelType::FriendList); });
}

}
