#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "base/Text.h"
#include "game/data/balance/EffectDescKinds.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/util/LocalizableInfo.h"
#include "game/effects/EffectFight.h"
#include "game/effects/InBattle.h"
#include "game/effects/fatality/Fatality.h"
#include "game/effects/kinds/Deflects.h"
#include "game/effects/kinds/Healing.h"

#include <gmock/gmock.h>

namespace {

using testing::IsEmpty;

/// Returns the effect as it is received by a player who joins the battle.
base::Ref<ZR_Core::EffectSyncData> ReceiveCopy(CharacterEffect& effect) {
    base::BinaryWriter writer;
    effect.ToSyncData()->WriteTo(writer);
    base::BinaryReader reader(writer.Written());
    const auto record = CharacterEffectManager::CreateSyncData(effect.CharacterEffectType());
    record->EffectType = effect.CharacterEffectType();
    record->ReadFrom(reader);
    return record;
}

/// Describes the visible changes that effects make to both characters.
std::string DescribeState(const EffectFight& fight) {
    std::string text;
    for (const base::Ptr<CharacterHuman>& human : {fight.Hero, fight.Enemy})
        text += base::Format("speed {0} and {1}, hidden {2}, immune {3}, health {4}; ",
                             human->Locomotion().MovementSpeedCoef(), human->Locomotion().AttackSpeed(),
                             1 - human->InvisibilityRangeModifier, human->IsHitImmune(),
                             human->HealthController->MaxHealth());
    return text;
}

/// Runs each type of effect from start to end. A player who joins in between must see the rest of the effect.
TEST(Effects, ContinueForPlayersWhoJoinLater) {
    constexpr float HalfTime = 0.4f;
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        const EffectTypeInfo* info = EffectTypeInfo::Find(type);
        if (!info) continue;
        SCOPED_TRACE(base::EnumText(type));
        // Passive effects, such as glyphs in equipment and figureheads, never end by themselves.
        const bool isPassive = info->Category == CharacterEffectCategory::SpellGlyph ||
                               info->Category > CharacterEffectCategory::BattleGlyph;

        // The battle that the player joins at half time.
        float remainingTime = 0;
        std::vector<base::Ref<ZR_Core::EffectSyncData>> records;
        std::string nextRecord;
        std::string stateAtJoining;
        {
            EffectFight fight;
            if (isPassive) fight.Hero->SetTarget(nullptr); // no attacks, since they affect some of these effects
            const auto effect = fight.Start(type);
            ASSERT_TRUE(effect) << testing::PrintToString(fight.LoggedErrors);
            fight.Run(HalfTime);
            if (!effect->Finished()) {
                for (const auto& running : fight.Battle().CharacterEffectManager->Objects)
                    records.push_back(ReceiveCopy(*running));
                stateAtJoining = DescribeState(fight);
                fight.Run(Fight::Step);
                nextRecord = JsonSerializer::ToJson(*ReceiveCopy(*effect));
                remainingTime = fight.RunToEnd(*effect, isPassive ? 1 : 40);
                EXPECT_TRUE(isPassive || effect->Finished());
                fight.Run(Fight::Step);
            }
            EXPECT_THAT(fight.LoggedErrors, IsEmpty());
        }
        if (records.empty()) continue;

        // The battle in the joining player's game.
        EffectFight fight;
        fight.IsRemote = true;
        fight.Run(HalfTime);
        std::vector<base::Ptr<CharacterEffect>> copies;
        for (const auto& record : records) {
            copies.push_back(fight.Battle().CharacterEffectManager->Create(*record));
            ASSERT_TRUE(copies.back());
            copies.back()->ApplySyncData(*record);
        }
        EXPECT_EQ(DescribeState(fight), stateAtJoining);
        fight.Run(Fight::Step);
        EXPECT_EQ(JsonSerializer::ToJson(*ReceiveCopy(*copies[0])), nextRecord);
        fight.Run(remainingTime);
        EXPECT_FALSE(copies[0]->Finished());
        copies[0]->OnFinished(FinishMode::Normal, fight.Now); // as the host reports it
        fight.Run(Fight::Step);
        EXPECT_THAT(fight.LoggedErrors, IsEmpty());
    }
}

