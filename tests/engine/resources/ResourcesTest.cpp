/*
 * Loads assets, archives, templates and scenes from a temporary content folder. A test usually
 * writes its files, starts a headless application and then asks for assets by path and class.
 * Requests in the background are completed while the application is stepped, so the tests step
 * until a request is done. Messages of the log are gathered in Errors, where the tests look for
 * failures. The JSON files refer to the components Torch and Anvil by name, and the last tests set
 * limits on what a store or an archive may use.
 */
#include "engine/resources/Resources.h"

#include "TempFolder.h"
#include "WaitUntil.h"
#include "base/Describe.h"
#include "base/File.h"
#include "base/Limits.h"
#include "base/ManualClock.h"
#include "base/Thread.h"
#include "base/Zip.h"
#include "engine/animation/AnimationClip.h"
#include "engine/app/Application.h"
#include "engine/assets/Sprite.h"
#include "engine/assets/TextAsset.h"
#include "engine/audio/AudioClip.h"
#include "engine/device/Folders.h"
#include "engine/input/InputAxes.h"
#include "engine/render/Font.h"
#include "engine/resources/Archive.h"
#include "engine/resources/AssetStore.h"
#include "engine/resources/Scenes.h"
#include "engine/scene/Project.h"
#include "engine/scene/Scene.h"
#include "logging/Debug.h"

#include <gmock/gmock.h>
#include <png.h>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class ResourcesTest : public testing::Test {
protected:
    ResourcesTest() {
        // Both read the game's own content, so they have to be loaded before the test replaces it.
        Project::Current();
        InputAxes();

        Folders::Content = Content.Path;
        // The type of the message is ignored, so even a harmless one ends up in Errors and fails a
        // test that expects none.
        m_subscriptions.Add(Debug::EventLog,
                            [this](const std::string& text, const base::Object*, LogType) { Errors.push_back(text); });
    }
    // The folder is a global setting, so tests that run later in the same process need the old
    // value back.
    ~ResourcesTest() override { Folders::Content = m_previousContent; }

    void AddFile(const std::string& path, std::string_view text) const {
        const std::filesystem::path file = Folders::Content / path;
        create_directories(file.parent_path());
        base::WriteFile(file, base::AsBytes(text));
    }
    /// Adds a picture with one red pixel above a blue one.
    void AddPicture(const std::string& path) const {
        // Creates the parent folders, which libpng doesn't do. The empty file is then overwritten.
        AddFile(path, "");
        png_image image{.version = PNG_IMAGE_VERSION, .width = 1, .height = 2, .format = PNG_FORMAT_RGBA};
        // The rows go from top to bottom. The 0 before Pixels asks for 8-bit samples as they are,
        // and the 0 after it says that the rows follow each other without padding.
        constexpr uint8_t Pixels[] = {255, 0, 0, 255, 0, 0, 255, 255};
        png_image_write_to_file(&image, (Folders::Content / path).c_str(), 0, Pixels, 0, nullptr);
    }
    /// Call it when all files have been added.
    void Start() { m_application.emplace(ApplicationOptions{.IsHeadless = true}); }
    void Step() {
        base::Thread::Sleep(std::chrono::milliseconds(1)); // gives other threads time
        m_application->Step(0.02);
    }
    // The request must still be running at the call, which also proves that it didn't finish at
    // once. Where it may be done already, check IsDone first.
    void StepUntilDone(const Request& request) {
        EXPECT_FALSE(request.IsDone());
        WaitUntil([&] { return request.IsDone(); }, [&] { Step(); });
    }

    // Members are destroyed from the last to the first, so the application is gone before the
    // subscriptions, the errors and this folder.
    const TempFolder Content;
    std::vector<std::string> Errors;

private:
    // Initialised before the body of the constructor runs, so it still receives the old folder.
    const std::filesystem::path m_previousContent = Folders::Content;
    Subscriptions m_subscriptions;
    std::optional<Application> m_application;
};

