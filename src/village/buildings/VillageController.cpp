#include "village/buildings/VillageController.h"

#include "base/RecordJson.h"
#include "game/balance/BalanceManager.h"
#include "logging/Logger.h"
#include "village/buildings/ResourceConverter.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/session/Amounts.h"
#include "village/session/GameTime.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TrialCharactersController.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"
#include "village/session/VillageStatisticsController.h"
#include "village/trade/PersonalOffersController.h"
#include "village/trade/StoreController.h"

using BX::Core::Logger;
using ZR_Core::Managers::BalanceManager;

VillageController::VillageController(VillageSessionBase& session)
    : Session(session), InventoryEquip(base::Make<::InventoryEquip>()), InventoryJunk(base::Make<::InventoryJunk>()),
      ResourceConverter(base::Make<::ResourceConverter>()),
      VillageBuildingsController(base::Make<::VillageBuildingsController>()),
      VillageStatisticsController(base::Make<::VillageStatisticsController>()),
      StoreController(base::Make<::StoreController>()),
      TrialCharactersController(base::Make<::TrialCharactersController>()) {}
VillageController::~VillageController() = default;

// ---- From login to logout

void VillageController::Init(const VillageSessionDesc& desc) {
    const VillageDesc& village = desc.VillageDesc;
    AccountID = village.AccountID;
    m_silver = m_gold = 0;
    ChangeResourceCount(ResourceType::Silver, village.Silver, ResourceChangeReason::VillageInit);
    ChangeResourceCount(ResourceType::Premium, village.Gold, ResourceChangeReason::VillageInit);
    m_battlePoints = 0;
    AddBattlePoints(village.BattlePoints);
    m_vipPoints = 0;
    m_prevVIPPoints = village.VIPPoints; // so that AddVIPPoints raises no event
    AddVIPPoints(village.VIPPoints);
    m_prevVIPPoints = village.PrevVIPPoints; // the player may not have seen the new title yet

    AdditionalRaidCharacterSlotCount = village.AdditionalCharacterSlotsCount;
    AdditionalDrakkarCharacterSlotCount = village.AdditionalDrakkarCharacterSlotsCount;
    DrakkarHeadId = village.DrakkarHeadId;
    CountChangeDailyTask = village.CountChangeDailyTask;
    DailyTasksFinishTime = village.DailyTasksFinishTime;
    VidezevudOfferingsFinishTime = village.VidezevudOfferingsFinishTime;
    VKFriendsUpdateTime = village.VKFriendsUpdateTime;
    VKInvitedFriendsCount = village.VKInvitedFriendsCount;
    BoughtCharactersCount = village.BoughtCharactersCount;
    PlayerStatisticDesc = desc.Statistic;
    PlayerVillageStatisticDesc = desc.VillageStatistic;
    m_isEmailConfirmed = desc.AccountInfo.Activated;
    OpenedComicEpisodes = village.OpenedComicEpisodes;
    SetFreeRenameCount(village.FreeRenameCount);
    BattleGroupID = village.BattleGroupID;
    ProcessedTrialCharactersShares = village.ProcessedTrialCharactersShares;
    LeaderboardsInactiveTime = village.LeaderboardsInactiveTime;

    VillageBuildingsController->Init(*this, desc);
    VillageStatisticsController->Init(*this);
    InventoryEquip->Init(desc);
    InventoryJunk->Init(village);
    InventoryEquip->UpdateLocketGlyphs(InventoryJunk->GetGlyphsList());
    ResourceConverter->Init(*this);
    StoreController->Init(*this);
    PersonalOffersController->Init(village.PersonalOffersDesc, *this);
    TrialCharactersController->Init(*this, *Session.TutorialController);

    OfferFreeBlessing(village.FreeBlessingStarted, desc.PrevLastLogin);
    ReplayRegionChatTimeout = village.ReplayRegionChatTimeout;
    m_inited = true;
}

void VillageController::PostInit() { Videzevud().SyncLeagueNumber(); }

void VillageController::Tick() {
    VillageBuildingsController->Tick();
    PersonalOffersController->Tick();
    TrialCharactersController->Tick();
}

void VillageController::DeInit() {
    ProcessedTrialCharactersShares.Clear();
    TrialCharactersController->DeInit();
    OpenedComicEpisodes.Clear();
    PersonalOffersController->DeInit();
    StoreController->DeInit();
    VillageStatisticsController->DeInit();
    VillageBuildingsController->DeInit();
    InventoryJunk->DeInit();
    InventoryEquip->DeInit();
    m_inited = false;
}

