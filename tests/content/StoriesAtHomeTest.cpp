/*
 * Opens the village once per test, lets a player read stories in it, and checks that this leaves
 * nothing behind and loses nothing. One test compares a text snapshot of the shared screen state,
 * and the memory of loaded assets, before and after many readings. The other sends invitations
 * just before and during a story, and looks for them in the session once it is closed.
 */
#include "engine/assets/Asset.h"
#include "engine/audio/AudioSource.h"
#include "engine/scene/Scene.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "screens/FilledVillageTest.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/comics/StoryServer.h"

namespace {

/// A player reads stories in the village.
struct StoriesAtHomeTest : FilledVillageTest {
    StoriesAtHomeTest() {
        CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
        Open("templates/scripts/ui/panels/UIVillageFrontend/MainVillagePanel");
        RunFrames(20);
    }
    // Returns only once input is free again and 20 more frames have run, so a snapshot taken
    // afterwards doesn't catch the story while it is closing.
    void ReadEpisode(int32_t episode, int32_t frames) {
        UIManager::Instance().ShowComicsContainer();
        ComicsContainer::Current()->ShowComicsEpisode(episode, /*showAllComics*/ false);
        StepUntil([] { return IsInputFree() && ComicsContainer::Current()->CurrentPanel(); });
        RunFrames(frames);
        ComicsContainer::Close();
        StepUntil([] { return IsInputFree(); });
        RunFrames(20);
    }
    /// Describes what stories change while they are open: cameras, the header, the gamepad hints and the sounds.
    static std::string DescribeSharedState() {
        // Snapshots are compared as whole strings, so the order of the lines counts too.
        std::string state;
        for (const auto& camera : engine::Scene::FindAll<engine::Camera>())
            state += base::Format("{0} {1} {2}\n", camera->Name(), camera->IsOn(), camera->OrthographicSize);
        state +=
            base::Format("header {0}\n", UIManager::VillageHeader.Instance()->CurrentPanel()->GetObject().IsActive());
        const auto& help = UIManager::Instance().GamepadHelp()->GetObject();
        for (int32_t i = 0; i < help.ChildCount(); ++i)
            state += base::Format("help {0} {1}\n", help.Child(i).Name(), help.Child(i).IsActive());
        // Silent sources are skipped, so a sound that a story leaves playing shows up as an extra
        // line.
        for (const auto& sound : engine::Scene::FindAll<engine::AudioSource>())
            if (sound->IsPlaying()) state += "sound " + sound->Clip->Name() + "\n";
        return state;
    }
    /// Returns the memory of all loaded resources.
    static size_t GetLoadedMemory() {
        // Must come before the sum, or resources that nobody uses any more would count as well.
        engine::Resources::ReleaseUnused();
        size_t sum = 0;
        for (const auto& asset : engine::Resources::Loaded())
            if (const auto* loadedAsset = dynamic_cast<const engine::Asset*>(asset.Get()))
                sum += loadedAsset->MemorySize();
        return sum;
    }

    // Members are constructed before the constructor's body runs, so this exists when the village
    // opens.
    const StoryServer Server;
};

TEST_F(StoriesAtHomeTest, LeaveTheVillageAsItWas) {
    const std::string stateBefore = DescribeSharedState();
    size_t memory = 0;
    for (int32_t i = 0; i < 20; ++i) {
        // Episodes go 1, 2, 3, 4, 1 and so on, closed after varying numbers of frames: episode 1
        // after 0, 28, 6, 34 and 12.
        ReadEpisode(i % 4 + 1, /*frames*/ i * 7 % 50);
        EXPECT_EQ(DescribeSharedState(), stateBefore) << i;
        if (i == 3) memory = GetLoadedMemory(); // now each of the four episodes has been loaded once
    }
    // The 16 readings since then must not have added a single byte.
    EXPECT_EQ(GetLoadedMemory(), memory);
}

TEST_F(StoriesAtHomeTest, InvitationsWaitUntilTheStoryIsOver) {
    // Both invitations come from account 42, so only the group tells them apart.
    const auto invite = [this](int32_t group) {
        Host->SendToClient<ZR_MultiplayerCore::CmdInviteInBattleGroupSpecificAccountDesc>([=](auto& invitation) {
            invitation.InitiatorInviteAccountID = 42;
            invitation.BattleGroupID = group;
        });
        RunFrames(20);
    };
    invite(7);
    UIManager::Instance().ShowComicsContainer();
    ComicsContainer::Current()->ShowComicsEpisode(1, /*showAllComics*/ false);
    StepUntil([] { return IsInputFree() && ComicsContainer::Current()->CurrentPanel(); });
    invite(8);
    for (int frame = 0; frame < 2000; ++frame) { // 40 seconds
        Environment->Clock.Advance(std::chrono::milliseconds(20));
        RunFrames(1);
    }
    ComicsContainer::Close();
    StepUntil([] { return IsInputFree(); });
    for (const int32_t group : {7, 8})
        EXPECT_TRUE(Session->IsHaveInviteInBattleGroup(42, group)) << "declined without having been seen";
}

}
