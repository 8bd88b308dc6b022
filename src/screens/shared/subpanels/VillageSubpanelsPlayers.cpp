// Operations of VillageSubpanels for players: profile and statistics.

#include "app/profile/Profile.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/BattlePassControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/RateInfoControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/FriendActions.h"
#include "protocol/metagame/StatisticCommands.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/SubpanelTabs.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/panels/PanelExtentions.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/session/DeepCopy.h"

using enum PanelSide;
using enum SubpanelType;
using ZR_MultiplayerCore::CmdGetPlayerStatisticInfoAnswerDesc;

// ---- Profile

void VillageSubpanels::ShowProfileFull(bool showWithNameArrow) {
    m_needSelectHolder = m_rightHolder; // the gamepad starts there
    ShowTabs(_profileToggleGroupBehaviour, /*areShown*/ true);
    ShowProfile();
    if (showWithNameArrow) GetPanel<IProfilePlayerSubpanel>(ProfilePlayer, Left).ShowTaskArrow();
    ShowSubpanelAsync(ProfileCollection, Right);
}

void VillageSubpanels::ShowProfile() {
    auto& player = GetPanel<IProfilePlayerSubpanel>(ProfilePlayer, Left);
    player.SetPlayer(PlayerSession().PlayerDesc, PlayerBattlePass().IsPremium());
    Reopen(Left, ProfilePlayer);
}

void VillageSubpanels::ShowAccount() {
    GetPanel<IProfileAccountSubpanel>(ProfileAccount, Right).SetAccount(PlayerSession().AccountDesc);
    Reopen(Right, ProfileAccount);
}

void VillageSubpanels::ForceShowAccount(bool showWithMailArrow) {
    _profileToggleGroupBehaviour->SetSelectedIndex(int32_t(ProfileTabType::SocialNetworks));
    if (showWithMailArrow) GetPanel<IProfileAccountSubpanel>(ProfileAccount, Right).ShowTaskArrow();
}

void VillageSubpanels::ShowChangeAvatar() { Reopen(Left, ProfileChangeAvatar); }

void VillageSubpanels::ShowChangePassword(ChangePasswordState state) {
    GetPanel<IChangePasswordSubpanel>(ProfileChangePassword, Right).SetCurrentState(state);
    Reopen(Right, ProfileChangePassword);
}

void VillageSubpanels::OnProfileToggleChanged(UIToggleBehaviour& toggle) {
    m_currentProfileTab = dynamic_cast<const ProfileTabBehaviour&>(toggle).Type();
    switch (m_currentProfileTab) {
    case ProfileTabType::Customization: return ShowProfileFull(/*showWithNameArrow*/ false);
    case ProfileTabType::Statistics: return ShowPlayerStatistics(ClosedPanelType::None);
    case ProfileTabType::SocialNetworks:
        ShowTabs(_profileToggleGroupBehaviour, /*areShown*/ true);
        ShowSubPanel(Left, ProfileSocialNetwork);
        return ShowAccount();
    case ProfileTabType::Rings:
        ShowSubPanel(Left, KnorrSupplies);
        GetPanel<IKnorrSuppliesSubpanel>(KnorrSupplies, Left).SetCurrentState(KnorrPanelState::Rings);
        return ShowSubpanelAsync(KnorrRingsStore, Right);
    }
    throw base::ArgumentOutOfRangeException("type", base::EnumText(m_currentProfileTab));
}

// ---- Statistics

/// Returns the panel to reopen when the statistics are closed.
ClosedPanelType VillageSubpanels::GetClosedPanelByOpenerType(StatisticsOpenerType opener) {
    switch (opener) {
    case StatisticsOpenerType::Leaderboard: return ClosedPanelType::LeaderBoard;
    case StatisticsOpenerType::ChallengeLeaderboard: return ClosedPanelType::ChallengeLeaderboards;
    case StatisticsOpenerType::ChallengeLastChampions: return ClosedPanelType::ChallengeLastChampions;
    case StatisticsOpenerType::ChallengeSeasons: return ClosedPanelType::ChallengeSeasons;
    default: return ClosedPanelType::None;
    }
}

void VillageSubpanels::ShowPlayerStatistics(ClosedPanelType closedPanel) {
    const auto& village = Village();
    const auto& items = *village.InventoryEquip;
    const auto& buildings = *village.VillageBuildingsController;
    const auto heroes = base::Make<PlayerHeroes>();
    heroes->Characters = buildings.Arsenal().Characters().Values();
    heroes->Equipment = items.Equipment();
    heroes->EquipmentItems = items.EquipmentItems();
    heroes->DefaultItemIds = items.DefaultItemIds();
    heroes->DrakkarLevel = buildings.GetBuilding(VillageBuildingType::Drakkar).Level();
    ShowStartStatistics({PlayerSession().PlayerDesc, village.PlayerVillageStatisticDesc, village.PlayerStatisticDesc,
                         PlayerRatings().LikesCount(), PlayerBattlePass().IsPremium()},
                        heroes, closedPanel);
}

static base::Ref<CharacterDesc> CopyHero(const CharacterDesc& hero) {
    struct HeroCopy : base::Object {
        explicit HeroCopy(const CharacterDesc& hero) : Hero(DeepCopy(hero)) {}
        CharacterDesc Hero;
    };
    const auto copy = base::Make<HeroCopy>(hero);
    return {&copy->Hero, copy.Get()}; // the reference keeps the whole copy alive
}

