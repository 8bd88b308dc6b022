#include "base/Rounding.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "game/data/util/ZRRandomUtils.h"
#include "protocol/metagame/CardCommands.h"
#include "servers/village/HostVillage.h"
#include "village/buildings/Smithy.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/cards/VillageStoreCard.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"
#include "village/session/RaidController.h"
#include "village/session/SeasonControllers.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"
#include "village/trade/AdsController.h"
#include "village/trade/PersonalOffersController.h"

#include <numeric>

// The parts of a village that the server renews, and when.

namespace GameServers {

using base::DateTime;
using BX::Core::RandomUtils;
using ZR_Core::Utils::ZRRandomUtils;

// ---- The trader's cards: new ones each day

/// Never returns two cards of the same type.
BXList<StoreCard> NewStoreCards() {
    BXList<StoreCard> cards;
    for (const auto& card : CardsHelper::GetRandomCards(
             {{CardQuality::Ordinary, 2}, {CardQuality::Special, 1}, {CardQuality::Legendary, 1}},
             /*maxCountOfOneType*/ 1))
        cards.Add(VillageStoreCard(card.SettingsID, card.CardQuality).Desc());
    return cards;
}

// ---- The trader's equipment: items for the best heroes, from the smithy's recipes

static const KnorrEquipmentBalanceDesc& EquipmentRules() {
    return Balance().KnorrStoreBalanceDesc->EquipmentBalanceDesc;
}

/// Sorted from best to worst.
static BalanceList<RecipeDesc> RecipesFor(const CharacterDesc& hero, EquipmentItemType type, const Smithy& smithy) {
    BalanceList<RecipeDesc> recipes = smithy.Recipes().FindAll([&](const auto& recipe) {
        return recipe->ItemType == type && HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(hero.Type));
    });
    std::ranges::sort(recipes, {}, [](const auto& recipe) { return std::pair(-recipe->Rank, recipe->ID); });
    return recipes;
}

static std::optional<KnorrEquipmentSlotDesc> DrawItem(const HostVillage& village, const EquipmentSlotBalanceDesc& rules,
                                                      bool isUniqueDue) {
    const VillageController& owner = *village.VillageController;
    BXList<base::Ref<CharacterDesc>> heroes = owner.Arsenal().Characters().Values();
    std::ranges::sort(heroes, {}, [](const auto& hero) { return std::pair(-hero->Metascore, hero->DBID); });
    if (heroes.empty() || rules.EquipmentTypeWeight.empty()) return {};
    const CharacterDesc& hero =
        *heroes[RandomUtils::GetRandomNumber(0, std::clamp(rules.CharactersCount, 1, heroes.Count()))];
    const auto recipesOf = [&](const WeightedEquipmentType& type) {
        return RecipesFor(hero, type.EquipmentItemType, owner.Smithy());
    };
    if (!rules.EquipmentTypeWeight.Exists([&](auto& type) { return !recipesOf(type).empty(); })) return {};
    const auto recipes = recipesOf(rules.EquipmentTypeWeight[ZRRandomUtils::GetRandomWeightIndex(
        rules.EquipmentTypeWeight, [&](auto& type) { return !recipesOf(type).empty(); })]);

    KnorrEquipmentSlotDesc slot;
    const int32_t sum = std::accumulate(rules.RecipeNumberWeight.begin(), rules.RecipeNumberWeight.end(), 0);
    int32_t remainingWeight = RandomUtils::GetRandomNumber(0, std::max(1, sum)), recipeIndex = 0;
    while (recipeIndex + 1 < std::min(recipes.Count(), rules.RecipeNumberWeight.Count()) &&
           (remainingWeight -= rules.RecipeNumberWeight[recipeIndex]) >= 0)
        ++recipeIndex;
    slot.EquipmentBalanceID = recipes[recipeIndex]->ID;
    slot.MainMaterial = ZRRandomUtils::GetRandomWeight(rules.MaterialQualityWeight).MaterialQuality;
    slot.DiscountPercent = ZRRandomUtils::GetRandomWeight(rules.DiscountWeight).DiscountPercent;
    slot.GlyphEffectType = NoEffect;
    slot.IsUnique = rules.UniqueItemProbability > 0 &&
                    (isUniqueDue || RandomUtils::GetRandomNumber(0, 100) < rules.UniqueItemProbability);
    if (slot.IsUnique) {
        slot.GlyphEffectType = RandomUtils::GetRandomElement(Balance().GlyphTypes[GlyphActivity::Passive]);
        slot.GlyphLevel = 1;
    }
    return slot;
}

