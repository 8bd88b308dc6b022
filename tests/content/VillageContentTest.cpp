/*
 * Loads village templates and clips under the names that the running game builds, so a gap in the
 * resources shows up in a test run. The first two tests walk through enums, gather the names that
 * fail in one list and compare it with an empty list at the end, so a single run reports the gaps
 * together. The third test looks at the event inside one clip.
 */
#include "app/texts/StringUtils.h"
#include "base/Text.h"
#include "client/presentation/village/VillageBuildingExtentions.h"
#include "client/presentation/village/VillageBuildingInteriorRenderer.h"
#include "engine/Headless.h"
#include "engine/resources/Resources.h"
#include "screens/village/VillageBuildingBehaviour.h"

namespace {

using engine::Resources;
using testing::IsEmpty;
using Models = VillageBuildingExtentions;

/// Checks resources of the village, mostly those whose names the game generates for upgraded buildings and hired
/// heroes.
struct VillageContentTest : engine::Headless {
    /// True if the template exists and has this component.
    template <class T> static bool HasTemplateWith(const std::string& path) {
        // A failed load ends the expression here, so Get is not called on a missing template.
        const auto found = Resources::Load<engine::SceneObject>(path);
        return found && found->Get<T>();
    }
    // The test framework builds a new fixture for each test, so the list starts empty.
    std::vector<std::string> Missing;
};

TEST_F(VillageContentTest, EachBuildingHasAModelForEachLevelAndAnInterior) {
    for (const VillageBuildingType type : base::EnumValues<VillageBuildingType>()) {
        // A type skipped here is excused from both the exterior and the interior check.
        if (type == VillageBuildingType::Undefined || Models::IsModelDisabled(type)) continue;
        // Both ends count: level 0 is checked too, which makes 11 names per building.
        for (int32_t level = 0; level <= 10; ++level) {
            const std::string name = Models::ToTemplateNameWithGen(type, level);
            if (!HasTemplateWith<VillageBuildingBehaviour>(Models::ExteriorTemplatesFolderPath + name))
                Missing.push_back(name);
        }
        if (!HasTemplateWith<VillageBuildingInteriorRenderer>(Models::GetInteriorTemplatePath(type)))
            Missing.push_back(Models::GetInteriorTemplateName(type));
    }
    EXPECT_THAT(Missing, IsEmpty());
}

TEST_F(VillageContentTest, EachHeroHasAnimationsForTheVillage) {
    for (const CharacterType type : base::EnumValues<CharacterType>()) {
        const std::string name = base::ToLower(base::EnumText(type));
        const std::string prefix = ZR_Client::Utils::StringUtils::GetAnimationPrefix(CharacterViewType(type));
        const auto hero = Resources::Load<engine::SceneObject>("templates/characters/village/" + name);
        // Without a template or an Animation component this is null, and both clips are then
        // reported for the hero.
        const auto animation = hero ? hero->Get<engine::Animation>() : nullptr;
        for (const char* clip : {"_greathall_idle", "_menu_passive"}) {
            const auto state = animation ? animation->State(prefix + clip) : nullptr;
            // A clip that exists but doesn't loop is reported like a missing one.
            if (!state || state->Wrap != engine::WrapMode::Loop) Missing.push_back(name + clip);
        }
    }
    EXPECT_THAT(Missing, IsEmpty());
}

TEST_F(VillageContentTest, SparksFlyWhenASmithsHammerStrikes) {
    const auto clip = Resources::Load<engine::AnimationClip>("animation/village/characters/smith/sm_2_work");
    // Stops the test on a different count, because the next lines read the first event.
    ASSERT_EQ(clip->Events.Count(), 1);
    EXPECT_EQ(clip->Events[0].Operation, "PlayHammerSparksEffect");
    EXPECT_NEAR(clip->Events[0].Time, 0.62f, 0.001f);
}

}
