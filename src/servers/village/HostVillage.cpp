/*
 * Runs a player's village on the server and keeps the client informed of its changes. The
 * constructor creates the controllers, loads the village into them and subscribes to their events.
 * Most handlers apply a change to the controllers and send the client a command with the same
 * data. Tick and ApplyAction bring in changes caused by time and by battles. ServerData holds what
 * the host itself has to remember, while a few members, such as m_sentLeague and
 * m_changedStatistics, track what the client has yet to be told.
 */
#include "servers/village/HostVillage.h"

#include "base/Describe.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/ItemCommands.h"
#include "protocol/metagame/OfferCommands.h"
#include "protocol/metagame/RaidCommands.h"
#include "protocol/metagame/RewardCommands.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/TaskCommands.h"
#include "protocol/metagame/VillageActionCommands.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/UpgradeProcess.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/challenges/ChallengeController.h"
#include "village/challenges/ChallengeSessionAdapter.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/heroes/NewHero.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"
#include "village/session/Calendar.h"
#include "village/session/CommunicationController.h"
#include "village/session/DeepCopy.h"
#include "village/session/GameTime.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/RaidController.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/TrialCharactersController.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageStatisticsController.h"
#include "village/session/WeeklyModeController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"
#include "village/trade/KnorrStoreControllerBase.h"
#include "village/trade/PersonalOffersController.h"

namespace GameServers {

using namespace ZR_MultiplayerCore;
using base::Make;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(HostVillageData, LeagueRewards, Actions, SeenResults, Day, ContestSeason, ContestYear, ContestLeaders,
         InvitedOutside, Ratings, Mails, ChatBanned, PunishedUntil, LastVictory, LastVictories, LastFighters,
         NewBonuses, GoneBonuses, LessonGifts, FormerSeason, Raid, RaidGifts, DoneOnJarlsWay, ForgingTitles, GoneBack)

namespace {
/// Creates the cards that are given as rewards.
class HostCards final : public CardsControllerBase {
public:
    explicit HostCards(const HostVillage& village) : m_village(village) {}
    using CardsControllerBase::AddCardToPlayer;
    // Gives each card an ID of its own, even if the setting and quality are the same, and adds it
    // to the player. All cards then go to the client in one message, so a reward of 3 cards sends
    // one command and not three.
    void AddCardToPlayer(int32_t cardSettingID, CardQuality quality, int32_t count) override {
        BXList<CardDesc> cards;
        for (int32_t i = 0; i < count; ++i)
            cards.Add(CardsHelper::CreateCard(m_village.NewId(), cardSettingID, quality));
        for (const CardDesc& card : cards) CardsControllerBase::AddCardToPlayer(card);
        m_village.Send<CmdAddCardToPlayerDesc>([&](auto& message) { message.Cards = cards; });
    }

private:
    const HostVillage& m_village;
};

class HostChallenges final : public ChallengeController {
public:
    explicit HostChallenges(HostVillage::SeasonRankFunction seasonRank) : m_seasonRank(std::move(seasonRank)) {}
    // Answers before it returns, so the callback runs within the call and there is nothing to
    // cancel. Note that m_seasonRank takes the season before the year.
    void GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType season, const Handler<int32_t>& callback,
                                          base::CancellationToken) override {
        callback(m_seasonRank(season, year));
    }

private:
    const HostVillage::SeasonRankFunction m_seasonRank;
};
struct HostChallengeSession final : ChallengeSessionAdapter {
    using ChallengeSessionAdapter::ChallengeSessionAdapter;
    // Texts keep their IDs here instead of being translated.
    std::string Translate(const std::string& textID) const override { return textID; }
};
}

// ---- Creation and updates