/// Copies the data, because the answer returns to its pool.
static base::Ref<PlayerHeroes> MakePlayerHeroes(const CmdGetPlayerStatisticInfoAnswerDesc& answer) {
    const auto heroes = base::Make<PlayerHeroes>();
    for (const auto& hero : answer.Characters) heroes->Characters.Add(CopyHero(hero));
    for (const auto& equipment : answer.PlayerCharactersEquipment)
        heroes->Equipment.Add(equipment.CharacterID, equipment);
    for (const auto& item : answer.PlayerCharactersEquipmentItems)
        heroes->EquipmentItems.Add(item->DBID, base::Make<EquipmentItemDesc>(DeepCopy(*item)));
    for (const auto& defaults : answer.PlayerCharactersDefaultEquipment) {
        heroes->DefaultItemIds.AddRange(BXList{defaults.ChestID, defaults.HelmetID, defaults.LeftWeaponID});
        if (defaults.RightWeaponID != defaults.LeftWeaponID) heroes->DefaultItemIds.Add(defaults.RightWeaponID);
    }
    heroes->LevelUps = answer.CharacterLevelUps;
    heroes->DrakkarLevel = int32_t(answer.VillageStatisticDesc.TotalLevelDrakar);
    return heroes;
}

void VillageSubpanels::ShowStatistics(StatisticsOpenerType opener, const CmdGetPlayerStatisticInfoAnswerDesc& answer) {
    const auto player = answer.StatisticInfo.GetPlayerDesc();
    ShowStartStatistics({player, answer.VillageStatisticDesc, answer.StatisticDesc, answer.LikesCount,
                         answer.StatisticInfo.BattlePassDesc.IsPremium},
                        MakePlayerHeroes(answer), GetClosedPanelByOpenerType(opener));
}

void VillageSubpanels::ShowStartStatistics(const ShownStatistics& statistics, const base::Ref<PlayerHeroes>& heroes,
                                           ClosedPanelType closedPanel) {
    m_needSelectHolder = m_leftHolder;
    ShowPlayerStatisticsSubpanel(statistics, closedPanel);
    ShowArsenalOtherCharacters(heroes, statistics.Player.AccountID != PlayerSession().PlayerDesc.AccountID);
}

void VillageSubpanels::ShowPlayerStatisticsSubpanel(const ShownStatistics& statistics, ClosedPanelType closedPanel) {
    auto& half = GetPanel<IPlayerStatisticsSubpanel>(ProfilePlayerStatistics, Left);
    half.SetClosedPanel(closedPanel);
    half.LoadPlayerStatistic(statistics);
    Reopen(Left, ProfilePlayerStatistics);
}

void VillageSubpanels::ShowArsenalOtherCharacters(const base::Ref<PlayerHeroes>& heroes, bool isOtherPlayer) {
    using Source = CharactersSubpanelOpenSourceType;
    auto& half = GetPanel<IArsenalCharactersSubpanel>(ArsenalCharacters, Right);
    half.LoadCharacters(heroes);
    half.SetDisplayType(CharactersDisplayType::All);
    half.SetOpenSource(isOtherPlayer ? Source::Statistics | Source::OtherPlayer : Source::Statistics);
    Reopen(Right, ArsenalCharacters);
}

void VillageSubpanels::ShowPlayerStatisticsSubpanel() {
    Reopen(Left, ProfilePlayerStatistics);
    auto& half = GetPanel<IPlayerStatisticsSubpanel>(ProfilePlayerStatistics, Left);
    ShowTabs(_profileToggleGroupBehaviour, half.IsLocalPlayer());
}

void VillageSubpanels::SetClosedStatisticPanel(ClosedPanelType type) {
    GetPanel<IPlayerStatisticsSubpanel>(ProfilePlayerStatistics, Left).SetClosedPanel(type);
}

// ---- Other players' statistics

using Answer = base::Ref<CmdGetPlayerStatisticInfoAnswerDesc>;

static Duskel::Async::Task<> RequestStatistics(StatisticsOpenerType opener, int32_t accountID,
                                               std::function<void()> onLoaded, base::CancellationToken token) {
    const Answer answer = co_await PlayerActions::GetPlayerStatisticInfo(accountID, token);
    co_await PlayerActions::UpdatePlayerStatistic(answer->StatisticInfo.AccountID, token); // loads the global rank
    VillageSubpanels::Open([=](VillageSubpanels& subpanels) { subpanels.ShowStatistics(opener, *answer); });
    if (onLoaded) onLoaded();
}

void VillageSubpanels::ShowStatistics(::Panel& source, StatisticsOpenerType opener, int32_t accountID,
                                      std::function<void()> onLoaded) {
    PanelExtentions::ProcessTaskAsync(source, [=](base::CancellationToken token) {
        return RequestStatistics(opener, accountID, onLoaded, std::move(token));
    });
}

Duskel::Async::Task<> VillageSubpanels::ShowStatisticsAsync(int32_t playerID, StatisticsOpenerType opener,
                                                            base::CancellationToken token) {
    const Answer answer = co_await PlayerActions::GetPlayerStatisticInfo(playerID, token);
    const bool isOtherPlayer = answer->StatisticInfo.AccountID != Profile::Instance().AuthenticationSettings.PlayerID;
    Open([=](VillageSubpanels& subpanels) {
        isOtherPlayer ? subpanels.ShowStatistics(opener, *answer) : subpanels.ShowPlayerStatistics(opener);
    });
}
