/*
 * Holds one player's village for the length of a session and hands most of the work to
 * controllers. InitControllers trims a copy of the received description and passes its parts to
 * the controllers, which also get the session itself and so can reach each other through it. Tick
 * then drives them once a frame, with a single correction of dates before the first round. Pack
 * gathers their state into a description again and puts the trimmed entries back, so it needs an
 * earlier InitControllers and has to run before DeInit. The remaining methods are rules and
 * operations that combine PlayerDesc, the balance and one or more controllers.
 */
#include "village/session/VillageSessionBase.h"

#include "base/Limits.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/ZRStringUtils.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/challenges/ChallengeController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryEquip.h"
#include "village/items/InventoryJunk.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/Calendar.h"
#include "village/session/CommunicationController.h"
#include "village/session/GameTime.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/LostEntries.h"
#include "village/session/RaidController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionDesc.h"
#include "village/session/VillageSessionModuleContainer.h"
#include "village/session/WeeklyModeController.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"
#include "village/trade/KnorrStoreControllerBase.h"
#include "village/trade/PersonalOffersController.h"

using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRStringUtils;

// The leading :: is needed because these members have the same names as their classes: inside the
// session, the plain name means the member.
VillageSessionBase::VillageSessionBase()
    : AdsController(base::Make<::AdsController>()), TutorialController(base::Make<::TutorialController>()),
      TaskController(base::Make<::TaskController>()), ModuleContainer(base::Make<VillageSessionModuleContainer>()),
      WeeklyModeController(base::Make<::WeeklyModeController>()) {}
// Defaulted here and not in the header, because deleting m_unknownEntries needs the complete
// VillageSessionDesc.
VillageSessionBase::~VillageSessionBase() = default;

// This and the next two accessors reach through a controller that the derived constructor creates,
// so they can't be used before that constructor has set it.
BattlePassControllerBase& VillageSessionBase::BattlePassController() const {
    return *SeasonController->BattlePassController;
}
LeagueControllerBase& VillageSessionBase::LeagueController() const { return *SeasonController->LeagueController; }
CardsControllerBase& VillageSessionBase::CardsController() const { return *KnorrStoreController->CardsController; }

// ---- From login to logout. The controllers need each other in Init, so the order matters.

void VillageSessionBase::InitControllers(const VillageSessionDesc& received) {
    // RemoveUnknownEntries changes its argument, so it works on a copy. What it takes out is kept
    // in m_unknownEntries until Pack, and the controllers below see just the trimmed copy.
    VillageSessionDesc desc = received;
    m_unknownEntries = std::make_unique<VillageSessionDesc>(RemoveUnknownEntries(desc));
    // The account and player fields are filled before the first controller starts, since each Init
    // below that receives *this can read them.
    GeneralSettings = desc.GeneralSettings;
    AccountID = desc.AccountInfo.ID;
    AccountDesc = desc.AccountInfo;
    PlayerDesc = desc.PlayerInfo;
    const VillageDesc& village = desc.VillageDesc;
    // Comes before TaskController, so it gets the task description directly to learn which rewards
    // were claimed before login.
    TutorialController->Init(desc.TutorialData, desc.TasksDesc, *this);
    VillageController->Init(desc);
    SeasonController->Init(*this, village.BattlePassDesc, village.LeagueDesc, village.SeasonDesc);
    ChallengeController->Init(*this, desc.ChallengesInitDesc);
    KnorrStoreController->Init(*this, desc.PlayerCards, village.KnorrStoreDesc);
    TaskController->Init(*this, desc.TasksDesc);
    RaidController->Init(*this, village.RaidProgressListDesc);
    WeeklyModeController->Init(*this, desc.LastWinDates);
    SmileyController->Init(*this, village.SmileyDesc);
    InvitedSocialFriendsController->Init(*this);
    BattleGroup = desc.BattleGroup;
    OutcomingActiveInvitesToBattle = desc.OutcomingBattleGroupInvites;
    PrevLastLogin = desc.PrevLastLogin;
    AdsController->Init(*this);
    // Emptied first, so that bonuses from an earlier login don't mix with the received ones.
    ReceivedBonuses.Clear();
    for (const BonusTransmitterDesc& bonus : desc.Bonuses) ReceivedBonuses.Add(bonus.ID, bonus);
    ReplayDescs = desc.ReplayDescs;
    ModuleContainer->Init(*this);
    // Makes the next Tick correct the dates again, for the newly loaded village.
    m_hasTicked = false;
    // Set last: if an Init above throws, Tick keeps doing nothing, and DeInit stops after the
    // communication controller.
    m_isControllersInited = true;
}

// InitControllers trims its own copy, so a description passed here can still contain entries that
// the balance lacks.
void VillageSessionBase::InitCommunicationController(const VillageSessionDesc& desc) {
    CommunicationController->Init(desc, *this);
}

