/*
 * Most tests here walk through a table or the balance, compare the game's text with the expected
 * one and then measure the effect in a simulated fight or a test village. Glyphs and strikes run
 * in an EffectFight; cards, titles and ships use a CardUser, which owns a village. Gifts of valor
 * need both: the village writes a loadout, and a battle reads it. Rows that leave lasting effects
 * get a new fight or user, so that results don't mix. The fixture sets the language to English,
 * which all expected texts rely on.
 */
#include "app/texts/Numbers.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextManager.h"
#include "app/texts/TextProvider.h"
#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "engine/Headless.h"
#include "game/battle/score/ScoreController.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/records/RewardContents.h"
#include "game/effects/EffectFight.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "protocol/battle/BattleLoadout.h"
#include "village/TestVillage.h"
#include "village/buildings/SmallBuildings.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/SeasonControllers.h"

#include <gmock/gmock.h>

// Checks that the numbers in players' texts are true. Each row has a text as players see it, and measures its number.
// After a change of a number or a text, this test shows whether the other one still matches.

namespace {

using namespace std::chrono_literals;
using enum CharacterEffectType;
using BX::Core::Engine::TextManager;
using testing::IsEmpty;
using ZR_Core::Managers::BalanceManager;

struct Promises : engine::Headless {
    Promises() { TextManager::Instance().SetCurrentLanguage("english"); }
    // The manager is a single shared instance, so it is freed here and the chosen language goes
    // with it.
    ~Promises() override { TextManager::FreeInstance(); }
};

/// Returns the first number in a text, or the last one.
float ParseNumber(std::string_view text, bool isLast = false) {
    constexpr std::string_view Digits = "0123456789.";
    // Cuts the text after its last digit, so the full stop of the sentence isn't taken for a part
    // of the number. "Hits: weapon damage +120." gives 120 from the end. From the start, "Heals
    // 25% over 6 s." gives 25, as stof stops at the percent sign. The text must contain a digit,
    // or an exception is thrown.
    text = text.substr(0, text.find_last_of("0123456789") + 1);
    const size_t begin = isLast ? text.find_last_not_of(Digits) + 1 : text.find_first_of("0123456789");
    return std::stof(std::string(text.substr(begin)));
}

// ---- Glyphs

float HealthOf(const CharacterHuman& human) { return human.HealthController->CurrentHealth(); }
float MaxHealthOf(const CharacterHuman& human) { return human.HealthController->MaxHealth(); }
float CalculateDamage(const CharacterHuman& attacker, CharacterHuman& victim) {
    return CharacterDamageCalculator(attacker, *attacker.MainWeapon(), &victim).NonBlockedDamage();
}
float DamageByHero(EffectFight& fight) { return CalculateDamage(*fight.Hero, *fight.Enemy); }
float DamageToHero(EffectFight& fight) { return CalculateDamage(*fight.Enemy, *fight.Hero); }
float SpeedOf(EffectFight& fight) { return fight.Hero->Locomotion().MovementSpeedCoef(); }
float MaxHealthOfHero(EffectFight& fight) { return MaxHealthOf(*fight.Hero); }
// The index is a template parameter so that each ability has a function of its own, which
// PercentChange can take as its argument.
template <int32_t Index> float CooldownOf(EffectFight& fight) { return fight.Hero->Abilities[Index]->Cooldown(); }

/// Returns by how many percent the effect changes a value.
template <auto GetValue> float PercentChange(EffectFight& fight, CharacterEffectType glyph) {
    // Reads the value right before and right after the start, without running the fight in
    // between, so it suits effects that work at once. A value that falls from 1 to 0.85 gives 15,
    // just like one that rises to 1.15, because the texts state both as positive numbers.
    const float oldValue = GetValue(fight);
    fight.Start(glyph);
    return std::abs(GetValue(fight) / oldValue - 1) * 100;
}
/// Returns how much of the hero's full health the glyph restores outside of a fight, in percent.
float MeasureHealing(EffectFight& fight, CharacterEffectType glyph) {
    // One second longer than the slowest healing in the table, which takes 6 s.
    constexpr float Seconds = 7;
    fight.Hero->SetTarget(nullptr);
    // The hero starts almost without health, so there is room for the healing. The starting value
    // is subtracted at the end: with a maximum of 1000, a rise from 100 to 350 gives 25%.
    fight.Hero->HealthController->SetInitialValue(100);
    fight.Start(glyph);
    fight.Run(Seconds);
    return (HealthOf(*fight.Hero) - 100) / MaxHealthOf(*fight.Hero) * 100;
}
/// Returns the greatest distance at which the hero detects the enemy, in metres.
float MeasureSightRange(EffectFight& fight, CharacterEffectType glyph) {
    // Moves the enemy and lets the fight run for a moment, so that the detection is worked out for
    // the new place before it is read.
    const auto isDetectedAt = [&](float distance) {
        fight.Enemy->SetPosition({0, 0, distance});
        fight.Run(0.1f);
        return HasAnyFlag(fight.Enemy->Detected(), TeamType::Team1);
    };
    fight.Hero->SetTarget(nullptr);
    fight.Start(glyph);
    // Goes outwards in steps of one metre and stops at the first distance where the enemy isn't
    // detected. If he is seen at 40 m but not at 41 m, the result is 40.
    float distance = 0;
    while (isDetectedAt(distance + 1)) distance++;
    return distance;
}
/// Returns for how many seconds an enemy's attacks have no effect.
float MeasureShieldTime(EffectFight& fight, CharacterEffectType glyph) {
    // The hero has no target, while the enemy is aimed at him, so the attacks come from one side.
    // The clock starts with the effect and stops at the first loss of health. It also stops when
    // the effect ends, so the loop can't run forever if no attack lands.
    fight.Hero->SetTarget(nullptr);
    fight.Enemy->SetTarget(base::Ref<ITarget>(fight.Hero.Get()));
    const auto effect = fight.Start(glyph);
    const float begin = fight.Now;
    while (HealthOf(*fight.Hero) == MaxHealthOf(*fight.Hero) && !effect->Finished()) fight.Run(Fight::Step);
    return fight.Now - begin;
}

struct GlyphPromise {
    CharacterEffectType Glyph;
    const char* Text;
    // Returns the value that the first number in Text promises.
    float (*Measure)(EffectFight&, CharacterEffectType);
};
// Only the first number of a text is measured. In "Shows enemies within 40 m for 8 s", this is 40;
// the 8 is merely compared as a part of the text. A new text must therefore begin with the number
// that its function measures.
constexpr GlyphPromise GlyphPromises[] = {
    {Life01, "Heals 25% over 6 s.", MeasureHealing},
    {Life02, "Heals 20% at once.", MeasureHealing},
    {Life03, "Heals both of your heroes by 15%.", MeasureHealing},
    {Attack01, "15% more damage for 10 s.", PercentChange<DamageByHero>},
    {Defence01, "15% less damage taken for 10 s.", PercentChange<DamageToHero>},
    {Wind01, "25% faster for 6 s.", PercentChange<SpeedOf>},
    {Radar01, "Shows enemies within 40 m for 8 s, hidden ones only if nothing blocks the view.", MeasureSightRange},
    {Shell01, "For 3 s, only abilities get through.", MeasureShieldTime},
    {Lion01, "3% more damage.", PercentChange<DamageByHero>},
    {Bull01, "4% more health.", PercentChange<MaxHealthOfHero>},
    {Elephant01, "3% less damage taken.", PercentChange<DamageToHero>},
    {Athleticism01, "3% faster.", PercentChange<SpeedOf>},
    {BoostAbility01, "The first ability is ready 4% earlier.", PercentChange<CooldownOf<0>>},
    {BoostAbility02, "The second ability is ready 4% earlier.", PercentChange<CooldownOf<1>>},
};

TEST_F(Promises, OfGlyphs) {
    for (const GlyphPromise& promise : GlyphPromises) {
        // A new fight for each glyph, as the effect of the previous one would change the next
        // result.
        EffectFight fight;
        EXPECT_EQ(
            TextProvider::GetCreatedGlyphDescription(*BalanceManager::Instance().GetGlyphEffect(promise.Glyph, 1)),
            promise.Text);
        // The tolerance covers rounding and the steps of the simulation: for 25%, anything from
        // 24.7 to 25.3 passes.
        EXPECT_NEAR(promise.Measure(fight, promise.Glyph), ParseNumber(promise.Text), 0.3) << promise.Text;
    }
}

// ---- Abilities and finishing moves

struct StrikePromise {
    CharacterViewType Hero;
    AbilityType Ability;
    const char* Text;
    // None means that the strike must add no effect at all, not that effects are ignored.
    CharacterEffectType ExtraEffect = None; ///< an additional effect on the enemy
    // How far away the enemy stands at the start. Strikes with a long reach set a greater value to
    // prove that they hit from there.
    float Distance = 1.2f;
};
// Eogan's first ability has two rows, so it is tried on an enemy right in front of him and on one
// at the full 7 m.
const StrikePromise Strikes[] = {
    {CharacterViewType::Axefighter, AbilityType::Primary, "Hits and stuns the enemy: weapon damage +120.",
     StunStunning},
    {CharacterViewType::Stirfus, AbilityType::Primary, "Hits and poisons the enemy: weapon damage +130.",
     BackstabPoison},
    {CharacterViewType::Eogan, AbilityType::Primary, "Strikes forward over 7 m: weapon damage +140.", None, 0.9f},
    {CharacterViewType::Eogan, AbilityType::Primary, "Strikes forward over 7 m: weapon damage +140.", None, 7},
    {CharacterViewType::Swordsman, AbilityType::Fatality, "Leaps and strikes one enemy: weapon damage +350."},
    {CharacterViewType::Spearman, AbilityType::Fatality, "Thrusts: weapon damage +375."},
    {CharacterViewType::Axefighter, AbilityType::Fatality, "Strikes upwards: weapon damage +300."},
    {CharacterViewType::Berserk, AbilityType::Fatality, "Strikes all around: weapon damage +225."},
    {CharacterViewType::Strider, AbilityType::Fatality, "Hits up to 20 m away: weapon damage +325.", None, 8},
    {CharacterViewType::Rurik, AbilityType::Fatality, "Stabs one enemy with both weapons: weapon damage +350."},
    {CharacterViewType::Gunnar, AbilityType::Fatality, "Spins and strikes: weapon damage +375."},
    {CharacterViewType::Witch, AbilityType::Fatality, "Whirls and strikes one enemy: weapon damage +350."},
    {CharacterViewType::Brynhildr, AbilityType::Fatality, "Strikes one enemy from above: weapon damage +350."},
    {CharacterViewType::Stirfus, AbilityType::Fatality, "Crouches and stabs one enemy: weapon damage +325."},
    {CharacterViewType::Ingvarr, AbilityType::Fatality, "Calls lightning down on one enemy: weapon damage +425."},
    {CharacterViewType::Murdoch, AbilityType::Fatality, "A wide hit: weapon damage +275."},
    {CharacterViewType::Eogan, AbilityType::Fatality, "Hits up to 7 m away: weapon damage +350.", None, 6},
    {CharacterViewType::Weylin, AbilityType::Fatality, "Rams one enemy with the shoulder: weapon damage +325."},
    {CharacterViewType::Galvin, AbilityType::Fatality, "Hits with the other end of the weapon: weapon damage +275."},
    {CharacterViewType::Fergus, AbilityType::Fatality, "Strikes one enemy straight ahead: weapon damage +350."},
};

TEST_F(Promises, OfStrikes) {
    for (const StrikePromise& strike : Strikes) {
        EffectFight fight(strike.Hero, strike.Distance);
        const EffectBalanceDesc& desc = fight.Ability(strike.Ability).EffectDesc();
        const std::string text =
            TextProvider::ProcessCharacterEffectDesc(TextProvider::GetDescription(desc.CharacterEffectType), desc);
        EXPECT_EQ(text, strike.Text);
        fight.Hero->SetTarget(nullptr); // otherwise, plain attacks would do damage too
        // Keeps the strongest hit, so weaker ones in the same two seconds don't add to it. Both
        // handlers are attached before the activation and therefore see the strike from its
        // beginning.
        float damage = 0;
        std::vector<CharacterEffectType> effects;
        fight.Enemy->EventCharacterPunched +=
            [&](Character&, Character&, PunchInfo& hit) { damage = std::max(damage, hit.m_damageDone); };
        fight.Enemy->EventCharacterEffectChanged += [&](Punchable&, CharacterEffect& effect, bool isNew) {
            // The event also reports changes that aren't new effects; those would put an effect
            // into the list twice.
            if (isNew) effects.push_back(effect.CharacterEffectType());
        };
        EXPECT_TRUE(fight.Ability(strike.Ability).IsUsefulActivate()) << text; // otherwise a finishing move is refused
        fight.Activate(strike.Ability);
        fight.Run(2);
        // The text promises damage on top of the weapon's own. If the weapon does 80 and the hit
        // 200, the rest is 120. The last number is the right one here, since "Strikes forward over
        // 7 m: weapon damage +140." starts with the range.
        EXPECT_EQ(damage - fight.Hero->MainWeapon()->GetDamage(), ParseNumber(text, /*isLast*/ true))
            << base::EnumText(strike.Hero) << ": " << text;
        EXPECT_EQ(effects,
                  strike.ExtraEffect == None ? std::vector<CharacterEffectType>() : std::vector{strike.ExtraEffect})
            << text;
    }
}

TEST_F(Promises, OfAShoulderSmash) {
    EffectFight fight(CharacterViewType::Weylin);
    // The text of this ability has no number to measure, so the animation task of the enemy is the
    // proof. Once set, the flag stays set, whatever tasks follow.
    bool isDown = false;
    fight.Enemy->Locomotion().EventTaskStarted +=
        [&](CharacterHuman&, CharacterTask& task) { isDown |= task.GetName() == "HIT Drop"; };
    EXPECT_THAT(TextProvider::GetDescription(ShoulderSmash), testing::StartsWith("Knocks the enemy down"));
    fight.Activate(AbilityType::Primary);
    fight.Run(1.5f);
    EXPECT_TRUE(isDown);
}

TEST_F(Promises, OfALeap) {
    // One distance within the promised 10 m and one beyond it. The leap counts as having reached
    // the enemy if he has lost health after two seconds.
    for (const auto& [distance, isReached] : {std::pair(9.0f, true), {20.0f, false}}) {
        EffectFight fight(CharacterViewType::Brynhildr, distance);
        const EffectBalanceDesc& desc = fight.Ability(AbilityType::Secondary).EffectDesc();
        EXPECT_EQ(TextProvider::ProcessCharacterEffectDesc(TextProvider::GetDescription(Jerk), desc),
                  "Leaps to an enemy within 10 m.");
        fight.Activate(AbilityType::Secondary); // the enemy is the hero's target
        fight.Run(2);
        EXPECT_EQ(HealthOf(*fight.Enemy) < MaxHealthOf(*fight.Enemy), isReached) << distance << " m";
    }
}

// ---- Cards

constexpr int32_t Hero = 20101, OtherHero = 20102;

// Calls the action with a card of each kind in each quality, together with the text that players
// see on it.
template <class F> void ForEachCard(F action) {
    for (const auto& settings : BalanceManager::Instance().CardsSettings)
        for (const CardQuality quality : base::EnumValues<CardQuality>())
            action(CardsHelper::CreateCard(1, settings->ID, quality),
                   TextProvider::GetCardDescription(settings->Type(), CardsHelper::GetArgs(*settings, quality)));
}

// A player in a test village who uses cards. UseAndDescribe compares the village before and after
// a card and puts the difference into the card's own words, so a test only has to compare two
// texts.
struct CardUser {
    /// The level of the ship limits the valor of heroes.
    explicit CardUser(int32_t shipLevel = BalanceManager::Instance().BuildingMaxLevel) {
        // By default, the ship is raised to its highest level, so that its limit leaves as much
        // room as possible for gifts of valor. With a level that the ship already has, nothing
        // happens.
        while (Owner.Drakkar().Level() < shipLevel) {
            Owner.Drakkar().StartUpgrade();
            Owner.Drakkar().FinishUpgradeProcess();
        }
        m_subscriptions.Add(Owner.EventItemCreated, [this](const EquipmentItemDesc& item, bool) { m_item = item; });
    }
    void Use(const CardDesc& card, const CardDataForApply* choice = nullptr) {
        const auto bonus = CardsHelper::GenerateBonus(card);
        // A bonus with dice has to be thrown before the card is applied; the other kinds are ready
        // as they are generated.
        if (auto* dice = dynamic_cast<RethrowDiceCardBonusData*>(bonus.Get()))
            CardsHelper::ThrowDice(*dice, ThrowMode::Health);
        Village.CardsController().ApplyCard(card, bonus.Get(), choice);
    }

