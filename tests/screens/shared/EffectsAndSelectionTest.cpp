#include "screens/shared/CanvasEffects.h"
#include "screens/shared/ItemSelector.h"
#include "ui/ScreenTest.h"

namespace {

using namespace ZR_Client::UI::Village;

struct EffectsAndSelectionTest : ScreenTest, IEffectCamera {
    EffectsAndSelectionTest() {
        BX::Core::SingletonManual<IEffectCamera>::SetInstance(this);
        Await(EffectManager::CreateInstanceAsync());
    }
    ~EffectsAndSelectionTest() override {
        Await(EffectManager::DisposeInstanceAsync());
        BX::Core::SingletonManual<IEffectCamera>::SetInstance(nullptr);
    }
    std::optional<Vector3f> MainCameraPosition() const override { return Vector3f(); }
};

TEST_F(EffectsAndSelectionTest, AnEffectIsDrawnAboveTheWidgetsAndKeepsItsSize) {
    Show("", MakeWidget("button", "kit/button", {},
                        R"({ "type": "EffectBehaviour", "_effectTag": "@button",
                         "_look": { "Color": [1, 0, 0, 1], "SizeMultiplier": 3, "OrderInLayer": 70 } })"));
    const std::string name = "blood_slash";
    const auto play = [&]() -> engine::ParticleSystem& {
        GetComponent<EffectBehaviour>("button").PlayEffect(name);
        return *GetComponent<EffectBehaviour>("button").GetObject().GetInChildren<engine::ParticleSystem>(
            engine::Inactive::Included);
    };
    // The second time, the size must not be multiplied again.
    const float size = play().StartSize;
    EXPECT_EQ(play().StartSize, size);
    EXPECT_EQ(play().SortingOrder, 70);
    EXPECT_EQ(play().SortingLayer(), "VillageOverlay");
    EXPECT_EQ(play().StartColor.Green, 0);
    GetComponent<EffectBehaviour>("button").PlayEffect("there is no such effect"); // does nothing
}

TEST_F(EffectsAndSelectionTest, AnItemIsDrawnAboveItsNeighboursWhileItIsSelected) {
    Show("",
         R"({ "name": "item", "components": [{ "type": "Rectangle" }, { "type": "SpriteRenderer", "SortingOrder": 4 }],
                  "children": [{ "name": "chosen", "components": [{ "type": "Rectangle" }, { "type": "ItemSelector", "m_root": "@item" }] }] })");
    const auto order = [&] { return GetComponent<engine::SpriteRenderer>("item").SortingOrder; };
    auto& chosen = GetComponent<ItemSelector>("chosen").GetObject();
    chosen.SetActive(false);
    EXPECT_EQ(order(), 4);
    chosen.SetActive(true);
    EXPECT_EQ(order(), 14); // 10 more, the default of ItemSelector
    chosen.SetActive(false);
    EXPECT_EQ(order(), 4);
}

}
