/*
 * Answers the village's events and the player's requests directly, without a server in between.
 * The constructor subscribes to the controllers' events, and the handlers feed the results
 * straight back into the village. Items, heroes, bought cards and challenges are numbered from one
 * counter, m_lastID, which is raised before each use, so they never share an ID. Time is polled:
 * Tick compares the game time with the stored day and season, so it has to be called after time
 * has moved on. A battle changes the village first, then the adverts, then the challenge scores.
 */
#include "village/player/TestHost.h"

#include "game/balance/BalanceManager.h"
#include "game/data/util/ZRRandomUtils.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Shrine.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/challenges/ChallengeController.h"
#include "village/challenges/ChallengePeriods.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/heroes/NewHero.h"
#include "village/items/InventoryEquip.h"
#include "village/player/RandomBattle.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/TrialCharactersController.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"

using BX::Core::RandomUtils;
using ZR_Core::Managers::BalanceManager;
using ZR_Core::Utils::ZRRandomUtils;

// The day and season start as the present ones, so the first Tick reports a change only if time
// has passed since construction. Regular challenges, in contrast, are first created by Tick. The
// handlers keep this and a reference to the task controller, so both must exist for as long as the
// events can fire.
TestHost::TestHost(VillageSessionBase& village, int32_t lastID)
    : IPlayerClient(village), m_lastID(lastID), m_day(GameTime().Date()),
      m_season(ChallengeSeasonUtils::GetCurrentSeason(GameTime())) {
    TaskController& tasks = *village.TaskController;
    // Tasks that don't implement IUpdatableProgressTask give a null pointer here and are passed
    // over. For the others, the reported score and failure are confirmed unchanged.
    const auto confirmProgress = [this, &tasks](Tasks::Task& task) {
        if (auto* progressTask = dynamic_cast<Tasks::IUpdatableProgressTask*>(&task))
            m_subscriptions.Add(progressTask->EventUpdateProgress,
                                [&tasks](Tasks::Task& updatedTask, int64_t score, bool failed) {
                                    tasks.UpdateProgressTask(updatedTask, score, failed);
                                });
    };
    // General tasks that exist already were added before this host could hear EventTaskAdded, so
    // they are connected here; later ones arrive through the event below.
    for (const auto& [id, task] : tasks.GeneralTasks()) confirmProgress(*task);
    m_subscriptions.Add(tasks.EventTaskAdded, confirmProgress);
    // Requests for new tasks are granted at once, with the same data that the event carries.
    m_subscriptions.Add(tasks.EventCreateTask, [&tasks](const TaskProgressDesc& task) { tasks.CreateTask(task); });
    m_subscriptions.Add(tasks.EventDailyTasksUpdate, [&tasks](const auto& removed, const auto& added, bool isNewDay) {
        tasks.UpdateAllDailyTasks(removed, added, isNewDay);
    });
    m_subscriptions.Add(m_owner.EventItemCreated, [this](const EquipmentItemDesc& item, bool hasReservedSlot) {
        AddItem(item, hasReservedSlot);
    });
    // This event doesn't tell whether a slot is reserved, so items from the smithy are always
    // added as if one were.
    m_subscriptions.Add(m_owner.EventItemCreatedInSmithy,
                        [this](const EquipmentItemDesc& item, int32_t) { AddItem(item, /*hasReservedSlot*/ true); });
    // The hero is named after its type and boards only if the ship has room before it is added.
    // The trailing parameter pack accepts whatever else the event passes.
    m_subscriptions.Add(m_owner.EventAddCharacter, [this](CharacterType type, int32_t level, const auto&...) {
        AddHero(type, level, base::EnumText(type), !m_owner.Arsenal().DrakkarIsFull());
    });
    // Departing heroes are removed before new ones are added. The key of the added map becomes the
    // trial share ID, which stays 0 for heroes added elsewhere. Trial heroes have no name, stay
    // off the ship and get the valor of their maximum level.
    m_subscriptions.Add(m_owner.TrialCharactersController->EventNeedUpdateTrialCharacters,
                        [this](const auto& added, const BXList<int32_t>& removed) {
                            for (const int32_t hero : removed) m_village.RemoveCharacter(hero);
                            for (const auto& [share, heroes] : added)
                                for (const TrialCharacterSettingsDesc& hero : heroes)
                                    AddHero(ToCharacterType(hero.PremiumCharacterType), hero.PremiumCharacterMaxLevel,
                                            /*name*/ "", /*onDrakkar*/ false, share);
                        });
    m_owner.Videzevud().SubscribeOnEvents();
}