    /// Uses a card and describes the result in the words of the card itself.
    std::string UseAndDescribe(const CardDesc& card) {
        // Copied before the card is used, because Desc refers to the living hero and changes with
        // him.
        const int32_t valor = Desc.Valor, health = Desc.HealthIncrement;
        if (card.Type() == CardType::Material) return DescribeMaterials(card);
        if (card.Type() == CardType::SomeEquipment) {
            // Forgets the item of an earlier card, which would otherwise be described again if
            // this card gave nothing.
            m_item = {};
            Use(card);
            return DescribeItem(card);
        }
        if (card.Type() == CardType::AddValor) {
            ValorCardDataForApply choice;
            choice.CharacterID = Hero;
            Use(card, &choice);
            return base::Format("{0} valour for a hero.", Numbers::FormatGrouped(Desc.Valor - valor));
        }
        // All kinds that aren't handled above are treated as cards that throw dice again, so a new
        // kind of card needs a branch of its own before this line.
        RethrowDiceCardDataForApply choice;
        choice.CharacterID = Hero;
        // Each use gets a level that hasn't been used yet, the first one being 2. It is recorded
        // with zeros, and a rise of the hero's health shows that the new throw has counted.
        choice.Level = ++m_level;
        Owner.Arsenal().AddCharacterLevelUp({Hero, m_level, 0, 0, 0, 0});
        Use(card, &choice);
        return Desc.HealthIncrement > health ? "Throws one of a level's dice again." : "";
    }