HostVillage::HostVillage(const VillageSessionDesc& desc, HostVillageData data, std::function<int32_t()> newId,
                         SeasonRankFunction seasonRank)
    : ServerData(std::move(data)), NewId(std::move(newId)) {
    // The leading colons name the class, as the member has the same name. The controllers are
    // created before InitControllers, which loads the village, and the offers need
    // VillageController to exist.
    VillageController = Make<::VillageController>(*this);
    VillageController->PersonalOffersController = Make<PersonalOffersController>();
    CommunicationController = Make<::CommunicationController>();
    RaidController = Make<::RaidController>();
    KnorrStoreController = Make<KnorrStoreControllerBase>();
    KnorrStoreController->CardsController = Make<HostCards>(*this);
    // The store uses the same equipment object as the host, not a second one.
    KnorrStoreController->KnorrEquipmentController = Equipment;
    SmileyController = Make<SmileyControllerBase>();
    SeasonController = Season;
    InvitedSocialFriendsController = Make<InvitedSocialFriendsControllerBase>();
    InvitedSocialFriendsController->SetInvitesCount(ServerData.InvitedOutside.Count());
    ChallengeController = Make<HostChallenges>(std::move(seasonRank));
    m_challengeSessionAdapter = Make<HostChallengeSession>(*this);
    InitControllers(desc);
    InitCommunicationController(desc);
    InitFriends(desc);
    // Subscribing before PostInitControllers lets the handlers catch events that are raised there.
    SubscribeToTasks();
    SubscribeToItems();
    SubscribeToOffers();
    SubscribeToUnclaimedRewards();
    PostInitControllers();
    VillageController->Videzevud().SubscribeOnEvents(); // a new league or building changes the chests
    m_subscriptions.Add(TutorialController->EventPackageFinished, [this](int32_t) { SendChests(); });
    m_subscriptions.Add(VillageController->Videzevud().EventSacksAdded, Method<&HostVillage::SendChests>(this));
    m_subscriptions.Add(VillageController->EventComicEpisodeOpened, Method<&HostVillage::NotifySagaComplete>(this));
    const Arsenal& heroes = VillageController->Arsenal();
    for (const auto& [id, hero] : heroes.Characters()) { // those of new players have neither dice nor a metascore yet
        if (!hero->IsDicesThrown() && hero->CurThrowDicesAttemptsCount == 0)
            hero->CurThrowDicesAttemptsCount = heroes.GetMaxThrowDicesAttemptsCount(hero->Type);
        VillageController->InventoryEquip->UpdateCharacterMetascore(*hero);
    }
    constexpr int32_t FirstEpisode = 1; // available to everybody
    if (Balance().CharacterEpisodes.ContainsKey(FirstEpisode) && !VillageController->IsComicEpisodeOpened(FirstEpisode))
        VillageController->OpenedComicEpisodes.Add(FirstEpisode);
    // The chests just loaded count as sent. Otherwise the first tick would take the league for a
    // new one and send them again.
    m_sentLeague = VillageController->Videzevud().PrevLeagueNumber();
}

/// Notifies the player when a reward unlocks the last episode of a hero's saga. Heroes bring their complete saga when
/// they join the player, whether they are hired or visiting, and have a welcome message of their own.
void HostVillage::NotifySagaComplete(int32_t episode) const {
    const PremiumCharacterType hero = Balance().CharacterEpisodes[episode]->CharacterType;
    // Such a hero has already brought the complete saga, so a message about it would be a second
    // one.
    if (VillageController->Arsenal().HasCharacterOfType(ToCharacterType(hero))) return;
    const auto isOpen = [this](int32_t episode) { return VillageController->IsComicEpisodeOpened(episode); };
    if (std::ranges::all_of(Balance().GetComicsEpisodesByCharacter(hero), isOpen))
        Send<CmdAllEpisodesOpenedDesc>([&](auto& message) { message.Type = hero; });
}

// The handlers capture this village, so they are removed first. Otherwise an event during DeInit
// could reach a village that is being taken apart.
HostVillage::~HostVillage() {
    m_subscriptions.Clear();
    DeInit();
}

void HostVillage::Tick() {
    // Rewards in Unclaimed last only until the next tick, so they have to be picked up before it.
    Unclaimed.clear();
    // Has to come before the base tick, which replaces the records of the season that is over.
    if (Season->IsOver()) KeepSeasonRewards();
    // Taken before the base tick, as a different time afterwards is how a new set of chests is
    // noticed below.
    const base::DateTime previousRenewal = GetRenewalTimes().Chests;
    VillageSessionBase::Tick();
    Renew(*this);
    // The chests change each day and with the league. The client also creates those of a new day, but for an old league
    // if the player hasn't seen the results of the last battle yet. So the host sends its chests after each change.
    // New bonuses are part of the same message.
    const bool isAnotherLeague = VillageController->Videzevud().PrevLeagueNumber() != m_sentLeague;
    if (isAnotherLeague || GetRenewalTimes().Chests != previousRenewal || !ServerData.NewBonuses.empty()) SendChests();
}