// Challenges are checked on every call, because their periods can end within a day. StartDay runs
// at most once per call, even if time has jumped by several days.
void TestHost::Tick() {
    UpdateChallenges();
    if (std::exchange(m_day, GameTime().Date()) != m_day) StartDay();
    const ChallengeSeasonDesc season = ChallengeSeasonUtils::GetCurrentSeason(GameTime());
    if (season == m_season) return;
    // The new season is stored before the event goes out, so the event can report the finished one
    // and the next Tick doesn't report it again.
    const ChallengeSeasonDesc previousSeason = std::exchange(m_season, season);
    m_village.ChallengeController->EventSeasonFinished.SafeInvoke(previousSeason.SeasonYear(),
                                                                  previousSeason.SeasonType, /*place*/ 0);
}

// The change is made to a copy, which SetDesc then hands back as a whole, so the controller never
// holds a half-changed description.
template <class F> void TestHost::ChangeAds(F change) {
    AdsDesc ads = m_village.AdsController->Desc();
    change(ads);
    m_village.AdsController->SetDesc(ads);
}

/// Changes the cards, adverts and raids, and may add an offer.
void TestHost::StartDay() {
    // One moment serves the whole method, so expiry, restoration and new offers are judged by the
    // same time.
    const base::DateTime now = GameTime();
    // Four cards are requested: two ordinary, one special and one legendary, with no type more
    // than once.
    BXList<StoreCard> cards;
    for (const auto& card : CardsHelper::GetRandomCards(
             {{CardQuality::Ordinary, 2}, {CardQuality::Special, 1}, {CardQuality::Legendary, 1}},
             /*maxCountOfOneType*/ 1))
        cards.Add(VillageStoreCard(card.SettingsID, card.CardQuality).Desc());
    const int32_t minutes = BalanceManager::Instance().KnorrStoreBalanceDesc->StoreRefreshMinutesAfterMidnight;
    m_village.CardsController().UpdateStoreCards(cards, NextTimeOfDay(now, minutes), /*paidRefreshCount*/ 0);

    ChangeAds([&](AdsDesc& ads) {
        ads.TryRestoreAllAds(AdsController::BalanceDesc(), *m_village.LeagueController().League(), now);
    });

    m_village.RaidController->SetProgress(MakeRaids());

    PersonalOffersController& offers = *m_owner.PersonalOffersController;
    // The loop runs over a copy, since DeregisterOffer may change the list of current offers
    // during the walk.
    for (const auto& offer : BXList(offers.CurrentOffers()))
        if (offer->FinishTime <= now) offers.DeregisterOffer(offer->OfferType, /*hasBeenUsed*/ false);
    const auto weekend = PersonalOfferType::IAPPackWeekend;
    // A weekend offer that is due takes precedence; only otherwise is a type drawn at random.
    const auto newOffer = now >= offers.NextWeekendOfferStartTime()
                              ? weekend
                              : RandomUtils::GetRandomElement(BalanceManager::Instance().PersonalOffers.Keys());
    // The draw isn't repeated: if the type is already on offer, the day brings no new one. Expired
    // offers are gone by now, so their types can return on the same day.
    if (!offers.IsPersonalOfferExists(newOffer))
        offers.RegisterOffer(newOffer, PersonalOffersController::GetFinishOfferTime(newOffer, now),
                             /*activationRule*/ "");
}

// ---- Items and heroes

void TestHost::AddItem(const EquipmentItemDesc& item, bool hasReservedSlot) {
    // The event's item is const, so a copy receives the ID. With a last ID of 100'000, the first
    // new object gets 100'001.
    EquipmentItemDesc newItem = item;
    newItem.DBID = ++m_lastID;
    m_owner.InventoryEquip->AddUnequippedItemToInventory(newItem, hasReservedSlot);
}

void TestHost::AddHero(CharacterType type, int32_t level, const std::string& name, bool onDrakkar,
                       int32_t trialShareID) {
    // MakeNewHero takes its IDs through the callback, so each call of it uses up another number of
    // the shared counter.
    CharacterInfoDesc info = MakeNewHero(type, m_owner.GreatHall().Level(), [this] { return ++m_lastID; });
    CharacterDesc& hero = info.Character;
    hero.Name = name;
    hero.OnDrakkar = onDrakkar;
    hero.SetTrialShareID(trialShareID);
    m_village.AddCharacter(info, {});
    // The level serves only to look up the matching amount of valor. AddValor finds the hero by
    // its ID, so the hero must be in the village first.
    m_owner.Arsenal().AddValor(hero.DBID, Balance().GetCharacterValorByLevel(level));
}