/// The character has started to run to a target since the ability began.
TEST(Effects, DoNotStopRunningCharactersWhenAPlayerJoins) {
    for (const CharacterEffectType type : {CharacterEffectType::Ram, CharacterEffectType::Whirligig,
                                           CharacterEffectType::CrownHit, CharacterEffectType::Eagerness}) {
        EffectFight fight;
        const auto record = ReceiveCopy(*fight.Start(type));
        fight.IsRemote = true;
        fight.Hero->StateController().IsRunToTarget = true;
        fight.Battle().CharacterEffectManager->Create(*record);
        EXPECT_TRUE(fight.Hero->StateController().IsRunToTarget) << base::EnumText(type);
    }
}

TEST(Effects, ContinueWithoutPlayersWhoHaveLeft) {
    EffectFight fight;
    const auto parry = fight.Start(CharacterEffectType::Parry);
    const auto record = ReceiveCopy(*parry);
    auto& deflect = dynamic_cast<CharacterEffectDeflect::SyncData&>(*record);
    deflect.DeflectState = CharacterEffectDeflect::DeflectState::DeflectedRunning;
    deflect.DeflectAttackerUID = deflect.OldTargetUID = 12345; // isn't in the battle any more
    deflect.CounterStartTime = fight.Now;
    parry->ApplySyncData(deflect);
    fight.Run(0.1f);
    EXPECT_EQ(fight.Hero->Locomotion().ModeNormal->GetCurTask()->GetName(), "Ability 2"); // the counterattack
    EXPECT_THAT(fight.LoggedErrors, IsEmpty());
}

/// Each hero uses each animated ability, and the player presses the next attack before the animation has ended.
TEST(Effects, AnAttackPressedDuringAnAbilityFollowsIt) {
    int32_t count = 0;
    for (const CharacterViewType type : base::EnumValues<CharacterViewType>()) {
        if (type > CharacterViewType::Fergus) continue; // villagers
        for (const AbilityType slot : base::EnumValues<AbilityType>()) {
            EffectFight fight(type);
            const CharacterHuman& hero = *fight.Hero;
            const auto isAnimated = [&] { return hero.IsAnimatedAbilityAnimate(); };
            const auto isAttacking = [&] {
                return hero.Locomotion().GetCurComboTaskAction() == CharacterAction::Attack2;
            };
            fight.Activate(slot);
            if (!fight.RunUntil(1, isAnimated)) continue;
            for (int presses = 0; isAnimated() && presses < 40; ++presses) {
                fight.Run(0.3f);
                hero.Locomotion().ModeNormal->SetOrDelayState(CharacterAction::Attack2, 1);
            }
            EXPECT_TRUE(fight.RunUntil(0.2f, isAttacking)) << base::EnumText(type) << ", " << base::EnumText(slot);
            ++count;
        }
    }
    EXPECT_GT(count, 30);
}

TEST(Effects, AnAttackPressedDuringAnAbilityIsForgottenAfterATimeOrABlock) {
    enum class Change { None, TimeHasPassed, PlayerHasBlocked };
    for (const Change change : {Change::None, Change::TimeHasPassed, Change::PlayerHasBlocked}) {
        EffectFight fight(CharacterViewType::Axefighter);
        const CharacterHuman& hero = *fight.Hero;
        CharacterModeControllerHumanNormal& mode = *hero.Locomotion().ModeNormal;
        fight.Activate(change == Change::TimeHasPassed ? AbilityType::Secondary : AbilityType::Primary);
        EXPECT_TRUE(fight.RunUntil(1, [&] { return hero.IsAnimatedAbilityAnimate(); }));
        fight.Run(0.3f);
        mode.SetOrDelayState(CharacterAction::Attack2, 1);
        if (change == Change::PlayerHasBlocked)
            for (const float value : {1.0f, 0.0f}) mode.SetOrDelayState(CharacterAction::Block, value);
        const bool hasAttacked =
            fight.RunUntil(10, [&] { return hero.Locomotion().GetCurComboTaskAction() == CharacterAction::Attack2; });
        EXPECT_EQ(hasAttacked, change == Change::None) << int(change);
    }
}

