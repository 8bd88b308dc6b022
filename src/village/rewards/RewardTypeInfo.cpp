/*
 * Holds what differs between reward types: how to settle the content, how to give it and, for
 * some, how to check it. Generate overloads read the balance, the choice and the session and fill
 * an apply record, and the functions after them change the village from that record alone.
 * Templates wrap these typed functions into the untyped pointers of RewardTypeInfo, and one table
 * links them to reward types. RewardFacade finds an entry through RewardTypeInfoOf and calls it,
 * and Choice rewards call the facade again for the reward inside them. Whatever depends on chance
 * or on the player's state belongs in Generate, so that host and client give the same thing.
 */
#include "village/rewards/RewardTypeInfo.h"

#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/Videzevud.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/Amounts.h"
#include "village/session/SeasonControllers.h"
#include "village/session/SmileyControllerBase.h"
#include "village/session/TutorialController.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

namespace {
using Session = VillageSessionBase;

// Returns a village that can be changed even from a const session, because const doesn't extend
// through the pointer. The compiler therefore won't stop a Generate function from changing the
// village; keeping it read-only is up to whoever edits one.
VillageController& Village(const Session& session) { return *session.VillageController; }

// In Generate, `choice` contains the player's choices, and for some rewards also the reason for giving them.

// ---- Silver and gold

void Generate(const Session&, const ChangeResourceCountRewardDesc& balance, const ResourceRewardActivateDesc& choice,
              ResourceRewardApplyDesc& reward) {
    reward.ResourceType = balance.ResourceType;
    reward.ResourceCount = balance.ResourceCount;
    // Apply functions don't receive the choice, so the reason and source have to travel in the
    // apply record.
    reward.Reason = choice.Reason;
    reward.SourceID = choice.SourceID;
    reward.SourceDetails = choice.SourceDetails;
}
void AddResource(Session& session, const ResourceRewardApplyDesc& reward) {
    Village(session).ChangeResourceCount(reward.ResourceType, reward.ResourceCount, reward.Reason, reward.SourceID,
                                         reward.SourceDetails);
}

// ---- Goods

void Generate(const Session&, const MaterialsRewardDesc& balance, const RewardBaseActivateDesc&,
              MaterialsRewardApplyDesc& reward) {
    reward.MaterialDesc = balance.MaterialDesc;
    // Clears the copy in the record, not the balance. AddMaterials doesn't read this field, so the
    // zero matters to other readers of the record.
    reward.MaterialDesc.ExtraCount = 0; // players get it only for watching an advert
}
void AddMaterials(Session& session, const MaterialsRewardApplyDesc& reward) {
    const MaterialDesc& material = reward.MaterialDesc;
    Village(session).InventoryJunk->AddMaterials(material.Type, material.Quality, material.Count);
}

void Generate(const Session&, const RunesRewardDesc& balance, const RewardBaseActivateDesc&,
              RunesRewardApplyDesc& reward) {
    reward.RuneDesc = {balance.RuneDesc.Type, balance.RuneDesc.Count};
}
void AddRunes(Session& session, const RunesRewardApplyDesc& reward) {
    Village(session).InventoryJunk->AddRunes(reward.RuneDesc.Type, reward.RuneDesc.Count);
}

void Generate(const Session&, const GlyphsRewardDesc& balance, const RewardBaseActivateDesc&,
              GlyphsRewardApplyDesc& reward) {
    reward.GlyphDesc = balance.GlyphDesc;
}
void AddGlyphs(Session& session, const GlyphsRewardApplyDesc& reward) {
    Village(session).InventoryJunk->AddGlyphs(reward.GlyphDesc.CharacterEffectType(), reward.GlyphDesc.Count);
}

void AddMaterialsSacks(Session& session, int32_t count) {
    // The setter takes a total, so the new sacks are added to the current count first. The
    // saturating sum stays at the limit when it would overflow, instead of wrapping to a negative
    // count. OpenChest uses this function too.
    Knorr& knorr = Village(session).Knorr();
    knorr.SetMaterialsSackCount(SaturatingAdd(knorr.MaterialsSackCount(), count));
}
void AddRunesSacks(Session& session, int32_t count) {
    Knorr& knorr = Village(session).Knorr();
    knorr.SetRunesSackCount(SaturatingAdd(knorr.RunesSackCount(), count));
}

void Generate(const Session&, const RingRewardDesc& balance, const RewardBaseActivateDesc&,
              RingRewardApplyDesc& reward) {
    reward.RingType = balance.RingType;
}
// Doesn't ask whether the player already has the ring. The exchange for money happens earlier, in
// RewardFacade::ReplaceIfOwned, and the same holds for emotes in AddSmiley.
void AddRing(Session& session, const RingRewardApplyDesc& reward) {
    Village(session).Knorr().AddRing({.RingType = reward.RingType});
}

void Generate(const Session&, const SmileyRewardDesc& balance, const RewardBaseActivateDesc&,
              SmileyRewardApplyDesc& reward) {
    reward.SmileyType = balance.SmileyType;
}
void AddSmiley(Session& session, const SmileyRewardApplyDesc& reward) {
    session.SmileyController->Add(reward.SmileyType);
}

// ---- Rewards that are just a number

void AddThrows(Session& session, int32_t count) {
    // This function and the others in this section share the signature that MakeCountTypeInfo
    // expects. They receive just a number: the reason and source given to ApplyReward aren't
    // copied into a CountRewardApplyDesc, which is why AddMedals names a fixed reason.
    Village(session).Arsenal().IncreaseAdditionalThrowDicesAttempts(count);
}
/// A blessing is premium time.
void AddPremiumHours(Session& session, int32_t count) {
    Village(session).Videzevud().PurchasePremiumAccountTimeBySupport(count);
}
void AddVIPPoints(Session& session, int32_t count) { Village(session).UpdateVIPPoints(count); }
void AddBattlePoints(Session& session, int32_t count) { Village(session).AddBattlePoints(count); }
void AddTrophies(Session& session, int32_t count) { session.LeagueController().AddTrophies(count); }
void AddMedals(Session& session, int32_t count) {
    session.BattlePassController().AddMedals(count, MedalsGainReason::Reward);
}

// ---- Cards. Only the village host creates them: on clients, AddCardToPlayer does nothing

void Generate(const Session&, const CardsRewardDesc& balance, const RewardBaseActivateDesc&,
              CardsRewardApplyDesc& reward) {
    reward.SettingsID = balance.SettingsID;
    reward.Quality = balance.Quality;
    reward.Count = balance.Count;
}
void AddCards(Session& session, const CardsRewardApplyDesc& reward) {
    session.CardsController().AddCardToPlayer(reward.SettingsID, reward.Quality, reward.Count);
}
std::string GetCardsError(const Session&, const CardsRewardApplyDesc& reward) {
    // Refuses a card that the balance doesn't know, so ApplyReward returns false before AddCards
    // runs. Mind the order of arguments: HasCard takes the quality first, AddCardToPlayer the ID.
    if (BalanceManager::Instance().HasCard(reward.Quality, reward.SettingsID)) return "";
    return base::Format("No card SettingsID: {0}, Quality: {1}", reward.SettingsID, reward.Quality);
}

void Generate(const Session&, const RandomCardsRewardDesc& balance, const RewardBaseActivateDesc&,
              RandomCardsRewardApplyDesc& reward) {
    reward.Quality = balance.Quality;
    // The draw happens here and its result is stored, so that AddRandomCards doesn't draw again.
    // If the draw returns the cards 4 and 9, the record holds these two IDs, and each is later
    // added with a count of 1. They share the quality that is stored once.
    for (const auto& card : CardsHelper::GetRandomCards({{balance.Quality, balance.Count}}, /*maxCountOfOneType*/ 1))
        reward.SettingsIDs.Add(card.SettingsID);
}
void AddRandomCards(Session& session, const RandomCardsRewardApplyDesc& reward) {
    for (const int32_t id : reward.SettingsIDs) session.CardsController().AddCardToPlayer(id, reward.Quality, 1);
}

// ---- Comics. The episode isn't random, so that client and host open the same one

void Generate(const Session& session, const ComicsEpisodeRewardDesc&, const RewardBaseActivateDesc&,
              ComicsEpisodeRewardApplyDesc& reward) {
    const VillageController& village = Village(session);
    BXList<int32_t> closed;
    // Candidates are episodes that are still closed and whose character the session allows. The
    // number below is an index into this list, so client and host also need the same episodes in
    // the same order.
    for (const auto& [id, episode] : BalanceManager::Instance().CharacterEpisodes)
        if (!village.IsComicEpisodeOpened(id) && session.IsCharacterAllowedToBuy(episode->CharacterType))
            closed.Add(id);
    // The numbers that the host has, on the client as well. The casts make an overflow harmless.
    const uint32_t sum = static_cast<uint32_t>(village.BattlePoints()) +
                         static_cast<uint32_t>(session.PlayerDesc.LeagueDesc.Trophies) +
                         static_cast<uint32_t>(village.Silver()) + static_cast<uint32_t>(session.UnseenBattleIncome());
    // The sum is read as signed and widened before std::abs, because the smallest int32_t has no
    // positive counterpart in 32 bits: -2147483648 becomes 2147483648 here. The index below
    // therefore can't be negative.
    const int64_t number = std::abs(int64_t{static_cast<int32_t>(sum)});
    // With 120 battle points, 35 trophies, 1000 silver and 10 unseen income, the number is 1165.
    // Four closed episodes give 1165 % 4 = 1, the second in the list. Testing for an empty list
    // first avoids a division by zero, and -1 then tells OpenEpisode to do nothing, though the
    // reward still counts as given.
    reward.EpisodeID = closed.empty() ? -1 : closed[number % closed.Count()];
}
void OpenEpisode(Session& session, const ComicsEpisodeRewardApplyDesc& reward) {
    if (reward.EpisodeID != -1) Village(session).OpenComicEpisode(reward.EpisodeID);
}

// ---- Heroes

void Generate(const Session&, const IncreaseLevelRewardDesc& balance, const IncreaseLevelRewardActivateDesc& choice,
              IncreaseLevelRewardApplyDesc& reward) {
    // The hero comes from the player's choice, the dice values from the balance. That is why this
    // type has its own choice record in the table, and a plain one makes the cast throw
    // std::bad_cast.
    reward.CharacterDBID = choice.CharacterDBID;
    reward.HealthDiceValue = balance.HealthDiceValue;
    reward.DamageDiceValue = balance.DamageDiceValue;
    reward.Ability1DiceValue = balance.Ability1DiceValue;
    reward.Ability2DiceValue = balance.Ability2DiceValue;
}
void IncreaseLevel(Session& session, const IncreaseLevelRewardApplyDesc& reward) {
    Arsenal& arsenal = Village(session).Arsenal();
    arsenal.SetHealthDiceValue(reward.CharacterDBID, reward.HealthDiceValue);
    arsenal.SetDamageDiceValue(reward.CharacterDBID, reward.DamageDiceValue);
    arsenal.SetAbility1DiceValue(reward.CharacterDBID, reward.Ability1DiceValue);
    arsenal.SetAbility2DiceValue(reward.CharacterDBID, reward.Ability2DiceValue);
    arsenal.IncreaseLevel(reward.CharacterDBID);
}

void Generate(const Session& session, const ValorRewardDesc& balance, const RewardBaseActivateDesc&,
              CharacterValorRewardApplyDesc& reward) {
    const auto* const hero = FindRewardHero(balance, Village(session).Arsenal());
    // Reached when the first step runs without asking first. RewardFacade::IsCanApply makes the
    // same search beforehand and returns false instead.
    if (!hero)
        throw base::IndexOutOfRangeException(base::Format("No character with type {0} and index number {1}.",
                                                          balance.CharacterType, balance.IndexNumber));
    // Stores the ID rather than the place among the heroes, so the valor still goes to the same
    // hero if others come or go before the second step.
    reward.CharacterDBID = hero->DBID;
    reward.Valor = balance.Valor;
}
void AddValor(Session& session, const CharacterValorRewardApplyDesc& reward) {
    Village(session).Arsenal().AddValor(reward.CharacterDBID, reward.Valor);
}
std::string GetValorError(const Session& session, const CharacterValorRewardApplyDesc& reward) {
    // Covers the time between the steps: the hero existed when the record was made but may have
    // left since.
    if (Village(session).Arsenal().Characters().ContainsKey(reward.CharacterDBID)) return "";
    return "No character with CharacterDBID = " + base::ToText(reward.CharacterDBID);
}

void Generate(const Session& session, const CharacterRewardDesc& balance, const CharacterRewardActivateDesc& choice,
              CharacterRewardApplyDesc& reward) {
    // Whether the player gets a hero or money is settled here. AddHero follows this flag and
    // doesn't ask the arsenal again, so a stored record keeps its meaning when the arsenal
    // changes.
    reward.IsResourceEquivalent = Village(session).Arsenal().IsReplacedByMoney(balance.CharacterType);
    reward.CharacterType = balance.CharacterType;
    reward.UseResourceEquivalent = balance.UseResourceEquivalent; // whether screens show the equivalent
    reward.ResourceEquivalent = balance.ResourceEquivalent;
    reward.Reason = choice.Reason;
    reward.Currency = choice.Currency;
    reward.Cost = choice.Cost;
}
void AddHero(Session& session, const CharacterRewardApplyDesc& reward) {
    // Money goes straight to the village, with the name of the hero's type as both source and
    // details. A hero goes out through an event, which returns nothing to this function, so the
    // reward counts as given in both cases. The currency and cost matter only for the hero.
    if (reward.IsResourceEquivalent) {
        const std::string type = base::EnumText(reward.CharacterType);
        // The reason is always DailyReward, whatever reward.Reason is.
        Village(session).ChangeResourceCount(reward.ResourceEquivalent.Type, reward.ResourceEquivalent.Count,
                                             ResourceChangeReason::DailyReward, type, type);
    } else
        Village(session).EventAddCharacter.SafeInvoke(reward.CharacterType, /*level*/ 1, /*hasBestLuck*/ false,
                                                      /*equipment*/ {}, {reward.Reason, reward.Currency, reward.Cost});
}

// ---- Several rewards at once, or one of several

void Generate(const Session& session, const ChestRewardDesc& balance, const ChestRewardActivateDesc& choice,
              ChestRewardApplyDesc& reward) {
    const TutorialController& tutorial = *session.TutorialController;
    // The balance counts chest levels from 1 and this call from 0, so ChestLevel 3 is passed as 2.
    // The content also depends on the league and on which of the two buildings the tutorial has
    // made available. The results are stored as plain numbers, and OpenChest gives exactly those.
    const VidezevudChest chest =
        Videzevud::GenerateNextChest(balance.ChestLevel - 1, session.LeagueController().LeagueNumber(),
                                     tutorial.IsBuildingAvailable(VillageBuildingType::Smithy),
                                     tutorial.IsBuildingAvailable(VillageBuildingType::Shrine));
    reward.MaterialsSackCount = chest.MaterialsSackCount;
    reward.RunesSackCount = chest.RunesSackCount;
    reward.Silver = chest.Silver;
    reward.Gold = chest.Gold;
    reward.Reason = choice.Reason;
    reward.SourceId = choice.SourceID;
    reward.SourceDetails = choice.SourceDetails;
}
void OpenChest(Session& session, const ChestRewardApplyDesc& reward) {
    VillageController& village = Village(session);
    village.ChangeResourceCount(ResourceType::Silver, reward.Silver, reward.Reason, reward.SourceId,
                                reward.SourceDetails);
    // Gold is ResourceType::Premium. Both sums carry the same reason and source, while the sacks
    // below carry none.
    village.ChangeResourceCount(ResourceType::Premium, reward.Gold, reward.Reason, reward.SourceId,
                                reward.SourceDetails);
    AddMaterialsSacks(session, reward.MaterialsSackCount);
    AddRunesSacks(session, reward.RunesSackCount);
}

void Generate(const Session& session, const ChoiceRewardDesc& balance, const ChoiceRewardActivateDesc& choice,
              ChoiceRewardApplyDesc& reward) {
    // The index selects the balance record, but the type comes from the inner choice record. The
    // two have to describe the same reward, or the cast in its Generate throws std::bad_cast. The
    // outer reason and source are handed down, so that they reach the chosen reward's own record.
    reward.RewardApplyDesc =
        RewardFacade::CreateApplyDesc(session, *balance.ChoiceRewards[choice.RewardIndex].BalanceDesc,
                                      choice.RewardActivateDesc, choice.Reason, choice.SourceID, choice.SourceDetails);
}
// Returns bool, unlike the other functions that give rewards, because the chosen reward has a
// check of its own and its refusal has to reach the caller.
bool ApplyChosen(Session& session, const ChoiceRewardApplyDesc& reward) {
    return RewardFacade::ApplyReward(session, reward.RewardApplyDesc);
}

// ---- The table

template <auto Function> struct Typed;
// Takes a function pointer apart to learn which record it expects, and offers Call with the
// untyped signature that RewardTypeInfo stores. S is deduced as a const or a plain session, so the
// same template serves checks and functions that give rewards.
template <class Result, class S, class Reward, Result (*Function)(S&, const Reward&)> struct Typed<Function> {
    using Desc = Reward;
    static auto Call(S& session, const RewardBaseApplyDesc& reward) {
        // Casting to a reference throws std::bad_cast for a record of another class, so a wrong
        // record never reaches the function.
        const auto& typed = dynamic_cast<const Reward&>(reward);
        // A function without a result can't refuse, so it counts as success. A bool or an error
        // text is passed on unchanged.
        if constexpr (std::is_void_v<Result>)
            return Function(session, typed), true;
        else
            return Function(session, typed);
    }
};

/// `Balance` and `Choice` are the parameters of Generate for the reward that `Apply` gives.
template <class Balance, auto Apply, class Choice = RewardBaseActivateDesc>
constexpr RewardTypeInfo MakeRewardTypeInfo(RewardType type) {
    using Reward = typename Typed<Apply>::Desc;
    // The lambda captures nothing, which lets it become a plain function pointer in a constexpr
    // table.
    return {type,
            [](const Session& session, const RewardBalanceDesc& balance,
               const RewardBaseActivateDesc& choice) -> base::Ref<RewardBaseApplyDesc> {
                const auto reward = base::Make<Reward>();
                // The types of the four arguments pick the Generate overload, so a new reward
                // needs one with matching parameters. Where Choice is left at its default, any
                // choice record is accepted, because the cast only goes to the base class.
                Generate(session, dynamic_cast<const Balance&>(balance), dynamic_cast<const Choice&>(choice), *reward);
                return reward;
            },
            Typed<Apply>::Call};
}

// Works on a copy of the entry and fills in the check. Entries that aren't wrapped in it keep a
// null GetError, which GetApplyError treats as no objection.
template <auto Check> constexpr RewardTypeInfo WithCheck(RewardTypeInfo info) {
    info.GetError = Typed<Check>::Call;
    return info;
}

/// For rewards that are a count in the balance.
template <class Balance, void (*Add)(Session&, int32_t)> constexpr RewardTypeInfo MakeCountTypeInfo(RewardType type) {
    return {type,
            [](const Session&, const RewardBalanceDesc& balance,
               const RewardBaseActivateDesc&) -> base::Ref<RewardBaseApplyDesc> {
                // All count rewards share this record class, so the cast below can't tell them
                // apart. A record with a count of 5 adds five trophies under RewardType::Trophies
                // and five medals under RewardType::Medal; the type kept beside it has to be
                // right.
                const auto reward = base::Make<CountRewardApplyDesc>();
                reward->Count = dynamic_cast<const Balance&>(balance).RewardCount();
                return reward;
            },
            [](Session& session, const RewardBaseApplyDesc& reward) {
                return Add(session, dynamic_cast<const CountRewardApplyDesc&>(reward).Count), true;
            }};
}

// The order of entries doesn't matter, but a type should appear once, since the search stops at
// the first match. A type without an entry makes RewardTypeInfoOf throw. Each line ties together a
// balance record, the function that gives the reward and, where the default isn't enough, the
// choice record.
constexpr RewardTypeInfo RewardTypeInfos[] = {
    MakeRewardTypeInfo<ChangeResourceCountRewardDesc, AddResource, ResourceRewardActivateDesc>(
        RewardType::ChangeResourceCount),
    MakeRewardTypeInfo<IncreaseLevelRewardDesc, IncreaseLevel, IncreaseLevelRewardActivateDesc>(
        RewardType::IncreaseLevel),
    MakeCountTypeInfo<MaterialsSacksRewardDesc, AddMaterialsSacks>(RewardType::MaterialsSacks),
    MakeCountTypeInfo<RunesSacksRewardDesc, AddRunesSacks>(RewardType::RunesSacks),
    MakeRewardTypeInfo<MaterialsRewardDesc, AddMaterials>(RewardType::Materials),
    MakeRewardTypeInfo<RunesRewardDesc, AddRunes>(RewardType::Runes),
    MakeRewardTypeInfo<ComicsEpisodeRewardDesc, OpenEpisode>(RewardType::ComicsEpisode),
    WithCheck<GetValorError>(MakeRewardTypeInfo<ValorRewardDesc, AddValor>(RewardType::Valor)),
    MakeCountTypeInfo<ThrowDicesAttemptRewardDesc, AddThrows>(RewardType::ThrowDicesAttempt),
    MakeCountTypeInfo<BlessingRewardDesc, AddPremiumHours>(RewardType::Blessing),
    MakeRewardTypeInfo<GlyphsRewardDesc, AddGlyphs>(RewardType::Glyphs),
    MakeCountTypeInfo<VIPPointsRewardDesc, AddVIPPoints>(RewardType::VIPPoints),
    WithCheck<GetCardsError>(MakeRewardTypeInfo<CardsRewardDesc, AddCards>(RewardType::Cards)),
    MakeRewardTypeInfo<RingRewardDesc, AddRing>(RewardType::Ring),
    MakeRewardTypeInfo<RandomCardsRewardDesc, AddRandomCards>(RewardType::RandomCards),
    MakeCountTypeInfo<VillageValorRewardDesc, AddBattlePoints>(RewardType::VillageValor),
    MakeCountTypeInfo<TrophiesRewardDesc, AddTrophies>(RewardType::Trophies),
    MakeRewardTypeInfo<CharacterRewardDesc, AddHero, CharacterRewardActivateDesc>(RewardType::Character),
    MakeCountTypeInfo<MedalRewardDesc, AddMedals>(RewardType::Medal),
    MakeRewardTypeInfo<ChestRewardDesc, OpenChest, ChestRewardActivateDesc>(RewardType::Chest),
    MakeRewardTypeInfo<ChoiceRewardDesc, ApplyChosen, ChoiceRewardActivateDesc>(RewardType::Choice),
    MakeRewardTypeInfo<SmileyRewardDesc, AddSmiley>(RewardType::Smiley),
};

}