    // The order of these three matters: Owner is taken from Village, and Desc from Owner.
    TestVillage Village;
    VillageController& Owner = *Village.VillageController;
    CharacterDesc& Desc = *Owner.Arsenal().Characters()[Hero];

private:
    std::string DescribeItem(const CardDesc& card) const {
        const auto& settings = dynamic_cast<const EquipmentCardSettings&>(CardsHelper::GetQualitySettings(*card.Card));
        const auto recipe = BalanceManager::Instance().AllRecipes[m_item.BalanceID];
        // The item must suit the hero that the card names. The empty result matches no card's
        // text, so the test fails.
        if (!HasAnyFlag(recipe->CharacterViewTypes, settings.CharacterViewType)) return "";
        return base::Format("{0}. {1}, rank {2}.",
                            TextProvider::GetCharacterName(GetCharacterViewTypes(settings.CharacterViewType)[0]),
                            TextProvider::Named("equipment_place_", recipe->ItemType), recipe->Rank);
    }
    std::string DescribeMaterials(const CardDesc& card) {
        const auto& settings = dynamic_cast<const MaterialCardSettings&>(CardsHelper::GetQualitySettings(*card.Card));
        const auto material = [&] {
            // Reads the count anew at each call, as the loop below needs it before and after every
            // card.
            return Owner.InventoryJunk->GetMaterial(settings.MaterialType, settings.MaterialQuality).Count;
        };
        std::set<int32_t> counts;
        // The card gives a random amount. Its limits are found by using it many times: the set is
        // sorted, so its first and last elements are the least and the greatest amount seen.
        for (int i = 0; i < 200; ++i) {
            const int32_t oldCount = material();
            Use(card);
            counts.insert(material() - oldCount);
        }
        return base::Format("{0}: {1} to {2}", TextProvider::Get(settings.MaterialType, settings.MaterialQuality),
                            *counts.begin(), *counts.rbegin());
    }

