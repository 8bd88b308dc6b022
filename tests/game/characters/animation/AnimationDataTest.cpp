/*
 * Checks that animation data survives the way from XML text through binary files to the objects in
 * memory, and that lookups in it give the right results. AnimationSystemData adds a small
 * animation system to the temporary content, saves it in binary form and lets the tests load it
 * through CharacterLocomotionManager. That manager caches what it loads, so a test that changes
 * the file must free the instance before it can see the change. The last two tests do without the
 * temporary folder: one builds its gore groups in code, the other reads the game's content files.
 */
#include "AnimationData.h"

#include <gmock/gmock.h>

namespace {

using Combos = CharacterComboControllerDesc;
using testing::ElementsAre, testing::FloatEq, testing::Pair;

// The fixture puts "mrk_" in front of the names, which is why the lookups by name further down
// contain it. The number at the end of a transit marker tells which start and end belong together.
TEST_F(AnimationData, TheNameOfAMarkerDefinesItsKind) {
    const AnimMarkers markers =
        ReadMarkers("transit_start_0 0.2, transit_end_0 0.6, transit_start_1 0.7, start_0 0, "
                    "start_1 0.3, from_transit_0 0.4, footstep_0 0.5, breath_0 0.1, attach 0.46");
    ASSERT_EQ(markers.GetTransits().size(), 2u);
    EXPECT_FLOAT_EQ(markers.GetTransits()[0].m_startTime, 0.2f);
    EXPECT_FLOAT_EQ(markers.GetTransits()[0].m_endTime, 0.6f);
    // The second transit has a start but no end marker, and -1 stands for the missing end.
    EXPECT_EQ(markers.GetTransits()[1].m_endTime, -1);
    EXPECT_THAT(markers.GetStartPoints(), ElementsAre(FloatEq(0), FloatEq(0.3f)));
    EXPECT_THAT(markers.GetFromTransitPoints(), ElementsAre(FloatEq(0.4f)));
    EXPECT_THAT(markers.GetSteps(), ElementsAre(FloatEq(0.5f)));
    EXPECT_FLOAT_EQ(markers.GetMarkerFrame("mrk_attach"), 0.46f);
    // A caller who passes a default gets it without a warning. Without a default, the result is -1
    // and a warning is logged.
    EXPECT_EQ(markers.GetMarkerFrame("mrk_gold_drop", 0.5f), 0.5f);
    EXPECT_TRUE(Log.Events().empty());
    EXPECT_EQ(markers.GetMarkerFrame("mrk_gold_drop"), -1);
    EXPECT_EQ(Log.Events().size(), 1u);

    // Each text is broken in one way: an end without its start, a number that isn't one, and a
    // sync point without a number.
    EXPECT_THROW(ReadMarkers("transit_end_0 0.6"), base::IndexOutOfRangeException);
    EXPECT_THROW(ReadMarkers("start_x 0.6"), base::FormatException);
    EXPECT_THROW(ReadMarkers("sync_step 0.6"), base::IndexOutOfRangeException);
}

TEST_F(AnimationData, SyncPointsGoInCycles) {
    // The numbers 0 and 1 appear twice, so the stream has two phases of two points. Global IDs
    // count on through the phases: 0 at 0.1, 1 at 0.4, 2 at 0.6 and 3 at 0.9.
    const AnimMarkers markers = ReadMarkers("sync_step_0 0.1, sync_step_1 0.4, sync_step_0 0.6, sync_step_1 0.9");
    const int32_t stream = markers.GetSyncStreamIDByName("step");
    EXPECT_EQ(markers.GetSyncStreams()[stream].m_numPhases, 2);
    EXPECT_EQ(markers.GetNumSyncPointsInPhase(stream), 2);
    // The animation is treated as a loop: before the first point, the previous one is the last, 3,
    // and after the last point, the next one is 0.
    EXPECT_EQ(markers.GetPrevSyncPointGlobalID(stream, 0.05f), 3);
    EXPECT_EQ(markers.GetPrevSyncPointGlobalID(stream, 0.5f), 1);
    EXPECT_EQ(markers.GetPrevSyncPointGlobalID(stream, 0.95f), 3);
    EXPECT_EQ(markers.GetNextSyncPointGlobalID(stream, 0.5f), 2);
    EXPECT_EQ(markers.GetNextSyncPointGlobalID(stream, 0.95f), 0);
}

// Walk gets the ID 0 and Stand the ID 1, following their order here. There is no relation from
// Walk to itself and the transit has no damper for its end, so both fall back on the default of
// 0.2.
constexpr const char* TwoTasks = R"(
    <AnimationSystem>
        <DefaultCurveDamper><SwitchingTime Value="0.2"/></DefaultCurveDamper>
        <Layers><Layer Name="General">
            <Tasks>
                <Task Name="Walk" type="Looped" LoadingPolicy="Auto"><Params><CanBreak Value="true"/></Params>
                    <Groups><Group Name="Moves"/></Groups><Animations><Animation path="first"/></Animations></Task>
                <Task Name="Stand" type="Single" LoadingPolicy="Manual"><Params><CanBreak Value="false"/></Params>
                    <Groups><Group Name="Stands"/></Groups>
                    <Animations><Animation path="second"/><Animation path="not_used"/></Animations></Task>
            </Tasks>
            <InitTask Name="Stand"/>
            <Relations>
                <Relation From="Walk" To="Stand" type="Transit" Zone="0" Point="1" TransitStart="0" path="between">
                    <Params><CanBreak Value="false"/></Params>
                    <CurveDamperBegin><SwitchingTime Value="0.1"/></CurveDamperBegin>
                </Relation>
                <Relation From="Stand" To="Walk" type="Blend" Sync="true" StartPoint="2">
                    <CurveDamper><SwitchingTime Value="0.3"/></CurveDamper>
                </Relation>
            </Relations>
        </Layer></Layers>
    </AnimationSystem>)";

