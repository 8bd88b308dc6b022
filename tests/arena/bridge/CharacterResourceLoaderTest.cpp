/*
 * Checks when the loader reports a character as ready or failed, and who owns the loaded renderer
 * afterwards. The fixture never begins a battle: it needs only the program, which Frame steps so
 * that loading can go on. Prepare turns each callback into a line of text, so the tests can
 * compare both the results and their order.
 */
#include "arena/bridge/CharacterResourceLoader.h"

#include "TempFolder.h"
#include "arena/BotsBattle.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/data/util/ContentFiles.h"

#include <gmock/gmock.h>

namespace Vevozu::Engine {
namespace {

using BX::Core::SingletonManual;
using testing::ElementsAre;
using testing::IsEmpty;

struct CharacterResourceLoaderTest : testing::Test, BotsBattle {
    // Disposing can still report failures to Notifications, so it happens here, before the members
    // are destroyed. One test has disposed the loader by then, so a second call must be harmless.
    ~CharacterResourceLoaderTest() override { Loader.Dispose(); }
    bool IsHost() const override { return false; } // a host would load nothing
    bool IsReplay() const override { return IsReplayed; }

    void Prepare(uint32_t uid, CharacterViewType type = CharacterViewType::Swordsman) {
        CharacterRespawnData data;
        data.UID = uid;
        data.ViewType = type;
        Loader.PrepareResources(data, [this](const CharacterRespawnData& prepared, bool successfully) {
            Notifications.push_back(std::to_string(prepared.UID) + (successfully ? " is ready" : " has failed"));
        });
    }
    // RunUntil can't be used, because it ticks a session that doesn't exist here.
    void Frame() { Program.Application->Step(Step); }

    bool IsReplayed = false;
    std::vector<std::string> Notifications;
    CharacterResourceLoader Loader;
};

TEST_F(CharacterResourceLoaderTest, ReportsWhenACharacterIsReady) {
    Prepare(1);
    EXPECT_THAT(Notifications, IsEmpty());
    while (Notifications.empty() && Errors.empty()) Frame();
    Prepare(2); // the same resources, which are loaded by now
    // The second report came from within Prepare, without another frame.
    EXPECT_THAT(Notifications, ElementsAre("1 is ready", "2 is ready"));

    // Retrieving hands the instance over: the loader then has no resources for this character, and
    // asking again throws.
    const auto instance = Loader.RetrieveRendererInstance(1);
    ASSERT_TRUE(instance);
    EXPECT_TRUE(instance->IsActiveInHierarchy());
    EXPECT_FALSE(Loader.GetCharacterResources(1));
    EXPECT_THROW(Loader.RetrieveRendererInstance(1), base::InvalidOperationException);
}

TEST_F(CharacterResourceLoaderTest, ReportsCharactersThatFailToLoad) {
    Prepare(1);
    Prepare(1); // the first request fails because this one replaces it
    EXPECT_THAT(Notifications, ElementsAre("1 has failed"));
    Prepare(2);
    Loader.ClearResources(3); // was never requested, so nothing happens
    Loader.Dispose();
    // The last two reports come from Dispose: the second request for 1 and the request for 2 were
    // both still waiting.
    EXPECT_THAT(Notifications, ElementsAre("1 has failed", "1 has failed", "2 has failed"));
}

TEST_F(CharacterResourceLoaderTest, LoadsImmediatelyInAReplay) {
    IsReplayed = true;
    Prepare(1);
    // No frame has passed, so everything was loaded during the call.
    EXPECT_THAT(Notifications, ElementsAre("1 is ready"));
}

TEST_F(CharacterResourceLoaderTest, AMissingTemplateIsNeverReady) {
    constexpr auto TypeWithoutModel = static_cast<CharacterViewType>(999); // has only the priest's animations
    const TempFolder folder;
    std::filesystem::create_directories(folder / "characters/999");
    std::filesystem::copy_file("content/generated/resources/characters/priest/animation_system.bytes",
                               folder / "characters/999/animation_system.bytes");
    using Bridge = SingletonManual<ZR_Core::IEngineBridge>;
    const auto bridge = Bridge::Instance();
    {
        const ZR_Core::ContentFiles files({folder.Path, "content/resources", "content/generated/resources"});
        // Has to happen while the temporary folder is among the content folders. Later only the
        // model is missing, which is the case under test.
        CharacterLocomotionManager::Instance().GetLocomotionDesc(TypeWithoutModel); // keeps these animations
    }
    Bridge::SetInstance(bridge.Get()); // ContentFiles has replaced it
    Prepare(1, TypeWithoutModel);
    while (Notifications.empty() && Errors.empty()) Frame();
    EXPECT_THAT(Notifications, IsEmpty());
    EXPECT_THAT(Errors, ElementsAre(testing::HasSubstr("isn't found in Resources-folder!")));
    IsReplayed = true;
    // Loading within the call lets the exception reach the caller instead of ending up in Errors.
    EXPECT_THROW(Prepare(2, TypeWithoutModel), base::Exception);
}

}
}
