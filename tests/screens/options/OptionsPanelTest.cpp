#include "game/data/kinds/Arenas.h"
#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/HelpPages.h"
#include "screens/options/KeyTrial.h"
#include "screens/options/OptionsTest.h"
#include "ui/screens/PanelType.h"

namespace {

using enum OptionsSubpanelType;

struct OptionsPanelTest : OptionsTest {
    ChoiceItem& Preset(int32_t index) const { return *Page().GetObject().GetAllBelow<ChoiceItem>()[index]; }
    bool IsShown(std::string_view path) const { return Page().GetObject().Find(path)->IsActiveInHierarchy(); }
    void Move(engine::PadPart part, float value) {
        engine::Input::Current().Report(engine::PadChange{part, value});
        Frames(4);
        engine::Input::Current().Report(engine::PadChange{part, 0});
        Frames(4);
    }
};

TEST_F(OptionsPanelTest, EachTabHasItsPage) {
    TakePicture("Options");
    const std::string first = Page().Name();
    for (const auto type : {OptionsSubpanelType::ParentalControl, Graphics, Sound, Language, Controls,
                            OptionsSubpanelType::Camera, JoystickVariant, Credits, License, Privacy}) {
        const std::string before = Page().Name();
        Open(type);
        EXPECT_NE(Page().Name(), before) << base::EnumText(type);
        TakePicture("Options_" + base::EnumText(type));
    }
    Subpanels().HideAllPanels();
    WaitForScreens();
    Options = ShowSubpanel<OptionsPanel>(PanelType::OptionsPanel);
    EXPECT_EQ(Page().Name(), first) << "each visit begins anew";
}

TEST_F(OptionsPanelTest, TheSticksOfAGamepadReachEachWidget) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(5);
    Move(engine::PadPart::RightStickY, -1); // from the first tab to the second, and back
    Move(engine::PadPart::A, 1);
    WaitForScreens();
    EXPECT_EQ(Page().Name(), "graphics");
    Move(engine::PadPart::RightStickY, 1);
    Move(engine::PadPart::A, 1);
    WaitForScreens();
    EXPECT_EQ(Page().Name(), "village");
    Move(engine::PadPart::LeftStickX, 1);   // over to the page
    Move(engine::PadPart::RightStickY, -1); // to the second switch on the page
    Move(engine::PadPart::A, 1);
    EXPECT_TRUE(Profile::Instance().MiscSettings.VillageTitleDisplayEnabled());
    EXPECT_FALSE(Profile::Instance().MiscSettings.VillageSnowEffectsEnabled());
    TakePicture("OptionsGamepad");
}

TEST_F(OptionsPanelTest, AGamepadScrollsATextTheWayItIsPushed) {
    Open(Credits);
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(5);
    Move(engine::PadPart::LeftStickX, 1); // over to the page
    const auto list = Page().GetObject().GetBelow<ZRScrollList>();
    Move(engine::PadPart::RightStickY, -1);
    EXPECT_GT(list->Value(), 0);
    Move(engine::PadPart::RightStickY, 1);
    EXPECT_NEAR(list->Value(), 0, 0.001f);
}

TEST_F(OptionsPanelTest, TheListFollowsAGamepad) {
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(5);
    for (int i = 0; i < 11; ++i) {
        Move(engine::PadPart::RightStickY, -1);
        Frames(10);
    }
    OptionsScrollItem& last = Tab(Contacts);
    EXPECT_TRUE(last.Control()->Hover());
    EXPECT_GE(last.Bounds().Min().Y, last.GetVisibleAreaBounds().Min().Y - 0.01f);
}

TEST_F(OptionsPanelTest, AGamepadReachesEachWidgetOfTheOwnGraphics) {
    using engine::PadPart;
    Open(Graphics);
    TapOn(*Preset(3).GetObject().Find("choose"));
    TapOn(*Preset(3).GetObject().Find("more"));
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(5);
    Move(PadPart::LeftStickX, 1);
    auto waiting = Page().GetObject().GetAllBelow<ZR_Client::UI::Common::SelectableBehaviour>();
    const auto go = [&](PadPart part, float way, int32_t steps) {
        while (steps-- > 0) {
            Move(part, way);
            waiting.RemoveAll([](const auto& item) { return !item->Control() || item->Control()->Hover(); });
        }
    };
    go(PadPart::RightStickY, 1, 20);
    go(PadPart::RightStickY, -1, 20);
    go(PadPart::RightStickX, -1, 3);
    go(PadPart::RightStickX, 1, 3);
    for (const auto& item : waiting) ADD_FAILURE() << item->GetObject().Parent()->Name() << '/' << item->Name();
}