struct AnimationSystemData : AnimationData {
    AnimationSystemData() {
        WriteAnimations("start_0 0, start_1 0.5, start_2 0.7, transit_start_0 0.2, transit_end_0 0.4",
                        "from_transit_0 0, from_transit_1 0.5");
        Write("swordsman/animation_system.xml", TwoTasks);
        // This object just writes the binary file. The tests get theirs from the manager, which
        // reads that file, so they see what the format keeps and what it loses.
        const auto source = base::Make<CharacterLocomotionDesc>();
        source->InitFromXML(CharacterViewType::Swordsman);
        source->SaveAsBin();
    }
};

TEST_F(AnimationSystemData, IsRestoredFromItsBinaryFile) {
    const CharacterLocomotionDesc& system =
        CharacterLocomotionManager::Instance().GetLocomotionDesc(CharacterViewType::Swordsman);
    EXPECT_EQ(system.GetInitTask().m_name, "Stand");
    const CharacterTaskDesc& stand = *system.GetTasks()[1];
    EXPECT_FALSE(stand.m_canBreak);
    EXPECT_EQ(stand.m_loadingPolicy, CharacterTaskDesc::LoadingPolicy::Manual);
    // The arrows are parallel to the task's animations. The first one, "second", got its arrow
    // from WriteAnimations.
    EXPECT_TRUE(stand.m_arrows[0]);
    EXPECT_FALSE(stand.m_arrows[1]); // the animation "not_used" has no movement

    const MatrixRelation& relations = system.GetMatrixRelation();
    EXPECT_EQ(relations.GetRelation(0, 0).GetBlend().m_damper, 0.2f);
    const TaskRelation::Blend& blend = relations.GetRelation(1, 0).GetBlend();
    EXPECT_EQ(blend.m_damper, 0.3f);
    EXPECT_TRUE(blend.m_sync);
    EXPECT_EQ(blend.m_startPoint, 1); // not 2: the binary file only says whether there is a start point

    const CharacterTaskTransitDesc& transit = *system.GetTransitTasks()[0];
    EXPECT_EQ(transit.m_name, "Transit 0: \"Walk\"->\"Stand\"");
    EXPECT_EQ(transit.m_id, 3);      // the number of tasks, 2, plus their IDs, 0 and 1
    EXPECT_TRUE(transit.m_canBreak); // the binary file doesn't contain this
    // The blend into the transit has its own time, from CurveDamperBegin.
    EXPECT_EQ(relations.GetDamper(0, transit.m_id), 0.1f);
    EXPECT_EQ(relations.GetDamper(transit.m_id, 1), 0.2f);

    EXPECT_EQ(system.GetTaskIDByName("Fly"), -1);
    // The one warning comes from the unknown name above, so loading must not have logged any.
    EXPECT_EQ(Log.Events().size(), 1u);
}