const RewardTypeInfo& RewardTypeInfoOf(RewardType type) {
    const auto* info = std::ranges::find(RewardTypeInfos, type, &RewardTypeInfo::Type);
    // This test has to come before the pointer is used, because the search returns the end of the
    // table for an unknown type. The returned reference stays valid for the whole run, as the
    // table is static.
    if (info == std::end(RewardTypeInfos))
        throw base::Exception("RewardType '" + base::EnumText(type) + "' is not implemented!");
    return *info;
}

const CharacterDesc* FindRewardHero(const ValorRewardDesc& valor, const Arsenal& arsenal) {
    // A positive ID decides alone: if that hero is gone, the result is null, and the type and
    // index aren't tried as a substitute.
    if (valor.CharacterDBID > 0) {
        const auto* const hero = arsenal.Characters().Find(valor.CharacterDBID);
        return hero ? hero->Get() : nullptr;
    }
    BXList<int32_t> ids;
    for (const auto& [id, character] : arsenal.Characters())
        if (character->Type == valor.CharacterType) ids.Add(id);
    // Sorting makes the index independent of the order in which the arsenal lists its heroes. With
    // IDs 42, 7 and 19 of the wanted type, the list becomes 7, 19, 42, and index 1 means hero 19.
    std::ranges::sort(ids);
    // An index outside the list, such as 3 for three heroes or any index when there are none,
    // gives null rather than an access past the end.
    const bool isValidIndex = valor.IndexNumber >= 0 && valor.IndexNumber < ids.Count();
    return isValidIndex ? arsenal.Characters()[ids[valor.IndexNumber]].Get() : nullptr;
}