// The price is booked as a negative change: a hero for 500 changes the resource by -500. Whether
// the player can pay has to be settled before the call. The place on the ship is taken from the
// store's data without looking for room.
void TestHost::Hire(const StoreCharacterInfo& hero) {
    m_owner.ChangeResourceCount(hero.ResourceType, -hero.Price, ResourceChangeReason::BuyCharacter);
    AddHero(hero.CharacterType, hero.Level, hero.Name, hero.OnDrakkar);
}

/// IncreaseLevel throws all dice that haven't been thrown yet.
void TestHost::ThrowDice(int32_t hero) { m_owner.Arsenal().IncreaseLevel(hero); }

void TestHost::UnpackSacks(CraftingResourceType type, int32_t count) {
    // Every type other than Material is treated as runes.
    if (type == CraftingResourceType::Material)
        m_owner.Knorr().UnpackMaterialsSacks(count);
    else
        m_owner.Knorr().UnpackRunesSacks(count);
}

/// The first slot gets the requested glyph at a random level from 1 to 3, whatever the level of the shrine.
void TestHost::Enchant(int32_t item, CharacterEffectType glyph) {
    EnchantInfo choice;
    choice.SlotIndex = 0;
    // Position i holds level i + 1, so if the draw below gives 2, the glyph has level 3.
    for (int32_t i = 0; i < EnchantInfo::MaxSlots; ++i) choice.Slots.Add(base::Make<GlyphSlot>(glyph, i + 1));
    // The choice must be registered first, because ApplyItemEnchantment receives only a position
    // in it.
    m_owner.Shrine().StartItemEnchantment(item, glyph, choice);
    m_owner.Shrine().ApplyItemEnchantment(item, ZRRandomUtils::DrawBetween(0, EnchantInfo::MaxSlots - 1),
                                          /*generatedSlot*/ false);
}

// The store card must exist, as its entry is dereferenced without a check. The player's card
// copies its settings and quality but gets an ID of its own. It is created before BuyCard runs, so
// the offer is no longer needed if the purchase removes it.
void TestHost::BuyCard(int32_t storeCard, CardCostType currency) {
    CardsControllerBase& cards = m_village.CardsController();
    const VillageStoreCard& offer = *cards.StoreCards()[storeCard];
    cards.BuyCard(storeCard, CardsHelper::CreateCard(++m_lastID, offer.SettingsID(), offer.Quality()), currency);
}

void TestHost::UseCard(int32_t card, const CardDataForApply* choice) {
    CardsControllerBase& cards = m_village.CardsController();
    const CardDesc& usedCard = cards.GetPlayerCardByID(card);
    const auto bonus = CardsHelper::GenerateBonus(usedCard);
    // The dice are thrown before ApplyCard, so that the bonus already holds the result. A dice
    // card needs a choice that isn't null, and the cast to a reference throws std::bad_cast if the
    // choice is of another type. For other bonuses the choice is passed on as it is, null
    // included.
    if (auto* dice = dynamic_cast<RethrowDiceCardBonusData*>(bonus.Get()))
        CardsHelper::ThrowDice(*dice, dynamic_cast<const RethrowDiceCardDataForApply&>(*choice).ThrowMode);
    cards.ApplyCard(usedCard, bonus.Get(), choice);
}

// The replacement is created while the old task is still in place, and ChangeDailyTask then
// receives both.
void TestHost::ExchangeDailyTask(int32_t task) {
    TaskController& tasks = *m_village.TaskController;
    tasks.ChangeDailyTask(task, tasks.CreateDailyTaskForChange(task));
}

// ---- Battles

void TestHost::Fight() {
    const TestBattle battle = MakeRandomBattle(m_village);
    battle.Apply(m_village);
    // Restoring follows Apply, so it works on the adverts as the battle has left them.
    ChangeAds([](AdsDesc& ads) { ads.RestoreInterBattleSpeedUps(AdsController::BalanceDesc()); });
    AddChallengeScore(battle.End->BattleRewardDesc.BattleReward.Valor);
}

// ---- Raids by the heroes who aren't on the ship. Each enemy is at least half as strong as the player's best hero

