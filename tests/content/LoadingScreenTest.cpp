/*
 * Shows the loading screen in a headless app and compares the texts of all labels in the scene
 * with what the destination, the battle mode and the arena call for. The fixture registers itself
 * as the download service before it creates the screen, so a test can play a download by invoking
 * the fixture's own events. Each test sets the state through Show, which also returns the texts,
 * or reads them again after an event. Hiding the screen between two calls is what brings new
 * advice.
 */
#include "app/loading/LoadingScreen.h"

#include "TempFolder.h"
#include "app/AsyncHeadless.h"
#include "app/loading/IUpdateDownload.h"
#include "app/texts/TextManager.h"
#include "engine/device/DeviceStore.h"
#include "game/data/kinds/Arenas.h"
#include "screens/LayoutFaultFinder.h"
#include "ui/texts/ZRText.h"

#include <gmock/gmock.h>

namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;
using ViewType = LoadingScreen::ViewType;

struct LoadingScreenContentTest : AsyncHeadless, IUpdateDownload {
    LoadingScreenContentTest() {
        // The screen reacts to events of this object, so the object is registered before the
        // screen is created. The destructor goes the other way round: the screen is disposed of
        // while its download service is still registered.
        BX::Core::SingletonManual<IUpdateDownload>::SetInstance(this);
        Await(LoadingScreen::CreateInstanceAsync());
    }
    ~LoadingScreenContentTest() override {
        Await(LoadingScreen::DisposeInstanceAsync());
        BX::Core::SingletonManual<IUpdateDownload>::SetInstance(nullptr);
        // This runs after every test of the fixture, so errors that are logged while the screen is
        // disposed of count too.
        EXPECT_THAT(Errors, testing::IsEmpty());
    }
    /// Shows the loading screen and returns its texts.
    std::string Show(ViewType type, BattleMode mode = {}, ArenaType arena = ArenaType::Nemeton) {
        LoadingScreen& screen = LoadingScreen::Instance();
        screen.CurrentViewType = type;
        screen.CurrentBattleMode = mode;
        screen.CurrentArena = arena;
        screen.ShowLoadingScreenView();
        return ReadShownTexts();
    }
    static std::string ReadShownTexts() {
        std::string texts;
        for (const auto& label : engine::Scene::FindAll<ZRText>()) texts += label->Text() + "\n";
        return texts;
    }

    // Must stay above Settings, which takes its path: members are initialised in the order of
    // their declaration and destroyed in reverse.
    const TempFolder Folder;
    engine::DeviceStore Settings{Folder.Path};
};

TEST_F(LoadingScreenContentTest, ShowsTheDestination) {
    const std::string battle = Show(ViewType::Battle, BattleMode::Rating);
    EXPECT_THAT(battle, AllOf(HasSubstr("Nemeton\n"), HasSubstr("No ship burns here"), HasSubstr("Rated battle")));
    EXPECT_EQ(Show(ViewType::Battle, BattleMode::Rating), battle)
        << "the advice stays the same until the screen is hidden";
    LoadingScreen::Instance().HideLoadingScreenView();
    // The arguments are the same as before, so only new advice can make the texts differ.
    EXPECT_NE(Show(ViewType::Battle, BattleMode::Rating), battle);
    EXPECT_THAT(Show(ViewType::TutorialFirstBattle), Not(HasSubstr("Nemeton\n")));
    // ReadShownTexts ends each label with a line break. So "battle\n" finds only a label that ends
    // with this word, such as "Rated battle", and advice may still mention a battle in the middle
    // of a sentence.
    EXPECT_THAT(Show(ViewType::Village), AllOf(HasSubstr("Loading the village"), Not(HasSubstr("battle\n"))));
}

TEST_F(LoadingScreenContentTest, ShowsTheProgressOfADownload) {
    Show(ViewType::Village);
    EventUpdateDownloadStarted.SafeInvoke();
    EventUpdateDownloadProgressChanged.SafeInvoke(0.5f);
    EXPECT_THAT(ReadShownTexts(), AllOf(HasSubstr("50.00 %"), HasSubstr("Fetching"), Not(HasSubstr("Loading"))));
    // The download ends with an error text here. The percentage must vanish and the usual text
    // return in this case too.
    EventUpdateDownloadFinished.SafeInvoke("no connection");
    EXPECT_THAT(ReadShownTexts(), AllOf(Not(HasSubstr("%")), HasSubstr("Loading")));
}

TEST_F(LoadingScreenContentTest, FitsAllDisplays) {
    for (const std::string language : {"english", "russian"}) {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(language);
        for (const ViewType type : base::EnumValues<ViewType>())
            for (const ArenaType arena : base::EnumValues<ArenaType>()) {
                LoadingScreen::Instance().HideLoadingScreenView();
                Show(type, /*mode*/ {}, arena);
                EXPECT_THAT(LayoutFaultFinder::FindOnAllDisplays([this] { App->Step(0.02); }), testing::IsEmpty())
                    << base::EnumText(type) << ", " << base::EnumText(arena);
            }
    }
}

TEST_F(LoadingScreenContentTest, HasTextsForEachDestinationInEachLanguage) {
    for (const std::string language : {"english", "russian"}) {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(language);
        for (const ViewType type : base::EnumValues<ViewType>())
            for (const ArenaType arena : base::EnumValues<ArenaType>())
                for (int i = 0; i < 30; i++) { // each time with other advice
                    LoadingScreen::Instance().HideLoadingScreenView();
                    const std::string texts = Show(type, /*mode*/ {}, arena);
                    // ASSERT ends the test at the first missing text, which would otherwise be
                    // reported again in many of the 30 rounds.
                    ASSERT_THAT(texts, Not(HasSubstr(">"))) << "a text is missing"; // it is shown as ">its_key<"
                }
    }
}

}
