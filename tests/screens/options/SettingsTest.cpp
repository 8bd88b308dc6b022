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

struct VoiceOfTest : IBattleVoiceController {
    VoiceOfTest() { SingletonManual<IBattleVoiceController>::SetInstance(this); }
    ~VoiceOfTest() override { SingletonManual<IBattleVoiceController>::SetInstance(nullptr); }
    void Init() override {}
    void DeInit() override {}
    void Tick() override {}
    bool IsSpeechDetected(const ZR_Core::SessionInfoPlayer&) const override { return false; }
    bool IsPlayerMuted(const ZR_Core::SessionInfoPlayer&) const override { return false; }
    void MutePlayer(const ZR_Core::SessionInfoPlayer&, bool) override {}
};

/// A widget, the setting that it changes, and the value after a tap.
template <class Group> struct Setting {
    OptionsSubpanelType Page;
    const char* Widget;
    float (*Value)(const Group&);
    float After;
};
/// Includes a voice chat.
struct SettingsTest : VoiceOfTest, OptionsTest {
    /// Returns the settings that the next start would load if the game were killed now.
    template <class Group> std::unique_ptr<Group> Kept() {
        const TempFolder copy;
        std::filesystem::copy(Folder.Path, copy.Path, std::filesystem::copy_options::recursive);
        auto kept = std::make_unique<Group>();
        {
            const DeviceStore other(copy.Path);
            BX::Core::Engine::BinaryStorageLocalPrefs storage("save");
            storage.Load();
            kept->Load(storage);
        }
        SingletonManual<BX::Core::Engine::ILocalPrefs>::SetInstance(&Store);
        SingletonManual<DeviceStore>::SetInstance(&Store);
        return kept;
    }
    template <class Group, size_t Count> void Walk(const Setting<Group> (&settings)[Count], const Group& now) {
        for (const Setting<Group>& setting : settings) {
            Open(setting.Page);
            EXPECT_NE(setting.Value(now), setting.After) << setting.Widget;
            TapOn(setting.Widget);
            EXPECT_NEAR(setting.Value(now), setting.After, 0.01f) << setting.Widget;
            Frames(20);
            EXPECT_NEAR(setting.Value(*Kept<Group>()), setting.After, 0.01f) << setting.Widget;
        }
    }
    void ChooseRow(int32_t row) {
        TapOn(*Page().GetObject().GetAllBelow<ChoiceItem>()[row]->GetObject().Find("choose"));
    }
};

using S = const SoundSettings&;
constexpr Setting<SoundSettings> Sounds[] = {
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
constexpr Setting<MiscSettings> Others[] = {
    {Village, "lines/titles/toggle", [](M m) { return float(m.VillageTitleDisplayEnabled()); }, 0},
    {Village, "lines/snow/toggle", [](M m) { return float(m.VillageSnowEffectsEnabled()); }, 0},
    {ParentalControl, "lines/words/toggle", [](M m) { return float(m.ObsceneCensorEnabled()); }, 0},
    {ParentalControl, "lines/blood/toggle", [](M m) { return float(m.BloodEnabled); }, 0},
};

TEST_F(SettingsTest, WhatThePlayerSetsCountsAtOnceAndAfterAKill) {
    Walk(Sounds, Profile::Instance().SoundSettings);
    TakePicture("OptionsVoice");
    TapOn("lines/voice/listening/toggle");
    EXPECT_FALSE(SoundManager::Instance().VoiceOutcomingEnabled()) << "who doesn't hear doesn't speak";
    TapOn("lines/voice/microphone/toggle");
    TapOn("lines/music/slider");
    EXPECT_FALSE(SoundManager::Instance().VoiceOutcomingEnabled());
    Walk(Others, Profile::Instance().MiscSettings);

    Open(Camera);
    ChooseRow(2);
    EXPECT_EQ(PlayersSession().PlayerDesc.CameraInputType, CameraInputType::Third);
    EXPECT_EQ(Kept<MiscSettings>()->CurrentCameraType, CameraInputType::Third);
    Open(JoystickVariant);
    const Vector3f before = Page().GetObject().Find("buttons/block")->Position();
    ChooseRow(1);
    EXPECT_NE(Page().GetObject().Find("buttons/block")->Position(), before) << "he can try them at once";
    TakePicture("OptionsButtons");
    EXPECT_EQ(PanelTypeExt::GetPanelPath(PanelType::JoystickPanel, "UIFrontend"),
              "templates/scripts/ui/panels/UIFrontend/JoystickPanelModern");
    EXPECT_EQ(Kept<MiscSettings>()->JoystickPanelVariant, JoystickPanelVariant::Modern);
    Host->Told();

    CursorController::Instance().ForcedInputType = CursorController::InputType::Touch;
    Frames(2);
    Open(Controls);
    ChooseRow(0);
    EXPECT_EQ(PlayersSession().PlayerDesc.InputType, InputType::First);
    EXPECT_EQ(Kept<MiscSettings>()->CurrentControlType, InputType::First);
    EXPECT_THAT(Host->Told(), testing::ElementsAre(R"(CmdChangeInputTypeDesc {"Type":"First"})"));
    const engine::SceneObject& thumb = *Page().GetObject().Find("stick/base/thumb");
    const Vector3f at = Options->Camera()->WorldToScreen(thumb.Position());
    engine::Input::Current().Report(engine::FingerDown{1, {at.X, at.Y}});
    Frames(3);
    engine::Input::Current().Report(engine::FingerMove{1, {at.X + 30, at.Y}});
    Frames(3);
    EXPECT_GT(thumb.LocalPosition().X, 0);
    TakePicture("OptionsStick");
    engine::Input::Current().Report(engine::FingerUp{1});
    Frames(3);
    EXPECT_EQ(thumb.LocalPosition().X, 0);
}

TEST_F(SettingsTest, AnotherLanguageIsAskedFor) {
    using BX::Core::Engine::TextManager;
    Open(Language);
    ChooseRow(1);
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ConfirmLanguageChange);
    EXPECT_EQ(TextManager::Instance().CurrentLanguage(), "english") << "he can read what he is asked";
    Tap(1);
    Wait();
    EXPECT_EQ(TextManager::Instance().CurrentLanguage(), "english");
    EXPECT_FALSE(Boards().CurrentMessage());
    Host->Told();
}

}