KnorrEquipmentDesc NewEquipment(const HostVillage& village, KnorrEquipmentDesc last) {
    const bool isUniqueDue = last.AssortmentsWithoutUnique >= EquipmentRules().MaxAssortmentsWithoutUnique;
    KnorrEquipmentDesc next = std::move(last);
    next.Assortment.Clear();
    for (int32_t i = 0; i < EquipmentRules().EquipmentSlotDescs.Count(); ++i)
        if (auto slot = DrawItem(village, EquipmentRules().EquipmentSlotDescs[i], isUniqueDue)) {
            slot->ID = ++next.LastID;
            slot->SlotIndex = i;
            next.Assortment.Add(*slot);
        }
    const bool hasUnique = next.Assortment.Exists([](const auto& slot) { return slot.IsUnique; });
    next.AssortmentsWithoutUnique = hasUnique ? 0 : next.AssortmentsWithoutUnique + 1;
    return next;
}

/// Returns an item's value in gold, less the discount for its rank. The balance contains the price of ten of each
/// material, and of an hour of a smith's work. Apart from gifts, each item costs more than the player gets for
/// scrapping it.
static double WorthOf(const KnorrEquipmentSlotDesc& slot) {
    const KnorrEquipmentBalanceDesc& rules = EquipmentRules();
    const RecipeDesc& recipe = *Balance().AllRecipes[slot.EquipmentBalanceID];
    double gold = double(Balance().GetCraftingCost(recipe, /*reforging*/ false)) / rules.GoldCostInSilver;
    for (const MaterialDesc& material : recipe.Materials) {
        const MaterialQuality quality = material.Quality == MaterialQuality::Any ? slot.MainMaterial : material.Quality;
        gold += material.Count * rules.MaterialQualityCostInGold[quality] / 10.0;
    }
    gold +=
        Balance().GetCraftingTime(recipe, slot.MainMaterial, /*reforging*/ false) / 3600.0 * rules.CraftTimeCostInGold;
    const int32_t* discount = rules.RankDiscount.Find(recipe.Rank);
    return gold * (slot.IsUnique ? 2 : 1) * (100 - (discount ? *discount : 0)) / 100;
}
static int32_t RoundedPrice(double price) {
    for (const CostRoundingDesc& range : EquipmentRules().CostRoundingDesc)
        if (price >= range.Min && price < range.Max) return base::RoundedUp(price / range.Accuracy) * range.Accuracy;
    return base::RoundedUp(price);
}

KnorrStoreSectionDesc<EquipmentItemDesc> EquipmentForSale(const KnorrEquipmentDesc& equipment) {
    const KnorrEquipmentBalanceDesc& rules = EquipmentRules();
    KnorrStoreSectionDesc<EquipmentItemDesc> section;
    section.RefreshResourceType = rules.RefreshResourceType;
    section.RefreshCost = rules.StartRefreshCost + equipment.PaidRefreshCount * rules.DeltaRefreshCost;
    for (const KnorrEquipmentSlotDesc& slot : equipment.Assortment) {
        const bool isKnown = slot.SlotIndex < rules.EquipmentSlotDescs.Count() &&
                             Balance().AllRecipes.ContainsKey(slot.EquipmentBalanceID);
        if (!isKnown) continue; // another version of the balance contained it
        auto& offer = section.Assortment.Add({});
        offer.ID = slot.ID;
        offer.Bought = slot.Bought;
        offer.ResourceType = rules.EquipmentSlotDescs[slot.SlotIndex].ResourceType;
        const double worth = WorthOf(slot) * (offer.ResourceType == ResourceType::Silver ? rules.GoldCostInSilver : 1);
        offer.Price = RoundedPrice(worth);
        offer.DiscountPrice = RoundedPrice(worth * (100 - slot.DiscountPercent) / 100);
        offer.Element.BalanceID = slot.EquipmentBalanceID;
        offer.Element.MainMaterial = slot.MainMaterial;
        offer.Element.IsUnique = slot.IsUnique;
        if (slot.IsUnique) offer.Element.GlyphSlots = {base::Make<GlyphSlot>(slot.GlyphEffectType, slot.GlyphLevel)};
    }
    return section;
}