    EquipmentItemDesc m_item; ///< the last item that the player received
    int32_t m_level = 1;
    // Declared last and so destroyed first, while the village and m_item, which the handler uses,
    // still exist.
    Subscriptions m_subscriptions;
};

TEST_F(Promises, OfCards) {
    CardUser user;
    ForEachCard([&](const CardDesc& card, const std::string& text) {
        // One user tries all cards, so the valor is reset each time. Otherwise it would add up and
        // could reach the ship's limit, and a card would seem to give less than it says.
        user.Desc.Valor = 0;
        // Gifts of valor (FastExpirience) are tested below.
        if (card.Type() != CardType::FastExpirience) EXPECT_EQ(user.UseAndDescribe(card), text);
    });
}

/// Returns the factor by which the player's cards multiply the valor that the hero earns in a battle. `loadout` is what
/// the village sends to the battle host.
float GetValorFactor(int32_t hero, const std::vector<uint8_t>& loadout) {
    constexpr int32_t Earned = 100;
    Fight fight;
    // This first character only serves to get an account in the session. The one that is measured
    // is spawned below for the same account, after the loadout has been read.
    const int32_t account = fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward).AccountID();
    base::BinaryReader reader(loadout);
    // The flag must be the same as in the writing in OfGiftsOfValor, or the reader would expect
    // other data.
    fight.Session()->PlayersGameplayInfo[account]->ReadFrom(reader, /*withPrivateData*/ true);
    auto data =
        fight.MakeRespawnData(CharacterViewType::Swordsman, TeamType::Team1, Vector3f::right, Vector3f::forward);
    data.AccountID = account;
    fight.Session()->GetSessionInfoPlayerByAccount(account)->SetCharacterUID(data.UID);
    // Ties the spawned character to a hero of the village. A gift applies to one hero, so this
    // number decides whether the bonus counts.
    data.DBID = hero;
    // A bonus of 50 for 100 earned points gives 1 + 50 / 100 = 1.5, and no bonus gives exactly 1.
    // The cast avoids a division of integers, which would cut this to 1.
    return 1 + ZR_Core::Controllers::ScoreController::CalculateBonusScore(&fight.Spawn(data), Earned,
                                                                          /*isBaseModifier*/ false) /
                   float(Earned);
}

