/*
 * Plays comic episodes from a local server and checks the frames, pictures, sounds and messages
 * that a reader gets. The fixture gives four episodes invented panels and archives whose picture
 * sizes encode their place, so GetShownFrames can tell from a sprite alone which picture is shown.
 * Open and Press drive the container and wait until it is idle, and the tests compare the frames
 * that are visible then. Archives have to be written before Serve starts a server for them. The
 * destructor closes the container, frees the comics singletons and restores the table of episodes.
 */
#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "base/File.h"
#include "base/RecordJson.h"
#include "base/Zip.h"
#include "client/village/VillageSessionTest.h"
#include "engine/device/Screen.h"
#include "engine/resources/AssetLibrary.h"
#include "engine/routine/Time.h"
#include "game/balance/BalanceManager.h"
#include "tutorial/comics/ComicsBehaviour.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/comics/StoryServer.h"

#include <random>

#include <png.h>

namespace {

using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Property;

/// Episodes with two pages of two frames each, and a server that has their archives. Each picture has a unique size:
/// its height is the number of its episode, and its width is 12, for example, for the second frame of the first page.
struct StoriesTest : VillageSessionTest {
    StoriesTest() {
        using enum PremiumCharacterType; // the stories of these heroes haven't been drawn yet
        for (const auto& [number, hero] : {std::pair(1, Witch), {2, Witch}, {3, Brynhildr}, {4, Brynhildr}}) {
            auto episode = *Balance().CharacterEpisodes[number];
            episode.CharacterType = hero;
            Balance().CharacterEpisodes[number] = ZR_Core::MakeRecord(episode);
        }
        create_directories(Archives);
        int32_t number = 0;
        // The order matters, since the counter becomes the height of the pictures: comics_8_1 gets
        // 1 and comics_9_1 gets 3, the same as their episode numbers. std::string(episode, 8)
        // takes the first eight characters, so the panel of comics_8_1 is stored in the folder
        // comics_8.
        for (const char* episode : {"comics_8_1", "comics_8_2", "comics_9_1", "comics_9_2"}) {
            AddToResources("templates/scripts/ui/panels/ComicsContainer/" + std::string(episode, 8) + "/" + episode,
                           MakePanel(episode));
            base::WriteFile(Archives / episode, MakeArchive(++number));
        }
        Serve();
        Village().OpenedComicEpisodes = {1, 3};
    }
    ~StoriesTest() override {
        ComicsContainer::Close();
        ComicsManager::FreeInstance();
        ComicsPlayStateController::FreeInstance();
        Balance().CharacterEpisodes = DrawnEpisodes;
    }
    static ZR_Core::Managers::BalanceManager& Balance() { return ZR_Core::Managers::BalanceManager::Instance(); }

