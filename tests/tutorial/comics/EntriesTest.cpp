/*
 * Checks how entries for comic episodes react to clicks and locks, and what the message boards
 * about stories show. The fixture builds a small screen of three entries from a design held in
 * memory and gives each entry its role by the name of its object. The tests call OnClick directly,
 * then look at the open container, the type of the board or the active texts on it. The locks
 * follow the village's opened episodes, which a test changes and then announces through
 * EventCharactersChanged.
 */
#include "app/texts/StringExt.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/VillageSessionTest.h"
#include "engine/resources/AssetLibrary.h"
#include "game/balance/BalanceManager.h"
#include "tutorial/comics/ComicsBoards.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/comics/ComicsEpisodeScrollItem.h"
#include "tutorial/steps/TutorialAction.h"
#include "village/heroes/Arsenal.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

/// Entries for episode 1, which the player has unlocked, for episode 3, which is still locked, and for all episodes.
struct ComicsEntriesTest : VillageSessionTest {
    ComicsEntriesTest() {
        // Filled before the entries get their numbers. A test that changes this list later raises
        // EventCharactersChanged before it looks at the locks again.
        Village().OpenedComicEpisodes = {1};
        engine::AssetLibrary::Current().Resources->Add("entries.json", [] {
            return base::ToBytes(base::AsBytes(R"({ "components": [{ "type": "Panel" }], "children": [
                { "name": "1", "template": "templates/ui/comics/entry" },
                { "name": "3", "template": "templates/ui/comics/entry" },
                { "name": "all", "template": "templates/ui/comics/entry" }] })"));
        });
        Screen = engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("entries")).Get<Panel>();
        Screen->Init(UIManager::Instance().UICamera());
        FindEntry("1").SetEpisodeNumber(1);
        FindEntry("3").SetEpisodeNumber(3);
        FindEntry("all").SetAsAllCharactersBundle();
    }
    ~ComicsEntriesTest() override {
        // Closed before the two singletons are freed, in case a test ended with a story still
        // open. Freeing them keeps their state out of the next test.
        ComicsContainer::Close();
        Screen->DeInit();
        ComicsManager::FreeInstance();
        ComicsPlayStateController::FreeInstance();
    }
    ComicsEpisodeScrollItem& FindEntry(const char* name) const {
        return *Screen->GetObject().Find(name)->Get<ComicsEpisodeScrollItem>();
    }
    static bool IsLocked(const ComicsEpisodeScrollItem& entry) { return entry.GetObject().Find("lock")->IsActive(); }
    /// Returns the visible parts of a board, such as "message more cost".
    static std::string GetVisibleParts(const ZRMessageBoardPanel& board) {
        std::string parts;
        // Looks at direct children and keeps their order, so the strings that the tests expect
        // depend on the order in the board's design. If "message" and "cost" are active and "more"
        // between them is not, the result is "message cost".
        const engine::SceneObject& texts = *board.GetObject().Find("window/content/texts");
        for (int32_t i = 0; i < texts.ChildCount(); ++i)
            if (texts.Child(i).IsActive()) parts += (parts.empty() ? "" : " ") + texts.Child(i).Name();
        return parts;
    }

    engine::Handle<Panel> Screen;
};

TEST_F(ComicsEntriesTest, AnUnlockedEpisodeIsPlayed) {
    EXPECT_FALSE(IsLocked(FindEntry("1")));
    for (const char* entry : {"1", "all"}) { // the entry for all episodes is never locked
        FindEntry(entry).OnClick();
        EXPECT_TRUE(ComicsContainer::Current()) << entry;
        ComicsContainer::Close();
        StepUntil([] { return IsInputFree(); });
    }
}

TEST_F(ComicsEntriesTest, ALockedEpisodeIsNotPlayed) {
    ComicsEpisodeScrollItem& locked = FindEntry("3");
    EXPECT_TRUE(IsLocked(locked));
    Village().Arsenal().EventCharactersChanged.SafeInvoke(Village().Arsenal().Characters()); // updates the entries
    EXPECT_TRUE(IsLocked(locked));
    locked.OnClick();
    WaitForBoard();
    EXPECT_FALSE(ComicsContainer::Current());
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ComicsEpisodeNotAvailable);
    Hide();
    Village().OpenedComicEpisodes = {1, 3};
    Village().Arsenal().EventCharactersChanged.SafeInvoke(Village().Arsenal().Characters());
    EXPECT_FALSE(IsLocked(locked));
}