TEST_F(Promises, OfGiftsOfValor) {
    struct Gift {
        std::string Text;
        int32_t Hours = 0;
        std::vector<uint8_t> Loadout;
    };
    std::vector<Gift> gifts;
    { // the village must be destroyed before the battles, which load their own balance
        CardUser user;
        // A reference, so the loop below sees the list shrink as time passes.
        const auto& active = user.Village.CardsController().ActiveCards();
        ForEachCard([&](const CardDesc& card, const std::string& text) {
            if (card.Type() != CardType::FastExpirience) return;
            FastExpirienceCardDataForApply choice;
            choice.CharacterDBID = Hero;
            user.Use(card, &choice);
            base::BinaryWriter writer;
            // The loadout has to be written now, while the card is active; after the loop its
            // effect is gone.
            MakeBattleLoadout(user.Village)->WriteTo(writer, /*withPrivateData*/ true);
            const auto written = writer.Written();
            // For a card of 24 hours, the loop runs 25 times, and -1 + 25 = 24. The reference is
            // used only until the end of this call, before the next gift can move the elements of
            // the vector.
            Gift& gift = gifts.emplace_back(text, -1, std::vector(written.begin(), written.end()));
            // The card is still active at the end of its last hour. So the loop runs once more, and Hours starts at -1.
            for (; !active.empty(); gift.Hours++) user.Village.AdvanceTime(1h);
        });
        // All gifts have run out by now, so none of them may be left in a new loadout.
        EXPECT_TRUE(MakeBattleLoadout(user.Village)->CharacterEffectByCards.empty());
    }
    // Without this, the loop below would pass even if no card had been found.
    EXPECT_EQ(gifts.size(), 3);
    for (const auto& [text, hours, loadout] : gifts) {
        EXPECT_EQ(base::Format("{0} times the valour for {1}.", GetValorFactor(Hero, loadout),
                               ZR_Client::Utils::StringUtils::Duration(base::TimeSpan::FromHours(hours))),
                  text);
        // The gift went to Hero, so the same loadout must leave any other hero's valor as it is.
        EXPECT_EQ(GetValorFactor(OtherHero, loadout), 1);
    }
}