VillageSessionDesc HostVillage::Packed() const {
    VillageSessionDesc desc;
    Pack(desc);
    // Both values are computed from the current heroes after Pack. The metascore covers only the
    // heroes on the ship, while the count includes those who stay at home.
    const Arsenal& heroes = VillageController->Arsenal(); // for the rankings
    desc.VillageDesc.Metascore = MetascoreOf(*VillageController, heroes.DrakkarCharacters().Values());
    desc.VillageDesc.CharactersCount = heroes.TotalCharactersCount();
    return desc;
}

// Collects the times at which parts of the village are next renewed. HasDueChanges compares them
// with the clock, Tick uses them to notice new chests, and for feasts and offers the earliest end
// counts: of two feasts that end at 10:00 and 18:00, the first decides.
RenewalTimes HostVillage::GetRenewalTimes() const {
    // On Jarl's way, the premium battle pass, each completed task is replaced by a new one, and tasks don't end with
    // the day.
    const bool hasDays = !BattlePassController().IsPremium();
    RenewalTimes times{VillageController->VidezevudOfferingsFinishTime,
                       hasDays ? VillageController->DailyTasksFinishTime : base::DateTime::MaxValue,
                       CardsController().NextRefreshTime(), Season->End()};
    // Tasks of a feast end with it.
    for (const auto& [id, task] : TaskController->GeneralTasks())
        if (const auto* feast = dynamic_cast<const TimeLimitedTaskProgress*>(task->Progress.AdditionalSettings.Get()))
            times.Feasts = std::min(times.Feasts, feast->FinishTime);
    for (const auto& offer : VillageController->PersonalOffersController->CurrentOffers())
        times.Offers = std::min(times.Offers, offer->FinishTime);
    return times;
}

// Tells whether time alone has changed something in the village, without changing anything itself.
// A time equal to now counts as due.
bool HostVillage::HasDueChanges() const {
    const base::DateTime now = GameTime();
    const auto isOver = [=](const VillageProcess& process) {
        return process.IsRunning() && process.FinishTime() <= now;
    };
    // Without this, an item that is finished but has no place in the inventory would be reported
    // as due on each call, although nothing could be done with it.
    const bool hasRoom = VillageController->InventoryEquip->HasAvailableSlot();
    for (const auto& [index, item] : VillageController->Smithy().Processes())
        if (item->IsRunning() ? isOver(*item) : hasRoom) return true; // finished items wait for room
    // A building that isn't being upgraded may have no process at all, hence the check before it
    // is used.
    for (const auto& [type, building] : VillageController->VillageBuildingsController->Buildings())
        if (const auto& upgrade = building->UpgradeProcess(); upgrade && isOver(*upgrade)) return true;
    const RenewalTimes times = GetRenewalTimes();
    // The day is compared separately, because it can change without one of the renewal times being
    // reached.
    return ServerData.Day != now.Date() ||
           std::min({times.Chests, times.Tasks, times.Goods, times.Season, times.Feasts, times.Offers}) <= now;
}

/// Exchanges the matching tasks between two states of the same village. All other tasks stay where they are.
static void SwapTasks(VillageSessionDesc& a, VillageSessionDesc& b, bool (*matches)(TaskType)) {
    const auto removeTasks = [=](VillageSessionDesc& village) {
        const auto isMatching = [=](const TaskProgressDesc& task) { return matches(task.TaskType()); };
        // The tasks have to be copied out before RemoveAll, which deletes them from the village.
        auto tasks = village.TasksDesc.TasksProgress.FindAll(isMatching);
        village.TasksDesc.TasksProgress.RemoveAll(isMatching);
        return tasks;
    };
    // Tasks of a must be taken out before those of b are added. In the other order, they would be
    // removed together with the ones just received.
    const auto fromA = removeTasks(a);
    a.TasksDesc.TasksProgress.AddRange(removeTasks(b));
    b.TasksDesc.TasksProgress.AddRange(fromA);
}