    /// Serves the current state of the archives.
    void Serve() { Serve(GameServers::ComicsSite(ServedFolder.Path)); }
    void Serve(GameServers::Gateway::Site site) {
        m_server.reset();
        m_server.emplace(std::move(site));
    }
    static void AddToResources(const std::string& path, const std::string& design) {
        // The lambda holds its own copy of the design, because the caller's string may be gone
        // when the resource is loaded.
        engine::AssetLibrary::Current().Resources->Add(path + ".json",
                                                       [design] { return base::ToBytes(base::AsBytes(design)); });
    }
    static base::Bytes MakeArchive(int32_t episode) {
        std::vector<base::PackedFile> files;
        // The tens are the page and the units the frame, so 21 is the first frame of page 2. For
        // episode 3, that picture is 21 wide and 3 high and needs 63 bytes of grey, one per pixel.
        for (const int32_t picture : {11, 12, 21, 22}) {
            png_image image{};
            image.version = PNG_IMAGE_VERSION;
            image.width = uint32_t(picture);
            image.height = uint32_t(episode);
            image.format = PNG_FORMAT_GRAY;
            const base::Bytes pixels(size_t(picture * episode), 180);
            base::Bytes file(1000);
            // On input, this is the room in the buffer; libpng then sets it to the number of bytes
            // written, and the resize cuts off the rest. The largest picture has only 22 by 4
            // pixels.
            png_alloc_size_t size = file.size();
            png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr);
            file.resize(size);
            files.push_back({std::to_string(picture) + ".png", file});
        }
        return base::WriteZip(files);
    }
    static std::string MakeFrame(const std::string& episode, const std::string& page, const std::string& frame) {
        // Doubled braces become single ones in the JSON, and the numbers are replaced by the
        // arguments. For comics_8_1, page 1 and frame 11, the sprite refers to the renderer at
        // @pages/1/11 and names picture 11 in the folder comics_8_1, which matches 11.png in the
        // archive.
        return base::Format(R"({{ "name": "{2}", "layer": "UI", "components": [
            {{ "type": "ComicsFrame", "m_showingTime": 0.1 }}, {{ "type": "SpriteRenderer", "Size": [8, 8] }},
            {{ "type": "ComicsSprite", "m_spriteRenderer": "@pages/{1}/{2}",
               "m_comicsSpriteContainer": {{ "m_spriteFolderName": "{0}", "m_spriteName": "{2}" }} }}] }})",
                            episode, page, frame);
    }
    static std::string MakePanel(const std::string& episode) {
        std::string pages;
        for (const std::string page : {"1", "2"})
            pages += base::Format(R"({{ "name": "{0}", "components": [
                {{ "type": "ComicsFrameContainer", "m_items": ["@pages/{0}/{0}1", "@pages/{0}/{0}2"] }}],
                "children": [ {1}, {2} ] }},)",
                                  page, MakeFrame(episode, page, page + "1"), MakeFrame(episode, page, page + "2"));
        return R"({ "template": "templates/ui/comics/episode", "children": [{ "name": "pages", "components": [
            { "type": "ComicsScreenContainer", "m_screens": ["@pages/1", "@pages/2"] }], "children": [ )" +
               pages + " ] }] }";
    }

    // Null means either that there is no container or that its current panel isn't a comics panel,
    // so callers that can run at such times have to check.
    static ComicsPanel* GetComicsPanel() {
        auto* const container = ComicsContainer::Current();
        return container ? dynamic_cast<ComicsPanel*>(container->CurrentPanel().Get()) : nullptr;
    }
    /// Returns the pictures of the visible frames: "1/11 1/12" are both on the first page of the first episode.
    static std::string GetShownFrames() {
        std::string shown;
        if (GetComicsPanel())
            for (const auto& picture : GetComicsPanel()->GetObject().GetAllInChildren<ComicsSprite>()) {
                const auto& sprite = picture->SpriteRenderer()->Sprite;
                EXPECT_TRUE(sprite) << picture->Name() << " is empty";
                if (!sprite) continue;
                // An object's name is the picture it should show, so a width of 12 on an object
                // named 11 reveals a wrong picture.
                EXPECT_EQ(std::to_string(sprite->Size.X), picture->Name());
                shown += (shown.empty() ? "" : " ") + base::Format("{0}/{1}", sprite->Size.Y, sprite->Size.X);
            }
        return shown;
    }
    static size_t CountPagesWithPictures() {
        // Hidden frames count too, as this is about pictures that are still held. The parent of a
        // frame is its page, and the set keeps two frames of one page from counting twice.
        std::set<const engine::SceneObject*> pages;
        if (GetComicsPanel())
            for (const auto& picture :
                 GetComicsPanel()->GetObject().GetAllInChildren<ComicsSprite>(engine::Inactive::Included))
                if (picture->SpriteRenderer()->Sprite) pages.insert(picture->GetObject().Parent().Get());
        return pages.size();
    }
    bool IsIdle() {
        // Without a container nothing can be loading, so a wait also ends when the story has
        // closed.
        return IsInputFree() && (!ComicsContainer::Current() || !ComicsContainer::Current()->IsNextPanelLoading());
    }
    void Open(int32_t episode) {
        UIManager::Instance().ShowComicsContainer();
        ComicsContainer::Current()->ShowComicsEpisode(episode, /*showAllComics*/ false);
        StepUntil([&] { return IsIdle() && !Boards().IsLoadingPanel(); });
    }
    /// Presses a button with a finger.
    std::string Press(const char* button) {
        const auto widget = GetComicsPanel()->GetObject().Find("strip")->Find(button);
        EXPECT_TRUE(widget->IsActiveInHierarchy()) << button;
        const Vector3f at = GetComicsPanel()->Camera()->WorldToScreen(widget->Position());
        engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
        RunFrames(3);
        engine::Input::Current().Report(engine::FingerUp{1});
        RunFrames(3);
        StepUntil([&] { return IsIdle(); });
        RunFrames(1); // the strip scrolls
        return GetShownFrames();
    }

    // Default member initialisers run before the constructor's body, so this takes the episodes
    // before their heroes are changed.
    const decltype(Balance().CharacterEpisodes) DrawnEpisodes = Balance().CharacterEpisodes;
    const TempFolder ServedFolder;
    const std::filesystem::path Archives = ServedFolder / "Android"; // as in ComicsManager::PlatformFolderName