TEST_F(ResourcesTest, AreFoundByPathAndClass) {
    // The text starts with a UTF-8 byte order mark, which Text() must leave out.
    AddFile("resources/config/languages/English.xml", "\xEF\xBB\xBF<a/>");
    AddPicture("resources/gui/axe.v2.png");
    Start();
    // Upper and lower case don't matter for the path, but Name() keeps the spelling of the file.
    const auto text = Resources::Load<TextAsset>("config/LANGUAGES/english");
    EXPECT_EQ(text->Text(), "<a/>");
    EXPECT_EQ(text->Name(), "English");
    EXPECT_EQ(Resources::Load<TextAsset>("config/languages/english.bytes"), text); // with an extension, too
    EXPECT_EQ(Resources::Load<TextAsset>("config/languages/german"), nullptr);
    EXPECT_EQ(Resources::Load<Sprite>("config/languages/english"), nullptr);

    // Only the last extension is cut off, so ".v2" stays part of the path. The same picture can be
    // loaded as a sprite or as its texture.
    const auto sprite = Resources::Load<Sprite>("gui/axe.v2");
    EXPECT_EQ(sprite->Size, (Vector2i{1, 2}));
    EXPECT_EQ(sprite->Texture, Resources::Load<Texture>("gui/axe.v2"));
    EXPECT_EQ(sprite->Texture->Picture().Pixels[0], (Picture::Pixel{0, 0, 255, 255})); // the lowest row is first
    EXPECT_THAT(Resources::PathsIn("Config"), ElementsAre("config/languages/English"));
    EXPECT_THAT(Errors, ElementsAre());
}

TEST_F(ResourcesTest, FilesMadeByHandReplaceGeneratedOnes) {
    AddFile("generated/resources/gui/Axe.txt", "made by a script");
    AddFile("generated/resources/gui/shield.txt", "made by a script");
    // Replaces the generated "Axe.txt" although case and extension differ, and without the error
    // that two such files in one folder cause.
    AddFile("resources/gui/axe.xml", "made by hand");
    Start();
    EXPECT_EQ(Resources::Load<TextAsset>("gui/axe")->Text(), "made by hand");
    EXPECT_EQ(Resources::Load<TextAsset>("gui/shield")->Text(), "made by a script");
    EXPECT_THAT(Errors, ElementsAre());
}

TEST_F(ResourcesTest, SpritesReadTheMetadataOfTheirPicture) {
    using namespace std::string_literals;
    AddPicture("resources/gui/panel.png");
    const std::filesystem::path file = Folders::Content / "resources/gui/panel.png";
    std::string picture(base::AsText(base::ReadFile(file)));
    // Two PNG text chunks, each made of length, type, keyword, zero byte, text and checksum. The
    // lengths cover keyword to text: 6 + 1 + 7 = 14 and 13 + 1 + 3 = 17. A change to a text needs
    // a new length and checksum. The suffix s keeps the zero bytes, and the literals are split
    // after "Border\0" because "\01" would be read as a single character.
    const std::string metadata = "\0\0\0\x0E"s
                                 "tEXtBorder\0"
                                 "1 2 3 4"
                                 "\x93\x9C\x6B\xC8"
                                 "\0\0\0\x11"
                                 "tEXtPixelsPerUnit\0"
                                 "200"
                                 "\xF2\xC1\xE6\x6E"s;
    // The final chunk is empty and takes 12 bytes: 4 each for length, type and checksum.
    picture.insert(picture.size() - 12, metadata); // before the chunk that ends the file
    base::WriteFile(file, base::AsBytes(picture));
    Start();
    const auto sprite = Resources::Load<Sprite>("gui/panel");
    EXPECT_EQ(sprite->LowerBorder, (Vector2i{1, 2}));
    EXPECT_EQ(sprite->UpperBorder, (Vector2i{3, 4}));
    EXPECT_EQ(sprite->PixelsPerUnit, 200);
}

TEST_F(ResourcesTest, AreSharedWhileTheyAreReferenced) {
    AddFile("resources/a.txt", "a");
    Start();
    auto held = Resources::Load<TextAsset>("a");
    // The asset has to survive this, since held refers to it.
    StepUntilDone(*Resources::ReleaseUnused());
    EXPECT_EQ(Resources::Load<TextAsset>("a"), held);
    const auto request = Resources::LoadAsync<TextAsset>("A");
    StepUntilDone(*request.operator->());
    EXPECT_EQ(request.Asset(), held);
    EXPECT_EQ(Resources::Loaded().size(), 1);

    // Makes the store forget the asset even though held still refers to it. The next load
    // therefore creates a second object.
    Resources::Unload(*held);
    EXPECT_NE(Resources::Load<TextAsset>("a"), held);
    held = nullptr;
    // Nobody waits for this request: the unused asset has to be gone as soon as the call returns.
    Resources::ReleaseUnused();
    EXPECT_EQ(Resources::Loaded().size(), 0);
}