/// Effects mustn't outlive their battle, or keep its characters alive.
TEST(Effects, EndWithTheBattle) {
    std::vector<base::Weak<base::Object>> objects;
    {
        EffectFight fight;
        for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>())
            if (EffectTypeInfo::Find(type)) fight.Start(type);
        fight.Run(0.5f);
        EXPECT_GT(fight.Battle().CharacterEffectManager->Objects.Count(), 40);
        for (const auto& effect : fight.Battle().CharacterEffectManager->Objects) objects.emplace_back(effect);
        for (const auto& human : fight.Battle().CharacterManager->Objects) objects.emplace_back(human);
    }
    for (const auto& object : objects) EXPECT_TRUE(object.HasExpired());
}

// ---- Effects of abilities on others

enum class Enemy { Idle, Attacks, AttacksAttackingHero };

struct ExpectedAbility {
    CharacterViewType Hero;
    AbilityType Type;
    std::string Events; // until it ends, but at most for 1.3 seconds
    Enemy EnemyBehaviour = Enemy::Idle;
    float Distance = 1.2f;
};

/// Records what happens to the hero and the enemy, in order. Each hit is named after its damage: "struck" for the
/// weapon's damage plus the DamagePower of the ability, "stopped" for no damage, and "hit" for any other amount.
struct EventLog {
    explicit EventLog(const ExpectedAbility& ability) : Field(ability.Hero, ability.Distance) {
        SubscribeTo(*Field.Hero, "");
        SubscribeTo(*Field.Enemy, "enemy ");
        if (ability.EnemyBehaviour != Enemy::Idle) {
            Field.Hero->SetTarget(nullptr);
            Field.Enemy->SetTarget(base::Ref<ITarget>(Field.Hero.Get()));
        }
        const float weapon = Field.Hero->MainWeapon()->GetDamage();
        const EffectBalanceDesc& desc = Field.Ability(ability.Type).EffectDesc();
        const auto power = EffectDescTypeInfo::Of(desc).DamagePower;
        m_strikeDamage = weapon + (power ? power(desc) : 0);
        Field.Activate(ability.Type);
        for (float end = Field.Now + 1.3f; Field.Now < end && Field.Hero->HasEffect(desc.CharacterEffectType);) {
            if (ability.EnemyBehaviour == Enemy::AttacksAttackingHero)
                Field.Hero->StateController().SetState(CharacterAction::Attack1, true);
            Field.Run(Fight::Step);
        }
    }

    std::string Text;
    EffectFight Field;

private:
    void SubscribeTo(CharacterHuman& human, const std::string& who) {
        human.EventCharacterEffectChanged += [=, this](Punchable&, CharacterEffect& effect, bool added) {
            LogEvent(who + (added ? "+" : "-") + base::EnumText(effect.CharacterEffectType()));
        };
        human.EventCharacterPunched += [=, this](Character&, Character&, PunchInfo& hit) {
            LogEvent(who + (hit.m_damageDone == 0 ? "stopped" : hit.m_damageDone == m_strikeDamage ? "struck" : "hit"));
        };
    }
    void LogEvent(const std::string& what) { Text += (Text.empty() ? "" : ", ") + what; }

    float m_strikeDamage = 0; // the damage of a hit with the ability
};

