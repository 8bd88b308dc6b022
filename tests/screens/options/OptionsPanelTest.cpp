#include "game/data/kinds/Arenas.h"
#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/HelpPages.h"
#include "screens/options/KeyTester.h"
#include "screens/options/OptionsTest.h"
#include "ui/screens/PanelType.h"

namespace {

using enum OptionsSubpanelType;

struct OptionsPanelTest : OptionsTest {
    ChoiceItem& GetPreset(int32_t index) const { return *GetPage().GetObject().GetAllInChildren<ChoiceItem>()[index]; }
    bool IsShown(std::string_view path) const { return GetPage().GetObject().Find(path)->IsActiveInHierarchy(); }
    void UsePad(engine::PadPart part, float value) {
        engine::Input::Current().Report(engine::PadChange{part, value});
        RunFrames(4);
        engine::Input::Current().Report(engine::PadChange{part, 0});
        RunFrames(4);
    }
};

TEST_F(OptionsPanelTest, EachTabHasItsPage) {
    SavePicture("Options");
    const std::string firstPage = GetPage().Name();
    for (const auto type : {OptionsSubpanelType::ParentalControl, Graphics, Sound, Language, Controls,
                            OptionsSubpanelType::Camera, JoystickVariant, Credits, License, Privacy}) {
        const std::string previousPage = GetPage().Name();
        Open(type);
        EXPECT_NE(GetPage().Name(), previousPage) << base::EnumText(type);
        SavePicture("Options_" + base::EnumText(type));
    }
    Subpanels().HideAllPanels();
    WaitForScreens();
    Options = ShowSubpanel<OptionsPanel>(PanelType::OptionsPanel);
    EXPECT_EQ(GetPage().Name(), firstPage) << "the options always open on the first page";
}

TEST_F(OptionsPanelTest, TheSticksOfAGamepadSelectTabsAndWidgets) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(5);
    UsePad(engine::PadPart::RightStickY, -1); // from the first tab to the second
    UsePad(engine::PadPart::A, 1);
    WaitForScreens();
    EXPECT_EQ(GetPage().Name(), "graphics");
    UsePad(engine::PadPart::RightStickY, 1); // and back
    UsePad(engine::PadPart::A, 1);
    WaitForScreens();
    EXPECT_EQ(GetPage().Name(), "village");
    UsePad(engine::PadPart::LeftStickX, 1);   // over to the page
    UsePad(engine::PadPart::RightStickY, -1); // to the second switch on the page
    UsePad(engine::PadPart::A, 1);
    EXPECT_TRUE(Profile::Instance().MiscSettings.VillageTitleDisplayEnabled());
    EXPECT_FALSE(Profile::Instance().MiscSettings.VillageSnowEffectsEnabled());
    SavePicture("OptionsGamepad");
}

TEST_F(OptionsPanelTest, AStickScrollsATextTheWayItIsPushed) {
    Open(Credits);
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(5);
    UsePad(engine::PadPart::LeftStickX, 1); // over to the page
    const auto list = GetPage().GetObject().GetInChildren<ZRScrollList>();
    UsePad(engine::PadPart::RightStickY, -1);
    EXPECT_GT(list->Value(), 0);
    UsePad(engine::PadPart::RightStickY, 1);
    EXPECT_NEAR(list->Value(), 0, 0.001f);
}

TEST_F(OptionsPanelTest, TheListFollowsAGamepad) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(5);
    for (int i = 0; i < 11; ++i) {
        UsePad(engine::PadPart::RightStickY, -1);
        RunFrames(10);
    }
    OptionsScrollItem& last = FindTab(Contacts);
    EXPECT_TRUE(last.Control()->Hover());
    EXPECT_GE(last.Bounds().Min().Y, last.GetVisibleAreaBounds().Min().Y - 0.01f);
}

TEST_F(OptionsPanelTest, AGamepadReachesEachWidgetOfTheCustomGraphics) {
    using engine::PadPart;
    Open(Graphics);
    TapOn(*GetPreset(3).GetObject().Find("choose"));
    TapOn(*GetPreset(3).GetObject().Find("more"));
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(5);
    UsePad(PadPart::LeftStickX, 1);
    auto unvisited = GetPage().GetObject().GetAllInChildren<ZR_Client::UI::Common::SelectableBehaviour>();
    const auto go = [&](PadPart part, float distance, int32_t steps) {
        while (steps-- > 0) {
            UsePad(part, distance);
            unvisited.RemoveAll([](const auto& item) { return !item->Control() || item->Control()->Hover(); });
        }
    };
    go(PadPart::RightStickY, 1, 20);
    go(PadPart::RightStickY, -1, 20);
    go(PadPart::RightStickX, -1, 3);
    go(PadPart::RightStickX, 1, 3);
    for (const auto& item : unvisited) ADD_FAILURE() << item->GetObject().Parent()->Name() << '/' << item->Name();
}

