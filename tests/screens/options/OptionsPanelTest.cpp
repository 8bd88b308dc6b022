#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/HelpPages.h"
#include "screens/options/OptionsTest.h"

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
    for (const auto type : {OptionsSubpanelType::Village, Graphics, Sound, Language, Controls,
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
    Move(engine::PadPart::RightStickY, -1); // from the first tab to the second
    Move(engine::PadPart::A, 1);
    WaitForScreens();
    EXPECT_EQ(Page().Name(), "village");
    Move(engine::PadPart::LeftStickX, 1);   // over to the page
    Move(engine::PadPart::RightStickY, -1); // to the second switch there
    Move(engine::PadPart::A, 1);
    EXPECT_TRUE(Profile::Instance().MiscSettings.VillageTitleDisplayEnabled());
    EXPECT_FALSE(Profile::Instance().MiscSettings.VillageSnowEffectsEnabled());
    TakePicture("OptionsGamepad");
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
    for (const char* widget : {"custom/cells/grass/toggle", "custom/cells/shadows/choice/press",
                               "custom/cells/rate/slider", "custom/water/toggle_2"})
        TapOn(widget);
    const QualityValues& own = quality.CustomQuality()->PendingQualitySettings();
    EXPECT_TRUE(own.LocationQualityOf(ArenaType::Paris).DisableGrass);
    EXPECT_EQ(own.Shadows.CombinedShadowQuality(), ShadowCombinedQuality::Medium);
    EXPECT_EQ(own.TargetFramerate, 45);
    EXPECT_EQ(own.WaterQuality, WaterMode::Refractive);
    EXPECT_EQ(quality.Settings().SettingsId(), before);
    TakePicture("OptionsOwnGraphicsChanged");
    TapOn("custom/back");
    TapOn("try/changed/revert");
    EXPECT_TRUE(IsShown("try/unchanged"));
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
    EXPECT_FALSE(Boards().CurrentMessage());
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
    bool IsLit(const char* key) const { return Board().GetObject().FindBelow(key)->Find("pressed")->IsActive(); }
    bool Lights(const char* key, engine::InputEvent down, engine::InputEvent up) {
        engine::Input::Current().Report(std::move(down));
        Frames(3);
        const bool isLit = IsLit(key);
        engine::Input::Current().Report(std::move(up));
        Frames(3);
        return isLit && !IsLit(key);
    }
};

TEST_F(KeysTest, EachIsTriedWhereItIsExplained) {
    using engine::PadPart;
    Ask(UIMessageBoardType::KeyboardLayout);
    for (const auto& [name, key] :
         std::initializer_list<std::pair<const char*, engine::Key>>{{"w", engine::Key::W},
                                                                    {"tab", engine::Key::Tab},
                                                                    {"3", engine::Key::Digit3},
                                                                    {"space", engine::Key::Space}})
        EXPECT_TRUE(Lights(name, engine::KeyChange{key, true}, engine::KeyChange{key, false})) << name;

    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    Frames(3);
    for (const auto& [name, part] :
         std::initializer_list<std::pair<const char*, PadPart>>{{"pad_a", PadPart::A},
                                                                {"pad_b", PadPart::B},
                                                                {"pad_rt", PadPart::RightTrigger},
                                                                {"pad_stick_l", PadPart::LeftStickY}})
        EXPECT_TRUE(Lights(name, engine::PadChange{part, 1}, engine::PadChange{part, 0})) << name;
    TakePicture("GamepadLayout");
    EXPECT_THAT(engine::Diary::Take(), testing::IsEmpty());
    engine::Input::Current().Report(engine::PadChange{PadPart::Start, 1});
    Frames(3);
    engine::Input::Current().Report(engine::PadChange{PadPart::Start, 0});
    Frames(3);
    EXPECT_THAT(engine::Diary::Take(), testing::ElementsAre("yes"));
}

}