private:
    // Declared last and so destroyed first: the server ends before ServedFolder is destroyed.
    std::optional<StoryServer> m_server;
};

TEST_F(StoriesTest, AllUnlockedEpisodesFollowEachOther) {
    const auto camera = UIManager::Instance().GetObject().FindInChildren("ComicsCamera")->Get<engine::Camera>();
    const auto getView = [&] { return std::pair(camera->IsOn(), camera->OrthographicSize); };
    const auto viewBefore = getView();
    // The empty first string makes back() valid from the start, which is why it also leads the
    // expected list. Moments in which nothing is shown are skipped, and a state that lasts for
    // many steps is stored once.
    std::vector<std::string> seen{""};
    UIManager::Instance().ShowComicsContainer();
    ComicsContainer::Current()->ShowAllComics();
    StepUntil([&] {
        if (const std::string shown = GetShownFrames(); !shown.empty() && shown != seen.back()) seen.push_back(shown);
        return !ComicsContainer::Current();
    });
    EXPECT_THAT(seen,
                ElementsAre("", "1/11", "1/11 1/12", "1/21", "1/21 1/22", "3/11", "3/11 3/12", "3/21", "3/21 3/22"));
    EXPECT_TRUE(IsInputFree());
    EXPECT_EQ(getView(), viewBefore);
}

TEST_F(StoriesTest, AReaderPausesAndTurnsThePages) {
    Open(1);
    EXPECT_EQ(Press("pause"), "1/11");
    SavePicture("story");
    const Vector3f middle = GetComicsPanel()->Camera()->WorldToScreen(
        GetComicsPanel()->GetObject().GetInChildren<ComicsSprite>()->GetObject().Position());
    EXPECT_NEAR(middle.X * 2, engine::Screen::Current().Size().X, 1) << "the picture is centred";
    EXPECT_EQ(Press("next"), "1/11 1/12");
    EXPECT_EQ(Press("next"), "1/21");
    EXPECT_EQ(Press("next"), "1/21 1/22") << "this is the last frame";
    EXPECT_EQ(Press("prev"), "1/21");
    EXPECT_EQ(Press("prev"), "1/11 1/12");
    const double pressTime = engine::Time::Game();
    // Page 1 already shows both frames, so a single press turns the page. In the test about
    // unloading, only one frame is visible at first, and the first press completes the page
    // instead.
    EXPECT_EQ(Press("next_page"), "1/21 1/22");
    EXPECT_LT(engine::Time::Game() - pressTime, 1) << "the next page comes within a second";
    RunFrames(100);
    EXPECT_EQ(GetShownFrames(), "1/21 1/22") << "a paused story stays on its page";
    EXPECT_EQ(Press("prev_page"), "1/11 1/12");
    EXPECT_EQ(Press("close"), "");
    EXPECT_FALSE(ComicsContainer::Current());
}