TEST(Effects, AbilitiesAffectOthersAsExpected) {
    using enum CharacterViewType;
    using enum AbilityType;
    const ExpectedAbility abilities[] = {
        {Swordsman, Primary, "+CrownHit, enemy struck"},
        {Spearman, Primary, "+Penetrating, enemy struck, -Penetrating"},
        {Axefighter, Primary, "+Stunning, enemy +StunStunning, enemy struck"},
        {Rurik, Primary, "+TrippleHit, enemy struck, enemy struck, enemy struck"},
        {Gunnar, Primary, "+MasterHit, enemy +AccelerationMasterHit, enemy struck"},
        {Brynhildr, Primary, "+FearWave, enemy stopped, enemy +VulnerabilityFearWave, enemy struck"},
        {Brynhildr, Secondary, "+Jerk, enemy +AccelerationJerk, enemy struck, -Jerk", Enemy::Idle, 3},
        {Stirfus, Primary, "+Backstab, enemy +BackstabPoison, enemy struck, -Backstab"},
        {Ingvarr, Primary, "+Lightning, enemy struck", Enemy::Idle, 5},
        {Galvin, Primary, "+ShieldBash, enemy +AccelerationShieldBash, enemy struck, -ShieldBash"},
        {Eogan, Primary, "+Lunge, enemy struck, -Lunge", Enemy::Idle, 7.5f},
        {Strider, Primary, "+Spear, enemy struck, -Spear", Enemy::Idle, 8},
        {Swordsman, Secondary, "+Counterblow, hit, hit", Enemy::Attacks},
        {Swordsman, Secondary, "+Counterblow, enemy hit, enemy stopped, enemy struck, -Counterblow",
         Enemy::AttacksAttackingHero},
        {Gunnar, Secondary, "+Parry, enemy +StunParry, enemy stopped, enemy stopped", Enemy::Attacks},
        {Ingvarr, Secondary, "+Provocation, enemy +ProvocationMagnet", Enemy::Attacks},
        {Axefighter, Secondary, "+Ram, enemy struck, enemy stopped, enemy stopped"},
        {Rurik, Secondary, "+Eagerness, +AccelerationEagerness"},
        {Rurik, Secondary, "+Eagerness, struck, -Eagerness", Enemy::Attacks},
        {Eogan, Secondary, "+BladeMaster, +BladeMasterBuff, enemy struck, enemy hit"},
        {Swordsman, Fatality, "+FatalitySwordsman, hit, enemy struck", Enemy::Attacks},
    };
    for (const ExpectedAbility& ability : abilities)
        EXPECT_EQ(EventLog(ability).Text, ability.Events) << base::EnumText(ability.Hero);
}

TEST(Effects, ASpinLastsUntilTheEndOfItsLastAnimation) {
    for (const AbilityType type : {AbilityType::Primary, AbilityType::Fatality}) {
        EffectFight fight(CharacterViewType::Berserk);
        std::string tasks;
        fight.Hero->Locomotion().EventTaskStarted +=
            [&](CharacterHuman&, CharacterTask& task) { tasks += task.GetName() + ", "; };
        fight.Activate(type);
        while (!fight.Hero->CharacterEffects.empty()) fight.Run(Fight::Step);
        EXPECT_EQ(tasks, "Ability 1, Ability 1 Loop, Ability 1 End, Idle, ");
    }
}

// ---- Interactions of effects

/// Only works while an EffectFight exists, which loads the game's balance.
using DescFactory = std::function<base::Ref<EffectBalanceDesc>()>;

/// Returns an effect of the game.
DescFactory EffectOf(CharacterEffectType type) {
    return [=] { return EffectFight::GetEffectDesc(type); };
}
/// Returns an effect of the game with one of its values replaced.
template <class Desc, class M>
DescFactory EffectWith(CharacterEffectType type, M Desc::*member, std::type_identity_t<M> value) {
    return [=] {
        auto desc = EffectFight::GetEffectDesc(type);
        dynamic_cast<Desc&>(*desc).*member = value;
        return desc;
    };
}

/// Returns a copy of a glyph's effect at this level.
DescFactory GlyphOfLevel(CharacterEffectType type, int32_t level) {
    return [=] {
        const auto effect = ZR_Core::Managers::BalanceManager::Instance().GetGlyphEffect(type, level);
        return base::Ref(
            &JsonSerializer::Populate(*ZR_Core::CreateEffectBalanceDesc(type), JsonSerializer::ToJson(*effect)));
    };
}

