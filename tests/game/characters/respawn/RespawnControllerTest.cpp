/*
 * Takes heroes from a player's ship into a battle through the respawn controller and checks slots,
 * delays, and whether heroes have the stats that the ship's calculators promise. The base fixture
 * builds the account, the ship and the controller. SpawnHero reserves a slot and ticks the
 * controller, which raises an event, and the fixture's handler spawns the hero. The parameterized
 * tests repeat this for 16 equipped heroes and several ship heads, always reusing slot 0 after a
 * kill and a wait.
 */
#include "game/characters/respawn/RespawnController.h"

#include "core/utils/RandomUtils.h"
#include "game/battle/Fight.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/world/Drakar.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffectManager.h"
#include "game/effects/formulas/CharacterDescCalculators.h"
#include "game/effects/formulas/DamageCalculator.h"
#include "game/effects/kinds/Dodging.h"

#include <gmock/gmock.h>

namespace {

using ZR_Core::AccountGameplayInfo;

/// A player with at least two heroes on the ship, and slots for all of them in the battle.
struct RespawnControllerTest : testing::Test {
    static constexpr int32_t Account = 10000;

    using EquipHeroes = std::function<void(AccountGameplayInfo&)>; // sets the heroes and their equipment
    // Derived fixtures pass their setup through these parameters because the heroes and the ship
    // are created right here, before a derived constructor's body could change them.
    explicit RespawnControllerTest(
        int32_t heroes = 2, const EquipHeroes& equip = [](auto&) {}, DrakkarHeadType head = DrakkarHeadType::Default)
        : Player(base::Make<SessionInfoPlayer>(false, Account, TeamType::Team1, heroes)) {
        // The ship gets the fixture's own hull as its controller. The fixture owns the hull, so
        // the function for destroying it has nothing to do.
        Factories.Add(Drakar::CreateControllerFunc, [this](Drakar& ship, auto&) { ship.Controller = &Hull; });
        Factories.Add(Drakar::DestroyControllerFunc, [](Drakar&) {});
        Field.Battle().RobBuildingController->Init(Field.Battle());
        const auto info = base::Make<AccountGameplayInfo>();
        // The IDs start at 1, so hero 1 is at index 0 of the list. Tests pass these IDs to
        // SpawnHero.
        for (int32_t id = 1; id <= heroes; id++) {
            ZR_Core::CharacterDesc hero;
            hero.DBID = id;
            hero.Type = CharacterViewType::Swordsman;
            info->Characters.Add(hero);
            info->CharactersEquipment.Add(id, {});
            info->CharactersDefaultEquipment.Add(id, {});
            // The battle also looks up the items of empty slots, which all have this ID.
            info->CharactersEquippedItems.Add(id, {{ZR_Core::CharacterEquipmentDesc().ChestID, {}}});
        }
        // This must come before the session and the ship's queue receive the info, so that both
        // see the same equipment.
        equip(*info);
        Field.Session()->BattleLevel = 1;
        Field.Session()->AddSessionInfoPlayer(Player, info);
        DrakarRespawnData ship;
        ship.UID = NoUID;
        ship.AccountID = Account;
        ship.DrakkarHeadType = head;
        ship.DrakkarHeadLevel = 1;
        Ship = Field.Battle().DrakarManager->Create(ship);
        Ship->SetCharactersQueue(*info);

        // Completes a respawn that the controller has started. The UID is reserved first, because
        // both the session info and the spawned character need it. A companion's UID goes to the
        // AI entry at SessionInfoIndex, and the player's own to Player.
        Respawn->EventStartRespawn += [this](CharacterRespawnData& data) {
            data.UID = Field.Battle().TargetController->ReserveTargetUID();
            SessionInfo& sessionInfo = data.ControlType == CharacterControlType::PlayerAI
                                           ? static_cast<SessionInfo&>(*Player->AIs()[data.SessionInfoIndex])
                                           : *Player;
            sessionInfo.SetCharacterUID(data.UID);
            Field.Spawn(data);
        };
        Respawn->Init(Field.Battle(), Field.Session()->BattleSettings());
    }
    // Runs before the members are destroyed, so the controllers can still reach the battle and the
    // hull while they shut down.
    ~RespawnControllerTest() override {
        Respawn->DeInit();
        Field.Battle().RobBuildingController->DeInit();
        Field.Battle().DrakarManager->DeInit();
    }
    // The slot must be free and its respawn delay over. Otherwise the tick spawns nobody, and
    // there is no character to return.
    CharacterHuman& SpawnHero(int32_t hero, int32_t slot) {
        Respawn->ReserveCharacterSlot(Account, Ship->GetCharacter(hero), slot);
        Respawn->Tick();
        return *Respawn->GetCharacterTry(Account, slot);
    }
    void Kill(CharacterHuman& human) {
        PunchInfo hit;
        // Far more damage than the health of a hero or enemy in these tests, so one hit is enough.
        hit.m_damageDone = 1e6f;
        human.CallEventMPTakeHit(hit);
    }