TEST_F(OptionsPanelTest, GraphicsSettingsDoNotApplyBeforeTheyAreTried) {
    const QualityManager& quality = QualityManager::Instance();
    const int32_t initialSettings = quality.Settings().SettingsId();
    Open(Graphics);
    EXPECT_TRUE(IsShown("try/unchanged"));
    // The last preset is the player's own. It starts as a copy of the previously selected one, here the fastest.
    TapOn(*GetPreset(0).GetObject().Find("choose"));
    TapOn(*GetPreset(3).GetObject().Find("choose"));
    EXPECT_TRUE(IsShown("try/changed"));
    TapOn(*GetPreset(3).GetObject().Find("more"));
    SavePicture("OptionsOwnGraphics");
    const QualityValues& customQuality = quality.CustomQuality()->PendingQualitySettings();
    const auto initialShadows = customQuality.Shadows.CombinedShadowQuality();
    for (const char* widget : {"custom/cells/grass/toggle", "custom/cells/shadows/choice/press",
                               "custom/cells/rate/slider", "custom/water/toggle_2"})
        TapOn(widget);
    EXPECT_TRUE(customQuality.LocationQualityOf(ArenaType::Paris).DisableGrass);
    EXPECT_NE(customQuality.Shadows.CombinedShadowQuality(), initialShadows);
    EXPECT_EQ(customQuality.TargetFramerate, 45);
    EXPECT_EQ(customQuality.WaterQuality, WaterMode::Refractive);
    EXPECT_EQ(quality.Settings().SettingsId(), initialSettings);
    SavePicture("OptionsOwnGraphicsChanged");
    TapOn("custom/back");
    TapOn("try/changed/revert");
    EXPECT_TRUE(IsShown("try/unchanged"));
    EXPECT_FALSE(quality.HasPendingChanges());

    TapOn(*GetPreset(0).GetObject().Find("choose"));
    TapOn(*GetPreset(3).GetObject().Find("choose"));
    QualityManager::Instance().SavePendingSettings();
    TapOn(*GetPreset(2).GetObject().Find("choose"));
    TapOn(*GetPreset(3).GetObject().Find("choose"));
    EXPECT_EQ(customQuality.Shadows.CombinedShadowQuality(), ShadowCombinedQuality::Low)
        << "the player's own preset is kept";
    EXPECT_FALSE(quality.HasPendingChanges());
}

TEST_F(OptionsPanelTest, SupportAnswersByMail) {
    std::string& mail = Profile::Instance().AuthenticationSettings.PlayerEmail;
    mail = "";
    Open(Contacts);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::NeedEmailToContactWithUs);
    Tap(0);
    WaitForBoard();
    WaitForScreens();
    EXPECT_FALSE(Boards().CurrentMessage());

    mail = "ulf@example.org";
    Options = ShowSubpanel<OptionsPanel>(PanelType::OptionsPanel);
    Open(Contacts);
    SavePicture("OptionsContacts");
    TapOn(GetPage().GetObject().GetAllInChildren<TopicItem>()[4]->GetObject());
    WaitForBoard();
    Tap(*Board().GetObject().FindInChildren("field"));
    engine::Input::Current().Report(engine::TypedText{"More snow!"});
    WaitForBoard();
    Tap(0);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::EmailWithProblemSended);
}

TEST_F(OptionsPanelTest, AnswersMatchThePlayersInputDevice) {
    auto& questions = *Options->GetObject().GetInChildren<FAQSubpanel>(engine::Inactive::Included);
    Options->ShowSubPanel(*Options->GetObject().Find("page"), questions);
    WaitForScreens();
    using enum CursorController::InputType;
    for (const auto& [device, control] : {std::pair(Gamepad, "left stick"), {MouseKeyboard, "W, A, S and D"}}) {
        CursorController::Instance().ForcedInputType = device;
        RunFrames(5);
        TapOn(questions.GetObject().GetAllInChildren<TopicItem>()[0]->GetObject());
        SavePicture("OptionsQuestions");
        const auto answer = questions.GetObject().Find("category")->FindInChildren("answer")->Get<engine::Label>();
        EXPECT_THAT(answer->Text(), testing::HasSubstr(control));
        TapOn("category/back");
        EXPECT_TRUE(IsShown("list"));
    }
}