void VillageSessionBase::InitFriends(const VillageSessionDesc& desc) {
    Friends = desc.Friends;
    Invites = desc.Invites;
    ClanInvites = desc.ClanInvites;
}

void VillageSessionBase::PostInitControllers() {
    VillageController->PostInit();
    ChallengeController->PostInit();
}

void VillageSessionBase::Tick() {
    if (!m_isControllersInited) return;
    // The exchange returns the old flag and sets it in one step, so the dates are corrected in the
    // first tick only. This happens before the controllers tick, so they already work with the
    // limited dates.
    if (!std::exchange(m_hasTicked, true))
        ClampFutureDates(GameTime()); // once is enough: the servers' time never goes back in a session
    VillageController->Tick();
    SeasonController->Tick();
    WeeklyModeController->Tick();
    KnorrStoreController->Tick();
    SmileyController->Tick();
    InvitedSocialFriendsController->Tick();
    TaskController->Tick();
    ModuleContainer->Tick();
}

// Each limit is the latest date that the rule could produce if it were applied now. For example,
// if CountOfDaysToBecomeInactive is 7, a LeaderboardsInactiveTime 30 days ahead is brought back to
// 7 days ahead, while one 3 days ahead stays. A new stored date that the village waits for needs a
// line here too.
void VillageSessionBase::ClampFutureDates(base::DateTime now) {
    ::VillageController& village = *VillageController;
    const auto& balance = BalanceManager::Instance();
    ClampDate(village.DailyTasksFinishTime, NextTimeOfDay(now, Rules().DailyTaskTimeToExecute));
    ClampDate(village.VidezevudOfferingsFinishTime, NextTimeOfDay(now, Rules().ChestsUpdateTime));
    ClampDate(village.LeaderboardsInactiveTime, now.AddDays(balance.LeagueDesc->CountOfDaysToBecomeInactive));
    ClampDate(village.ReplayRegionChatTimeout, now.AddMinutes(balance.Replays->ReplayRegionChatTimeout));
    // A building without a running upgrade has a null process and is skipped.
    for (const auto& [type, building] : village.VillageBuildingsController->Buildings())
        if (const auto& upgrade = building->UpgradeProcess()) upgrade->ClampFutureDates(now);
    for (const auto& [index, item] : village.Smithy().Processes()) item->ClampFutureDates(now);
    village.PersonalOffersController->ClampFutureDates(now);
    CardsController().ClampFutureDates(now);
    // These dates record past events, so the limit is now itself, with no waiting time added. The
    // loop goes over pointers so that ClampDate changes the fields in PlayerDesc and not copies.
    AdsDesc& adverts = PlayerDesc.AdsDesc;
    for (base::DateTime* last :
         {&adverts.LastDailyUpdate, &adverts.LastStreakAdsRewardUpdate, &adverts.LastOfferAdRewardUpdate})
        ClampDate(*last, now);
}

void VillageSessionBase::DeInit() {
    // Stands before the check because this controller is initialised by a separate call, which the
    // flag doesn't cover.
    CommunicationController->DeInit();
    if (!m_isControllersInited) return;
    ModuleContainer->DeInit();
    ReceivedBonuses.Clear();
    ChallengeController->DeInit();
    InvitedSocialFriendsController->DeInit();
    KnorrStoreController->DeInit();
    SmileyController->DeInit();
    WeeklyModeController->DeInit();
    RaidController->DeInit();
    TaskController->DeInit();
    // The last three go in the reverse order of their Init, so the tutorial, which started first,
    // ends last.
    SeasonController->DeInit();
    VillageController->DeInit();
    TutorialController->DeInit();
    m_isControllersInited = false;
}

// Dereferences m_unknownEntries, which InitControllers creates.
void VillageSessionBase::Pack(VillageSessionDesc& desc) const {
    desc.GeneralSettings = GeneralSettings;
    desc.AccountInfo = AccountDesc;
    desc.PlayerInfo = PlayerDesc;
    desc.PrevLastLogin = PrevLastLogin;
    desc.TutorialData = TutorialController->TutorialData().Values();
    VillageController->Pack(desc);
    SeasonController->Pack(desc.VillageDesc);
    ChallengeController->Pack(desc.ChallengesInitDesc);
    KnorrStoreController->Pack(desc);
    desc.TasksDesc = TaskController->Pack();
    desc.VillageDesc.RaidProgressListDesc = RaidController->ProgressDesc;
    WeeklyModeController->Pack(desc.LastWinDates);
    SmileyController->Pack(desc.VillageDesc.SmileyDesc);
    // Must follow the assignment of PlayerInfo above, which would otherwise overwrite the adverts'
    // state with the copy in PlayerDesc.
    AdsController->Pack(desc.PlayerInfo.AdsDesc);
    desc.Bonuses = ReceivedBonuses.Values();
    desc.ReplayDescs = ReplayDescs;
    desc.BattleGroup = BattleGroup;
    desc.OutcomingBattleGroupInvites = OutcomingActiveInvitesToBattle;
    desc.Friends = Friends;
    desc.Invites = Invites;
    desc.ClanInvites = ClanInvites;
    // Must stay last: the assignments above replace whole lists and would drop the restored
    // entries. Without this step, possessions missing from the current balance would be lost at
    // the next save.
    RestoreUnknownEntries(desc, *m_unknownEntries);
}