void VillageController::Pack(VillageSessionDesc& desc) const {
    VillageDesc& village = desc.VillageDesc;
    village.AccountID = AccountID;
    village.Silver = m_silver;
    village.Gold = m_gold;
    village.BattlePoints = m_battlePoints;
    village.VIPPoints = m_vipPoints;
    village.PrevVIPPoints = m_prevVIPPoints;
    village.AdditionalCharacterSlotsCount = AdditionalRaidCharacterSlotCount;
    village.AdditionalDrakkarCharacterSlotsCount = AdditionalDrakkarCharacterSlotCount;
    village.DrakkarHeadId = DrakkarHeadId;
    village.CountChangeDailyTask = CountChangeDailyTask;
    village.DailyTasksFinishTime = DailyTasksFinishTime;
    village.VidezevudOfferingsFinishTime = VidezevudOfferingsFinishTime;
    village.VKFriendsUpdateTime = VKFriendsUpdateTime;
    village.VKInvitedFriendsCount = VKInvitedFriendsCount;
    village.BoughtCharactersCount = BoughtCharactersCount;
    village.OpenedComicEpisodes = OpenedComicEpisodes;
    village.FreeRenameCount = m_freeRenameCount;
    village.BattleGroupID = BattleGroupID;
    village.ProcessedTrialCharactersShares = ProcessedTrialCharactersShares;
    village.LeaderboardsInactiveTime = LeaderboardsInactiveTime;
    village.FreeBlessingStarted = FreeBlessingShouldBeStartedAfterBattle;
    village.ReplayRegionChatTimeout = ReplayRegionChatTimeout;
    desc.Statistic = PlayerStatisticDesc;
    desc.VillageStatistic = PlayerVillageStatisticDesc;
    desc.AccountInfo.Activated = m_isEmailConfirmed;
    VillageBuildingsController->Pack(desc);
    InventoryEquip->Pack(desc);
    InventoryJunk->Pack(village);
    PersonalOffersController->Pack(village.PersonalOffersDesc);
}

GreatHall& VillageController::GreatHall() const { return VillageBuildingsController->GreatHall(); }
Smithy& VillageController::Smithy() const { return VillageBuildingsController->Smithy(); }
Shrine& VillageController::Shrine() const { return VillageBuildingsController->Shrine(); }
Arsenal& VillageController::Arsenal() const { return VillageBuildingsController->Arsenal(); }
Drakkar& VillageController::Drakkar() const { return VillageBuildingsController->Drakkar(); }
Knorr& VillageController::Knorr() const { return VillageBuildingsController->Knorr(); }
Shipyard& VillageController::Shipyard() const { return VillageBuildingsController->Shipyard(); }
Videzevud& VillageController::Videzevud() const { return VillageBuildingsController->Videzevud(); }

// ---- Silver and gold

/// Returns null for an unknown currency.
const int32_t* VillageController::FindResource(ResourceType type) const {
    if (type == ResourceType::Silver) return &m_silver;
    if (type == ResourceType::Premium) return &m_gold;
    Logger::LogError("VillageController. ResourceType " + base::EnumText(type) + " not implemented!");
    return nullptr;
}

int32_t VillageController::GetResourceCount(ResourceType type) const {
    const int32_t* amount = FindResource(type);
    return amount ? *amount : 0;
}
bool VillageController::HasResourceCount(ResourceType type, int32_t count) const {
    const int32_t* amount = FindResource(type);
    return amount && *amount >= count;
}
bool VillageController::HasEnoughtResourceOrEquivalentPremium(ResourceType type, int32_t count) const {
    if (HasResourceCount(type, count)) return true;
    return type == ResourceType::Silver && m_gold >= BalanceManager::Instance().GetConvertedSourceResourceCount(
                                                         ResourceConversionPair::SilverForGold, count);
}

bool VillageController::ChangeResourceCount(ResourceType type, int32_t delta, ResourceChangeReason reason,
                                            std::string sourceId, std::string sourceDetails) {
    auto* amount = const_cast<int32_t*>(FindResource(type));
    if (!amount) return false;
    *amount = SaturatingAdd(*amount, delta);
    const ResourceChangedDetailedInfo info{reason, std::move(sourceId), std::move(sourceDetails)};
    (type == ResourceType::Silver ? EventSilverChanged : EventGoldChanged).SafeInvoke(*amount, delta, info);
    if (m_inited && type == ResourceType::Premium && delta < 0) UpdateVIPPoints(-delta); // spent gold earns VIP points
    return true;
}

// ---- Levels

void VillageController::AddBattlePoints(int32_t count) {
    m_battlePoints = Session.PlayerDesc.BattlePoints = SaturatingAdd(m_battlePoints, count);
    const int32_t level = BalanceManager::Instance().GetPlayerLevelByPoints(m_battlePoints);
    if (std::exchange(m_level, level) != level) EventLevelChanged.SafeInvoke(level);
    EventBattlePointsChanged.SafeInvoke();
}