/// Starts two effects one after the other, and returns which of them remain: "1", "2", both or none.
std::string GetRemaining(const DescFactory& first, const DescFactory& second) {
    EffectFight fight;
    const auto firstDesc = first();
    fight.Start(firstDesc);
    fight.Start(second());
    fight.Run(Fight::Step);
    std::string remaining;
    for (const auto& effect : fight.Hero->CharacterEffects) remaining += &effect->Desc() == firstDesc.Get() ? "1" : "2";
    return remaining;
}

TEST(Effects, ReplaceEachOther) {
    using enum CharacterEffectType;
    using namespace ZR_Core;
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        if (!IsPassiveGlyph(type)) continue; // of two passive glyphs, only the stronger one works
        EXPECT_EQ(GetRemaining(GlyphOfLevel(type, 1), GlyphOfLevel(type, 3)), "2") << base::EnumText(type);
        EXPECT_EQ(GetRemaining(GlyphOfLevel(type, 3), GlyphOfLevel(type, 1)), "1") << base::EnumText(type);
    }
    EXPECT_EQ(GetRemaining(EffectOf(Lion01), EffectOf(Lion01)), "1");
    EXPECT_EQ(GetRemaining(EffectOf(Lion01), EffectOf(Bull01)), "12");
    const auto shield = [](float seconds) { return EffectWith(Shield, &ShieldEffectDesc::RechargeDuration, seconds); };
    EXPECT_EQ(GetRemaining(shield(10), shield(8)), "2"); // the one that recharges faster
    EXPECT_EQ(GetRemaining(shield(8), shield(10)), "1");

    EXPECT_EQ(GetRemaining(EffectOf(Life01), EffectOf(Valhalla)), "2"); // Valhalla prevents healing
    EXPECT_EQ(GetRemaining(EffectOf(Valhalla), EffectOf(Life01)), "1");
    EXPECT_EQ(GetRemaining(EffectOf(Parry), EffectOf(Parry)), "2");    // the newer one
    EXPECT_EQ(GetRemaining(EffectOf(Wind01), EffectOf(Wind01)), "12"); // each use of this glyph has its own effect

    int finished = 0;
    EffectFight fight;
    fight.Battle().CharacterEffectManager->EventEffectFinished += [&](auto&&...) { finished++; };
    for (const int32_t level : {1, 2, 3}) fight.Start(GlyphOfLevel(Lion01, level)());
    EXPECT_EQ(finished, 2) << "each replaced effect ends once";
}

/// The client's clock is ahead of the host's.
TEST(Effects, TheHostDecidesWhenAParryEnds) {
    EffectFight fight;
    fight.IsRemote = true;
    const auto parry = fight.Start(CharacterEffectType::Parry, R"({"Duration":1})");
    const float start = fight.Now;
    fight.Run(1.2f);
    // The parry lasts for 1 s, so at 0.9 s only a counterattack can have ended.
    parry->OnFinished(FinishMode::Normal, start + 0.9f);
    EXPECT_FALSE(parry->Finished());
    parry->OnFinished(FinishMode::Normal, start + 1.1f);
    EXPECT_TRUE(parry->Finished());
}

/// The torchbearer has no target, so the strike looks for the nearest enemy. Losing the torch has to end this search.
TEST(Effects, AParryKnocksATorchAwayWithoutAnError) {
    EffectFight fight;
    ASSERT_TRUE(fight.Start(CharacterEffectType::Parry));
    // The search would continue with this enemy of the torchbearer.
    fight.Add(CharacterViewType::Swordsman, TeamType::Team1, {0.7f, 0, 0}, Vector3f::forward);
    const ZR_Core::WeaponInfo torch(NoUID, WeaponType::Torch);
    fight.Enemy->AttachTorch(*fight.Battle().WeaponManager->CreateWeapon(EquipmentItemType::RightWeapon, torch,
                                                                         CharacterViewType::Swordsman));
    fight.Hero->SetTarget(nullptr);
    for (float end = fight.Now + 2; fight.Now < end && fight.Enemy->HasTorch();) {
        fight.Enemy->SetTarget(nullptr);
        fight.Enemy->StateController().SetState(CharacterAction::Attack1, true);
        fight.Run(Fight::Step);
    }
    EXPECT_FALSE(fight.Enemy->HasTorch());
    EXPECT_THAT(fight.LoggedErrors, IsEmpty());
}

