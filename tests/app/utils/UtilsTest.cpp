/*
 * Checks small helpers on made-up input: scene searches, screen fractions, colours, angles, JSON
 * edits and date ranges. Tests that create scene objects or resize the screen use the UtilsTest
 * fixture; the others get by with plain TEST. Where the result depends on the current time, a
 * ManualClock is created first and stays in scope during the call.
 */
#include "app/utils/Utils.h"

#include "TempFolder.h"
#include "app/utils/DateTimeExtensions.h"
#include "app/utils/JsonFileEditor.h"
#include "app/utils/SceneBehaviourExtensions.h"
#include "base/ManualClock.h"
#include "engine/Headless.h"
#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "game/data/util/ITimeController.h"

struct Bubble : engine::Component {
    RECORD(Bubble)
};
DESCRIBE(Bubble, Base<engine::Component>)

namespace {

using base::DateTime;
using engine::Handle;
using engine::SceneObject;

struct UtilsTest : engine::Headless {};

TEST_F(UtilsTest, FindsEachComponentOfTheSceneOnce) {
    SceneObject& holder = engine::Scene::Create("holder");
    holder.Add<Bubble>();
    engine::Scene::Create("inner", holder).Add<Bubble>();
    // The expected count of 2 covers this object and its child, so the search finds inactive
    // objects too.
    holder.SetActive(false);
    SceneObject& kept = engine::Scene::Create("kept");
    kept.Add<Bubble>();
    kept.KeepAcrossScenes();
    EXPECT_EQ(Utils::GetAllComponentsInScene<Bubble>().Count(), 2);
    EXPECT_EQ(Utils::GetAllComponentsInScene<Bubble>(/*includeKept*/ true).Count(), 3); // with those kept across scenes
    EXPECT_EQ(Utils::FindChildsRecursive(holder, "inner").Count(), 1);
    // The holder has a Bubble as well, so a count of 1 means that the search leaves out the object
    // it starts from.
    EXPECT_EQ(SceneBehaviourExtensions::GetComponentsInChildrenOnly<Bubble>(holder, engine::Inactive::Included).Count(),
              1);
    EXPECT_THROW(SceneBehaviourExtensions::GetComponentSafe<Bubble>(engine::Scene::Create("empty")),
                 BX::Core::AssertionException);
}

TEST_F(UtilsTest, TakesTheNearestPoint) {
    BXList<Handle<SceneObject>> points;
    const SceneObject& weapon = engine::Scene::Create("weapon");
    EXPECT_FALSE(Utils::GetBestEffectPoint(weapon, points));
    for (const float x : {3.0f, -2.0f, 2.0f}) {
        points.Add(engine::Scene::Create("point"));
        points.Last()->SetPosition({x, 0, 0});
    }
    EXPECT_EQ(Utils::GetBestEffectPoint(weapon, points), points[1]); // points[2] is as near, but comes later
}

TEST_F(UtilsTest, ConvertsPixelsToFractionsOfTheScreen) {
    engine::Screen::Current().SetSize({1920, 1080}, /*isFullScreen*/ false);
    // "Corrected": both are fractions of the longer side.
    EXPECT_EQ(Vector3Extensions::ToCorrectedPercent({960, 960, 5}), Vector3f(0.5f, 0.5f, 0));
    // The way back uses the same side for both axes: 0.5 * 1920 = 960, even vertically, where the
    // screen has 1080 pixels. The depth of 5 is dropped in all four conversions.
    EXPECT_EQ(Vector3Extensions::FromCorrectedPercent({0.5f, 0.5f, 5}), Vector3f(960, 960, 0));
    EXPECT_EQ(Vector3Extensions::ToScreenPercent({960, 540, 5}), Vector3f(0.5f, 0.5f, 0));
    EXPECT_EQ(Vector3Extensions::FromScreenPercent({0.5f, 0.5f, 5}), Vector3f(960, 540, 0));
}

TEST_F(UtilsTest, NamesComponentsForLogs) {
    const Handle<engine::Component> bubble =
        engine::Scene::Create("Child", engine::Scene::Create("Root")).Add<Bubble>();
    EXPECT_EQ(SceneBehaviourExtensions::GetFullName(bubble),
              "/Root/Child (Bubble) (Bubble) ( HashCode = " + std::to_string(bubble.HashCode()) + ")");
    engine::DestroyNow(bubble);
    // The handle outlives its component and still leads to the name Bubble, though it's declared
    // for the base type.
    EXPECT_EQ(SceneBehaviourExtensions::GetFullName(bubble), "Destroyed Behaviour!(Bubble)");
}

TEST(Utils, ColoursChangeBackAndForth) {
    const engine::Color white, half{0.5f, 1, 1, 1};
    // A full cycle takes 1: red falls from 1 to 0.5 by time 0.5, is halfway back at 0.75 and,
    // after three whole cycles, is 1 again at time 3.
    for (const auto& [time, red] : {std::pair{0.0f, 1.0f}, {0.25f, 0.75f}, {0.5f, 0.5f}, {0.75f, 0.75f}, {3, 1}})
        EXPECT_EQ(Utils::PingPong(white, half, time), (engine::Color{red, 1, 1, 1})) << time;
}

TEST(Utils, MeasuresTurnsOnTheGround) {
    EXPECT_NEAR(Utils::Angle360({0, 1}, {1, 0}), 90, 1e-4);
    // A turn to the left is negative in spite of the name. The length of the vectors doesn't
    // matter: this one is 2 long.
    EXPECT_NEAR(Utils::Angle360({0, 1}, {-2, 0}), -90, 1e-4);
    EXPECT_EQ(Utils::Angle360({0, 0}, {1, 0}), 0);
}

TEST(JsonFileEditor, SavesChanges) {
    const TempFolder folder;
    const std::filesystem::path file = folder / "version.json";
    base::WriteFile(file, base::AsBytes(R"({"a": 1, "b": [2]})"));
    std::filesystem::permissions(file, std::filesystem::perms::owner_read);
    // The editor is a temporary that is gone at the end of the statement. The change has to be on
    // disk by then, because the next line reads the file.
    JsonFileEditor(file, true).Root.Set("a", 5); // true: make the file writable
    EXPECT_EQ(base::Json::Parse(base::ReadTextFile(file)), base::Json::Parse(R"({"a": 5, "b": [2]})"));
    base::WriteFile(file, base::AsBytes("[1]"));
    EXPECT_THROW(JsonFileEditor(file, false), base::JsonException);
}

TEST(DateTimeExtensions, RangesCanRepeatEveryYear) {
    const auto date = [](int32_t year, int32_t month, int32_t day) { return DateTime(year, month, day); };
    // This range crosses New Year. Repeated every year, it takes in 20 December and 1 January of
    // 2026; without repetition, 2026 is simply past its end.
    const DateTime begin = date(2020, 12, 10), end = date(2021, 1, 15);
    EXPECT_TRUE(DateTimeExtensions::InRange(date(2026, 12, 20), begin, end, true));
    EXPECT_TRUE(DateTimeExtensions::InRange(date(2026, 1, 1), begin, end, true));
    EXPECT_FALSE(DateTimeExtensions::InRange(date(2026, 1, 16), begin, end, true));
    EXPECT_FALSE(DateTimeExtensions::InRange(date(2026, 12, 20), begin, end));
    // Year 1 isn't a leap year, so 29 February becomes the 28th.
    EXPECT_EQ(DateTimeExtensions::NormalizeYear(date(2024, 2, 29)), date(1, 2, 28));
}

TEST_F(UtilsTest, FitsPicturesToTheScreen) {
    engine::Screen::Current().SetSize({2400, 1200}, /*isFullScreen*/ false);
    auto& picture = engine::Scene::Create("splash").Add<engine::SpriteRenderer>();
    picture.Sprite = base::Make<engine::Sprite>(base::Make<engine::Texture>(Vector2i(200, 200)));
    auto& camera = engine::Scene::Create("camera").Add<engine::Camera>();
    camera.OrthographicSize = 4;
    Utils::AdjustToScreenSize(picture, camera); // 16:9, and 9/8 times as large to fill the wider screen
    // The screen is 2:1, and 2 / (16 / 9) = 1.125. Without that factor the scale would be 7.11 by
    // 4, which is the 16:9 shape for the camera's height alone. The depth gets the bare factor.
    EXPECT_LT(Vector3f::Distance(picture.GetObject().LocalScale(), {8, 4.5f, 1.125f}), 1e-4f);
}

TEST(Utils, KnowsWhenChristmasIs) {
    const auto isChristmas = [](int32_t month, int32_t day) {
        // Noon in UTC is the same date in time zones up to almost twelve hours away, so the day
        // under test doesn't depend on the machine.
        const base::ManualClock clock(DateTime(2026, month, day, 12, 0, 0, base::DateTimeKind::Utc));
        return Utils::IsChristmas();
    };
    EXPECT_TRUE(isChristmas(12, 10) && isChristmas(12, 31) && isChristmas(1, 15));
    EXPECT_FALSE(isChristmas(12, 9) || isChristmas(1, 16) || isChristmas(6, 20));
}

TEST(DateTimeExtensions, ConvertsTheGamesTimeToTheDevicesClock) {
    struct : ITimeController {
        DateTime UtcNow() const override { return DateTime(2026, 3, 14, 12, 0, 0, base::DateTimeKind::Utc); }
    } server;
    BX::Core::SingletonManual<ITimeController>::SetInstance(&server);
    const base::ManualClock deviceClock(DateTime(2026, 3, 14, 12, 5, 0, base::DateTimeKind::Utc));
    // The device is five minutes ahead of the server, so 13:00 in game time is 13:05 on the
    // device: one hour after its current time, in whatever time zone.
    const DateTime localTime = DateTimeExtensions::UtcToLocal(server.UtcNow().AddHours(1));
    EXPECT_EQ(localTime - deviceClock.Now(), base::TimeSpan::FromHours(1));
    EXPECT_EQ(DateTimeExtensions::FormatChatDateTime(server.UtcNow()),
              deviceClock.Now().ToString("dd/MM/yyyy HH:mm:ss"));
    // The server is a local variable, so the singleton must let go of it before the test returns.
    BX::Core::SingletonManual<ITimeController>::SetInstance(nullptr);
}

TEST(DateTimeExtensions, ComparesTimesOfDay) {
    const auto at = [](int32_t day, int32_t hour) { return DateTime(2026, 3, day, hour); };
    // The dates are ignored here: 09:00 on the 20th matches a range set for the 1st and 2nd. The
    // begin is included, and the next check shows that the end isn't.
    EXPECT_TRUE(DateTimeExtensions::InRangeDaily(at(20, 9), at(1, 9), at(2, 10)));
    EXPECT_FALSE(DateTimeExtensions::InRangeDaily(at(20, 10), at(1, 9), at(2, 10)));
    EXPECT_TRUE(DateTimeExtensions::InRangeDaily(at(1, 23), at(1, 22), at(2, 2)));
    EXPECT_FALSE(DateTimeExtensions::InRangeDaily(at(5, 23), at(1, 22), at(2, 2)))
        << "a range over midnight isn't repeated every day";
}

TEST(DateTimeExtensions, ChoosesRandomTimesInARange) {
    const DateTime begin(2026, 3, 14, 9);
    for (int i = 0; i < 200; ++i) {
        const DateTime between = DateTimeExtensions::GetRandomTimeInRange(begin, begin.AddMinutes(2));
        EXPECT_TRUE(begin <= between && between < begin.AddMinutes(2));
        // With a number instead of an end, the range reaches that many minutes to both sides of
        // the given time.
        const DateTime around = DateTimeExtensions::GetRandomTimeInRange(begin, 1);
        EXPECT_TRUE(begin.AddMinutes(-1) <= around && around < begin.AddMinutes(1));
    }
}

}