void VillageController::AddVIPPoints(int32_t count) {
    m_vipPoints = SaturatingAdd(m_vipPoints, count);
    if (m_vipPoints != m_prevVIPPoints) EventVIPPointsChanged.SafeInvoke(count);
}

void VillageController::UpdateVIPPoints(int32_t change) {
    const auto& balance = BalanceManager::Instance();
    const int32_t previousAttempts = balance.GetRethrowDicesByVIPPoints(m_vipPoints);
    m_vipPoints = SaturatingAdd(m_vipPoints, change);
    const int32_t newAttempts = balance.GetRethrowDicesByVIPPoints(m_vipPoints) - previousAttempts;
    if (newAttempts != 0) Arsenal().IncreaseCurrentCharactersThrowDicesAttempts(newAttempts);
    Session.SeasonController->UnlockPremiumForJarls();
    if (m_vipPoints != m_prevVIPPoints) EventVIPPointsChanged.SafeInvoke(change);
}

// ---- Hero slots

bool VillageController::IsRaidAvalible() const {
    return Session.TutorialController->IsPackageCompletedOrInProgress(Rules().RequiredTutorialPackageIDForRaid,
                                                                      /*includeInProgress*/ true);
}

bool VillageController::CanAddCharacterSlot(bool isDrakkarSlot) const {
    if (isDrakkarSlot) return AdditionalDrakkarCharacterSlotCount < Rules().MaxAdditionalDrakkarSlotCount;
    return IsRaidAvalible() && AdditionalRaidCharacterSlotCount < Rules().MaxAdditionalRaidCharacterSlotCount;
}

int32_t VillageController::NextCharacterSlotCost(bool isDrakkarSlot) const {
    const auto& balance = BalanceManager::Instance();
    return isDrakkarSlot ? balance.GetNextAdditionalDrakkarSlotCost(AdditionalDrakkarCharacterSlotCount)
                         : balance.GetNextAdditionalRaidCharacterSlotCost(AdditionalRaidCharacterSlotCount);
}
bool VillageController::CanBuyCharacterSlot(bool isDrakkarSlot) const {
    return CanAddCharacterSlot(isDrakkarSlot) &&
           HasResourceCount(Rules().AdditionalCharacterSlotResourceType, NextCharacterSlotCost(isDrakkarSlot));
}

void VillageController::BuyAdditionalCharacterSlot(bool isDrakkarSlot) {
    const int32_t bought = isDrakkarSlot ? AdditionalDrakkarCharacterSlotCount : AdditionalRaidCharacterSlotCount;
    ChangeResourceCount(
        Rules().AdditionalCharacterSlotResourceType, -NextCharacterSlotCost(isDrakkarSlot),
        isDrakkarSlot ? ResourceChangeReason::BuyCharacterDrakkarSlot : ResourceChangeReason::BuyCharacterRaidSlot,
        base::EnumText(isDrakkarSlot ? AnalyticsSourceType::Drakkar : AnalyticsSourceType::Raid), base::ToText(bought));
    AddAdditionalCharacterSlot(isDrakkarSlot);
}

void VillageController::AddAdditionalCharacterSlot(bool isDrakkarSlot) {
    (isDrakkarSlot ? AdditionalDrakkarCharacterSlotCount : AdditionalRaidCharacterSlotCount)++;
    EventAdditionalCharacterSlotsCountChanged.SafeInvoke(isDrakkarSlot);
}

// ---- Battles

void VillageController::ApplyBattleReward(const BattleRewardDesc& reward, const std::string& battleId,
                                          const std::string& arena) {
    ChangeResourceCount(ResourceType::Premium, reward.Gold, ResourceChangeReason::BattleReward, battleId, arena);
    ChangeResourceCount(ResourceType::Silver, SaturatingAdd(reward.Silver, reward.PremiumBonusSilver),
                        ResourceChangeReason::BattleReward, battleId, arena);
    AddBattlePoints(reward.BattlePoints);
    Session.LeagueController().AddTrophies(reward.Trophies);
    InventoryJunk->AddMaterials(reward.Materials);
    InventoryJunk->AddRunes(reward.Runes);
    Session.BattlePassController().AddMedals(reward.Medals, MedalsGainReason::BattleReward);
}

void VillageController::ApplyBattleReward(const PlayerBattleRewardDesc& reward, std::optional<int32_t> battleId,
                                          bool updateVidezevud) {
    const std::string source = battleId ? base::ToText(*battleId) : "";
    const std::string arena = base::EnumText(reward.ArenaType);
    ApplyBattleReward(reward.RaidReward.BattleReward, source, arena);
    ApplyBattleReward(reward.BattleReward, source, arena);
    if (updateVidezevud && reward.IsWon) Videzevud().AddChestOpenPoints(1);
    StartOfferedBlessing(reward);
    EventBattleEnded.SafeInvoke(reward);
}