// ---- Titles

/// Returns the price of a hero's second throw of dice, which is the first paid one. The basic price is 10.
int32_t SecondThrowPrice(const CardUser& user) {
    // One attempt less than now is the state after the first throw. The player's points are passed
    // too, so the price can be compared before and after he earns a title.
    return BalanceManager::Instance().GetThrowDicesCost(user.Desc.CurThrowDicesAttemptsCount - 1, user.Desc.Type, 10,
                                                        user.Owner.VIPPoints());
}
/// Gives the player enough points for the title, as a reward.
void EarnTitle(CardUser& user, VIPStatus title) {
    const auto reward = base::Make<ZR_Core::VIPPointsRewardDesc>();
    // Gives only the points that are still lacking, so the player ends up exactly at the
    // threshold. With 500 points and a threshold of 2000, the reward is 1500. Titles must be
    // earned in rising order, or the count would be negative.
    reward->Count = BalanceManager::Instance().VIPStatuses[title]->VIPPointsCount - user.Owner.VIPPoints();
    RewardFacade::ApplyReward(user.Village, RewardType::VIPPoints, *reward, ResourceChangeReason::Task);
}

struct TitlePromise {
    const char* ID;
    const char* Text;
    // A plain function pointer, so the lambdas in the table can't capture anything and work only
    // with the user they get.
    bool (*IsKept)(CardUser& user);
};
constexpr TitlePromise Titles[] = {
    {"lbl_title_points", "Rewards bring you closer, and so does all gold that you spend.",
     [](CardUser& user) {
         // The gold has to be there before it can be spent. The points are read after this gift,
         // so only the spending is measured.
         user.Owner.ChangeResourceCount(ResourceType::Premium, 100, ResourceChangeReason::Task);
         const int32_t oldPoints = user.Owner.VIPPoints();
         user.Owner.ChangeResourceCount(ResourceType::Premium, -100, ResourceChangeReason::BuyRuneSacks);
         return user.Owner.VIPPoints() == oldPoints + 100;
     }},
    {"vip_bonus_RethrowDices_description", "Extra throws of the dice: {0}.",
     [](CardUser& user) {
         // Starts with all attempts, as if no throw had been made for this level yet.
         user.Desc.CurThrowDicesAttemptsCount = user.Owner.Arsenal().GetMaxThrowDicesAttemptsCount(user.Desc.Type);
         const int32_t oldCount = user.Desc.CurThrowDicesAttemptsCount, price = SecondThrowPrice(user);
         EarnTitle(user, VIPStatus::Hevding);
         // Two more throws must arrive at once, for example 7 instead of 5, and the second throw
         // must still cost the same. So the new throws don't make the player start at a higher
         // price.
         return user.Desc.CurThrowDicesAttemptsCount == oldCount + 2 && SecondThrowPrice(user) == price;
     }},
    {"MessageBoard_SeasonWayClosed", "This reward is on the Jarl's way. It opens to all who hold the title of Jarl.",
     [](CardUser& user) {
         const auto& pass = user.Village.BattlePassController();
         EarnTitle(user, VIPStatus::Hevding);
         const bool isEarly = pass.IsPremium();
         EarnTitle(user, VIPStatus::Jarl);
         // Checks both sides of the limit: the way must still be closed with the lower title and
         // open with Jarl.
         return !isEarly && pass.IsPremium();
     }},
};

