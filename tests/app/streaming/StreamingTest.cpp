/*
 * Checks how materials, textures, archives and clips are loaded, shared, counted and unloaded,
 * using content that the fixture writes before it creates the program. Tests ask the one
 * ZRStreamingManager for assets by path. LoadAsync makes progress while the program steps, whereas
 * LoadImmediate finishes or throws within the call. Errors therefore reach a test in two ways, as
 * an exception or through base::Unhandled. The last test replaces the device and drives the memory
 * manager instead of loading assets.
 */
#include "app/Program.h"
#include "app/TestContent.h"
#include "app/memory/MemoryManager.h"
#include "app/profile/Profile.h"
#include "app/streaming/StreamAssetMaterial.h"
#include "app/streaming/ZRStreamingManager.h"
#include "app/web/HttpHeadersFunctions.h"
#include "app/web/WWWBridgeImplementation.h"
#include "engine/device/Device.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::ThrowsMessage;

struct StreamingLauncher final : PlainLauncher {
    RECORD(StreamingLauncher)
};
DESCRIBE(StreamingLauncher, Base<engine::Component>)

/// Two archives with a clip of the same name, a damaged archive, and a few resources.
struct StreamingTest : testing::Test {
    StreamingTest() {
        Content.Add("resources/settings/gold.json", R"({"type": "Material", "Shader": "Sprites/Default"})");
        Content.Copy("resources/gui/shield.png");
        Content.Add("resources/settings/shield.json",
                    R"({"type": "Material", "Textures": {"_MainTex": "res:gui/shield"}})");
        Content.Add("resources/templates/Chest.json", R"({"components": [{"type": "Animation", "Clip": "res:open"}]})");
        // The clips differ in length, so a test can tell by the number which of the two named
        // "idle" it received: 1 is the swordsman's and 3 the witch's.
        Content.Add("resources/open.json", MakeClipJson(2));
        Content.Add(ArchiveFolder + "/swordsman/idle.json", MakeClipJson(1));
        Content.Add(ArchiveFolder + "/witch/idle.json", MakeClipJson(3));
        // A plain file where the other two archives have a folder, so it can be found and read but
        // not understood.
        Content.Add(ArchiveFolder + "/broken", "no archive");
        Program.emplace();
    }
    // Frees the manager while the program and its content still exist, since members are destroyed
    // after this body has run. The next test then starts without these assets.
    ~StreamingTest() override { ZRStreamingManager::FreeInstance(); }

    static ZRStreamingManager& Streaming() { return ZRStreamingManager::Instance(); }
    // Creates the entry on the first request but doesn't load the archive; a test does that
    // itself. The cast gives access to the members that archives have beyond those of a general
    // asset, such as Bundle().
    static base::Ref<IStreamAssetBundle> Archive(const std::string& name) {
        return base::As<IStreamAssetBundle>(Streaming().GetAssetArchive(name, /*autoCreate*/ true));
    }
    // Starts a load in the background and steps the program until it ends. It waits for
    // IsLoading() to become false, not for IsLoaded() to become true, so it also returns after a
    // failed load. FailedLoadsReportTheReason relies on that.
    void Load(AnyStreamAsset& asset) {
        asset.LoadAsync();
        EXPECT_TRUE(asset.IsLoading());
        Program->StepUntil([&] { return !asset.IsLoading(); });
    }

    const TestContent Content;
    // Declared after Content and so destroyed before it. It is optional because the constructor
    // has to add the files first.
    std::optional<::Program<StreamingLauncher>> Program;

private:
    static inline const std::string ArchiveFolder = "generated/streaming/assetBundles/Android"; // an old name
    static std::string MakeClipJson(int length) {
        return R"({"type": "AnimationClip", "Length": )" + std::to_string(length) + "}";
    }
};