RaidProgressListDesc TestHost::MakeRaids() const {
    const int32_t league = m_village.LeagueController().LeagueNumber();
    // The maximum is taken over all heroes in the arsenal. Without heroes it stays 0, and so do
    // both limits of the draw below.
    int32_t best = 0;
    for (const auto& [id, hero] : m_owner.Arsenal().Characters()) best = std::max(best, hero->Metascore);
    RaidProgressListDesc raids;
    // The list is built from nothing, so the current ID has to be carried over by hand.
    raids.CurrentRaidProgressDescID = m_village.RaidController->ProgressDesc.CurrentRaidProgressDescID;
    for (const auto& [id, raid] : BalanceManager::Instance().RaidDescs) {
        // The reference is used only within this pass, before the next Add could move the
        // elements.
        RaidProgressDesc& progress = raids.RaidProgressDescs.Add({.DescID = id});
        // The division drops the remainder: a best hero of 300 gives enemies from 150 to 300, one
        // of 301 gives 150 to 301.
        for (int32_t i = 0; i < raid->MaxCharacterCount; ++i)
            progress.RaidCharacters.Add({.Metascore = ZRRandomUtils::DrawBetween(best / 2, best)});
        // A league without a row leaves the pointer null, and the raid keeps its default reward.
        const auto* reward = raid->RewardsWeight.Find([=](const auto& row) { return row.LeagueNumber == league; });
        if (reward) progress.Reward = ZRRandomUtils::RandomizeBattleReward(reward->Reward);
    }
    return raids;
}

// ---- Challenges: one of each regular type is always running

void TestHost::UpdateChallenges() {
    ChallengeController& challenges = *m_village.ChallengeController;
    const auto& balance = BalanceManager::Instance();
    const base::DateTime now = GameTime();
    for (const auto& [id, kind] : balance.Challenges) {
        // Kinds whose settings aren't regular give null here and are left alone.
        const auto* settings = dynamic_cast<const ChallengeRegularSettings*>(kind->RegularitySettings.Get());
        if (!settings) continue;
        // The checks below read 0 as "none found", which fits because new challenges are numbered
        // above the starting ID.
        const int32_t runningID =
            challenges.Challenges().FindKey([&](const auto& challenge) { return challenge.Value.BalanceID == id; });
        // A challenge that finishes exactly now counts as over and is replaced in this same pass.
        if (runningID != 0 && challenges.GetChallengeDesc(runningID).FinishDate > now) continue;
        if (runningID != 0) challenges.ChangeChallengeStatus(runningID, ChallengeStatus::Removed, {});
        const auto& period = balance.ChallengesSettings->RegularChallengePeriodSettings[settings->PeriodType];
        // The new period starts now and not at the old finish, so after a long jump in time one
        // challenge is created rather than one for each period missed.
        auto newChallenge = ChallengeDesc::Create(*kind, ChallengeStatus::Active, now,
                                                  AddPeriod(now, period.PeriodType, period.PeriodCount));
        newChallenge.ID = ++m_lastID;
        challenges.AddChallenge(newChallenge);
    }
}

// The cost is paid before the player is entered. The result carries only the two IDs; its score
// grows later in AddChallengeScore.
void TestHost::JoinChallenge(int32_t challenge) {
    PersonalChallengeResultDesc result;
    result.ChallengeID = challenge;
    result.AccountID = m_village.AccountID;
    m_village.ChallengeController->PayJoiningCost(challenge);
    m_village.ChallengeController->JoinChallenge(result);
}

void TestHost::AddChallengeScore(int32_t valor) {
    ChallengeController& challenges = *m_village.ChallengeController;
    // Each result is a copy, so the changes count only once UpdateChallengeResult has handed it
    // back.
    for (PersonalChallengeResultDesc result : challenges.ChallengesResults().Values()) {
        // Ten valor make one point and the rest is lost: 257 valor adds 25 points, 9 adds none.
        result.TotalScore += valor / 10;
        // Finds the highest threshold reached, whatever order the map has. With thresholds of 10,
        // 50 and 100 and a total of 60, the rewards for 10 are replaced by those for 50, and 100
        // is skipped. Below the lowest threshold, the earlier reward stays.
        int32_t reachedScore = 0;
        for (const auto& [score, rewards] :
             challenges.GetChallengeDesc(result.ChallengeID).BalanceDesc().GuaranteedReward)
            if (score <= result.TotalScore && score > reachedScore) {
                reachedScore = score;
                result.GuaranteedReward = rewards;
            }
        challenges.UpdateChallengeResult(result);
    }
}