// Exchanges only those parts of the village whose renewal time changed between Before and After,
// which means that they were renewed. If only the chests have another time, just the chests and
// their points are swapped, and progress elsewhere stays. Since each step is an exchange, a second
// call with the same village undoes the first.
void VillageBeforeReset::SwapWith(VillageSessionDesc& village) {
    VillageDesc &ours = Village.VillageDesc, &theirs = village.VillageDesc;
    if (Before.Chests != After.Chests) {
        std::swap(ours.VidezevudDesc.AllChests, theirs.VidezevudDesc.AllChests);
        std::swap(ours.VidezevudDesc.CountPoints, theirs.VidezevudDesc.CountPoints);
    }
    if (Before.Tasks != After.Tasks) SwapTasks(Village, village, IsDailyTask);
    if (Before.Feasts != After.Feasts) SwapTasks(Village, village, IsTimeLimitedGeneralTask);
    if (Before.Offers != After.Offers) std::swap(ours.PersonalOffersDesc, theirs.PersonalOffersDesc);
    if (Before.Goods != After.Goods) {
        std::swap(Village.PlayerCards.StoreCards, village.PlayerCards.StoreCards);
        std::swap(ours.KnorrStoreDesc.KnorrEquipment, theirs.KnorrStoreDesc.KnorrEquipment);
    }
    // These three records describe the same season and have to change together. A battle pass or
    // league of another season wouldn't fit the season number.
    if (Before.Season != After.Season) {
        std::swap(ours.SeasonDesc, theirs.SeasonDesc);
        std::swap(ours.BattlePassDesc, theirs.BattlePassDesc);
        std::swap(ours.LeagueDesc, theirs.LeagueDesc);
    }
}

void HostVillage::ClampFutureDates(base::DateTime now) {
    VillageSessionBase::ClampFutureDates(now);
    // A punishment can't last longer than its full length from now. With 600 seconds, a date that
    // a wrong clock has set to next week is brought back to ten minutes from now.
    ClampDate(ServerData.PunishedUntil, now.AddSeconds(Rules().LobbyPunishmentForCancelGame));
}

void HostVillage::TakeReward(PersonalChallengeResultDesc& result) const {
    m_challengeSessionAdapter->TakeReward(result.TakeReward(), result.ChallengeID);
}

// ---- Tasks

void HostVillage::SubscribeToTasks() {
    ::TaskController& tasks = *TaskController;
    // Used both for the tasks that exist already and for those added later, so that each one
    // reports its progress. Tasks that aren't scored have no such event and are skipped.
    const auto subscribeToProgress = [this, &tasks](Tasks::Task& task) {
        auto* scoredTask = dynamic_cast<Tasks::IUpdatableProgressTask*>(&task);
        if (!scoredTask) return;
        m_subscriptions.Add(scoredTask->EventUpdateProgress,
                            [this, &tasks](Tasks::Task& updated, int64_t score, bool failed) {
                                // The ID is read before the update, in case the update finishes
                                // the task and removes it.
                                const int32_t id = updated.ID();
                                tasks.UpdateProgressTask(updated, score, failed);
                                Send<CmdUpdateProgressTaskDesc>([&](auto& message) {
                                    message.ID = id;
                                    message.CurrentScore = score;
                                    message.Failed = failed;
                                });
                            });
    };
    for (const auto& [id, task] : tasks.GeneralTasks()) subscribeToProgress(*task);
    m_subscriptions.Add(tasks.EventTaskAdded, subscribeToProgress);
    m_subscriptions.Add(tasks.EventCreateTask, [this, &tasks](const TaskProgressDesc& task) {
        // The command goes out before the task is created, so the client knows the task before
        // messages about its progress can arrive. The copy keeps the message independent of the
        // task, which changes from then on.
        Send<CmdCreateTaskDesc>([&](auto& message) { message.TaskProgress = DeepCopy(task); });
        tasks.CreateTask(task);
    });
    m_subscriptions.Add(tasks.EventDailyTasksUpdate,
                        [this, &tasks](const auto& removed, const auto& added, bool isNewDay) {
                            // As with new tasks, the client is told first, and each added task is
                            // copied.
                            Send<CmdUpdateDailyTasksDesc>([&](auto& message) {
                                message.TasksForDelete = removed;
                                for (const TaskProgressDesc& task : added) message.TasksForAdd.Add(DeepCopy(task));
                                message.UpdateChangeCounter = isNewDay;
                            });
                            tasks.UpdateAllDailyTasks(removed, added, isNewDay);
                            // The list covers a single day, so updates within the same day leave
                            // it alone.
                            if (isNewDay) ServerData.DoneOnJarlsWay.Clear();
                        });
}

