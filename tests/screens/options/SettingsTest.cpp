/*
 * Checks that a tap in the options changes a setting at once and that the change is already on
 * disk. Tables pair a widget with a getter and an expected value; CheckSettings taps its way
 * through them and compares both the live settings and a copy loaded from the save folder. Pages
 * with rows to choose from, the joystick and the language question are tested step by step, and
 * those steps build on the state that earlier ones leave.
 */
#include "app/texts/TextManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "core/storage/BinaryStorageLocalPrefs.h"
#include "screens/options/ChoicesSubpanel.h"
#include "screens/options/OptionsTest.h"
#include "ui/screens/PanelType.h"

namespace {

using BX::Core::SingletonManual;
using engine::DeviceStore;
using enum OptionsSubpanelType;

// Stands in as the voice controller for as long as it lives. SettingsTest names it before
// OptionsTest among its bases, so it is registered before the options panel is built and removed
// after the panel is gone.
struct TestVoiceController : IBattleVoiceController {
    TestVoiceController() { SingletonManual<IBattleVoiceController>::SetInstance(this); }
    ~TestVoiceController() override { SingletonManual<IBattleVoiceController>::SetInstance(nullptr); }
    void Init() override {}
    void DeInit() override {}
    void Tick() override {}
    bool IsSpeechDetected(const ZR_Core::SessionInfoPlayer&) const override { return false; }
    bool IsPlayerMuted(const ZR_Core::SessionInfoPlayer&) const override { return false; }
    void MutePlayer(const ZR_Core::SessionInfoPlayer&, bool) override {}
};

/// A widget, the setting that it changes, and the value after a tap.
template <class Group> struct SettingCase {
    OptionsSubpanelType Page;
    const char* Widget;
    // A plain function pointer is enough because the getters capture nothing, which also lets the
    // tables be constexpr. Switches are converted to float, so 0 means off and 1 means on.
    float (*Value)(const Group&);
    float ExpectedValue;
};
/// The options of a game with voice chat.
struct SettingsTest : TestVoiceController, OptionsTest {
    /// Returns the settings that the next start would load if the game were killed now.
    template <class Group> std::unique_ptr<Group> LoadSaved() {
        // Loading from a copy of the folder leaves the running test's files and live settings
        // untouched.
        const TempFolder copy;
        std::filesystem::copy(Folder.Path, copy.Path, std::filesystem::copy_options::recursive);
        auto settings = std::make_unique<Group>();
        {
            // The block ends the life of both temporary stores before the test's own store is
            // registered again, so their destructors can't disturb it.
            const DeviceStore storeCopy(copy.Path);
            BX::Core::Engine::BinaryStorageLocalPrefs storage("save");
            storage.Load();
            settings->Load(storage);
        }
        // The copy had taken the place of the test's store.
        SingletonManual<BX::Core::Engine::ILocalPrefs>::SetInstance(&Store);
        SingletonManual<DeviceStore>::SetInstance(&Store);
        return settings;
    }
    template <class Group, size_t Count>
    void CheckSettings(const SettingCase<Group> (&settings)[Count], const Group& current) {
        for (const SettingCase<Group>& setting : settings) {
            Open(setting.Page);
            // The old value must differ from the expected one, or a tap without effect would pass.
            // A music volume that already was 0.5 fails here.
            EXPECT_NE(setting.Value(current), setting.ExpectedValue) << setting.Widget;
            TapOn(setting.Widget);
            // The tolerance is for sliders, where 0.49 to 0.51 passes; a switch is exactly 0 or 1.
            EXPECT_NEAR(setting.Value(current), setting.ExpectedValue, 0.01f) << setting.Widget;
            // Saving may come some frames after the change, so the disk is read later than the
            // live value.
            RunFrames(20);
            EXPECT_NEAR(setting.Value(*LoadSaved<Group>()), setting.ExpectedValue, 0.01f) << setting.Widget;
        }
    }
    void ChooseRow(int32_t row) {
        // Rows count from 0 in the order of the page's children, and the row must exist on the
        // open page.
        TapOn(*GetPage().GetObject().GetAllInChildren<ChoiceItem>()[row]->GetObject().Find("choose"));
    }
};

using S = const SoundSettings&;
// The order matters: listening is switched on before the microphone, which can't be switched on
// without it.
constexpr SettingCase<SoundSettings> SoundSettingCases[] = {
    {Sound, "lines/music/slider", [](S s) { return s.MusicVolume; }, 0.5f},
    {Sound, "lines/sounds/slider", [](S s) { return s.SoundVolume; }, 0.5f},
    {Sound, "lines/narrator/slider", [](S s) { return s.NarrationVolume; }, 0.5f},
    {Sound, "lines/music/toggle", [](S s) { return float(s.MusicEnabled); }, 0},
    {Sound, "lines/sounds/toggle", [](S s) { return float(s.SoundEnabled); }, 0},
    {Sound, "lines/narrator/toggle", [](S s) { return float(s.NarrationEnabled); }, 0},
    {Sound, "lines/voice/listening/toggle", [](S s) { return float(s.VoiceIncomingEnabled); }, 1},
    {Sound, "lines/voice/microphone/toggle", [](S s) { return float(s.VoiceOutcomingEnabled); }, 1},
};
using M = const MiscSettings&;
constexpr SettingCase<MiscSettings> MiscSettingCases[] = {
    {Village, "lines/titles/toggle", [](M m) { return float(m.VillageTitleDisplayEnabled()); }, 0},
    {Village, "lines/snow/toggle", [](M m) { return float(m.VillageSnowEffectsEnabled()); }, 0},
    {ParentalControl, "lines/words/toggle", [](M m) { return float(m.ObsceneCensorEnabled()); }, 0},
    {ParentalControl, "lines/blood/toggle", [](M m) { return float(m.BloodEnabled); }, 0},
};

TEST_F(SettingsTest, SettingsApplyImmediatelyAndSurviveAKill) {
    // Leaves the sound page open with both voice settings on, which the next taps rely on.
    CheckSettings(SoundSettingCases, Profile::Instance().SoundSettings);
    SavePicture("OptionsVoice");
    TapOn("lines/voice/listening/toggle");
    EXPECT_FALSE(SoundManager::Instance().VoiceOutcomingEnabled())
        << "without incoming voices, the microphone is off too";
    TapOn("lines/voice/microphone/toggle");
    EXPECT_FALSE(SoundManager::Instance().VoiceOutcomingEnabled())
        << "without incoming voices, the microphone can't be switched on";
    CheckSettings(MiscSettingCases, Profile::Instance().MiscSettings);

    Open(Camera);
    ChooseRow(2);
    EXPECT_EQ(PlayerSession().PlayerDesc.CameraInputType, CameraInputType::Third);
    EXPECT_EQ(LoadSaved<MiscSettings>()->CurrentCameraType, CameraInputType::Third);
    Open(JoystickVariant);
    // Copied before the choice, so that it keeps the old place of the block.
    const Vector3f previousPosition = GetPage().GetObject().Find("buttons/block")->Position();
    ChooseRow(1);
    EXPECT_NE(GetPage().GetObject().Find("buttons/block")->Position(), previousPosition)
        << "the buttons change immediately";
    SavePicture("OptionsButtons");
    EXPECT_EQ(PanelTypeExt::GetPanelPath(PanelType::JoystickPanel, "UIFrontend"),
              "templates/scripts/ui/panels/UIFrontend/JoystickPanelModern");
    EXPECT_EQ(LoadSaved<MiscSettings>()->JoystickPanelVariant, JoystickPanelVariant::Modern);
    // Discards the commands sent so far, so that the check after the next choice sees just its
    // own.
    Host->PopMessages();

    // Set before the page with the stick opens, with two frames to take effect.
    CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
    RunFrames(2);
    Open(Controls);
    ChooseRow(0);
    EXPECT_EQ(PlayerSession().PlayerDesc.InputType, InputType::First);
    EXPECT_EQ(LoadSaved<MiscSettings>()->CurrentControlType, InputType::First);
    EXPECT_THAT(Host->PopMessages(), testing::ElementsAre(R"(CmdChangeInputTypeDesc {"Type":"First"})"));
    const engine::SceneObject& thumb = *GetPage().GetObject().Find("stick/base/thumb");
    const Vector3f at = Options->Camera()->WorldToScreen(thumb.Position());
    engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
    RunFrames(3);
    // The same finger, number 1, moves 30 to the right without lifting, so this is a drag: the
    // thumb follows to a positive X and springs back to 0 on release.
    engine::Input::Current().Report(engine::FingerMove{1, {at.X + 30, at.Y}});
    RunFrames(3);
    EXPECT_GT(thumb.LocalPosition().X, 0);
    SavePicture("OptionsStick");
    engine::Input::Current().Report(engine::FingerUp{1});
    RunFrames(3);
    EXPECT_EQ(thumb.LocalPosition().X, 0);
}

TEST_F(SettingsTest, ChangingTheLanguageNeedsConfirmation) {
    using BX::Core::Engine::TextManager;
    Open(Language);
    ChooseRow(1);
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ConfirmLanguageChange);
    EXPECT_EQ(TextManager::Instance().CurrentLanguage(), "english") << "the question is still in the old language";
    // Refusing must leave the language alone and close the question without a further board.
    Tap(1); // no
    WaitForBoard();
    EXPECT_EQ(TextManager::Instance().CurrentLanguage(), "english");
    EXPECT_FALSE(Boards().CurrentMessage());
}

}
