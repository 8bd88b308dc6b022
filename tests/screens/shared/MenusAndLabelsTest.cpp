#include "base/Describe.h"
#include "base/Text.h"
#include "client/village/VillageSessionTest.h"
#include "screens/shared/AnimatedMenus.h"
#include "screens/shared/Labels.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;

struct TestMenuHeader : Panel, ZR_Client::UI::Village::MenuHeader {
    RECORD(TestMenuHeader)
};
struct TestMenu : AnimatedMenuBehaviour {
    std::string GetAnimationName() const override { return IsMenuOpened() ? "toggle_on" : "toggle_off"; }
    void OnWaitShow() override { CallLog::Add(Name() + " is open"); }
    RECORD(TestMenu)
};
DESCRIBE(TestMenuHeader, Base<Panel>)
DESCRIBE(TestMenu, Base<AnimatedMenuBehaviour>)

struct TestVillageCamera final : ZR_Client::UI::IVillageCamera {
    TestVillageCamera() { BX::Core::SingletonManual<IVillageCamera>::SetInstance(this); }
    ~TestVillageCamera() override { BX::Core::SingletonManual<IVillageCamera>::SetInstance(nullptr); }
    void SetActivePostEffects(bool) override {}
    void SetInputEnabled(bool isEnabled) override { Locks += isEnabled ? -1 : 1; }
    engine::Handle<engine::Camera> GetMainCamera() const override { return {}; }
    int32_t Locks = 0;
};

struct MenusAndLabelsTest : VillageSessionTest {
    /// Shows a header that contains these menus.
    void ShowMenus(std::initializer_list<const char*> names) {
        std::string menus;
        for (const std::string name : names)
            menus += base::Replace(R"({ "name": "NAME", "components": [
                { "type": "Animation", "Clips": ["res:animation/ui/toggle_on", "res:animation/ui/toggle_off"] },
                { "type": "TestMenu", "m_buttonsAnim": "@NAME" }] },)",
                                   "NAME", name);
        engine::DesignFile file{.FindAsset = [](std::string_view path, const std::type_info&) {
            return engine::Resources::Find(path, engine::AssetClass::Of<engine::Object>());
        }};
        const auto design = engine::ReadTemplate(
            R"({ "components": [{ "type": "TestMenuHeader" }], "children": [)" + menus + "] }", file);
        EXPECT_THAT(file.Errors, IsEmpty());
        Screen = engine::Instantiate(*design).Get<Panel>();
        Screen->Init(UIManager::Instance().UICamera());
        Screen->Show();
    }
    void WaitForAnimation() {
        for (int i = 0; i < 60; ++i) Tick();
    }
};

TEST_F(MenusAndLabelsTest, OneMenuIsOpenAtATime) {
    const TestVillageCamera camera;
    ShowMenus({"buildings", "chat"});
    auto &buildings = GetComponent<TestMenu>("buildings"), &chat = GetComponent<TestMenu>("chat");
    auto& header = dynamic_cast<TestMenuHeader&>(*Screen);
    buildings.OnChangeMenuState();
    EXPECT_FALSE(IsInputFree());
    buildings.OnChangeMenuState();
    header.HideCurrentMenu([] { CallLog::Add("not while it moves"); });
    EXPECT_TRUE(buildings.IsMenuOpened());
    WaitForAnimation();
    EXPECT_TRUE(IsInputFree());
    chat.OnChangeMenuState();
    EXPECT_FALSE(buildings.IsMenuOpened());
    EXPECT_EQ(camera.Locks, 1);
    WaitForAnimation();
    header.HideCurrentMenu([] { CallLog::Add("free"); });
    WaitForAnimation();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("buildings is open", "chat is open", "free"));
    EXPECT_FALSE(chat.IsMenuOpened() || header.CurrentMenu());

    chat.OnChangeMenuState();
    Screen->DeInit();
    EXPECT_EQ(camera.Locks, 0);
    EXPECT_TRUE(IsInputFree());
    Screen = nullptr;
}

TEST_F(MenusAndLabelsTest, TextsPushDownThoseBelowThem) {
    Show("", R"({ "name": "item", "template": "templates/ui/kit/text_rows",
                  "components": [{ "type": "TextLabelsScrollItem", "m_labels": ["@item/text", "@item/more"] }],
                  "children": [{ "name": "more", "template": "templates/ui/kit/paragraph" }] })");
    auto& item = GetComponent<TextLabelsScrollItem>("item");
    const auto gap = [&] {
        Tick();
        return GetComponent<ZRText>("text").GetObject().Position().Y -
               GetComponent<ZRText>("more").GetObject().Position().Y;
    };
    item.SetLabels({"short", "second"});
    const float initialGap = gap();
    std::string text = "long";
    for (int i = 0; i < 60; ++i) text += " and longer";
    item.SetLabels({text});
    EXPECT_EQ(GetComponent<ZRText>("more").Text(), "second");
    EXPECT_GT(gap(), initialGap);
    EXPECT_THROW(item.SetLabels({"one", "two", "three"}), base::ArgumentOutOfRangeException);
}

}