// ---- Items and heroes

EquipmentItemDesc HostVillage::AddItem(EquipmentItemDesc item, bool usesReservedSlot) {
    // The item gets its ID before it enters the inventory. The returned copy goes into the message
    // and doesn't follow later changes to the item.
    item.DBID = NewId();
    VillageController->InventoryEquip->AddUnequippedItemToInventory(item, usesReservedSlot);
    return DeepCopy(item);
}

void HostVillage::SubscribeToItems() {
    ::VillageController& village = *VillageController;
    m_subscriptions.Add(village.EventItemCreated, [this](const EquipmentItemDesc& item, bool usesReservedSlot) {
        const EquipmentItemDesc added = AddItem(item, usesReservedSlot);
        Send<CmdPlayerEquipmentItemCreatedDesc>([&](auto& message) {
            *message.Item = added;
            // Tells the client to free the reserved slot as well, so that both sides count the
            // same room.
            message.NeedUnreserve = usesReservedSlot;
        });
    });
    m_subscriptions.Add(village.Smithy().EventProductionProcessStarted,
                        [this](VillageBuilding&, int32_t smith, ProductionProcess&) {
                            // Stores the points at the time when the smith starts. The entry stays
                            // as it is while the points change, until the same smith starts the
                            // next item.
                            ServerData.ForgingTitles.Set(smith, VillageController->VIPPoints());
                        });
    m_subscriptions.Add(village.EventItemCreatedInSmithy, [this](const EquipmentItemDesc& item, int32_t process) {
        // Items from the smithy use the slot that was reserved for them. The command names the
        // process, so that the client knows which one has delivered.
        const EquipmentItemDesc added = AddItem(item, /*usesReservedSlot*/ true);
        Send<CmdPlayerEquipmentItemCreatedInSmithyDesc>([&](auto& message) {
            *message.Item = added;
            message.ProcessID = process;
        });
    });
    m_subscriptions.Add(village.EventAddCharacter, [this](CharacterType type, int32_t level, const auto&...) {
        NewHero hero{.Type = type, .Level = level}; // not on the ship: the player decides who goes there
        const auto heroes = VillageController->Arsenal().Characters().Values();
        // The flag is set only while FinishTutorialScreen runs. The new hero then copies the
        // existing hero with the highest metascore, instead of starting with the valor of the
        // given level.
        if (m_isGrantingRaidLessonReward) // makes the heroes strong enough to win a raid
            hero.CopiedHero =
                std::ranges::max_element(heroes, {}, [](const auto& candidate) { return candidate->Metascore; })->Get();
        AddHeroes({hero});
    });
    m_subscriptions.Add(village.TrialCharactersController->EventNeedUpdateTrialCharacters,
                        [this](const auto& added, const BXList<int32_t>& removed) {
                            // Heroes who leave are removed before new ones join, and each group is
                            // sent in one command.
                            RemoveHeroes(removed);
                            BXList<NewHero> heroes;
                            for (const auto& [promotion, settings] : added)
                                for (const TrialCharacterSettingsDesc& hero : settings)
                                    heroes.Add({.Type = ToCharacterType(hero.PremiumCharacterType),
                                                .Level = hero.PremiumCharacterMaxLevel,
                                                .TrialShare = promotion,
                                                .TrialSettings = &hero});
                            AddHeroes(heroes);
                        });
    m_subscriptions.Add(
        village.VillageStatisticsController->EventStatisticsChanged,
        [this](VillageStatisticsActionType type, int64_t value) { m_changedStatistics.Set(type, value); });
}
void HostVillage::SendStatistics() {
    // The exchange empties the collection before anything is sent, so changes made during sending
    // are kept for the next call.
    for (const auto& [type, value] : std::exchange(m_changedStatistics, {}))
        Send<CmdVillageStatisticChangedDesc>([&](auto& message) {
            message.Type = type;
            message.Value = value;
        });
}

