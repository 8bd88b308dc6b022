#include "client/village/VillageSessionTest.h"
#include "screens/shared/CountBehaviours.h"
#include "screens/shared/Timers.h"
#include "screens/shared/prices/Prices.h"

namespace {

using namespace std::chrono_literals;
using base::TimeSpan;
using testing::ElementsAre;
using namespace ZR_Client::UI::Village;

struct MoneyAndTimeTest : VillageSessionTest {
    std::string TextOf(std::string_view name) const { return GetComponent<ZRText>(name).Text(); }
    void Wait(TimeSpan time) {
        Environment->Clock.Advance(time);
        Tick();
    }
    void HoldButton(std::string_view button, int frames) {
        GetComponent<Control>(button).Down();
        while (frames-- > 0) Tick();
        GetComponent<Control>(button).Release();
    }
};

TEST_F(MoneyAndTimeTest, APriceShowsWhetherThePlayerHasEnough) {
    Show("", MakeWidget("buy", "kit/price_button", {},
                        R"({ "type": "StoreDescCostBehaviour", "_price": "@buy/price/amount" })"));
    const auto color = [&] { return GetComponent<ZRText>("amount").Style().Color; };
    const auto& colors = UIManager::Instance().ColorSettings();

    const engine::Color initialColor = color();
    GetComponent<PriceBehaviour>("buy").SetInfo(1234567, ResourceType::Premium, false); // false: keeps its colour
    EXPECT_EQ(TextOf("amount"), "1 234 567");
    EXPECT_EQ(color(), initialColor);

    auto& offer = GetComponent<StoreDescCostBehaviour>("buy");
    const int32_t unaffordablePrice = Village().GetResourceCount(ResourceType::Premium) + 1;
    offer.SetDesc(unaffordablePrice, ResourceType::Premium);
    EXPECT_EQ(color(), colors.GetNoEnoughMoney());
    Village().ChangeResourceCount(ResourceType::Premium, 1, ResourceChangeReason::DailyReward, "", "");
    EXPECT_EQ(color(), colors.GetEnoughMoney());
}

TEST_F(MoneyAndTimeTest, MoneyCountsUpToItsExactNewAmount) {
    Show("", MakeWidget("gold", "kit/counter", {}));
    auto& gold = GetComponent<IncrementalCounterBehaviour>("gold");
    gold.SetCounterInstant(100);
    gold.SetCounter(20'000'001);
    EXPECT_EQ(TextOf("amount"), "100");
    Wait(500ms);
    EXPECT_THAT(TextOf("amount"), testing::StartsWith("10 0"));
    Wait(500ms);
    EXPECT_EQ(TextOf("amount"), "20 000 001");
}

TEST_F(MoneyAndTimeTest, ThePlayerChoosesANumber) {
    Show("", MakeWidget("count", "kit/count", {}));
    auto& count = GetComponent<ChangeableCountBehaviour>("count");
    count.EventOnCountChanged += [](int32_t number) { engine::CallLog::Add(std::to_string(number)); };
    count.SetCount(5, /*maxCount*/ 3, /*notify*/ true);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("3"));
    EXPECT_FALSE(GetComponent<Control>("more").IsOn());

    count.SetCount(4, /*maxCount*/ 100, /*notify*/ false);
    HoldButton("less", 1);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("3"));
    HoldButton("more", 50); // for a second. After the first half, the number changes continuously
    const int32_t increasedCount = count.Count();
    EXPECT_TRUE(increasedCount > 6 && increasedCount < 12) << increasedCount;
    HoldButton("less", 50);
    EXPECT_EQ(count.Count(), 3) << "the number decreases as fast as it increases";

    auto& field = GetComponent<engine::InputField>("number");
    field.SetText("many");
    EXPECT_EQ(count.Count(), 3);
    field.SetText("250");
    EXPECT_EQ(field.Text(), "100");
}

TEST_F(MoneyAndTimeTest, ATimerChangesWithItsSmallestUnitAndEndsOnce) {
    Show("", MakeWidget("timer", "kit/timer", {}));
    auto& timer = GetComponent<VillageTimerBehaviour>("timer");
    int updates = 0;
    timer.EventTimerUpdated += [&](TimeSpan) { ++updates; };
    timer.EventTimerFinished += [] { engine::CallLog::Add("finished"); };

    timer.SetFinishTime(Environment->UtcNow() + TimeSpan(1, 5, 30));
    EXPECT_EQ(TextOf("time"), "1h 5min ");
    for (int i = 0; i < 29; ++i) Wait(1s);
    EXPECT_EQ(updates, 1);
    Wait(2s);
    EXPECT_EQ(TextOf("time"), "1h 4min ");
    Wait(3h);
    Wait(1h);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("finished"));
    EXPECT_FALSE(timer.IsEnabled());
    EXPECT_EQ(TextOf("time"), "0s");

    timer.StartIncreasingTimer(Environment->UtcNow() - TimeSpan(2, 0, 0));
    updates = 0;
    for (int i = 0; i < 10; ++i) Wait(100ms);
    EXPECT_LE(updates, 1) << "the text must not be updated in each frame";
    EXPECT_EQ(TextOf("time"), "2h ");
}

TEST_F(MoneyAndTimeTest, AMessageShowsItsAgeEvenAtFullHours) {
    Show("", MakeWidget("time", "kit/label", {}) +
                 MakeWidget("stamp", "kit/area", {}, R"({ "type": "TimeStampBehaviour", "m_label": "@time" })"));
    auto& stamp = GetComponent<TimeStampBehaviour>("stamp");
    stamp.SetTime(Environment->UtcNow());
    Tick();
    EXPECT_EQ(TextOf("time"), "");
    Wait(2h);
    EXPECT_EQ(TextOf("time"), "2h");
}

TEST_F(MoneyAndTimeTest, ABarGlidesToItsValue) {
    Show(
        "",
        R"({ "name": "bar", "components": [{ "type": "Rectangle" }, { "type": "SmoothProgressBar", "m_image": "@bar/fill" }],
                  "children": [{ "name": "fill", "components": [{ "type": "Rectangle" }, { "type": "Image" }] }] })");
    auto& bar = GetComponent<SmoothProgressBar>("bar");
    bar.SetValue(0.5f);
    for (int i = 0; i < 12; ++i) Tick();
    EXPECT_NEAR(bar.Value(), 0.25f, 0.05f);
    for (int i = 0; i < 20; ++i) Tick();
    EXPECT_EQ(bar.Value(), 0.5f);
    bar.SetValue(1);
    Tick();
    bar.GetObject().SetActive(false);
    EXPECT_EQ(bar.Value(), 1) << "a hidden bar doesn't glide";
}

}