TEST_F(AnimationSystemData, IsRefusedWhenItIsDamaged) {
    const std::string path = Folder / "characters/swordsman/animation_system.bytes";
    const base::Bytes whole = base::ReadFile(path);
    const auto load = [] { CharacterLocomotionManager::Instance().GetLocomotionDesc(CharacterViewType::Swordsman); };
    // Cuts the file at each possible length, from empty to one byte short. A failed load must not
    // stay cached, or the next length would not be read at all.
    for (size_t size = 0; size < whole.size(); ++size) {
        base::WriteFile(path, base::ByteView(whole).first(size));
        EXPECT_THROW(load(), base::Exception) << size;
    }
    for (size_t at = 0; at < whole.size(); ++at) { // whatever the data says, no index may leave the lists
        base::Bytes damaged = whole;
        damaged[at] = 0xFF;
        base::WriteFile(path, damaged);
        // Some damaged bytes can go unnoticed and others are refused, and both outcomes are
        // accepted. An exception of another type would escape and fail the test.
        try {
            load();
        } catch (const base::Exception&) {
        }
        // A load that succeeded is cached, so without this the following damaged files would not
        // be read.
        CharacterLocomotionManager::FreeInstance();
    }
}

// A group is suitable if the value reaches its minimum, and the search stops at the first such
// group. The value 6 selects "head" with its minimum of 5; a roll of 50 is above its chance of 30,
// so the result is null and "arm" is not tried. A roll equal to the chance still succeeds. The
// value 3 is too low for "head" and moves on to "arm".
TEST(DeadGore, ComesFromTheFirstSuitableGroup) {
    const Combos::DeadGore gore{{{.m_goreName = "head", .m_minValue = 5, .m_goreChance = 30},
                                 {.m_goreName = "arm", .m_minValue = 0, .m_goreChance = 100}}};
    EXPECT_EQ(gore.FindGoreGroup(6, 50), nullptr); // "head" is suitable, but its chance is too low
    EXPECT_EQ(gore.FindGoreGroup(6, 30)->m_goreName, "head");
    EXPECT_EQ(gore.FindGoreGroup(3, 50)->m_goreName, "arm");
}

TEST(PunchToHit, GivesEachHitItsReaction) {
    // The default folders are relative paths, so the test has to run in the directory that
    // contains them.
    const CharacterContent files;
    // Different character types on purpose: all humans react like the swordsman.
    PunchToHitInfo& reactions = CharacterLocomotionManager::Instance().GetPunchToHitInfo(CharacterViewType::Lancelot01);
    const auto& tasks = CharacterLocomotionManager::Instance().GetLocomotionDesc(CharacterViewType::Berserk).GetTasks();
    const auto reactionTo = [&](PunchType type, PunchToHitInfo::Side side, bool blocked, PunchInfoFlags flags = {}) {
        PunchInfo punch;
        punch.m_type = type;
        punch.m_beBlocked = blocked;
        punch.m_punchInfoFlags = flags;
        // The reaction is an index into the task list. It comes from one character type and is
        // used on the list of another, so the hit tasks must have the same indexes in both.
        return tasks[reactions.GetTaskToExec(side, punch)]->m_name;
    };
    EXPECT_EQ(reactionTo(PunchType::Default, PunchToHitInfo::Left, false), "HIT Left");
    EXPECT_EQ(reactionTo(PunchType::Default, PunchToHitInfo::Left, true), "HIT Block");
    // The flag makes a blocked hit cause the same reaction as an unblocked one.
    EXPECT_EQ(reactionTo(PunchType::Default, PunchToHitInfo::Left, true, PunchInfoFlags::ReplaceBlockingReaction),
              "HIT Left");
    EXPECT_EQ(reactionTo(PunchType::NotLockable, PunchToHitInfo::Back, false), "HIT Drop");
    EXPECT_EQ(reactionTo(PunchType::Number, PunchToHitInfo::Back, false), "HIT Back"); // no type: like Default

    const int32_t block = CharacterLocomotionManager::Instance()
                              .GetLocomotionDesc(CharacterViewType::Swordsman)
                              .GetTaskIDByName("HIT Block");
    // The task for blocked hits belongs to both lists, so a lookup among the hit tasks finds it
    // too.
    EXPECT_TRUE(reactions.GetHitTasks().contains(block) && reactions.GetHitBlockTasks().contains(block));
}

}