/// Raises the material to at least that of the trial hero, and puts each glyph on a different item.
static void UpgradeEquipment(const BXList<base::Ref<EquipmentItemDesc>>& items,
                             const TrialCharacterSettingsDesc& trialHero) {
    // Materials are only raised, never lowered. Glyph number i goes to item number i, so with 2
    // glyphs and 4 items the first two items get one each. If there are more glyphs than items,
    // the rest is ignored.
    const auto& glyphs = trialHero.EquipmentAvailableGlyphEffects;
    for (int32_t i = 0; i < items.Count(); ++i) {
        items[i]->MainMaterial = std::max(items[i]->MainMaterial, trialHero.EquipmentMaterialQuality);
        if (i < glyphs.Count()) items[i]->GlyphSlots[0] = Make<GlyphSlot>(glyphs[i], 1);
    }
}

// Prepares the complete hero first and then adds it to the village, so that the metascore takes
// the equipment, valor and skills into account. Returns a copy for the client. The command itself
// is sent by AddHeroes, which bundles several heroes.
CharacterInfoDesc HostVillage::AddHero(const NewHero& hero) {
    CharacterInfoDesc info = MakeNewHero(hero.Type, VillageController->GreatHall().Level(), NewId);
    // Only trial heroes get better equipment than a new hero of their type has.
    if (hero.TrialSettings) UpgradeEquipment(info.EquipmentsItems, *hero.TrialSettings);
    CharacterDesc& desc = info.Character;
    desc.Name = hero.Name.empty() ? VillageController->GreatHall().PickName(hero.Type) : hero.Name;
    desc.OnDrakkar = hero.OnDrakkar;
    desc.CurThrowDicesAttemptsCount = VillageController->Arsenal().GetMaxThrowDicesAttemptsCount(desc.Type);
    desc.SetTrialShareID(hero.TrialShare);
    // A copied hero brings its own valor, so the level of the request doesn't matter in that case.
    desc.AddValor(hero.CopiedHero ? hero.CopiedHero->Valor : Balance().GetCharacterValorByLevel(hero.Level));
    if (hero.CopiedHero)
        for (const auto skill :
             {&CharacterDesc::HealthIncrement, &CharacterDesc::DamageIncrement, &CharacterDesc::Ability1Level,
              &CharacterDesc::Ability2Level, &CharacterDesc::CanIncreaseParamsCount})
            desc.*skill = hero.CopiedHero->*skill;
    AddCharacter(info, {});
    // The arsenal holds the hero that counts from here on, so the metascore is updated there.
    VillageController->InventoryEquip->UpdateCharacterMetascore(*VillageController->Arsenal().Characters()[desc.DBID]);
    // Reads the hero back, since the client needs the new metascore, which the prepared record
    // doesn't have.
    info.Character = *VillageController->Arsenal().Characters()[desc.DBID];
    return DeepCopy(info);
}

void HostVillage::AddHeroes(const BXList<NewHero>& heroes) {
    const auto infos = heroes.ConvertAll([this](const NewHero& hero) { return AddHero(hero); });
    // Without heroes no command is sent, so callers can pass an empty list.
    if (!infos.empty()) Send<CmdAddCharactersDesc>([&](auto& message) { message.CharactersInfo = infos; });
}
void HostVillage::RemoveHeroes(const BXList<int32_t>& heroes) {
    for (const int32_t hero : heroes) RemoveCharacter(hero);
    if (!heroes.empty()) Send<CmdRemoveCharactersDesc>([&](auto& message) { message.CharactersIDs = heroes; });
}