TEST_F(StoriesTest, PicturesAreUnloadedWithTheirPages) {
    // A weak reference doesn't keep the sprite alive, so Lock tells whether something else still
    // holds it.
    const auto getPicture = [] {
        return base::Weak<engine::Sprite>(
            GetComicsPanel()->GetObject().GetInChildren<ComicsSprite>()->SpriteRenderer()->Sprite);
    };
    Open(1);
    Press("pause");
    const auto firstPicture = getPicture();
    EXPECT_TRUE(firstPicture.Lock());
    Press("next_page"); // shows the rest of the first page
    EXPECT_EQ(Press("next_page"), "1/21 1/22");
    RunFrames(5);
    EXPECT_FALSE(firstPicture.Lock());
    const auto lastPicture = getPicture();
    // The fixture's own Press, which takes the name of a button, hides the inherited one, so the
    // base class has to be named.
    BoardTest::Press(engine::Key::Escape);
    EXPECT_FALSE(ComicsContainer::Current());
    RunFrames(5);
    EXPECT_FALSE(lastPicture.Lock());
}

TEST_F(StoriesTest, AStoryPlaysItsSoundsAndSilencesOthers) {
    Await(SoundManager::CreateInstanceAsync());
    Await(SoundManager::Instance().LoadInterfaceSounds());
    {
        // The items and the hall music live in this block, which ends before the sound manager is
        // disposed.
        auto music = base::FromJson<ComicsThemeSoundItem>(
            R"({ "m_soundName": "level_up", "m_startScreenIndex": 2, "m_finishScreenIndex": 4 })");
        std::string playing;
        const auto turnTo = [&](int32_t page, bool isBack) {
            music.OnScreenChange(page, isBack);
            RunFrames(2);
            playing += music.IsPlaying() ? '+' : '-';
        };
        for (const int32_t page : {1, 2, 3, 4, 5}) turnTo(page, false);
        for (const int32_t page : {4, 3, 2, 1}) turnTo(page, true);
        // There is one sign per turn. Forwards, pages 1 and 5 are silent and 2 to 4 play;
        // backwards, 4, 3 and 2 play and 1 is silent. Both limits therefore belong to the range.
        EXPECT_EQ(playing, "-+++-+++-");

        auto cry =
            base::FromJson<ComicsSoundItem>(R"({ "m_soundName": "level_up", "m_frameIndex": 1, "m_startTime": 0.5 })");
        playing.clear();
        for (const auto& [frame, time] : {std::pair(0, 1.0f), {1, 0.4f}, {1, 0.6f}, {1, 0.7f}, {2, 0.0f}}) {
            cry.SetShowingTime(frame, time);
            playing += cry.IsPlaying() ? '+' : '-';
        }
        // The cry needs its own frame and a time past 0.5: frame 0 is silent even at 1.0, frame 1
        // is silent at 0.4 but plays at 0.6 and 0.7, and frame 2 ends it.
        EXPECT_EQ(playing, "--++-");

        const auto hallMusic = SoundManager::Instance().PlayAudioClip(SoundLevel::BuildingThemeLevel, "level_up",
                                                                      nullptr, /*followTransform*/ false, nullptr);
        const float volume = hallMusic->AudioSource()->Volume;
        EXPECT_GT(volume, 0);
        UIManager::Instance().ShowComicsContainer();
        EXPECT_EQ(hallMusic->AudioSource()->Volume, 0);
        ComicsContainer::Close();
        EXPECT_EQ(hallMusic->AudioSource()->Volume, volume);
    }
    Await(SoundManager::DisposeInstanceAsync());
}

TEST_F(StoriesTest, AStoryWithoutItsPicturesEndsWithAMessage) {
    const auto openAndGetMessage = [this] {
        Serve();
        Open(1);
        StepUntil([&] { return !ComicsContainer::Current() && Boards().CurrentMessage(); });
        EXPECT_TRUE(IsInputFree());
        const auto shown = BoardTest::GetShownType();
        Hide();
        return shown;
    };
    const auto file = Archives / "comics_8_1";
    // These three bytes aren't a zip file, and the board is the same as for a missing archive. A
    // valid zip without the wanted pictures leads to CannotDownloadStory instead.
    base::WriteFile(file, base::Bytes{1, 2, 3});
    EXPECT_EQ(openAndGetMessage(), UIMessageBoardType::NotAccessToStory);
    base::WriteFile(file, base::WriteZip({{"other.txt", {}}}));
    EXPECT_EQ(openAndGetMessage(), UIMessageBoardType::CannotDownloadStory);
    remove(file);
    EXPECT_EQ(openAndGetMessage(), UIMessageBoardType::NotAccessToStory);
}