void VillageController::ApplyLeagueReward(const LeagueRewardDesc& desc, std::optional<int32_t> battleId) {
    if (desc.LeagueNumber < 1) return;
    ChangeResourceCount(ResourceType::Silver, desc.Silver, ResourceChangeReason::BattleRewardLeague,
                        battleId ? base::ToText(*battleId) : "");
    InventoryJunk->AddMaterials(desc.Materials);
    InventoryJunk->AddRunes(desc.Runes);
}

void VillageController::AddPlayerStatistics(const ZR_Core::PlayerStatisticDesc::Counters& deltas,
                                            const StatisticsDesc& glyphUses, int32_t maxTrophiesPerBattle,
                                            int32_t maxValorPerBattle, bool isPlayedRaid, bool isWonRaid) {
    if (isPlayedRaid) {
        PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalRaids, 1);
        if (isWonRaid) PlayerStatisticDesc.IncreaseStatisticValue(StatisticsActionType::TotalRaidWins, 1);
    }
    Logger::LogWarning("VillageController. AddPlayerStatistics" + base::ToJson(deltas));
    PlayerStatisticDesc.Add(deltas, glyphUses);
    const int64_t* damage = deltas.Find(StatisticsActionType::TotalMakeDamage);
    PlayerStatisticDesc.UpdateTotal(damage ? *damage : 0, maxTrophiesPerBattle, maxValorPerBattle);
    EventStatisticChanged.SafeInvoke(PlayerStatisticDesc);
}

void VillageController::AddPlayerStatistics(StatisticsActionType type, int64_t value) {
    PlayerStatisticDesc.IncreaseStatisticValue(type, value);
    EventStatisticChanged.SafeInvoke(PlayerStatisticDesc);
}

void VillageController::ChangePlayerStatisticDesc(const ZR_Core::PlayerStatisticDesc& desc) {
    PlayerStatisticDesc = desc;
    EventStatisticChanged.SafeInvoke(PlayerStatisticDesc);
}

// ---- Items and comics

void VillageController::CreateItem(const EquipmentItemDesc& item, bool reservesSlot) {
    if (reservesSlot) InventoryEquip->ReserveSlot();
    EventItemCreated.SafeInvoke(item, reservesSlot);
}
void VillageController::CreateItemInSmithy(const EquipmentItemDesc& item, int32_t processID) {
    InventoryEquip->ReserveSlot();
    EventItemCreatedInSmithy.SafeInvoke(item, processID);
}

void VillageController::OpenComicsForCharacter(PremiumCharacterType type) {
    for (const int32_t episode : BalanceManager::Instance().GetComicsEpisodesByCharacter(type))
        if (!IsComicEpisodeOpened(episode)) OpenComicEpisode(episode);
}
void VillageController::OpenComicEpisode(int32_t episodeID) {
    OpenedComicEpisodes.Add(episodeID);
    EventComicEpisodeOpened.SafeInvoke(episodeID);
}

// ---- Premium time, which the game's texts call a blessing

bool VillageController::IsPremiumAccount() const { return Videzevud().IsPremiumAccount(); }
base::DateTime VillageController::PremiumAccountEndTime() const { return Videzevud().PremiumAccountEndTime(); }
const PremiumAccountPurchaseDesc& VillageController::GetPremiumDescById(int32_t id) {
    return Rules().PremiumAccountPurchases[id];
}
void VillageController::StartFreeBlessing(int32_t blessingHours) {
    Videzevud().ReceivePremiumAccountTime(blessingHours);
}

void VillageController::StartOfferedBlessing(const PlayerBattleRewardDesc& battle) {
    if (battle.When >= m_blessingOfferTime && std::exchange(FreeBlessingShouldBeStartedAfterBattle, false))
        StartFreeBlessing(Rules().FreeBlessingCountDays * 24);
}

/// Offers a free blessing to players who come back after some days. `isPending` is true if it was offered before and
/// still waits for the next battle.
void VillageController::OfferFreeBlessing(bool isPending, base::DateTime prevLastLogin) {
    const bool isDue = (GameTime() - prevLastLogin).Days() >= Rules().FreeBlessingStartDay;
    FreeBlessingShouldBeStartedAfterBattle = isPending || isDue;
    if (!isDue) return;
    m_blessingOfferTime = GameTime();
    EventBlessingOfferReceived.SafeInvoke(Rules().FreeBlessingCountDays * 24);
}

void VillageController::ConfirmEmail() {
    m_isEmailConfirmed = true;
    EventEmailConfirmed.SafeInvoke(true);
}