// Sends the complete set of chests, not just the changes, so an extra call does no harm to the
// client's state.
void HostVillage::SendChests() {
    const Videzevud& offerings = VillageController->Videzevud();
    m_sentLeague = offerings.PrevLeagueNumber(); // the league that the chests are for
    Send<CmdGenerateVidezevudOfferingsAnswerDesc>([&](auto& message) {
        message.AllChests = offerings.AllChests();
        // Sends the remaining time instead of a date, so the result doesn't depend on the client's
        // clock.
        message.UntilNextGenerationTime = offerings.VidezevudOfferingsFinishTime() - GameTime();
        message.CountOpenPoints = offerings.CountOpenPoints();
        // Bonuses are taken out of the village as they are sent, so each is announced once. Tick
        // also relies on this, as it sends the chests whenever new bonuses are waiting.
        message.Bonuses = PopNewBonuses();
        message.GoneBonuses = std::exchange(ServerData.GoneBonuses, {});
    });
}

// ---- Lessons

bool HostVillage::ClaimLessonGift() {
    const int32_t lesson = TutorialController->CurrentPackageID();
    // No lesson is running if the ID is -1. A lesson in the list has had its gift, so true is
    // returned at most once for each lesson.
    if (lesson == -1 || ServerData.LessonGifts.Contains(lesson)) return false;
    ServerData.LessonGifts.Add(lesson);
    return true;
}

void HostVillage::PlayTutorialPackage(int32_t packageID) {
    // Checked before the lesson starts, as starting it may change its state. The gift is claimed
    // afterwards, because ClaimLessonGift looks up the lesson that is running.
    const bool isRepeated = TutorialController->IsTutorialFinished(packageID, /*inProgress*/ false);
    VillageSessionBase::PlayTutorialPackage(packageID);
    if (isRepeated) ClaimLessonGift(); // so that the player can't: a repeated lesson has no gift
}

void HostVillage::FinishTutorialScreen(bool saveProgress) {
    // The reward is granted within the base call, where the handler for new heroes reads this
    // flag. It has to be set before the call, because finishing the screen may end the current
    // lesson, and cleared after it, so that later heroes are ordinary ones.
    m_isGrantingRaidLessonReward = TutorialController->CurrentPackageID() == Rules().RequiredTutorialPackageIDForRaid;
    VillageSessionBase::FinishTutorialScreen(saveProgress);
    m_isGrantingRaidLessonReward = false;
}

// ---- Offers

void HostVillage::SendStoreCards() const {
    // Sends the whole store with its refresh time and count, so the client can replace what it
    // shows.
    const CardsControllerBase& cards = CardsController();
    Send<CmdUpdateCardsStoreDesc>([&](auto& message) {
        for (const auto& [id, card] : cards.StoreCards()) message.StoreCards.Add(card->Desc());
        message.NextUpdateCardsStoreTime = cards.NextRefreshTime();
        message.PaidRefreshCount = cards.PaidRefreshCount();
    });
}

void HostVillage::SendRaids() const {
    Send<CmdSyncRaidProgressDesc>([&](auto& message) { message.RaidProgressListDesc = RaidController->ProgressDesc; });
}

void HostVillage::SubscribeToOffers() {
    PersonalOffersController& offers = *VillageController->PersonalOffersController;
    m_subscriptions.Add(offers.EventOfferRegistered, [this](PersonalOfferProgressDesc& offer, const std::string&) {
        Send<CmdRegisterOfferDesc>([&](auto& message) {
            message.OfferType = offer.OfferType;
            message.FinishTime = offer.FinishTime;
        });
    });
    m_subscriptions.Add(offers.EventOfferDeregistered, [this](PersonalOfferProgressDesc* offer, bool hasBeenUsed) {
        // The event may come without an offer. There is nothing to name in the command then, so
        // none is sent.
        if (offer)
            Send<CmdDeregisterOfferDesc>([&](auto& message) {
                message.OfferType = offer->OfferType;
                message.HasBeenUsed = hasBeenUsed;
            });
    });
}

// ---- Battle results and other changes from outside the village

using ValorChanges = BXDictionary<int32_t, CharacterValorChangeData>; // by hero

// Heroes without an entry count as 0. Find is used so that asking doesn't add an entry.
static int32_t ValorOf(const ValorChanges& changes, int32_t hero) {
    const CharacterValorChangeData* const change = changes.Find(hero);
    return change ? change->TotalValor() : 0;
}
// Moves up to count points, first from the base valor and then from the bonus. With 10 base and 5
// bonus points, a count of 12 moves 10 and 2. Counts of zero or less do nothing, which
// UpdateValorLimit relies on.
static void MoveValor(ValorChanges& from, ValorChanges& to, int32_t hero, int32_t count) {
    count = std::min(count, ValorOf(from, hero));
    if (count <= 0) return;
    for (const auto part : {&CharacterValorChangeData::BaseValor, &CharacterValorChangeData::BonusValor}) {
        const int32_t moved = std::min(count, from[hero].*part);
        from[hero].*part -= moved;
        to.GetOrAdd(hero).*part += moved;
        count -= moved;
    }
}