TEST_F(ResourcesTest, LoadingInTheBackgroundEndsDuringAFrame) {
    AddPicture("resources/axe.png");
    Start();
    const auto request = Resources::LoadAsync<Sprite>("axe"), missing = Resources::LoadAsync<Sprite>("sword");
    // Loading the same sprite directly doesn't complete the request early. Its asset stays null
    // until a step delivers it, and then both are the same object.
    const auto sprite = Resources::Load<Sprite>("axe");
    EXPECT_EQ(request.Asset(), nullptr);
    StepUntilDone(*request.operator->());
    EXPECT_EQ(request.Asset(), sprite);
    EXPECT_TRUE(missing->IsDone());
    EXPECT_EQ(missing.Asset(), nullptr);
}

TEST_F(ResourcesTest, FaultyFilesAreReported) {
    // Each request is finished before the next one starts, which fixes the order of the messages
    // compared below.
    const auto failsToLoad = [&](const auto& request) {
        StepUntilDone(*request.operator->());
        return !request.Asset();
    };
    // These two differ only in case and extension, so they claim the same path. This is already
    // reported at the start, before anything is loaded.
    AddFile("resources/gui/Axe.png", "no picture");
    AddFile("resources/gui/axe.json", "{}");
    for (const char* file : {"picture.png", "photo.jpg", "model.glb", "horn.ogg", "letters.ttf", "design.json"})
        AddFile("resources/" + std::string(file), "{ damaged");
    Start();
    EXPECT_THAT(Errors, ElementsAre(HasSubstr("has the same name as")));
    Errors.clear();
    EXPECT_EQ(Resources::Load<Sprite>("picture"), nullptr);
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<Texture>("picture")));
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<Sprite>("photo")));
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<SceneObject>("model")));
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<AnimationClip>("model")));
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<AudioClip>("horn")));
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<Font>("letters")));
    EXPECT_TRUE(failsToLoad(Resources::LoadAsync<SceneObject>("design")));
    // One message for each of the eight attempts. "picture.png" and "model.glb" appear twice
    // because a failure is reported again when the file is requested again.
    EXPECT_THAT(Errors, ElementsAre(HasSubstr("'picture.png' can't be loaded"), HasSubstr("'picture.png' can't"),
                                    HasSubstr("'photo.jpg' can't"), HasSubstr("'model.glb' can't"),
                                    HasSubstr("'model.glb' can't"), HasSubstr("'horn.ogg' can't"),
                                    HasSubstr("'letters.ttf' can't"), HasSubstr("'design.json' can't")));
}

TEST_F(ResourcesTest, ArchivesHoldAssetsUnderTheirNames) {
    // The manifest gives "first.txt" the additional name "second". The file keeps its own name as
    // well, while the manifest isn't listed among the names. Comments in the JSON are accepted.
    AddFile("generated/streaming/clips/manifest.json", R"({ "second": "first.txt", /* shared */ })");
    AddFile("generated/streaming/clips/first.txt", "1");
    AddFile("generated/streaming/clips/more/third.txt", "3");
    const auto file = [](const char* name, std::string_view text) {
        return base::PackedFile{name, base::ToBytes(base::AsBytes(text))};
    };
    const base::Bytes packed = base::WriteZip(
        {file("first.txt", "1"), file("manifest.json", R"({"second":"first.txt"})"), file("more/third.txt", "3")});
    base::WriteFile(Folders::StreamingAssets() / "packed", packed);
    Start();
    const auto fromBytes = Archive::OpenAsync(packed);
    const auto fromFolder = Archive::OpenAsync(Folders::StreamingAssets() / "clips");
    StepUntilDone(*fromBytes);
    // Both requests run at the same time, so the steps for the first may have finished this one
    // too, and StepUntilDone would then report a failure.
    if (!fromFolder->IsDone()) StepUntilDone(*fromFolder);
    base::Ref<TextAsset> secondText;
    // Packed bytes, a folder and a packed file have to behave alike, whether they are opened in
    // the background or directly.
    for (auto archive :
         {fromBytes->Opened(), fromFolder->Opened(), Archive::Open(Folders::StreamingAssets() / "packed")}) {
        EXPECT_THAT(archive->Names(), ElementsAre("first", "more/third", "second"));
        secondText = archive->Load<TextAsset>("Second");
        EXPECT_EQ(secondText->Text(), "1");
        const auto request = archive->LoadAsync<TextAsset>("more/third");
        archive = nullptr;
        StepUntilDone(*request.operator->());
        EXPECT_EQ(request.Asset()->Text(), "3");
    }
    EXPECT_EQ(secondText->Text(), "1") << "assets outlive their archive";
}