    // Members are destroyed in reverse order. Field comes first because it has to outlive the
    // rest, and Water comes before Hull, which is built on it.
    Fight Field;
    FlatGround Water;
    FlatBody Hull{Water, {}, Quaternion::identity};
    Subscriptions Factories;
    const base::Ref<SessionInfoPlayer> Player;
    const base::Ref<RespawnControllerServer> Respawn = base::Make<RespawnControllerServer>();
    base::Ptr<Drakar> Ship;
};

TEST_F(RespawnControllerTest, SpawnsThePlayerAndThenTheCompanion) {
    EXPECT_EQ(Respawn->GetFreeRespawnSlot(Account), 0);
    EXPECT_EQ(SpawnHero(1, 0).ControlType, CharacterControlType::RemotePlayer);
    EXPECT_EQ(Respawn->GetFreeRespawnSlot(Account), 1);
    // Slot 0 belongs to the player, and the slots after it to companions, so slot 1 uses the AI at
    // index 0.
    EXPECT_EQ(SpawnHero(2, 1).SessionInfo.Get(), Player->AIs()[0].Get());
    EXPECT_FALSE(Respawn->IsAnyRespawnSlotAvailable(Account) || Ship->CanRespawn());
    // Without a free slot, this throws instead of returning a special value, so callers have to
    // ask IsAnyRespawnSlotAvailable first.
    EXPECT_THROW(Respawn->GetFreeRespawnSlot(Account), base::Exception);
}

struct ThreeHeroesTest : RespawnControllerTest {
    ThreeHeroesTest() : RespawnControllerTest(3) {}
};
TEST_F(ThreeHeroesTest, ADeadHeroKeepsTheirSlot) {
    SpawnHero(1, 0);
    CharacterHuman& fallen = SpawnHero(2, 1);
    Kill(fallen);
    // The third hero gets the AI at index 1, although the hero of the AI at index 0 is dead. That
    // AI also keeps the UID of the fallen hero.
    EXPECT_EQ(SpawnHero(3, 2).SessionInfo.Get(), Player->AIs()[1].Get());
    EXPECT_EQ(Player->AIs()[0]->CharacterUID(), fallen.UID());
}

/// One hero of each type, with levels and all equipment that it can use.
struct EquippedHeroesTest : testing::WithParamInterface<DrakkarHeadType>, RespawnControllerTest {
    // There are 16 heroes because EquipAll gives the hero at index i the type i + 1. The test
    // parameter selects the ship's head.
    EquippedHeroesTest() : RespawnControllerTest(16, &EquipAll, GetParam()) {}
    static void EquipAll(AccountGameplayInfo& info) {
        const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
        for (int32_t i = 0; i < info.Characters.Count(); ++i) {
            auto& hero = info.Characters[i];
            hero.Type = CharacterViewType(i + 1);
            // The four values grow differently, so mixed-up fields show up as wrong stats. The
            // hero at index 4 gets 12 and 8 as increments, and the ability levels 5 and 6.
            hero.HealthIncrement = 3 * i;
            hero.DamageIncrement = 2 * i;
            hero.Ability1Level = 1 + i;
            hero.Ability2Level = 2 + i;
            auto& equipment = info.CharactersEquipment[hero.DBID];
            auto& items = info.CharactersEquippedItems[hero.DBID];
            for (const CharacterSlotType slot : base::EnumValues<CharacterSlotType>()) {
                // A recipe is suitable if its item type fits into the slot and its flags include
                // the hero's type.
                BXList<int32_t> suitableRecipes;
                for (const auto& [id, recipe] : balance.AllRecipes)
                    if (CanContainItem(slot, recipe->ItemType) &&
                        HasAnyFlag(recipe->CharacterViewTypes, ToCharacterViewTypeFlag(hero.Type)))
                        suitableRecipes.Add(id);
                // The slot stays empty if nothing fits.
                if (suitableRecipes.empty()) continue;
                ZR_Core::EquipmentItemDesc item;
                // Builds an ID from hero and slot, so that items of different heroes don't
                // collide: slot 2 of hero 3 gives 302.
                item.DBID = 100 * hero.DBID + int32_t(slot);
                // The choice differs between runs, but the expected and the actual stats come from
                // the same info, so the comparison holds for any choice.
                item.BalanceID = BX::Core::RandomUtils::GetRandomElement(suitableRecipes);
                item.MainMaterial = MaterialQuality(i % 3);
                const BXList<CharacterEffectType> glyphs{
                    CharacterEffectType::Lion01,        CharacterEffectType::Bull01,
                    CharacterEffectType::Elephant01,    CharacterEffectType::Puma01,
                    CharacterEffectType::Jaguar01,      CharacterEffectType::BoostAbility01,
                    CharacterEffectType::BoostAbility02};
                // The second argument cycles from 1 to 5: the hero at index 7 gets 3.
                item.GlyphSlots.Add(
                    base::Make<ZR_Core::GlyphSlot>(BX::Core::RandomUtils::GetRandomElement(glyphs), 1 + i % 5));
                items.Add(item.DBID, item);
                equipment.SetSlotItemDBID(slot, item.DBID);
                // For example, 302 becomes 10302. The slot still refers to 302, so stats that
                // include this item would reveal that unworn items are counted.
                item.DBID += 10'000; // the previous item in this slot, which the hero no longer wears
                items.Add(item.DBID, item);
            }
        }
    }