TEST_F(StreamingTest, RequestsForTheSamePathShareOneAsset) {
    // Without autoCreate this is a mere lookup, which gives nothing until some caller has created
    // the asset.
    EXPECT_FALSE(Streaming().GetMaterial("settings/gold", /*autoCreate*/ false));
    const auto gold = Streaming().GetMaterial("settings/gold", /*autoCreate*/ true);
    EXPECT_EQ(Streaming().GetMaterial("settings/gold", /*autoCreate*/ false), gold);
    int loadCount = 0;
    gold->EventLoaded += [&](StreamAsset<engine::Material>& asset) {
        EXPECT_TRUE(asset.IsLoaded() && !asset.IsLoading());
        ++loadCount;
    };
    // Counts a user of the asset. This count is separate from the reference in `gold`, which
    // doesn't stop the manager from unloading the data.
    gold->IncRefCount();
    Load(*gold);
    EXPECT_EQ(loadCount, 1);
    EXPECT_EQ(gold->GetData()->Shader(), "Sprites/Default");
    EXPECT_THAT(gold->ToString(), HasSubstr(R"("Type": "Material")"));

    EXPECT_FALSE(gold->TryUnload(/*force*/ false));
    EXPECT_EQ(Streaming().UnloadUnused(), 0);
    gold->DecRefCount();
    // Dropping the count to 0 doesn't unload anything by itself. The data stays until
    // UnloadUnused() collects it and returns the number of unloaded assets, 0 before and 1 now.
    EXPECT_TRUE(gold->IsLoaded());
    EXPECT_EQ(Streaming().UnloadUnused(), 1);
    EXPECT_FALSE(gold->IsLoaded());
    // The manager has forgotten the unloaded asset, so the same path now leads to a new object
    // although the test still holds the old one.
    EXPECT_NE(Streaming().GetMaterial("settings/gold", /*autoCreate*/ true), gold);

    gold->LoadAsync();
    gold->LoadImmediate(); // replaces the load in the background
    EXPECT_EQ(loadCount, 2);
    // Two steps give the replaced load a chance to finish. If it still reported its result, the
    // count would rise from 2 to 3.
    Program->Step();
    Program->Step();
    EXPECT_EQ(loadCount, 2);
}

TEST_F(StreamingTest, MaterialsAreUnloadedWithTheirTextures) {
    // Made directly, not through the manager. Its texture does go through the manager, which is
    // why the test can look it up there below.
    const auto material = base::Make<StreamAssetMaterial>("settings/shield");
    std::vector<std::string> unloaded;
    // EventUnload belongs to the class and outlives this test, while the handler refers to
    // `unloaded`. As the later variable, `subscriptions` is destroyed first.
    Subscriptions subscriptions;
    subscriptions.Add(StreamAssetMaterial::EventUnload,
                      [&](const base::Ref<engine::Material>& asset) { unloaded.push_back(asset->Name()); });
    // The second round shows that a material can be loaded again and that the count of its texture
    // doesn't drift: it goes 1, 0, 1, 0.
    for (int round = 0; round < 2; ++round) {
        material->LoadImmediate();
        // With autoCreate off, the texture is found only if loading the material has created it.
        const auto texture = Streaming().GetTexture("shield", /*autoCreate*/ false);
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->GetData(), material->GetData()->TextureOf("_MainTex"));
        EXPECT_EQ(texture->GetRefCount(), 1);
        EXPECT_TRUE(material->TryUnload(/*force*/ false));
        EXPECT_EQ(texture->GetRefCount(), 0);
    }
    EXPECT_THAT(unloaded, testing::ElementsAre("shield", "shield"));
}

TEST_F(StreamingTest, ArchivesLoadBeforeTheirClips) {
    const auto swordsman = Archive("/swordsman"), witch = Archive("/witch");
    int loadCount = 0;
    // Adds 1 only if the archive already counts as loaded when the event arrives. A total of 1
    // thus proves both a single event and the right state.
    swordsman->EventBundleLoaded += [&](IStreamAssetBundle& archive) { loadCount += archive.IsLoaded(); };
    Load(*swordsman);
    witch->LoadImmediate();
    EXPECT_EQ(loadCount, 1);
    EXPECT_GT(swordsman->GetSize(), 0);

    // Archives contain no folders, so only the last part of the path counts.
    const auto idle = Streaming().GetAnimationClip("fighters/idle", /*autoCreate*/ true, swordsman);
    Load(*idle);
    EXPECT_EQ(idle->GetData()->Length, 1);
    // The same path with another archive is a separate asset. Nothing loads it individually;
    // LoadAllAnimClips() has to pick it up, or GetData() would have no clip of length 3.
    Streaming().GetAnimationClip("fighters/idle", /*autoCreate*/ true, witch);
    Streaming().LoadAllAnimClips();
    EXPECT_EQ(Streaming().GetAnimationClip("fighters/idle", /*autoCreate*/ false, witch)->GetData()->Length, 3);

    // Holds the clip across the unloading of its archive, so it can be compared and read
    // afterwards.
    const auto data = idle->GetData();
    EXPECT_TRUE(swordsman->TryUnload(/*force*/ true));
    EXPECT_EQ(idle->GetData(), data) << "clips outlive their archive";
    EXPECT_EQ(data->Length, 1);
    // Unloading twice throws, whereas TryUnload() just returns false for an asset that is still in
    // use.
    EXPECT_THAT([&] { swordsman->TryUnload(/*force*/ true); },
                ThrowsMessage<std::exception>(HasSubstr("is not loaded when trying to unload!")));
}