// Light stores the sprite before it waits for the release of unused assets, so that the torch
// refers to it by then. Brightness changes last: a value of 5 shows that the routine got past both
// waits.
struct Torch : Component {
    float Brightness = 1;
    base::Ref<Sprite> Flame;
    Routine<> Light() {
        const auto request = Resources::LoadAsync<Sprite>("gui/flame");
        co_await request;
        Flame = request.Asset();
        co_await Resources::ReleaseUnused();
        Brightness = 5;
    }
    RECORD(Torch)
};
// The fields listed here can be set from JSON, under these names.
DESCRIBE(Torch, Base<Component>, Brightness, Flame)

TEST_F(ResourcesTest, TemplatesReferToOtherAssets) {
    AddPicture("resources/gui/flame.png");
    AddFile("resources/torch.json",
            R"({ "components": [ { "type": "Torch", "Brightness": 3, "Flame": "res:gui/flame" } ] })");
    AddFile("resources/broken.json", R"({ "components": [ { "type": "Torch", "Brightness": "much" } ] })");
    // Two references: after the first one is reported, the second one must not cause an endless recursion.
    AddFile("resources/circle.json", R"({ "components": [ { "type": "Torch", "Flame": "res:circle" },
                                                      { "type": "Torch", "Flame": "res:circle" } ] })");
    Start();
    // Asking for a component class returns the component of the template itself, not a copy, as
    // the comparison with the loaded object shows.
    const auto torch = Resources::Load<Torch>("torch");
    EXPECT_EQ(torch->Brightness, 3);
    EXPECT_EQ(torch->Flame, Resources::Load<Sprite>("gui/flame"));
    EXPECT_EQ(Resources::Load<SceneObject>("torch")->Get<Torch>().Get(), torch.Get());
    EXPECT_THAT(Errors, ElementsAre());

    // A field with an unsuitable value is reported, but the rest of the template is still usable.
    EXPECT_NE(Resources::Load<Torch>("broken"), nullptr);
    EXPECT_THAT(Errors, ElementsAre(HasSubstr("Brightness")));
    EXPECT_NE(Resources::Load<Torch>("circle"), nullptr);
    // The first entry is still the message about "Brightness".
    EXPECT_THAT(Errors[1], HasSubstr("'circle.json' refers to itself."));
}

/// Takes 3 ms to load.
struct Anvil : Component {
    void OnDeserialization() { Time->Advance(std::chrono::milliseconds(3)); }
    // Has to be set before the first anvil is loaded, since OnDeserialization uses it without a
    // check. With a manual clock, the measured times don't depend on the speed of the machine.
    static inline base::ManualClock* Time;
    RECORD(Anvil)
};
DESCRIBE(Anvil, Base<Component>)

