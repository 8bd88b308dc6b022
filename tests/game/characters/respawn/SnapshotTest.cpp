/*
 * Turns a fighting character into CharacterRespawnData, the data into bytes and back, and spawns a
 * second character that must go on where the first one stands. Serialize and Deserialize make the
 * round trip, and SpawnCopy puts the result into the same battle as the original, so that the two
 * can be compared. Bad input is covered too: a failed spawn must leave the lists of characters and
 * targets as they were, and damaged bytes may end only in a base::Exception or in a character that
 * can be simulated.
 */
#include "base/BinaryReader.h"
#include "base/BinaryWriter.h"
#include "game/battle/Fight.h"
#include "game/characters/TargetTerrain.h"
#include "game/data/kinds/EffectTypes.h"

#include <gtest/gtest.h>

namespace {

/// Characters as they are sent to a player who joins the battle.
struct SnapshotTest : testing::Test {
    static base::Bytes Serialize(const CharacterRespawnData& data) {
        base::BinaryWriter writer;
        data.WriteTo(writer);
        const base::ByteView written = writer.Written();
        return {written.begin(), written.end()};
    }
    static CharacterRespawnData Deserialize(const base::Bytes& bytes) {
        CharacterRespawnData data;
        base::BinaryReader reader(bytes);
        data.ReadFrom(reader);
        return data;
    }
    // Takes the data by value because it overwrites the UID and the control type.
    // PostApplyRespawnData comes second, as it is called on the character that Spawn returns.
    CharacterHuman& SpawnCopy(CharacterRespawnData data) {
        data.UID = NoUID;
        data.ControlType = CharacterControlType::NPC; // so that it belongs to no account
        CharacterHuman& copy = Field.Spawn(data);
        copy.PostApplyRespawnData(data);
        return copy;
    }

    // Must stay above the two characters: members are initialized in the order of their
    // declaration, and both are created through Field.
    Fight Field;
    CharacterHuman& Hero = Field.Add(CharacterViewType::Rurik, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& Enemy = Field.Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 1.2f}, -Vector3f::forward);
};

TEST_F(SnapshotTest, ACopyContinuesTheFight) {
    Hero.SetTarget(base::Ref<ITarget>(&Enemy));
    Field.Run(0.1f);
    Hero.StateController().SetState(CharacterAction::Attack1, true);
    Field.Run(0.3f);
    Hero.HealthController->DecreaseHealth(300, nullptr);
    Hero.SetStunningTime(2);
    Hero.RightWeapon->WeaponInfo.GlyphSlots.Add(base::Make<ZR_Core::GlyphSlot>(CharacterEffectType::Lion01, 1));

    const CharacterHuman& copy = SpawnCopy(Deserialize(Serialize(Hero.ToRespawnData())));
    EXPECT_EQ(copy.HealthController->CurrentHealth(), 700);
    EXPECT_TRUE(copy.Target() == Hero.Target());
    EXPECT_FLOAT_EQ(copy.StunningTime(), 2);
    EXPECT_EQ(copy.ComboController().GetAttackCount(), 1);
    const auto task = copy.Locomotion().TaskDispatcher().GetCurrentTask();
    EXPECT_EQ(task->GetName(), "Attack 1");
    // Nothing runs between the snapshot and this check, so both attacks must stand at the same
    // time.
    EXPECT_FLOAT_EQ(task->Time(), Hero.Locomotion().TaskDispatcher().GetCurrentTask()->Time());
    EXPECT_EQ(copy.CharacterArmingType(), Hero.CharacterArmingType());
    EXPECT_EQ(copy.RightWeapon->WeaponInfo.GlyphSlots.Last()->GlyphType, CharacterEffectType::Lion01);
}

TEST_F(SnapshotTest, TheWeaponsDamageIsKeptWhileTheHeroHoldsATorch) {
    Hero.MainWeapon()->SetDamage(43);
    Hero.AttachTorch(*Field.Battle().WeaponManager->CreateWeapon(
        EquipmentItemType::RightWeapon, ZR_Core::WeaponInfo(NoUID, WeaponType::Torch), Hero.ViewType));
    CharacterHuman& copy = SpawnCopy(Deserialize(Serialize(Hero.ToRespawnData())));
    EXPECT_EQ(copy.MainWeapon()->GetDamage(), Hero.MainWeapon()->GetDamage());
    // Without the torch the main weapon counts again, so its damage of 43 must have travelled in
    // the snapshot beside the torch.
    copy.DropWeapon();
    EXPECT_FALSE(copy.HasTorch());
    EXPECT_EQ(copy.MainWeapon()->GetDamage(), 43);
}

TEST_F(SnapshotTest, AFailedSpawnLeavesNothingBehind) {
    CharacterRespawnData data = Hero.ToRespawnData();
    data.ViewType = static_cast<CharacterViewType>(999); // doesn't exist
    EXPECT_THROW(SpawnCopy(data), base::Exception);
    // Hero and Enemy are the two that remain. The step at the end has no expectation: it passes if
    // nothing is thrown.
    EXPECT_EQ(Field.Battle().CharacterManager->Objects.Count(), 2);
    EXPECT_EQ(Field.Battle().TargetController->Targets.Count(), 2);
    Field.Run(Fight::Step);
}

/// The data comes from another program: whatever it contains, the worst that may happen is its rejection.
TEST_F(SnapshotTest, DamagedDataDoesNoHarm) {
    Hero.SetTarget(base::Ref<ITarget>(&Enemy));
    Field.Run(0.1f);
    Hero.StateController().SetState(CharacterAction::Attack1, true);
    Field.Run(0.3f);
    const base::Bytes whole = Serialize(Hero.ToRespawnData());
    int accepted = 0;
    for (size_t at = 0; at < whole.size(); ++at)
        for (const uint8_t value : {0x01, 0x7F, 0xFF}) {
            base::Bytes damaged = whole;
            damaged[at] = value;
            // Counted before the spawn, so that the loop below also removes a character whose
            // spawn or simulation failed halfway.
            const int32_t characterCount = Field.Battle().CharacterManager->Objects.Count();
            try {
                CharacterHuman& copy = SpawnCopy(Deserialize(damaged));
                // A bad value may show only when it is used, so an accepted copy is simulated and
                // saved again.
                Field.Run(2 * Fight::Step);
                copy.ToRespawnData();
                accepted++;
            } catch (const base::Exception&) {
            }
            while (Field.Battle().CharacterManager->Objects.Count() > characterCount)
                Field.Battle().CharacterManager->DeregisterImmediate(*Field.Battle().CharacterManager->Objects.Last());
        }
    // If each damaged snapshot were rejected, the simulation above would have checked nothing.
    EXPECT_GT(accepted, 0);
}

}