TEST(Effects, AbilitiesWithSeveralTargetsAlsoHitGuards) {
    EffectFight fight(CharacterViewType::Brynhildr);
    CharacterRespawnData data =
        fight.MakeRespawnData(CharacterViewType::Guardian, TeamType::Neutral, {0.7f, 0, 1}, Vector3f::forward);
    data.ControlType = CharacterControlType::NPC;
    const CharacterHuman& guard = fight.Spawn(data);
    fight.Activate(AbilityType::Primary);
    fight.Run(2);
    EXPECT_LT(guard.HealthController->CurrentHealth(), 1000); // its initial health
}

/// The hero is hit while still attacking, before the ability has started its animation.
TEST(Effects, AHitAtTheStartOfAnAbilityInterruptsThePreviousAttack) {
    for (const CharacterViewType hero : {CharacterViewType::Strider, CharacterViewType::Ingvarr}) {
        SCOPED_TRACE(base::EnumText(hero));
        EffectFight fight(hero);
        fight.Run(0.1f);
        ASSERT_TRUE(fight.Hero->StateIsAttacking());
        fight.Activate(AbilityType::Primary);
        fight.Run(Fight::Step);
        PunchInfo hit = effects::NewHit(PunchType::Default, fight.Enemy, 1);
        hit.m_isAbilityAttack = true;
        fight.Hero->TakeHit(hit);
        fight.Run(Fight::Step);
        EXPECT_THAT(fight.LoggedErrors, IsEmpty());
        EXPECT_TRUE(fight.Hero->Locomotion().State->IsHit());
        EXPECT_FALSE(fight.Hero->IsAnimatedAbilityInProcess());
    }
}

TEST(Effects, ErrorsAndRemovedCharactersOnlyEndTheirOwnEffects) {
    EffectFight fight;
    using enum CharacterEffectType;
    const auto failing = fight.Start(AccelerationJerk, R"({"Duration":1})");
    const auto otherEffect = fight.Start(VulnerabilityFearWave, R"({"Duration":1})");
    const auto heroEffect = fight.Start(Defence01, R"({"Duration":9})");
    failing->EventMPFinished += [](CharacterEffect&, FinishMode, float) { throw base::Exception("No luck"); };
    fight.Run(1.1f); // until both effects of the enemy are over
    EXPECT_THAT(fight.LoggedErrors, testing::ElementsAre(testing::HasSubstr("No luck")));
    EXPECT_TRUE(failing->Finished());
    EXPECT_TRUE(otherEffect->Finished());
    EXPECT_THAT(fight.Enemy->CharacterEffects, IsEmpty());
    EXPECT_FALSE(heroEffect->Finished());

    const auto warCry = fight.Start(WarCry); // fails during its animation
    warCry->As<ICharacterEffectAnimated>()->EventStartCharacterTask +=
        [](ICharacterEffectAnimated&, CharacterTask&) { throw base::Exception("No voice"); };
    fight.Run(Fight::Step);
    EXPECT_THAT(fight.LoggedErrors, testing::ElementsAre(testing::_, testing::HasSubstr("No voice")));
    EXPECT_TRUE(warCry->Finished());

    // The hero's own effects end with the hero, but not those that the hero has given to the enemy.
    const auto enemyEffect = fight.Start(VulnerabilityFearWave, R"({"Duration":1})");
    fight.Battle().CharacterManager->DeregisterImmediate(*fight.Hero);
    EXPECT_TRUE(heroEffect->Finished());
    EXPECT_FALSE(enemyEffect->Owner());
    EXPECT_FALSE(enemyEffect->Finished());
    fight.Run(2);
    EXPECT_TRUE(enemyEffect->Finished());
    EXPECT_EQ(fight.Battle().CharacterEffectManager->Objects.Count(), 0);
}