TEST_F(ResourcesTest, ALargeTemplateNeverBlocksAFrame) {
    // Ten anvils in total, so every use of this text costs 30 ms to read.
    std::string anvils = R"({ "type": "Anvil" })";
    for (int32_t i = 0; i < 9; ++i) anvils += R"(, { "type": "Anvil" })";
    const auto add = [&](const char* name, const std::string& children) {
        AddFile("resources/" + std::string(name) + ".json",
                "{ \"components\": [" + anvils + "], \"children\": [" + children + "] }");
    };
    // The smithy needs the forge twice, directly and through the store. Reading smithy, store and
    // forge once each takes 3 * 30 = 90 ms; reading the forge again would make it 120.
    add("smithy", R"({ "name": "a", "template": "forge" }, { "name": "b", "template": "store" })");
    add("store", R"({ "name": "c", "template": "forge" })");
    add("forge", "");
    AddFile("scenes/hill.json",
            R"({ "objects": [ { "name": "x", "template": "store" }, { "name": "y", "components": [)" + anvils +
                "] } ] }");
    Start();
    base::ManualClock clock;
    Anvil::Time = &clock;
    const auto measureLoading = [&](const Request& request) {
        const base::TimeSpan start = clock.Elapsed();
        WaitUntil([&] { return request.IsDone(); },
                  [&] {
                      // An anvil takes 3 ms, so a step may load two of them (6 ms) but not three
                      // (9 ms). A template with ten has to be spread over several steps.
                      const base::TimeSpan before = clock.Elapsed();
                      Step();
                      EXPECT_LT(clock.Elapsed() - before, std::chrono::milliseconds(8));
                  });
        return clock.Elapsed() - start;
    };
    const auto smithy = Resources::LoadAsync<SceneObject>("smithy");
    EXPECT_EQ(measureLoading(*smithy.operator->()), std::chrono::milliseconds(90)); // each template is read once
    EXPECT_EQ(smithy.Asset()->Components().size(), 10);
    // Only the anvils of "y", since the template "store" is already loaded.
    EXPECT_EQ(measureLoading(*Scenes::LoadAsync("hill")), std::chrono::milliseconds(30));
    // "x" has ten from the store and ten from the forge below it, and "y" has ten of its own. The
    // anvils of the loaded templates don't belong to the scene and aren't counted.
    EXPECT_EQ(Scene::FindAll<Anvil>().Count(), 30);
}

TEST_F(ResourcesTest, RoutinesWaitForThem) {
    AddPicture("resources/gui/flame.png");
    Start();
    Torch& torch = Scene::Create("Torch").Add<Torch>();
    // The routine waits for two requests, so it needs the steps below to get to its end.
    const RoutineHandle routine = torch.StartRoutine(torch.Light());
    while (routine.IsRunning()) Step();
    EXPECT_EQ(torch.Flame, Resources::Load<Sprite>("gui/flame"));
    EXPECT_EQ(torch.Brightness, 5);
}

TEST_F(ResourcesTest, ASceneReplacesThePreviousOne) {
    AddFile("scenes/cave.json", R"({ "objects": [ { "name": "Wall", "components": [ { "type": "Torch" } ] } ] })");
    AddFile("generated/streaming/hill/hill.json", R"({ "objects": [ { "name": "Tree" } ] })");
    AddFile("scenes/bog.json", "{ objects");
    Start();
    // Returns the name of the scene that is current afterwards, which is still the old one if
    // loading fails. On the way, it checks that a second scene can't be requested while one is
    // loading.
    const auto load = [&](const char* name) {
        const auto request = Scenes::LoadAsync(name);
        EXPECT_THROW(Scenes::LoadAsync("cave"), base::InvalidOperationException);
        StepUntilDone(*request);
        return Scene::Name();
    };
    EXPECT_EQ(load("cave"), "cave");
    // The handle becomes false when its object is destroyed, so it shows whether the old scene was
    // really removed or survived a failed change.
    const Handle<Torch> torch = Scene::FindFirst<Torch>();
    EXPECT_EQ(torch->Name(), "Wall");
    EXPECT_EQ(load("hill"), "cave") << "its archive isn't open";
    EXPECT_THAT(Errors, ElementsAre(HasSubstr("There is no scene 'hill'")));
    EXPECT_TRUE(torch);
    // With the archive open, the scene that was missing a moment ago is found in it. The variable
    // keeps the archive open for the rest of the test.
    const auto archive = Archive::Open(Folders::StreamingAssets() / "hill");
    EXPECT_EQ(load("hill"), "hill");
    EXPECT_FALSE(torch);
    const Handle<SceneObject> tree = Scene::Find("/Tree");
    EXPECT_TRUE(tree);
    EXPECT_EQ(load("bog"), "hill") << "the file can't be read";
    EXPECT_THAT(Errors.back(), HasSubstr("bog"));
    EXPECT_TRUE(tree);
}