    /// The values that the arsenal shows for an ability.
    struct ArsenalValue {
        AbilityType Type;
        float BaseValue, WithBonus;
    };

    /// Adds an enemy in front of the hero.
    CharacterHuman& SpawnEnemy(const CharacterHuman& hero, float distance) {
        // The guard stands at the given distance on the line that the hero faces, and looks back
        // at the hero.
        auto guard = Field.MakeRespawnData(CharacterViewType::Guardian, TeamType::Neutral,
                                           hero.Position() + hero.Direction() * distance, -hero.Direction());
        guard.ControlType = CharacterControlType::NPC;
        return Field.Spawn(guard);
    }

    /// Uses either the abilities whose main value is the damage of a strike, or the others, one after another. Returns
    /// how many were used.
    template <class F> int32_t UseAbilities(bool areStrikes, F use) {
        int32_t count = 0;
        // Loops over a copy, so the loop stays valid even if spawning and killing change the
        // ship's list.
        for (const auto& owner : BXList(Ship->Characters)) {
            const auto& expected = *owner->AbilitiesCalculator;
            for (const AbilityType type : {AbilityType::Primary, AbilityType::Secondary}) {
                const bool isPrimary = type == AbilityType::Primary;
                // The calculator's "super ability" is the primary one, and its plain "ability" the
                // secondary one.
                const auto mainValue =
                    isPrimary ? expected.SuperAbilityLocalizableInfoMember() : expected.AbilityLocalizableInfoMember();
                // Abilities without a main value are skipped in both modes. The others belong to
                // exactly one of them.
                if (!mainValue || mainValue->Attribute.IsAffectedByWeaponDamage != areStrikes) continue;
                if (areStrikes && owner->Type() == CharacterViewType::Swordsman && !isPrimary)
                    continue; // this ability waits until the hero is attacked
                CharacterHuman& hero = SpawnHero(owner->DBID(), 0);
                auto& ability = *hero.AbilitiesByAbilityType[type];
                SCOPED_TRACE(base::EnumText(owner->Type()) + " with " + base::EnumText(ability.EffectType()));
                use(hero, ability,
                    isPrimary ? ArsenalValue{type, expected.SuperAbilityMainAttribute(),
                                             expected.SuperAbilityMainAttributeWithBonus()}
                              : ArsenalValue{type, expected.AbilityMainAttribute(),
                                             expected.AbilityMainAttributeWithBonus()});
                ++count;
                Kill(hero);
                // Long enough for the body to disappear and the respawn delay to end. Without this
                // wait, the next SpawnHero would find slot 0 occupied or still delayed.
                Field.Run(60);
            }
        }
        return count;
    }
};

TEST_P(EquippedHeroesTest, HaveTheStatsThatThePlayerWasShown) {
    // Stops here if heroes are missing, since the loop would otherwise pass without having checked
    // them.
    ASSERT_EQ(Ship->Characters.Count(), 16);
    for (const auto& expected : BXList(Ship->Characters)) {
        SCOPED_TRACE(base::EnumText(expected->Type()));
        CharacterHuman& hero = SpawnHero(expected->DBID(), 0);
        // The expected values come from the calculators on the ship, and the actual ones from the
        // character that was spawned in the battle.
        EXPECT_NEAR(hero.HealthController->Calculator->TotalHealth(), expected->HealthCalculator->TotalHealth(), 0.01f);
        const float damage = CharacterDamageCalculator(hero, *hero.MainWeapon(), nullptr).TotalDamage();
        EXPECT_NEAR(damage, expected->DamageCalculator->TotalDamage(), 0.01f);
        // The ability at index 0 is the primary one, so its cooldown is compared with that of the
        // super ability below.
        EXPECT_EQ(hero.Abilities[0]->Level, expected->Desc.Ability1Level);
        EXPECT_EQ(hero.Abilities[1]->Level, expected->Desc.Ability2Level);
        EXPECT_NEAR(hero.Abilities[0]->Cooldown(), expected->AbilitiesCalculator->SuperAbilityCooldownWithBonus(),
                    0.01f);
        EXPECT_NEAR(hero.Abilities[1]->Cooldown(), expected->AbilitiesCalculator->AbilityCooldownWithBonus(), 0.01f);
        Kill(hero);
        Field.Run(60);
    }
}

/// Uses the abilities whose main value is the damage of a strike.
TEST_P(EquippedHeroesTest, HaveTheDamageThatThePlayerWasShown) {
    const int32_t strikes =
        UseAbilities(/*areStrikes*/ true, [this](CharacterHuman& hero, auto& ability, const ArsenalValue& expected) {
            // The spear is tested from a distance, and the other strikes at close range.
            CharacterHuman& enemy = SpawnEnemy(hero, ability.EffectType() == CharacterEffectType::Spear ? 8 : 1.2f);
            Field.Run(0.5f); // until they have detected each other
            std::vector<float> hits;
            Subscriptions subscriptions;
            // Ordinary attacks and hits without damage don't count, because only the damage of the
            // ability is compared.
            subscriptions.Add(enemy.EventCharacterPunched, [&](Character&, Character&, PunchInfo& hit) {
                if (hit.m_isAbilityAttack && hit.m_damageDone > 0) hits.push_back(hit.m_damageDone);
            });
            hero.SetTarget(base::Ref<ITarget>(&enemy));
            ability.Activate(ZR_Core::AbilityActivateDesc(ability.EffectDesc(), hero, expected.Type));
            // Advances in single steps and stops at the first hit, or after three seconds if the
            // ability misses.
            for (float end = Field.Now + 3; hits.empty() && Field.Now < end;) Field.Run(Fight::Step);
            // Requires exactly one hit, so a miss fails, and so do two hits in the same step.
            EXPECT_THAT(hits, testing::ElementsAre(testing::FloatNear(expected.WithBonus, 0.1f)));
            // Must come before the kill, so that its huge damage can't reach the list of hits.
            subscriptions.Clear();
            Kill(enemy);
        });
    // Guards against a loop that skips most abilities and therefore passes.
    EXPECT_GE(strikes, 15);
}

/// The main value of the hero's active ability as the battle uses it, in percent. 0 while the battle doesn't use it.
float MainValueInBattle(const CharacterHuman& hero) {
    using enum CharacterEffectType;
    // The first effect with a known type decides. Others on the hero are passed over.
    for (const auto& effect : hero.CharacterEffects) {
        switch (effect->CharacterEffectType()) {
        case Dodging:
            // The cast to a reference throws if the effect has another class, so a wrong type
            // can't go unnoticed.
            return 100 * float(dynamic_cast<const CharacterEffectDodging&>(*effect).DodgeChanceWithoutTriggers());
        // Effects store fractions, while the ship shows percent: 0.25 becomes 25.
        case LivingFortress: return 100 * effect->As<ICharacterEffectDefence>()->DefenceFraction();
        case Rush:
        case Stealthiness:
        case BladeMasterBuff: return 100 * effect->As<ICharacterEffectDamage>()->DamageFraction();
        case AccelerationHawkeye:
        case AccelerationBlink:
        case AccelerationEagerness: return 100 * effect->As<ICharacterEffectSpeeder>()->MovementAccelerateFraction();
        default: break;
        }
    }
    return 0;
}

/// Uses the abilities whose main value isn't the damage of a strike.
TEST_P(EquippedHeroesTest, HaveTheAbilitiesThatThePlayerWasShown) {
    // Counts the abilities whose value was read from the battle, as opposed to those that were
    // only calculated from the base value.
    int32_t measuredCount = 0;
    UseAbilities(/*areStrikes*/ false, [&](CharacterHuman& hero, auto& ability, const ArsenalValue& expected) {
        CharacterHuman& enemy = SpawnEnemy(hero, 1.2f);
        ability.Activate(ZR_Core::AbilityActivateDesc(ability.EffectDesc(), hero, expected.Type));
        // Searches by type and owner, because the manager can also hold effects of other
        // characters. The result points to an entry in the list, hence the double dereference
        // below.
        const auto* const effect = Field.Battle().CharacterEffectManager->Objects.Find([&](const auto& candidate) {
            return candidate->CharacterEffectType() == ability.EffectType() && candidate->Owner().Get() == &hero;
        });
        // On failure, this leaves only the lambda, and UseAbilities continues with the next
        // ability.
        ASSERT_TRUE(effect);
        // The main value of Provocation is a distance, which has no bonus.
        const float bonus = ability.EffectType() == CharacterEffectType::Provocation ? 0 : (*effect)->GetBonusPower();
        float value = 0;
        // Waits up to four seconds for a value. Zero means that the effect doesn't influence the
        // battle yet, so the loop keeps running.
        for (const float start = Field.Now; value == 0 && Field.Now < start + 4;) {
            // Some abilities only help with attacks, and stealth takes some time to start.
            if (Field.Now > start + 2.5f) hero.StateController().SetState(CharacterAction::Attack1, true);
            Field.Run(Fight::Step);
            value = MainValueInBattle(hero);
        }
        if (value != 0) ++measuredCount;
        // If the battle showed no value, it's calculated from the effect's bonus: a base value of
        // 20 and a bonus of 0.1 give 22.
        EXPECT_NEAR(expected.WithBonus, value != 0 ? value : expected.BaseValue * (1 + bonus), 0.01f);
        Kill(enemy);
    });
    EXPECT_EQ(measuredCount, 8); // each ability in MainValueInBattle
}

// Each of the three tests above runs once per head, which makes twelve runs. The heads must affect
// the ship's values and the battle in the same way.
INSTANTIATE_TEST_SUITE_P(With, EquippedHeroesTest,
                         testing::Values(DrakkarHeadType::Default, DrakkarHeadType::Health, DrakkarHeadType::Damage,
                                         DrakkarHeadType::Might));

TEST_F(RespawnControllerTest, DelaysTheNextHero) {
    const auto& settings = Field.Session()->BattleSettings();
    CharacterHuman& hero = SpawnHero(1, 0);
    Field.Run(1);
    Kill(hero);
    const float deathTime = Field.Now;
    // Right after the death, the delay is already running while the body still occupies the slot.
    EXPECT_TRUE(Respawn->HasDeathTimer(Account, 0) && Respawn->IsSlotOccupied(Account, 0));
    // The slot becomes free when the body is removed.
    while (Respawn->IsSlotOccupied(Account, 0) && Field.Now < deathTime + 30) Field.Run(Fight::Step);
    const float elapsedTime = Field.Now - deathTime;
    // The delay counts from the death and not from the removal of the body: with a respawn time of
    // 20 seconds and a body that lay there for 5, 15 would remain.
    EXPECT_NEAR(Respawn->GetRemainingRespawnTime(Account, 0), settings.RespawnTime - elapsedTime, 0.02f);
    // Losing the ship replaces the total delay, but the time that has already passed still counts.
    Ship->OnBreak({}, /*sync*/ false);
    EXPECT_NEAR(Respawn->GetRemainingRespawnTime(Account, 0), settings.RespawnTimeWithoutDrakar - elapsedTime, 0.02f);

    // A reservation is accepted during the delay and waits. The second tick below spawns the hero
    // without a new one.
    Respawn->ReserveCharacterSlot(Account, Ship->GetCharacter(2), 0);
    Respawn->Tick();
    EXPECT_FALSE(Respawn->GetCharacterTry(Account, 0)) << "the respawn time isn't over yet";
    // Moves the clock just past the end of the delay without simulating the time in between.
    Field.Now = deathTime + settings.RespawnTimeWithoutDrakar + 0.1f;
    Respawn->Tick();
    EXPECT_TRUE(Respawn->GetCharacterTry(Account, 0));
}

TEST_F(RespawnControllerTest, ForgetsPlayersWhoHaveLeft) {
    Respawn->ReserveCharacterSlot(Account, Ship->GetCharacter(1), 0);
    // Raises the session's event directly, so the controller reacts as if the player had left
    // while a reservation was waiting.
    Field.Session()->EventSessionInfoPlayerRemoved.SafeInvoke(*Player);
    Respawn->Tick();
    EXPECT_FALSE(Respawn->HasValidSlot(Account, 0));

    // The player's return must not revive the old reservation.
    Field.Session()->EventSessionInfoPlayerAdded.SafeInvoke(*Player);
    Respawn->Tick();
    EXPECT_FALSE(Respawn->IsSlotOccupied(Account, 0));
}

TEST(CharacterRespawnModificator, IsMultipliedByTheDifficultyOfBots) {
    RespawnControllerServer::CharacterRespawnModificator factors{.BaseHealth = 2};
    ZR_Core::BattleLevelDesc level;
    level.BotDifficulty = {50, 80};
    // The list has only two entries, so index 7 uses the last one, 80 percent: 2 * 0.8 = 1.6.
    factors.SetupDifficultyModificator(level, 7);      // the last value also applies to later battles
    EXPECT_FLOAT_EQ(factors.Clone().BaseHealth, 1.6f); // Clone applies the difficulty
    EXPECT_EQ(factors.Clone().SessionFactor, 1);
    // The original value was never overwritten, so a clone has 2 again after the reset.
    factors.ResetDifficultyModificator();
    EXPECT_EQ(factors.Clone().BaseHealth, 2);
}

}