/// Once a week, and in a new village, the first item is a gift. All other items cost something, even with a discount.
static bool IsGiftDue(DateTime dueRefresh, DateTime nextRefresh) {
    const auto weekOf = [](DateTime day) { return day.Date().AddDays(-int32_t(day.DayOfWeek())); };
    return dueRefresh == DateTime() || weekOf(dueRefresh) != weekOf(nextRefresh);
}

static void RenewStore(HostVillage& village, DateTime now) {
    CardsControllerBase& cards = village.CardsController();
    if (cards.NextRefreshTime() > now) return;
    const DateTime next = NextTimeOfDay(now, Balance().KnorrStoreBalanceDesc->StoreRefreshMinutesAfterMidnight);
    KnorrEquipmentDesc& equipment = village.Equipment->m_desc;
    equipment.PaidRefreshCount = 0;
    equipment = NewEquipment(village, equipment);
    if (!equipment.Assortment.empty() && IsGiftDue(cards.NextRefreshTime(), next))
        equipment.Assortment[0].DiscountPercent = 100;
    cards.UpdateStoreCards(NewStoreCards(), next, /*paidRefreshCount*/ 0);
    village.SendStoreCards();
}

// ---- Adverts

/// Returns the next advert: one per day, with each type in turn. For silver and packs, the reward depends on the
/// player's league.
static base::Ref<IapAdDesc> NextStoreAdvert(IapAdType last, const ILeagueSettings& league) {
    const auto types = base::EnumValues<IapAdType>();
    const auto advert = base::Make<IapAdDesc>();
    advert->Type = types[(std::ranges::find(types, last) - types.begin() + 1) % types.size()];
    advert->Available = true;
    const auto addReward = [&](auto matches) {
        for (const auto& [id, reward] : Balance().Rewards)
            if (advert->Rewards.empty() && matches(*reward)) advert->Rewards.Add(*reward);
    };
    const auto isGold = [](const RewardDesc& reward) {
        const auto* money = dynamic_cast<const ChangeResourceCountRewardDesc*>(reward.BalanceDesc.Get());
        return money && money->ResourceType == ResourceType::Premium;
    };
    switch (advert->Type) {
    case IapAdType::Gold: addReward(isGold); break;
    case IapAdType::Silver: advert->Rewards = ZRRandomUtils::GenerateStreakAds(league)[0]->Rewards; break;
    case IapAdType::Pack: advert->Rewards = ZRRandomUtils::GenerateOfferAd(league).Rewards; break;
    case IapAdType::Card: addReward([](const auto& reward) { return reward.Type() == RewardType::RandomCards; }); break;
    }
    return advert;
}

/// Turns the rewards of replaced adverts into bonuses if the player has watched them but not claimed the reward yet.
static void KeepAdvertRewards(HostVillage& village, const AdsDesc& last, const AdsDesc& next) {
    const auto keepRewards = [&](const AdDesc& advert) {
        if (advert.Viewed && !advert.RewardCollected) village.ConvertToBonuses("Advert", advert.Rewards);
    };
    if (last.LastStreakAdsRewardUpdate != next.LastStreakAdsRewardUpdate)
        for (const auto& advert : last.StreakAds) keepRewards(*advert);
    if (last.LastOfferAdRewardUpdate != next.LastOfferAdRewardUpdate) keepRewards(last.OfferAd);
    if (last.IapAds != next.IapAds)
        for (const auto& advert : last.IapAds) keepRewards(*advert);
}

