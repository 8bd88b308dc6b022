/*
 * Drives the village stage with simulated fingers and checks how its objects react: single cards,
 * a carousel of numbered items and a fan of cards. A test fills the carousel or the fan, lets
 * frames pass until movement has settled, turns an object's position into a screen point and
 * reports a press, moves and a lift there. The outcome is read from the call log, the selected
 * element or the positions. Points have to be computed again after a movement, because the objects
 * have left their old places.
 */
#include "engine/render/DrawingTest.h"
#include "screens/shared/stage/BezierCurveController.h"
#include "screens/shared/stage/UnpackedCards.h"
#include "ui/ScreenTest.h"

namespace {

using testing::ElementsAre;

struct NumberOnCarousel final : BezierCurveItem {
    // The cast throws unless the value holds exactly an int32_t, so FillCarousel must not store
    // any other integer type.
    void SetItem(const std::any& item) override { Number = std::any_cast<int32_t>(item); }
    // Minus one means that no number has arrived yet. GetMiddleNumber returns the same value if no
    // item is selected.
    int32_t Number = -1;
    RECORD(NumberOnCarousel)
};
DESCRIBE(NumberOnCarousel, Base<BezierCurveItem>)

/// A stage with a carousel and a fan of cards. The carousel's slots are one unit apart. Each pixel of a drag moves the
/// carousel or the fan by a hundredth of a slot or card.
struct StageTest : ScreenTest {
    StageTest() {
        ScreenTest::Show("", R"({ "name": "stage", "template": "templates/ui/village/stage", "children": [
            { "name": "carousel", "components": [
                { "type": "BezierCurve", "m_points": ["@stage/carousel/left", "@stage/carousel/right"] },
                { "type": "BezierCurveController", "_curvePoints": "@stage/carousel", "_movingSpeedCoefficient": 0.01,
                  "_movementRate": { "Keys": [{ "Time": 0, "Value": 0 }, { "Time": 0.1, "Value": 1 }] }, "_chestScaling": { "Keys": [{ "Time": 0, "Value": 1 }] },
                  "_relativeChestPositionsOnCurve": { "Keys": [{ "Time": 0, "Value": 0 }, { "Time": 1, "Value": 1 }] } }],
              "children": [{ "name": "left", "position": [-4, 0, 0] }, { "name": "right", "position": [4, 0, 0] }] },
            { "name": "cards", "template": "templates/ui/village/card_fan",
              "components": [{ "type": "UnpackedResourceCardsPositionController", "m_movingSpeedCoefficient": 0.01 }] }] })");
        // Source is the pattern for the items of the carousel, so its components have to be
        // complete before FillCarousel copies it. The collider gives fingers something to hit. The
        // pattern itself is switched off, as it isn't one of the items.
        Source.Add<engine::BoxCollider>().SetSize({0.8f, 0.8f, 0.8f});
        Source.Add<Control>();
        Source.Add<NumberOnCarousel>();
        Source.SetActive(false);
        Cards().CreateCurve();
    }
    Stage& GetStage() const { return GetComponent<Stage>("stage"); }
    BezierCurveController& Carousel() const { return GetComponent<BezierCurveController>("carousel"); }
    UnpackedResourceCardsPositionController& Cards() const {
        return GetComponent<UnpackedResourceCardsPositionController>("cards");
    }

    // Item i receives number i, so a number tells which item is meant even after the carousel has
    // moved. The slots are set up before the numbers are handed out, and the final wait lets the
    // items reach their places.
    void FillCarousel(int32_t count, int32_t middleItem) {
        BXList<BezierCurveController::Item> items;
        std::vector<std::any> numbers;
        for (int32_t i = 0; i < count; ++i) {
            items.Add(*GetStage().AddCopy(Source, Carousel().GetObject()).Get<BezierCurveItem>());
            numbers.emplace_back(i);
        }
        Carousel().InitializeSlots(items, middleItem);
        Carousel().UpdateItemsWith(numbers);
        Wait();
    }
    // Throws if the item isn't a NumberOnCarousel, so it must be used just for copies of Source.
    static int32_t GetNumber(const engine::Handle<BezierCurveItem>& item) {
        return dynamic_cast<NumberOnCarousel&>(*item).Number;
    }
    int32_t GetMiddleNumber() const {
        const auto* item = Carousel().Elements().Find([](const auto& element) { return element->IsSelected; });
        return item ? GetNumber(*item) : -1;
    }
    // The amount of silver also serves as the card's identity: the tests recognise a card by its
    // count, so the amounts within one test should differ.
    UnpackedResourceCard& AddCard(int32_t silver) {
        auto& card = *GetStage()
                          .AddCopy(*engine::Resources::Load<engine::SceneObject>("templates/ui/resource_card"),
                                   Cards().GetObject())
                          .Get<UnpackedResourceCard>();
        card.SetInfo(ResourceType::Silver, silver);
        Cards().InsertElement(card);
        return card;
    }

    // A fixed number of frames instead of a condition. Animations that take longer than 100 ticks
    // would still be running when a test reads positions.
    void Wait() {
        for (int32_t i = 0; i < 100; ++i) Tick();
    }
    Vector2f PointOf(const engine::SceneObject& object) const {
        const Vector3f point = GetStage().Camera()->WorldToScreen(object.Position());
        return {point.X, point.Y};
    }
    // Moves horizontally in 20 equal steps with a frame after each: for a distance of -80 the
    // finger goes 4 pixels to the left per step and is lifted exactly 80 pixels from its start. A
    // distance of 0 gives a long press on one spot.
    void Drag(Vector2f from, float distance) {
        auto& input = engine::Input::Current();
        input.Report(engine::FingerDown{1, from});
        Tick();
        for (int32_t i = 1; i <= 20; ++i) { // longer than a tap
            input.Report(engine::FingerMove{1, {from.X + distance * float(i) / 20, from.Y}});
            Tick();
        }
        input.Report(engine::FingerUp{1});
        Wait();
    }

    // Initialized before the constructor's body runs, which already adds components to it.
    engine::SceneObject& Source = engine::Scene::Create("number");
};