TEST_F(ComicsEntriesTest, ABoardShowsWhatAStoryCosts) {
    const auto parts = [this](ComicsBundleType bundle) {
        // The parts are read before the board is hidden, and hiding it lets the next bundle start
        // without a board.
        const std::string shown = GetVisibleParts(
            ShowBoard(UIMessageBoardType::ComicsEpisodeNotAvailable, {bundle, 500, "the saga", "the hero"}));
        Hide();
        return shown;
    };
    EXPECT_EQ(parts(ComicsBundleType::Gunnar), "message more cost");
    EXPECT_EQ(parts(ComicsBundleType::AllCharacters), "message cost discount");
}

TEST_F(ComicsEntriesTest, AnUnlockedSagaHasNoPrice) {
    EXPECT_EQ(GetVisibleParts(ShowBoard(UIMessageBoardType::AllCharacterEpisodesOpened, {ComicsBundleType::Rurik, 0})),
              "message");
}

TEST_F(ComicsEntriesTest, ABoardShowsTheResultOfADownload) {
    auto& comics = ComicsManager::Instance();
    for (const bool hasFailed : {false, true}) {
        const auto& board = ShowBoard(UIMessageBoardType::DownloadStory, {ComicsInfoParsingItem()});
        EXPECT_EQ(GetVisibleParts(board), "message bar state");
        // A failed download raises both events, the failure first. The board must therefore
        // remember the failure when the finish arrives, or the second round would show
        // lbl_download_completed.
        if (hasFailed) comics.EventFragmentLoadFailed.SafeInvoke("No network");
        comics.EventDownloadFinished.SafeInvoke();
        EXPECT_EQ(GetVisibleParts(board), "message");
        EXPECT_EQ(board.Message(),
                  StringExt::Translate(hasFailed ? "MessageBoard_CannotDownloadStory" : "lbl_download_completed"));
        Hide();
    }
}

/// The player gets one of two rewards for the lesson's task. Only the first contains an episode.
TEST_F(ComicsEntriesTest, TheLessonAboutStoriesIsOnlyForPlayersWhoGetAnEpisode) {
    constexpr int32_t Package = 5, Task = 1267;
    auto& balance = ZR_Core::Managers::BalanceManager::Instance();
    // The balance is a singleton that this fixture doesn't free, so the original record is kept
    // here and put back at the end of the test.
    const auto originalPackage = balance.TutorialPackageDescs[Package];
    auto package = *originalPackage;
    package.RequiredTask = Task;
    balance.TutorialPackageDescs[Package] = ZR_Core::MakeRecord(package);
    Session->TutorialController->PlayTutorialPackage(Package);
    engine::AssetLibrary::Current().Resources->Add("lesson.json", [] {
        return base::ToBytes(base::AsBytes(R"({ "components": [{ "type": "ComicsRewardTutorialAction" }] })"));
    });
    const auto& lesson =
        *engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("lesson")).Get<TutorialAction>();
    // The same lesson object is asked three times: without the task it counts as finished, with
    // reward index 0 it doesn't, and with index 1 it does again. The answer must therefore be
    // worked out at each call and not be remembered.
    EXPECT_TRUE(lesson.IsScreenFinished()) << "the player doesn't have that task";
    auto& tasks = *Session->TaskController;
    auto progress = tasks.CreateProgress(*balance.GetTaskDescByID(Task), /*premium*/ false);
    progress.WeightRewardIndex = 0;
    tasks.CreateTask(progress);
    EXPECT_FALSE(lesson.IsScreenFinished());
    tasks.GetTaskByID(Task)->Progress.WeightRewardIndex = 1;
    EXPECT_TRUE(lesson.IsScreenFinished());
    balance.TutorialPackageDescs[Package] = originalPackage;
}

}