void RenewAdverts(HostVillage& village) {
    const DateTime now = GameTime();
    const ILeagueSettings& league = *village.LeagueController().League();
    const AdsDesc last = village.AdsController->Desc();
    AdsDesc ads = last;
    if (now > ads.NextDailyRefreshTime()) {
        ads.IapAds = {NextStoreAdvert(ads.LastIapAdType, league)};
        ads.LastIapAdType = ads.IapAds[0]->Type;
        ads.IapViewed = false;
    }
    ads.TryRestoreAllAds(AdsController::BalanceDesc(), league, now);
    KeepAdvertRewards(village, last, ads);
    village.AdsController->SetDesc(ads);
}

// ---- Offers: each type starts every two weeks, and each hero on a different day. Weekends have an extra offer

static bool HasUseFor(PersonalOfferType type, const VillageController& owner) {
    if (!IsPremiumCharacter(type)) return true;
    const int32_t maxPoints = Rules().VipPointsForStopPremiumCharacterOffer; // 0 for no limit
    if (maxPoints > 0 && owner.VIPPoints() >= maxPoints) return false;
    return owner.GreatHall().GetMissingPremiumCharacters().Exists([&](PremiumCharacterType hero) {
        return Balance().GetCharacterBalance(ToCharacterViewType(hero))->OfferType == type;
    });
}

static void UpdateOffers(HostVillage& village, DateTime now) {
    PersonalOffersController& offers = *village.VillageController->PersonalOffersController;
    for (const auto& offer : BXList(offers.CurrentOffers()))
        if (offer->FinishTime <= now) offers.DeregisterOffer(offer->OfferType, /*hasBeenUsed*/ false);
    if (now < offers.NextWeekendOfferStartTime()) return;
    const auto weekend = PersonalOfferType::IAPPackWeekend;
    if (Balance().PersonalOffers.ContainsKey(weekend) && !offers.IsPersonalOfferExists(weekend))
        offers.RegisterOffer(weekend, offers.GetFinishOfferTime(weekend, now), "");
}
static void BeginDailyOffers(HostVillage& village, DateTime now) {
    PersonalOffersController& offers = *village.VillageController->PersonalOffersController;
    const auto types = Balance().PersonalOffers.Keys(); // heroes come first
    const auto isHero = [](PersonalOfferType type) { return IsPremiumCharacter(type); };
    const auto pause = std::chrono::seconds(Rules().PremiumCharacterOfferCooldown);
    const int64_t daysPerHero = std::max<int64_t>(1, pause / std::chrono::days(1));
    const int64_t period = std::max<int64_t>(14, daysPerHero * std::ranges::count_if(types, isHero));
    const int64_t today = now.Ticks() / base::TimeSpan::TicksPerDay % period;
    int64_t day = 0;
    for (const PersonalOfferType type : types) {
        day += isHero(type) ? daysPerHero : 1;
        if (day % period == today && type != PersonalOfferType::IAPPackWeekend && !offers.IsPersonalOfferExists(type) &&
            HasUseFor(type, *village.VillageController))
            offers.RegisterOffer(type, offers.GetFinishOfferTime(type, now), "");
    }
}

// ---- Tasks

/// With Jarl's way, the premium battle pass, each daily task is replaced when its reward is claimed. Without the pass,
/// TaskController replaces all of them each day.
static void RenewTasks(HostVillage& village) {
    TaskController& tasks = *village.TaskController;
    const auto isDone = [](const auto& task) { return task.Value->IsRewardTaken(); };
    if (village.BattlePassController().IsPremium() && std::ranges::any_of(tasks.DailyTasks(), isDone))
        tasks.RefreshRewardTakenDailyTasks();
}

// ---- Everything that expires, except adverts

void Renew(HostVillage& village) {
    const DateTime now = GameTime();
    RenewStore(village, now);
    UpdateOffers(village, now);
    RenewTasks(village);
    const DateTime lastDay = std::exchange(village.ServerData.Day, now.Date());
    if (lastDay == now.Date()) return;
    if (lastDay != DateTime()) BeginDailyOffers(village, now); // no offers on the first day
    village.RaidController->SetProgress(NewRaids(village));
    village.SendRaids();
}

}