TEST_F(StageTest, FingersReachObjectsUntilTheScreenIsHidden) {
    engine::Handle<UnpackedResourceCard> card(AddCard(5));
    Wait();
    // EventClick doesn't wait until the finger is lifted, so Drag invokes it too.
    card->EventClick += [](UnpackedResourceCard& touched) { engine::CallLog::Add(std::to_string(touched.Count)); };
    // Taken while the card exists: the last drag needs the same point after the screen and the
    // card are gone.
    const Vector2f point = PointOf(card->GetObject());
    Drag(point, 0);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("5"));
    GetStage().SetDepth(85); // also registers the stage's input again
    Drag(point, 0);
    // A single line, although the input was registered twice: a leftover first registration would
    // log the touch again.
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre("5"));
    Screen->Hide();
    EXPECT_FALSE(card);
    Drag(point, 0);
    EXPECT_THAT(engine::CallLog::PopLines(), ElementsAre());
}

TEST_F(StageTest, ACarouselIsDraggedFromSlotToSlot) {
    FillCarousel(5, 0);
    EXPECT_EQ(GetMiddleNumber(), 0);
    // The same item is followed through the whole test. It doesn't stay in the middle, so PointOf
    // is evaluated before each drag.
    const auto& item = Carousel().Elements()[0]->GetObject();
    EXPECT_NEAR(PointOf(item).X, 640, 1);
    Drag(PointOf(item), -70); // 75 pixels would be enough
    EXPECT_EQ(GetMiddleNumber(), 0) << "the drag was too short";
    // 80 pixels times 0.01 are 0.8 of a slot, enough to go on to the next item, while the 0.7
    // before fell back.
    Drag(PointOf(item), -80);
    EXPECT_EQ(GetMiddleNumber(), 1);
    Drag(PointOf(item), 80);
    EXPECT_EQ(GetMiddleNumber(), 0) << "the carousel has moved back";
    // This would be three slots beyond the beginning. The carousel must return, which the
    // unchanged 640 confirms.
    Drag(PointOf(item), 300);
    EXPECT_EQ(GetMiddleNumber(), 0) << "there is nothing before the first slot";
    EXPECT_NEAR(PointOf(item).X, 640, 1);
}

TEST_F(StageTest, TheFirstTapMovesAnItemToTheMiddleAndTheSecondClicksIt) {
    FillCarousel(3, 0);
    const auto makeLogger = [](const char* what) {
        return [what](BezierCurveItem& item) {
            engine::CallLog::Add(what + std::to_string(GetNumber(engine::Handle<BezierCurveItem>(item))));
        };
    };
    Carousel().EventItemFocused += makeLogger("focused ");
    Carousel().EventItemSelected += makeLogger("selected ");
    Carousel().EventItemClicked += makeLogger("clicked ");
    // One frame between press and lift makes this a tap, in contrast to the 20 moves of Drag. The
    // log is emptied on return, so each result holds the events of one tap.
    const auto tap = [&](int32_t item) {
        const Vector2f point = PointOf(Carousel().Elements()[item]->GetObject());
        engine::Input::Current().Report(engine::FingerDown{1, point});
        Tick();
        engine::Input::Current().Report(engine::FingerUp{1});
        Wait();
        return engine::CallLog::PopLines();
    };
    // Item 1 starts beside the middle, so the tap selects it without a click. The next tap finds
    // it in the middle and must not report focus or selection again.
    EXPECT_THAT(tap(1), ElementsAre("focused 1", "selected 1"));
    EXPECT_THAT(tap(1), ElementsAre("clicked 1"));
    Drag({1, 1}, 0);
    EXPECT_THAT(Errors, testing::IsEmpty()) << "a press next to all widgets does nothing";
}

TEST_F(StageTest, CardsFormAFanWhoseMiddleCardIsNearest) {
    // The third card goes between the two present ones: 1, then 1 2, then 1 3 2. It is also the
    // selected one.
    for (int32_t i = 1; i <= 3; ++i) AddCard(i);
    Wait();
    const auto counts = [&] {
        std::vector<int32_t> all;
        for (const auto& card : Cards().Elements()) all.push_back(card->Count);
        return all;
    };
    EXPECT_THAT(counts(), ElementsAre(1, 3, 2)) << "new cards appear in the middle";
    EXPECT_EQ(Cards().SelectedCard()->Count, 3);
    const auto getPosition = [&](int32_t card) { return Cards().Elements()[card]->GetObject().Position(); };
    EXPECT_LT(getPosition(0).X, getPosition(1).X);
    EXPECT_LT(getPosition(1).X, getPosition(2).X);
    // A smaller Z is nearer to the viewer here, so the middle card must have less than its
    // neighbour.
    EXPECT_LT(getPosition(1).Z, getPosition(0).Z);
    if (std::getenv("TESTS_DRAW"))
        engine::DrawingTest::SavePicture(engine::Drawing::Current().ReadScreen(), "build/pictures/cards.png");

    // 110 pixels are 1.1 cards. Dragging to the right brings the card on the left to the middle,
    // from index 1 to index 0.
    Drag(PointOf(Cards().Elements()[1]->GetObject()), 110);
    EXPECT_EQ(Cards().SelectedCard()->Count, 1) << "the first card has come to the middle";
    Drag(PointOf(Cards().Elements()[0]->GetObject()), 110);
    EXPECT_EQ(Cards().SelectedCard()->Count, 1) << "there is no card before the first one";
}

}