/// A slow server, on which some archives are broken or missing.
class UnreliableSite {
public:
    explicit UnreliableSite(const std::filesystem::path& folder) : m_site(folder) {}
    base::HttpResponse operator()(const base::HttpRequest& request) {
        // Outcomes repeat in rounds of seven, with delays of 0, 10, 20, 0, 10, 20 and 0 ms.
        // Outcome 3 reports success but sends three bytes that are no archive, outcome 5 is a 404,
        // and the other five get the real answer.
        const int32_t outcome = m_count++ % 7;
        // The server can't answer other requests meanwhile, which doesn't matter here.
        base::Thread::Sleep(std::chrono::milliseconds(outcome % 3 * 10));
        if (outcome == 3) return {.Code = 200, .Body = {1, 2, 3}};
        return outcome == 5 ? base::HttpResponse{.Code = 404} : m_site(request);
    }

private:
    const GameServers::ComicsSite m_site;
    int32_t m_count = 0;
};

/// Uses random buttons, also while pages load, when players couldn't press them.
TEST_F(StoriesTest, QuickReadersNeverSeeAWrongPicture) {
    using Strip = ComicsControlWidget;
    constexpr void (Strip::*Buttons[])() = {&Strip::OnNextFrameClick, &Strip::OnNextScreenClick,
                                            &Strip::OnPrevFrameClick, &Strip::OnPrevScreenClick,
                                            &Strip::SetPauseMode,     &Strip::SetAutoplayMode};
    Serve(UnreliableSite(ServedFolder.Path));
    Village().OpenedComicEpisodes = {1, 2, 3, 4};
    std::mt19937 random(1);
    for (int32_t i = 0; i < 1000; ++i) {
        // With a story open, 0 closes it, 1 to 29 press a button if the panel is there, and 30 to
        // 39 do nothing. The remainder by 6 picks the button, so 8 calls OnPrevFrameClick. Without
        // a container, an even value plays all unlocked episodes and an odd one a single episode
        // from 1 to 4.
        const uint32_t choice = random() % 40;
        if (!ComicsContainer::Current()) {
            UIManager::Instance().ShowComicsContainer();
            if (choice % 2 == 0)
                ComicsContainer::Current()->ShowAllComics();
            else
                ComicsContainer::Current()->ShowComicsEpisode(int32_t(random() % 4) + 1, /*showAllComics*/ false);
        } else if (choice == 0) {
            ComicsContainer::Close();
        } else if (GetComicsPanel() && choice < 30) {
            ((*GetComicsPanel()->ControlWidget()).*Buttons[choice % std::size(Buttons)])();
        }
        App->Step(0.02);
        if (choice % 4 == 0) base::Thread::Sleep(std::chrono::milliseconds(3));
        if (IsIdle()) GetShownFrames(); // fails if a frame has the wrong picture
        // However the buttons are mixed, no more than two pages may hold pictures at once, hidden
        // frames included.
        EXPECT_LE(CountPagesWithPictures(), 2);
    }
    ComicsContainer::Close();
    StepUntil([&] { return !Boards().IsLoadingPanel(); });
    EXPECT_TRUE(IsInputFree());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(StoriesTest, AFadeDependsOnTheTimeOfItsFrame) {
    AddToResources("fading", R"({ "components": [{ "type": "Panel" }], "children": [{ "name": "frame", "components": [
        { "type": "ComicsFrame", "m_showingTime": 2 }, { "type": "SpriteRenderer" },
        { "type": "ComicsItemFade", "m_mode": "Show", "m_startTime": 0.5 }] }] })");
    const auto panel = engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("fading")).Get<::Panel>();
    panel->Init(UIManager::Instance().UICamera());
    panel->Show();
    panel->ShowFinish();
    const auto frame = panel->GetObject().GetInChildren<ComicsFrame>(engine::Inactive::Included);
    const auto alphaAt = [&](float time) {
        frame->SetTimeInState(time);
        return frame->GetObject().Get<engine::SpriteRenderer>()->Color.Opacity;
    };
    frame->Show();
    // The elements of a braced list are evaluated from left to right, so time moves forwards. The
    // fade starts at 0.5: nothing is visible at 0.4, it is half done at 1.0 and complete at 1.5,
    // as in an even fade of one second.
    EXPECT_THAT((std::array{alphaAt(0.4f), alphaAt(1), alphaAt(1.5f)}), ElementsAre(0, 0.5f, 1));
    // Back to an early part of the fade, where the opacity isn't 1 yet, so that the value checked
    // below has to come from ForceShow.
    alphaAt(0.6f);
    frame->ForceShow();
    EXPECT_EQ(frame->GetObject().Get<engine::SpriteRenderer>()->Color.Opacity, 1) << "the animation was skipped";
    panel->DeInit();
}