struct KeysTest : BoardTest {
    /// Returns the visible keys, and whether they are pressed.
    std::map<std::string, bool> GetKeyStates() const {
        std::map<std::string, bool> keys;
        for (const auto& key : Board().GetObject().GetAllInChildren<KeyTester>())
            keys[key->Name()] = key->GetObject().Find("pressed")->IsActive();
        return keys;
    }
    /// Checks that only this key lights up, and only while it is pressed.
    void ExpectKeyLights(const std::string& name, engine::InputEvent down, engine::InputEvent up) {
        engine::Input::Current().Report(std::move(down));
        RunFrames(1); // a mouse that has moved only lights up for one frame
        for (const auto& [key, isLit] : GetKeyStates()) EXPECT_EQ(isLit, key == name) << key << " for " << name;
        engine::Input::Current().Report(std::move(up));
        RunFrames(3);
        EXPECT_FALSE(GetKeyStates()[name]) << name;
    }
};

/// Converts the name of a key or mouse button to its events.
std::pair<engine::InputEvent, engine::InputEvent> MakePressAndRelease(std::string name) {
    using engine::MouseButton;
    if (name == "mouse") return {engine::MouseMove{{300, 300}, {5, 0}}, engine::MouseMove{{300, 300}, {}}};
    if (name.starts_with("mouse_")) {
        const MouseButton button = name == "mouse_left" ? MouseButton::Left : MouseButton::Right;
        return {engine::MouseClick{button, true}, engine::MouseClick{button, false}};
    }
    name[0] = char(std::toupper(name[0]));
    const auto key = base::ParseEnum<engine::Key>(std::isdigit(name[0]) ? "Digit" + name : name);
    return {engine::KeyChange{key, true}, engine::KeyChange{key, false}};
}

TEST_F(KeysTest, EachKeyLightsUpWhileItIsPressed) {
    using engine::PadPart;
    ShowBoard(UIMessageBoardType::KeyboardLayout);
    EXPECT_EQ(GetKeyStates().size(), 25);
    for (const auto& [name, _] : GetKeyStates()) {
        const auto [down, up] = MakePressAndRelease(name);
        ExpectKeyLights(name, down, up);
    }

    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(3);
    const std::initializer_list<std::pair<const char*, PadPart>> parts{{"pad_stick_l", PadPart::LeftStickX},
                                                                       {"pad_stick_l", PadPart::LeftStickY},
                                                                       {"pad_stick_r", PadPart::RightStickX},
                                                                       {"pad_stick_r", PadPart::RightStickY},
                                                                       {"pad_stick_l_press", PadPart::LeftStick},
                                                                       {"pad_stick_r_press", PadPart::RightStick},
                                                                       {"pad_a", PadPart::A},
                                                                       {"pad_x", PadPart::X},
                                                                       {"pad_y", PadPart::Y},
                                                                       {"pad_lb", PadPart::LeftShoulder},
                                                                       {"pad_rb", PadPart::RightShoulder},
                                                                       {"pad_lt", PadPart::LeftTrigger},
                                                                       {"pad_rt", PadPart::RightTrigger},
                                                                       {"pad_left", PadPart::Left},
                                                                       {"pad_up", PadPart::Up},
                                                                       {"pad_right", PadPart::Right},
                                                                       {"pad_down", PadPart::Down},
                                                                       {"pad_back", PadPart::Back}};
    EXPECT_EQ(GetKeyStates().size() + 1, parts.size())
        << "each stick is listed twice, for its two axes, and B is tested below";
    for (const auto& [name, part] : parts)
        ExpectKeyLights(name, engine::PadChange{part, 1}, engine::PadChange{part, 0});
    SavePicture("GamepadLayout");
    EXPECT_THAT(engine::CallLog::PopLines(), testing::IsEmpty());
    ExpectKeyLights("pad_b", engine::PadChange{PadPart::B, 1}, engine::PadChange{PadPart::B, 0});
    EXPECT_THAT(engine::CallLog::PopLines(), testing::ElementsAre("yes")) << "B also closes the board";
}

}
