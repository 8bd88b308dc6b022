/*
 * Runs a newcomer through lessons that a test writes itself. A temporary content folder is
 * prepared first and handed to the player's servers, and screens are registered as resources under
 * a path prefix of their own. The tutorial manager is pointed to that prefix as soon as it exists,
 * before the player goes on to the village.
 */
#pragma once

#include "TempFolder.h"
#include "base/File.h"
#include "base/RecordJson.h"
#include "engine/resources/AssetLibrary.h"
#include "tutorial/LedPlayer.h"
#include "tutorial/steps/TutorialManager.h"
#include "village/session/TutorialController.h"

#include <fstream>
#include <regex>

/// Content whose servers send newcomers into the first lesson.
struct LessonContent : TempFolder {
    LessonContent() {
        namespace fs = std::filesystem;
        // The link needs an absolute target, since a relative one would be resolved from the
        // folder that contains the link. The server folder is copied instead, because a file in it
        // is changed below.
        fs::create_directory_symlink(fs::absolute("content/balance"), fs::path(Path) / "balance");
        fs::copy("content/server", fs::path(Path) / "server", fs::copy_options::recursive);
        const std::string file = *this / "server/newcomer/tutorial.json";
        const std::string text = base::ReadTextFile(file);
        // $01 is the first group and the last 1 is plain text, so -1 becomes 1. $11 would mean
        // group 11.
        std::ofstream(file) << std::regex_replace(text, std::regex("(\"PackageID\": 19, \"CurrentScreenID\": )-1"),
                                                  "$011");
    }
};

/// A new player on the real program, whose lessons are those of the test.
struct LessonTest : LessonContent, LedPlayer {
    // LessonContent is the first base, so Path exists before LedPlayer receives it.
    explicit LessonTest(Device device = Device::Touch) : LedPlayer(device, Path) {}
    /// Fields of its TutorialScreenPlayer begin with a comma.
    static void AddScreen(int number, const std::string& player, const std::string& steps) {
        const std::string text = R"({ "name": "screen", "components": [{ "type": "TutorialScreenPlayer")" + player +
                                 R"( }], "children": [)" + steps + "] }";
        engine::AssetLibrary::Current().Resources->Add("templates/lessons_of_test/19_" + std::to_string(number) +
                                                           ".json",
                                                       [text] { return base::Bytes(text.begin(), text.end()); });
    }
    /// As far as his first screen.
    void Enter() {
        LetHimIn();
        RunUntil([] { return TutorialManager::Inited(); });
        base::Populate(Tutorial(), R"({ "m_templatePathPrefix": "templates/lessons_of_test/" })");
    }
    void GoHome() {
        Enter();
        Come();
    }
    void StartAnew() {
        End();
        GoHome();
    }
    static TutorialManager& Tutorial() { return TutorialManager::Instance(); }
    static bool IsPlaying() {
        return TutorialManager::Inited() && Tutorial().CurrentScreen() && Tutorial().CurrentScreen()->IsPlaying();
    }
    static int32_t NextScreen() {
        return VillageSessionClient::Current()->TutorialController->TutorialData()[19].CurrentScreenID;
    }
};