TEST(Effects, HaveTheSameIdsEvenIfACharacterIsMissing) {
    EffectFight fight;
    const uint32_t lastId = fight.Battle().CharacterEffectManager->LastEffectUID;
    const auto desc = EffectFight::GetEffectDesc(CharacterEffectType::VulnerabilityFearWave);
    // The target is missing here, but other machines have it, and use the next ID for this effect.
    EXPECT_FALSE(CharacterEffectExtensions::CreateEffect(desc, fight.Hero->UID(), 12345, fight.Now));
    EXPECT_EQ(fight.Start(desc)->UID(), lastId + 2);
    // This effect is for another hero, so no machine creates it or uses an ID for it.
    fight.Start(CharacterEffectType::MoreExperience, R"({"CharacterDBID":12345})");
    EXPECT_EQ(fight.Start(desc)->UID(), lastId + 3);
}

/// Each effect has 0 steps or an interval of 0, mostly by default.
TEST(Effects, EndEvenWithValuesOfZero) {
    using enum CharacterEffectType;
    for (const auto& [type, json] :
         {std::pair(Rush, R"({"Duration":1,"HealthPercentage":10})"),
          std::pair(Irrepressible, R"({"Duration":1,"HealthDecreaseTime":1,"HealthDecreaseSteps":0})"),
          std::pair(BackstabPoison, R"({"Duration":1,"TotalDamageOverTimePercentage":10})"),
          std::pair(Life01, R"({"Duration":1,"HealthToRegen":10})")}) {
        EffectFight fight;
        const auto effect = fight.Start(type, json);
        EXPECT_LT(fight.RunToEnd(*effect, 4), 3) << base::EnumText(type);
        EXPECT_TRUE(std::isfinite(fight.Hero->HealthController->CurrentHealth()));
        EXPECT_GT(fight.Hero->HealthController->CurrentHealth(), 0);
    }
    EffectFight fight;
    fight.Start(Regeneration01, "{}");
    fight.Run(0.1f);
    const auto regeneration = fight.Start(Regeneration01, R"({"RegenInterval":1e-30,"RegenPercentage":1})");
    auto record = regeneration->ToSyncData();
    dynamic_cast<CharacterEffectRegeneration01::SyncData&>(*record).NextActivationTime = -1e9f;
    regeneration->ApplySyncData(*record);
    fight.Run(0.1f); // this would take for ever if the effect caught up on every interval
}

/// The main value of an ability is the one that grows with its level.
TEST(Effects, ShowTheirMainValueFirst) {
    EffectFight fight;
    using ZR_Core::Utils::LocalizableInfoAttributeUtils;
    const auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    for (const auto& ability : balance.Abilities) {
        const auto type = ability->AbilityType();
        SCOPED_TRACE(base::EnumText(type));
        const auto mainValueAt = [&](int32_t level) {
            const auto effect = balance.GetAbility(type, level)->Effect;
            const auto main = LocalizableInfoAttributeUtils::GetLocalizableMainMember(effect->AsRecord());
            EXPECT_EQ(LocalizableInfoAttributeUtils::GetLocalizableMembers(effect->AsRecord())[0].Name, main->Name);
            return std::visit([](auto value) { return static_cast<float>(value); }, main->Value);
        };
        EXPECT_LT(mainValueAt(1), mainValueAt(10));
    }
    for (const auto& head : balance.DrakkarHeads)
        if (head->EffectType() != NoEffect)
            EXPECT_FALSE(LocalizableInfoAttributeUtils::GetLocalizableMembers(head->Effect->AsRecord()).empty());
    EXPECT_THAT(fight.LoggedErrors, IsEmpty());
}