TEST_F(StreamingTest, FailedLoadsReportTheReason) {
    std::vector<std::string> errors;
    // A load in the background has no caller to throw to, so its error arrives here. The single
    // entry expected below shows that three attempts give one report and that LoadImmediate() adds
    // none.
    const auto subscription =
        base::Unhandled::Subscribe([&](auto, const auto& error) { errors.push_back(base::ErrorMessage(error)); });
    const auto broken = Archive("/broken");
    EXPECT_THAT([&] { broken->LoadImmediate(); },
                ThrowsMessage<std::exception>("Failed to immediately load StreamAssetBundleFromFile:/broken"));
    Load(*broken);
    EXPECT_THAT(errors, testing::ElementsAre("Failed to async load StreamAssetBundleFromFile:/broken in 3 attempts"));
    EXPECT_THAT([&] { Streaming().GetMaterial("gui/none", /*autoCreate*/ true)->LoadImmediate(); },
                ThrowsMessage<std::exception>("Material-Asset 'gui/none' isn't found in Resources-folder!"));
    const auto witch = Archive("/witch");
    // Loaded beforehand, so that the failure below comes from the name of the clip and not from
    // the archive.
    witch->LoadImmediate();
    EXPECT_THAT([&] { Streaming().GetAnimationClip("run", /*autoCreate*/ true, witch)->LoadImmediate(); },
                ThrowsMessage<std::exception>(HasSubstr("Asset 'run' is not found in AssetArchive")));
}

/// The URLs of the archives lead to the program's own folder.
TEST_F(StreamingTest, ArchivesCanBeDownloaded) {
    Profile::Instance().AuthenticationSettings.ClientVersion = 1234;
    base::HttpRequest request;
    HttpHeadersFunctions::AddXClientVersionAuthorization(request);
    EXPECT_EQ(*request.Headers.Find("X-Client-Version"), "1234");

    Streaming().UseWebBundles = true;
    const auto witch = Archive("/witch");
    Load(*witch);
    EXPECT_THAT(witch->Bundle()->Names(), testing::ElementsAre("idle"));
    EXPECT_THAT([&] { Archive("/none")->LoadImmediate(); }, ThrowsMessage<std::exception>(testing::StartsWith(
                                                                "Error while loading Archive '/none' from 'file://")));
    // This file exists, so it fails at a later step than "/none": its content arrives but can't be
    // read as an archive.
    EXPECT_THAT([&] { Archive("/broken")->LoadImmediate(); },
                ThrowsMessage<std::exception>(HasSubstr("isn't an archive")));

    using Vevozu::Engine::WWWBridgeImplementation;
    const std::string missing = Streaming().GetAssetArchivePath("/missing");
    EXPECT_EQ(WWWBridgeImplementation::ReadText(Streaming().GetAssetArchivePath("/broken")), "no archive");
    EXPECT_THAT([&] { WWWBridgeImplementation::ReadText(missing); },
                ThrowsMessage<std::exception>(testing::StartsWith("Error unpacking " + missing + "\n")));
}

/// A device on which the game uses 100 bytes of memory. Counts how often the game returns unused memory to the system.
struct SmallDevice final : engine::Device {
    int64_t FreeMemory() const override { return 0; }
    int64_t UsedMemory() const override { return UsedBytes; }
    void ReleaseFreeMemory() override { ++ReturnCount; }
    int64_t FreeStorage() const override { return 0; }
    engine::NetworkKind Network() const override { return {}; }
    bool RequestPermission(std::string_view) override { return true; }
    void Vibrate() override {}
    // The tests change this value to move the memory use. A use of 0 means that it is unknown.
    int64_t UsedBytes = 100;
    int ReturnCount = 0;
};

TEST_F(StreamingTest, MemoryIsReleasedAfterAWarning) {
    SmallDevice device;
    engine::Device::SetCurrent(&device);
    Program->Start();
    // The manager is created over several steps, and the test asks for Instance() only after this
    // has completed.
    const auto creation = MemoryManager::CreateInstanceAsync();
    Program->StepUntil([&] { return creation.IsCompleted(); });
    // Makes one step more than `seconds`, so 5 gives six steps of 1. Returns the releases since
    // the previous call and sets the counter back to 0, which keeps the expectations below
    // independent of each other.
    const auto countReleasesIn = [&](int seconds) {
        for (int step = 0; step <= seconds; ++step) Program->Application->Step(1);
        return std::exchange(device.ReturnCount, 0);
    };
    auto& memory = MemoryManager::Instance();
    device.UsedBytes = 0;
    memory.ReceivedMemoryWarning("");
    EXPECT_EQ(countReleasesIn(20), 1) << "the memory use is unknown, so the manager can't watch it";
    device.UsedBytes = 100;
    memory.ReceivedMemoryWarning("");
    EXPECT_EQ(countReleasesIn(5), 2); // at once and at the next check
    // A single byte below the 100 of the warning is enough to end the releases.
    device.UsedBytes = 99;
    EXPECT_EQ(countReleasesIn(20), 0) << "the game uses less memory than at the warning";
    // The device is a local variable, so the pointer to it mustn't outlast the test.
    engine::Device::SetCurrent(nullptr);
}

}