TEST_F(OptionsPanelTest, GraphicsCountOnceTheyWereTried) {
    const QualityManager& quality = QualityManager::Instance();
    const int32_t before = quality.Settings().SettingsId();
    Open(Graphics);
    EXPECT_TRUE(IsShown("try/unchanged"));
    TapOn(*Preset(0).GetObject().Find("choose"));
    TapOn(*Preset(3).GetObject().Find("choose"));
    EXPECT_TRUE(IsShown("try/changed"));
    TapOn(*Preset(3).GetObject().Find("more"));
    TakePicture("OptionsOwnGraphics");
    const QualityValues& own = quality.CustomQuality()->PendingQualitySettings();
    const auto shadows = own.Shadows.CombinedShadowQuality(); // the player's settings, not those of a selected preset
    for (const char* widget : {"custom/cells/grass/toggle", "custom/cells/shadows/choice/press",
                               "custom/cells/rate/slider", "custom/water/toggle_2"})
        TapOn(widget);
    EXPECT_TRUE(own.LocationQualityOf(ArenaType::Paris).DisableGrass);
    EXPECT_NE(own.Shadows.CombinedShadowQuality(), shadows);
    EXPECT_EQ(own.TargetFramerate, 45);
    EXPECT_EQ(own.WaterQuality, WaterMode::Refractive);
    EXPECT_EQ(quality.Settings().SettingsId(), before);
    TakePicture("OptionsOwnGraphicsChanged");
    TapOn("custom/back");
    TapOn("try/changed/revert");
    EXPECT_TRUE(IsShown("try/unchanged"));
    EXPECT_FALSE(quality.HasPendingChanges());

    TapOn(*Preset(0).GetObject().Find("choose"));
    TapOn(*Preset(3).GetObject().Find("choose"));
    QualityManager::Instance().SavePendingSettings();
    TapOn(*Preset(2).GetObject().Find("choose"));
    TapOn(*Preset(3).GetObject().Find("choose"));
    EXPECT_EQ(own.Shadows.CombinedShadowQuality(), ShadowCombinedQuality::Low) << "the player's own one stays";
    EXPECT_FALSE(quality.HasPendingChanges());
}

TEST_F(OptionsPanelTest, TheSupportAnswersByMail) {
    std::string& mail = Profile::Instance().AuthenticationSettings.PlayerEmail;
    mail = "";
    Open(Contacts);
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::NeedEmailToContactWithUs);
    Tap(0);
    Wait();
    WaitForScreens();
    EXPECT_FALSE(Boards().CurrentMessage());

    mail = "ulf@example.org";
    Options = ShowSubpanel<OptionsPanel>(PanelType::OptionsPanel);
    Open(Contacts);
    TakePicture("OptionsContacts");
    TapOn(Page().GetObject().GetAllBelow<TopicItem>()[4]->GetObject());
    Wait();
    Tap(*Board().GetObject().FindBelow("field"));
    engine::Input::Current().Report(engine::TypedText{"More snow!"});
    Wait();
    Tap(0);
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::EmailWithProblemSended);
}

TEST_F(OptionsPanelTest, AnswersAreForWhatThePlayerHasInHisHands) {
    auto& questions = *Options->GetObject().GetBelow<FAQSubpanel>(engine::Inactive::Included);
    Options->ShowSubPanel(*Options->GetObject().Find("page"), questions);
    WaitForScreens();
    TapOn(questions.GetObject().GetAllBelow<TopicItem>()[0]->GetObject());
    TakePicture("OptionsQuestions");
    const auto answer = [&] {
        return questions.GetObject().Find("category")->FindBelow("answer")->Get<engine::Label>()->Text();
    };
    EXPECT_THAT(answer(), testing::HasSubstr("W, A, S and D"));
    TapOn("category/back");
    EXPECT_TRUE(IsShown("list"));
}

struct KeysTest : BoardTest {
    /// Returns the visible keys, and whether they are pressed.
    std::map<std::string, bool> Keys() const {
        std::map<std::string, bool> keys;
        for (const auto& key : Board().GetObject().GetAllBelow<KeyTrial>())
            keys[key->Name()] = key->GetObject().Find("pressed")->IsActive();
        return keys;
    }
    /// Only this key must be lit, for as long as it is pressed.
    void Try(const std::string& name, engine::InputEvent down, engine::InputEvent up) {
        engine::Input::Current().Report(std::move(down));
        Frames(1); // a mouse doesn't continue to move
        for (const auto& [key, isLit] : Keys()) EXPECT_EQ(isLit, key == name) << key << " for " << name;
        engine::Input::Current().Report(std::move(up));
        Frames(3);
        EXPECT_FALSE(Keys()[name]) << name;
    }
};

/// Converts the name of a key or mouse button to its events.
std::pair<engine::InputEvent, engine::InputEvent> PressAndRelease(std::string name) {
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

TEST_F(KeysTest, EachIsTriedWhereItIsExplained) {
    using engine::PadPart;
    Ask(UIMessageBoardType::KeyboardLayout);
    EXPECT_EQ(Keys().size(), 24);
    for (const auto& [name, _] : Keys()) {
        const auto [down, up] = PressAndRelease(name);
        Try(name, down, up);
    }

    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(3);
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
    EXPECT_EQ(Keys().size() + 1, parts.size()) << "sticks have two ways, and B comes last";
    for (const auto& [name, part] : parts) Try(name, engine::PadChange{part, 1}, engine::PadChange{part, 0});
    TakePicture("GamepadLayout");
    EXPECT_THAT(engine::Diary::Take(), testing::IsEmpty());
    Try("pad_b", engine::PadChange{PadPart::B, 1}, engine::PadChange{PadPart::B, 0});
    EXPECT_THAT(engine::Diary::Take(), testing::ElementsAre("yes")) << "it leads back, too";
}

}