// ---- The player

void VillageSessionBase::AddBonus(int32_t id, const ZR_Core::RewardDesc& reward, ReasonType reason,
                                  std::string comment) {
    // The comment is stored with the bonus because AcceptBonus later passes it on when it applies
    // the reward.
    BonusTransmitterDesc bonus;
    bonus.ID = id;
    bonus.SetType(reward.Type());
    bonus.BalanceDesc = reward.BalanceDesc;
    bonus.Reason = reason;
    bonus.Comment = std::move(comment);
    bonus.SetAccountID(AccountID);
    ReceivedBonuses.Set(id, std::move(bonus));
}

void VillageSessionBase::SetPlayerName(std::string name) {
    // The name is stored before the event, so listeners already read the new one from PlayerName.
    PlayerDesc.Name = std::move(name);
    EventNameChanged.SafeInvoke();
}

bool VillageSessionBase::CanInfinitelyChangeTasks() const {
    return BalanceManager::Instance()
        .GetVIPStatusDescByVIPPoints(VillageController->VIPPoints())
        ->InfiniteDailyTasksChanges;
}

// "Player" marks someone who has no name yet, and RenameCost makes their rename free. If it could
// be chosen, the next change would cost nothing. The comparison is exact, so "player" passes this
// second check.
TextMessage VillageSessionBase::ValidateChangeName(const std::string& name) const {
    if (!ZRStringUtils::IsGoodAccountName(name, Rules())) return TextMessage::WrongPlayerName;
    return name == "Player" ? TextMessage::CannotSetDefaultName : TextMessage::None;
}

// With no free changes left, a player called "Player" still pays 0, and one with another name pays
// RenameAccountCost.
int32_t VillageSessionBase::RenameCost() const {
    const bool isFree = VillageController->FreeRenameCount() > 0 || PlayerName() == "Player";
    return isFree ? 0 : Rules().RenameAccountCost;
}

bool VillageSessionBase::CanPayForRename() const {
    return VillageController->HasResourceCount(Rules().RenameAccountCostResourceType, RenameCost());
}

// The length is counted in bytes, and a URL of exactly Limits::PictureUrl bytes is still accepted.
// So is an empty one.
bool VillageSessionBase::IsAvatarAllowed(AvatarType type, std::string_view url) {
    return !base::EnumName(type).empty() && url.size() <= base::Limits::PictureUrl;
}

// Doesn't look at the capacity: IsBlackListFull answers that separately.
bool VillageSessionBase::CanIgnore(int32_t accountID) const {
    return accountID != AccountID && !PlayerDesc.BlackListedAccountIds.Contains(accountID);
}
bool VillageSessionBase::IsBlackListFull() const {
    // Uses >= so that a list longer than the capacity, for instance after the balance has lowered
    // it, also counts as full.
    return PlayerDesc.BlackListedAccountIds.Count() >= Rules().BlackListCapacity;
}

// Charges what the caller passes and doesn't check the name or the funds. ValidateChangeName,
// RenameCost and CanPayForRename answer those questions beforehand.
void VillageSessionBase::ChangeName(const std::string& name, ResourceType type, int32_t count, bool fromCard) {
    if (!fromCard) {
        if (count > 0)
            VillageController->ChangeResourceCount(type, -count, ResourceChangeReason::ChangeName, PlayerName(), name);
        // Also runs when count is 0: with 2 free changes, RenameCost gives 0 and this line leaves
        // 1.
        VillageController->SetFreeRenameCount(VillageController->FreeRenameCount() - 1); // ignored if it was 0
    }
    // Comes after the payment, which records PlayerName() as the old name next to the new one.
    SetPlayerName(name);
}

bool VillageSessionBase::AcceptBonus(int32_t bonusID) {
    // The ID must be in ReceivedBonuses. The reference points into that dictionary, so the entry
    // has to stay there until the reward has been applied.
    const BonusTransmitterDesc& bonus = ReceivedBonuses[bonusID];
    return RewardFacade::TryApplyReward(*this, bonus, ResourceChangeReason::BonusTransmitter, bonus.Comment);
}