TEST_F(StoriesTest, AClipThatWasSkippedLeavesItsLastPose) {
    AddToResources("bow", R"({ "type": "AnimationClip", "Length": 1, "Curves": [
        { "Field": "position.X", "Curve": { "Keys": [{ "Time": 0, "Value": 3 }, { "Time": 1, "Value": 7 }] } }] })");
    AddToResources("bowing", R"({ "components": [{ "type": "Panel" }], "children": [{ "name": "frame", "components": [
        { "type": "ComicsFrame", "m_showingTime": 2 }, { "type": "Animation", "PlaysAutomatically": false },
        { "type": "ComicsAnimation", "m_animation": "@frame", "m_clip": "res:bow" }] }] })");
    const auto panel = engine::Instantiate(*engine::Resources::Load<engine::SceneObject>("bowing")).Get<::Panel>();
    panel->Init(UIManager::Instance().UICamera());
    panel->Show();
    panel->ShowFinish();
    const auto frame = panel->GetObject().GetInChildren<ComicsFrame>(engine::Inactive::Included);
    // The animation doesn't play by itself and Show isn't called on the frame, so X = 7, the last
    // key of the clip, has to come from ForceShow.
    frame->ForceShow();
    RunFrames(2);
    EXPECT_EQ(frame->GetObject().LocalPosition().X, 7);
    panel->DeInit();
}

TEST_F(StoriesTest, TheProfileRemembersEpisodesThatNeedNoPictures) {
    // The game's list of pictures contains this episode, but not the other unlocked one, comics_9_1.
    Balance().CharacterEpisodes[1] = DrawnEpisodes[1];
    auto& comics = ComicsManager::Instance();
    auto& loaded = Profile::Instance().MiscSettings.ComicsLoadedEpisodes;
    loaded.Clear();
    EXPECT_THAT(ComicsManager::GetOpenedEpisodesFolderNames(), ElementsAre("comics_6_1", "comics_9_1"));
    for (int32_t i = 0; i < 2; ++i) { // the second time mustn't add anything to the profile
        const auto files = comics.GetAllComicsInfoForDownload().Files;
        EXPECT_THAT(files, Contains(ComicsSpriteContainer("comics_6_1", "1_1")));
        EXPECT_THAT(files, Each(Property(&ComicsSpriteContainer::FolderName, "comics_6_1")));
    }
    EXPECT_THAT(comics.GetComicsInfoForDownload(2), IsEmpty()) << "the episode isn't unlocked";
    // comics_9_1 is unlocked but has no pictures to fetch, so it is noted as loaded, and only once
    // although the loop asked twice. comics_6_1 still lacks its pictures, which is why the next
    // check is false.
    EXPECT_THAT(loaded, ElementsAre("comics_9_1"));
    EXPECT_FALSE(comics.IsAvailableComicsDownloaded());
    // An opened number that has no episode in the balance is an error and isn't skipped.
    Village().OpenedComicEpisodes = {77};
    EXPECT_THROW(ComicsManager::GetOpenedEpisodesFolderNames(), BX::Core::AssertionException);
}

}
