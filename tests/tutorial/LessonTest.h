#pragma once

#include "base/File.h"
#include "base/RecordJson.h"
#include "client/village/PlayersVillage.h"
#include "engine/resources/AssetLibrary.h"
#include "tutorial/GuidedPlayerTest.h"
#include "tutorial/steps/TutorialManager.h"
#include "village/session/TutorialController.h"

/// A new player who uses the complete program, with lessons that the test provides.
struct LessonTest : GuidedPlayerTest {
    using GuidedPlayerTest::GuidedPlayerTest;
    /// Adds a tutorial screen. `playerFields` are fields of its TutorialScreenPlayer, and begin with a comma.
    static void AddScreen(int number, const std::string& playerFields, const std::string& steps,
                          int package = TutorialController::FirstTutorialPackageID) {
        AddTemplate(number, package,
                    R"({ "name": "screen", "components": [{ "type": "TutorialScreenPlayer")" + playerFields +
                        R"( }], "children": [)" + steps + "] }");
    }
    /// Adds the game's own screens of a package.
    static void AddScreensOf(int package) {
        for (int number = 1;; ++number) {
            const std::string file =
                base::Format("content/resources/templates/tutorial/tutorial_screen_{0}_{1}.json", package, number);
            if (!std::filesystem::exists(file)) return;
            AddTemplate(number, package, base::ReadTextFile(file));
        }
    }
    static void AddTemplate(int number, int package, const std::string& text) {
        engine::AssetLibrary::Current().Resources->Add("templates/lessons_of_test/" + std::to_string(package) + "_" +
                                                           std::to_string(number) + ".json",
                                                       [text] { return base::Bytes(text.begin(), text.end()); });
    }
    /// Waits until the game has created its TutorialManager, and replaces the game's lessons with those of the test.
    void WaitForTutorial() {
        RestoreServerKey(); // the game replaces the servers' key when it starts
        RunUntil([] { return TutorialManager::Inited(); });
        base::Populate(GetTutorialManager(), R"({ "m_templatePathPrefix": "templates/lessons_of_test/" })");
    }
    void EnterVillage() {
        WaitForTutorial();
        WaitForVillage();
    }
    void RestartGame() {
        CloseGame();
        EnterVillage();
    }
    static TutorialManager& GetTutorialManager() { return TutorialManager::Instance(); }
    static bool IsPlaying() {
        return TutorialManager::Inited() && GetTutorialManager().CurrentScreen() &&
               GetTutorialManager().CurrentScreen()->IsPlaying();
    }
    /// Returns the next screen of the first package, or -1 after the last one.
    static int32_t GetNextScreen() {
        return PlayerTutorial().TutorialData()[TutorialController::FirstTutorialPackageID].CurrentScreenID;
    }
};
