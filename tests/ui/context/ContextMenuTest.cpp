#include "game/data/util/ITimeController.h"
#include "ui/ScreenTest.h"
#include "ui/context/ContextMenuOpener.h"

namespace {

using engine::CallLog;
using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Client::UI::ContextMenu::ContextButton;
using ZR_Client::UI::ContextMenu::ContextMenuOpenerBase;

struct ContextMenuTest : ScreenTest, ITimeController {
    ContextMenuTest() {
        BX::Core::SingletonManual<ITimeController>::SetInstance(this);
        const std::string opener = R"({ "type": "ContextMenuOpener", "m_menuPath": "templates/ui/context/menu",
            "m_buttonPath": "templates/ui/context/option", "m_layerName": "UI", "m_cameraName": "UICamera",
            "m_verticalAnchorSide": "Auto", "m_holder": "@)";
        Show("", MakeWidget("friend", "kit/button", {-600, 300}, opener + R"(friend" })") +
                     MakeWidget("rival", "kit/button", {600, -300}, opener + R"(rival" })") +
                     MakeWidget("hint", "kit/button", {600, 300}, R"({ "type": "ContextMenuElasticTextOpener",
                         "m_menuPath": "templates/ui/context/text", "m_cameraName": "UICamera", "m_holder": "@hint" })"));
        for (const char* name : {"friend", "rival"})
            FindOpener(name).Provider = [this, name = std::string(name)] {
                return BXList<ContextButtonSettings>{
                    {.Name = "Invite", .Callback = [name] { CallLog::Add("invited " + name); }},
                    {.Name = "Duel", .UnlockTimeGetter = [this] { return UnlockTime; }}};
            };
    }
    ~ContextMenuTest() override { BX::Core::SingletonManual<ITimeController>::SetInstance(nullptr); }
    base::DateTime UtcNow() const override { return Now; }

    ContextMenuOpener& FindOpener(const char* name) const { return GetComponent<ContextMenuOpener>(name); }
    BXList<engine::Handle<ContextButton>> GetOptions(const char* name) const {
        return FindOpener(name).CurrentContextMenu()->GetObject().GetAllInChildren<ContextButton>();
    }

    base::DateTime Now{2025, 1, 1}, UnlockTime = Now + base::TimeSpan::FromMinutes(90);
};

TEST_F(ContextMenuTest, OneMenuIsOpenAtATime) {
    EXPECT_THAT(Tap("friend"), ElementsAre("friend?", "friend")); // hovered, then clicked
    EXPECT_TRUE(FindOpener("friend").IsMenuOpened());
    EXPECT_FALSE(FindOpener("rival").CanCreateMenu());
    Tap("rival");
    EXPECT_FALSE(FindOpener("friend").IsMenuOpened()) << "a press on anything else closes it";
    EXPECT_TRUE(FindOpener("rival").IsMenuOpened());
    Tap("rival");
    EXPECT_FALSE(FindOpener("rival").IsMenuOpened());
    for (const char* name : {"friend", "hint"}) {
        Tap(name);
        const auto& opener = GetComponent<ContextMenuOpenerBase>(name);
        EXPECT_TRUE(opener.IsMenuOpened());
        engine::Input::Current().Report(engine::FingerDown{1, {1, 1}});
        Tick();
        engine::Input::Current().Report(engine::FingerUp{1});
        Tick();
        EXPECT_FALSE(opener.IsMenuOpened()) << name << ": a press next to all widgets closes it too";
    }
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(ContextMenuTest, AnUnlockedOptionRunsAndClosesTheMenu) {
    FindOpener("friend").Show();
    const auto options = GetOptions("friend");
    ASSERT_EQ(options.Count(), 2);
    options[1]->OnClick();
    EXPECT_TRUE(options[1]->Locked() && FindOpener("friend").IsMenuOpened());
    Now = UnlockTime;
    Tick();
    EXPECT_FALSE(options[1]->Locked());
    options[0]->OnClick();
    EXPECT_THAT(CallLog::PopLines(), ElementsAre("invited friend"));
    EXPECT_FALSE(FindOpener("friend").IsMenuOpened());
    Tick();
    EXPECT_FALSE(options[0]);
}

TEST_F(ContextMenuTest, AMenuStaysOnTheScreen) {
    for (const char* name : {"friend", "rival"}) {
        FindOpener(name).Show();
        Tick();
        const auto camera = UIManager::Instance().UICamera();
        for (const Vector3f corner : FindOpener(name)
                                         .CurrentContextMenu()
                                         ->GetObject()
                                         .Find("options")
                                         ->Get<engine::Rectangle>()
                                         ->WorldCorners()) {
            const Vector3f point = camera->WorldToViewport(corner);
            EXPECT_TRUE(point.X > -0.001f && point.X < 1.001f && point.Y > -0.001f && point.Y < 1.001f)
                << point.X << " " << point.Y;
        }
        FindOpener(name).Hide();
    }
}

}