TEST_F(Promises, OfTitles) {
    for (const auto& [id, text, isKept] : Titles) {
        // Titles stay with the player, so each row starts with a new one.
        CardUser user;
        EXPECT_EQ(TextManager::Instance().Translate(id), text);
        EXPECT_TRUE(isKept(user)) << text;
    }
}

// ---- Ships

/// Before each upgrade of the ship, the game says: "At level {0} your heroes can grow stronger."
TEST_F(Promises, OfShips) {
    // Starts with a ship of level 1, as the test raises it step by step and tries the limit of
    // each level.
    CardUser user(1);
    Drakkar& ship = user.Owner.Drakkar();
    constexpr int32_t ValorCard = 5; // the card's ID in the balance
    const CardDesc card = CardsHelper::CreateCard(1, ValorCard, CardQuality::Legendary);
    // Each round takes the hero to the limit of the current ship and then orders the next upgrade.
    // The 30 days between the rounds give the upgrade time to finish, so the next round finds a
    // higher ship.
    for (int32_t reachedLevel = 0;; user.Village.AdvanceTime(30 * 24h)) {
        // Uses the card until the valor no longer changes, which means that the limit is reached.
        // The -1 differs from any real amount, so the card is used at least once.
        for (int32_t oldValor = -1; oldValor != user.Desc.Valor;) {
            oldValor = user.Desc.Valor;
            user.UseAndDescribe(card);
        }
        // The hero must pass the level that he reached with the previous ship. In the first round,
        // this is 0.
        EXPECT_GT(user.Desc.Level(), reachedLevel)
            << "heroes can't grow stronger with a ship of level " << ship.Level();
        reachedLevel = user.Desc.Level();
        // Leaves only after the check above, so the highest level of the ship is tested as well,
        // but no further upgrade is started.
        if (ship.Level() == BalanceManager::Instance().BuildingMaxLevel) break;
        user.Owner.ChangeResourceCount(ResourceType::Silver, 1'000'000, {});
        ship.StartUpgrade();
    }
}

}