/// The battle has limited the valor by what was known at its start. Since then, the ship may have been upgraded, or the
/// heroes may have earned valor in another battle.
static void UpdateValorLimit(PlayerBattleRewardDesc& reward, const ::VillageController& village) {
    const int32_t maximum = BalanceManager::Instance().GetCharacterMaxValorByDrakar(village.Drakkar().Level());
    for (const auto& [id, hero] : village.Arsenal().Characters()) {
        // The raid's valor is given together with that of the battle, so it takes up room as well.
        // A hero who is already above the maximum has no room at all.
        const int32_t room = std::max(0, maximum - hero->Valor - ValorOf(reward.RaidReward.CharactersValor, id));
        // With a maximum of 1000, a hero at 950, 20 from the raid and 50 from the battle, the room
        // is 30 and the excess 20, so 20 points are burnt. If the ship now allows 1100, the excess
        // is -80, and up to 80 burnt points come back.
        const int32_t excess = ValorOf(reward.CharactersValor, id) - room;
        MoveValor(reward.CharactersValor, reward.BurntValor, id, excess);
        // Only one of the two calls can have an effect, as they get opposite counts.
        MoveValor(reward.BurntValor, reward.CharactersValor, id, -excess);
    }
}

/// Players only get materials and runes that the tutorial has introduced.
static void RemoveLockedRewards(BattleRewardDesc& reward, const ::TutorialController& tutorial) {
    if (!tutorial.IsBuildingAvailable(VillageBuildingType::Smithy)) reward.Materials.Clear();
    if (!tutorial.IsBuildingAvailable(VillageBuildingType::Shrine)) reward.Runes.Clear();
}

// Completes the result of a battle before it is used. The changes are made in the action's own
// data, so ProcessAction, the client and the reward all work with the same numbers. Other actions
// are just processed and passed on.
void HostVillage::ApplyAction(const VillageActionDesc& action) {
    auto* const battle = dynamic_cast<VillageActionBattleEndData*>(action.Data.Get());
    if (battle) {
        // The raid has to be fought first, because the valor limit and the locked rewards below
        // depend on its result.
        battle->BattleRewardDesc.RaidReward = FightRaid(*this);
        UpdateValorLimit(battle->BattleRewardDesc, *VillageController);
        RemoveLockedRewards(battle->BattleRewardDesc.BattleReward, *TutorialController);
        RemoveLockedRewards(battle->BattleRewardDesc.RaidReward.BattleReward, *TutorialController);
    }
    ProcessAction(action);
    // Sent before the reward is applied, so the client knows the battle's result before it
    // receives commands that the reward causes.
    Send<CmdProcessVillageActionDesc>([&](auto& message) { message.Actions.Add(action); });
    if (!battle) return;
    const PlayerBattleRewardDesc& reward = battle->BattleRewardDesc;
    VillageController->ApplyBattleReward(reward, battle->BattleID, /*updateVidezevud*/ true);
    // Battles without a league reward are neither stored nor counted here.
    if (reward.LeagueReward.LeagueNumber > 0 && !reward.LeagueReward.IsEmpty()) {
        ServerData.LeagueRewards.Add(reward.LeagueReward);
        // The count is taken before LastVictory is overwritten, so that it still refers to the
        // victories before this one.
        ServerData.LastVictories = ServerData.VictoriesOn(reward.When) + 1;
        ServerData.LastVictory = reward.When;
    }
    // The record is changed separately and then handed back through SetDesc. This happens after
    // each battle, whether won or lost.
    AdsDesc ads = AdsController->Desc();
    ads.RestoreInterBattleSpeedUps(AdsController::BalanceDesc());
    AdsController->SetDesc(ads);
    if (reward.IsWon) SendChests(); // victories unlock them
}

}