// ---- Heroes and items

void VillageSessionBase::AddCharacter(const CharacterInfoDesc& info, const Analytics::AddCharacterInfo& addInfo) {
    // The items come first, so the inventory already has them when the arsenal receives the hero.
    VillageController->InventoryEquip->AddCharacterItems(info.DefaultEquipment, info.Equipment, info.EquipmentsItems);
    VillageController->Arsenal().AddCharacter(info, addInfo);
    if (IsPremiumCharacter(info.Character.Type))
        VillageController->OpenComicsForCharacter(ToPremiumCharacterType(info.Character.Type));
}
void VillageSessionBase::RemoveCharacter(int32_t dbid) {
    // Finds the items by the hero's ID, so it runs while the arsenal still has the hero.
    VillageController->InventoryEquip->DestroyCharacterEquipment(dbid);
    VillageController->Arsenal().RemoveCharacter(dbid);
}
void VillageSessionBase::MoveCharacters(const BXList<int32_t>& toDrakkar, const BXList<int32_t>& fromDrakkar) {
    VillageController->Arsenal().MoveCharacters(toDrakkar, fromDrakkar);
}
void VillageSessionBase::ResetPreviousDiceValues(int32_t characterId) {
    // The ID must belong to a hero in the arsenal, because the entry is dereferenced at once. The
    // reference makes the resets reach that hero and not a copy.
    CharacterDesc& character = *VillageController->Arsenal().Characters()[characterId];
    character.PreviousAbility1DiceValue = character.PreviousAbility2DiceValue = -1;
    character.PreviousDamageDiceValue = character.PreviousHealthDiceValue = -1;
}
void VillageSessionBase::DestroyItem(int32_t dbid) { VillageController->InventoryEquip->DestroyItem(dbid); }
void VillageSessionBase::DestroyGlyph(const VillageGlyph& glyph) {
    // Takes away a single glyph, even if the player has several equal ones.
    VillageController->InventoryJunk->RemoveGlyphs(glyph, 1);
}

bool VillageSessionBase::IsCharacterEarlyAccess(CharacterType type) const {
    return SeasonController->IsSeasonWithCharacter(type);
}
// Looks up the base type, so view types that share one get the same answer.
static bool IsInBalance(CharacterViewType type) { return Balance().Characters.ContainsKey(BaseType(type)); }
// Also true for a hero that the balance doesn't contain.
bool VillageSessionBase::IsCharacterDisabled(CharacterType type) const {
    return IsDisabled(type) || !IsInBalance(ToCharacterViewType(type)) ||
           SeasonController->IsCharacterInNextSeasons(type);
}
// For an NPC that is enabled and in the balance, the result is false without asking the seasons.
bool VillageSessionBase::IsCharacterDisabled(CharacterViewType type) const {
    if (IsDisabled(type) || !IsInBalance(type)) return true;
    // Only premium characters can belong to a season, and ToCharacterType fails for NPCs.
    return IsPremiumCharacter(type) && SeasonController->IsCharacterInNextSeasons(ToCharacterType(type));
}
// Covers availability alone: neither the price nor whether the player already has the hero is
// considered.
bool VillageSessionBase::IsCharacterAllowedToBuy(PremiumCharacterType type) const {
    return !IsCharacterDisabled(ToCharacterViewType(type));
}

// ---- Operations of the controllers

void VillageSessionBase::FinishTutorialScreen(bool) { TutorialController->FinishTutorialScreen(); }
// The battle's data isn't used: this ends the current screen just as FinishTutorialScreen does.
void VillageSessionBase::FinishTutorialScreenTrainingBattle(const TutorialBattleData&) {
    TutorialController->FinishTutorialScreen();
}
void VillageSessionBase::PlayTutorialPackage(int32_t packageID) { TutorialController->PlayTutorialPackage(packageID); }
void VillageSessionBase::TakeTaskReward(int32_t taskId) { TaskController->TakeTaskReward(taskId); }
void VillageSessionBase::SetCurrentRaidProgress(int32_t raidBalanceID) {
    RaidController->SetCurrentRaidProgress(raidBalanceID);
}
void VillageSessionBase::UpdateVKInviteFriendsCount(base::DateTime updateTime, int32_t count) {
    VillageController->VKFriendsUpdateTime = updateTime;
    VillageController->VKInvitedFriendsCount = count;
}
// Tick limits dates just once, so a time stored after that is kept as given.
void VillageSessionBase::UpdateReplayRegionChatTimeout(base::DateTime updateTime) {
    VillageController->ReplayRegionChatTimeout = updateTime;
}
void VillageSessionBase::ResetReplayRegionChatTimeout() { VillageController->ReplayRegionChatTimeout = {}; }