// ---- Cooldowns

TEST(Abilities, CoolDown) {
    using enum ActivationFailReason;
    EffectFight fight;
    fight.Hero->SetTarget(nullptr);
    Ability& crownHit = *fight.Hero->Abilities[0]; // of the swordsman
    const float cooldown = crownHit.Cooldown();
    EXPECT_EQ(crownHit.CooldownLeft(), 0);
    fight.Activate(AbilityType::Primary);
    EXPECT_EQ(crownHit.CooldownLeft(), cooldown); // the cooldown only starts with the animation
    EXPECT_TRUE(HasAnyFlag(crownHit.CantActivateReason(), DelayedCooldown));
    fight.Run(2);
    EXPECT_NEAR(crownHit.CooldownLeft(), cooldown - 2, Fight::Step * 2);
    EXPECT_EQ(crownHit.CantActivateReason(), Cooldown);

    fight.Hero->SetTarget(base::Ref<ITarget>(fight.Enemy.Get()));
    const float readyTime = crownHit.CooldownLeft() + fight.Now;
    fight.Run(0.5f); // a hit without an ability shortens the cooldown by a second
    EXPECT_NEAR(crownHit.CooldownLeft() + fight.Now, readyTime - 1, Fight::Step);
    crownHit.CooldownDecreaseFactor = 0.25f;
    EXPECT_EQ(crownHit.Cooldown(), cooldown * 0.75f);
}

TEST(Abilities, AFatalityThatNeverStartedIsReadyAgain) {
    EffectFight fight;
    IAbility& fatality = fight.Ability(AbilityType::Fatality);
    fight.Run(0.1f); // the fatality waits for the end of the current attack
    fight.Activate(AbilityType::Fatality);
    fight.Run(Fight::Step);
    EXPECT_TRUE(HasAnyFlag(fatality.CantActivateReason(), ActivationFailReason::DelayedCooldown));
    fight.Hero->CharacterEffects[0]->Finish(FinishMode::Duplicated);
    fight.Run(Fight::Step);
    EXPECT_EQ(fatality.CantActivateReason(), ActivationFailReason{});

    fight.Run(2);
    fight.Activate(AbilityType::Fatality);
    fight.Run(2);
    const float cooldownLeft = fatality.CooldownLeft();
    EXPECT_GT(cooldownLeft, 0);
    PunchInfo death; // a kill shortens the cooldown
    fight.Hero->EventCharacterKill.SafeInvoke(*fight.Hero, *fight.Enemy, death);
    EXPECT_EQ(fatality.CooldownLeft(), cooldownLeft - ZR_Core::FatalitySessionState::CooldownReductionForPlayerKill());
}

TEST(Glyphs, AreUsedUp) {
    EffectFight fight;
    auto& account = *fight.Session()->PlayersGameplayInfo[fight.Hero->AccountID()];
    account.GlyphsLevel = 1;
    account.LocketDescs.Add({.Count = 2, .BalanceID = static_cast<int32_t>(CharacterEffectType::Life01)});
    account.InitLocketFromLocketDescs();
    Glyph& glyph = *account.Locket[0];
    EXPECT_TRUE(HasAnyFlag(glyph.CantActivateReason(), ActivationFailReason::OwnerDoesNotExist));
    glyph.SetOwner(*fight.Hero);
    const auto use = [&] { glyph.Activate(GlyphActivateDesc(*glyph.Effect, *fight.Hero, 0)); };
    use();
    EXPECT_TRUE(fight.Hero->HasEffect(CharacterEffectType::Life01));
    EXPECT_EQ(account.LocketDescs[0].Count, 1);
    EXPECT_EQ(glyph.CantActivateReason(), ActivationFailReason::Cooldown);
    fight.Run(1);
    EXPECT_NEAR(glyph.CooldownLeft(), glyph.Cooldown - 1, Fight::Step);
    use();
    EXPECT_TRUE(HasAnyFlag(glyph.CantActivateReason(), ActivationFailReason::EmptyStack));
}

}