/// Decoded pictures can be a thousand times as large as their files.
TEST_F(ResourcesTest, TheMemoryOfAnArchiveIsLimited) {
    AddPicture("picture.png");
    Start();
    const base::Bytes file = base::ReadFile(Folders::Content / "picture.png");
    const auto store = base::Make<AssetStore>();
    // The limit concerns the decoded pixels and not the size of the file.
    store->LimitMemory(2 * 2 * sizeof(Picture::Pixel)); // two pictures of two pixels
    for (const char* name : {"a.png", "b.png", "c.png"}) store->Add(name, [&] { return file; });
    const auto find = [&](const char* name) { return store->Find(name, AssetClass::Of<Texture>()); };
    EXPECT_TRUE(find("a"));
    // No reference to "a" was kept, so this frees it and the next search has to decode it again.
    store->ReleaseUnused();
    EXPECT_TRUE(find("a")) << "an asset that is loaded again isn't counted twice";
    EXPECT_TRUE(find("b"));
    EXPECT_THAT(Errors, ElementsAre());
    // Nothing refers to "a" and "b" any more, but they still use up the limit, so there is no room
    // for a third picture.
    EXPECT_FALSE(find("c"));
    EXPECT_THAT(Errors, ElementsAre(HasSubstr("too large")));
}

// Counts the object itself and everything below it.
static size_t CountObjects(const SceneObject& object) {
    size_t count = 1;
    for (int32_t i = 0; i < object.ChildCount(); ++i) count += CountObjects(object.Child(i));
    return count;
}

/// A small file can request more memory than there is.
TEST_F(ResourcesTest, TheMemoryOfAnArchivesTemplatesIsLimited) {
    Start();
    // Returns a function that supplies the bytes of a template with the given number of equal
    // children, in the form that Add expects.
    const auto design = [](int count, const std::string& inner) {
        std::string text = "{ \"children\": [";
        for (int i = 0; i < count; ++i) text += inner + (i + 1 < count ? "," : "");
        return [file = base::ToBytes(base::AsBytes(text + "] }"))] { return file; };
    };
    const auto store = base::Make<AssetStore>();
    // Each template has 501 objects with its root. The limit has to lie between the needs of 1,002
    // and 1,503 objects, so it may need a change if objects become larger or smaller.
    store->LimitMemory(4 << 20); // enough for two of the templates below
    for (const char* name : {"a.json", "b.json", "c.json"}) store->Add(name, design(500, "{}"));
    const auto find = [&](const std::string& name) {
        return base::As<SceneObject>(store->Find(name, AssetClass::Of<SceneObject>()));
    };
    EXPECT_TRUE(find("a") && find("b"));
    EXPECT_FALSE(find("c"));
    std::string components = R"({ "type": "Torch" })";
    // Each pass doubles the list, so twelve passes turn one component into 2^12 = 4,096.
    for (int i = 0; i < 12; ++i) components += "," + components;
    // Raised far enough that memory can't be the reason for the next refusal.
    store->LimitMemory(1 << 30);
    store->Add("d.json", [=] { return base::ToBytes(base::AsBytes("{ \"components\": [" + components + "] }")); });
    EXPECT_FALSE(find("d")) << "4,096 components are too many for one object, however much memory there is";

    // Each template has ten children made from the next one. Fully expanded, "nest0" would have
    // 10^12 objects on its twelfth level, from files of a few hundred bytes. A packed file needs
    // the bytes themselves, so the function from design is called at once.
    std::vector<base::PackedFile> files;
    for (int i = 0; i < 12; ++i)
        files.push_back({"nest" + std::to_string(i) + ".json",
                         design(10, "{ \"template\": \"nest" + std::to_string(i + 1) + "\" }")()});
    const auto archive = Archive::Open(base::WriteZip(files));
    ASSERT_TRUE(archive);
    size_t count = 0;
    // A template may be refused, in which case Load returns null and it adds nothing. The sum
    // covers all templates that were loaded, so the limit has to hold for the archive as a whole.
    for (const std::string& name : archive->Names())
        if (const auto object = archive->Load<SceneObject>(name)) count += CountObjects(*object);
    EXPECT_LT(count, 3 * base::Limits::TemplateObjects) << "without a limit, there would be billions";
}

TEST_F(ResourcesTest, UnreadableArchivesAreIgnored) {
    Start();
    const auto request = Archive::OpenAsync(base::Bytes{1, 2, 3});
    StepUntilDone(*request);
    EXPECT_EQ(request->Opened(), nullptr);
    // A missing file gives null and one message, just like the unreadable bytes above, which makes
    // two messages.
    EXPECT_EQ(Archive::Open("missing"), nullptr);
    EXPECT_EQ(Errors.size(), 2);
}

}
}
