#include "client/hud/emotes/AudioDeviceSwitchBehaviour.h"
#include "core/utils/Singleton.h"
#include "ui/ScreenTest.h"

namespace {

struct Devices : IVoiceDevices {
    BXList<VoiceDevice> Available() const override { return Known; }
    VoiceDevice Active() const override { return Chosen; }
    VoiceDevice Effective() const override { return Chosen; }
    Duskel::Async::Task<bool> SetActiveAsync(VoiceDevice device) override {
        Asked.push_back(device.Name);
        return Answer.Task();
    }
    BXList<VoiceDevice> Known{{"a", "Headset"}, {"b", "Desk"}, {"c", "Camera"}};
    VoiceDevice Chosen = Known[0];
    std::vector<std::string> Asked;
    Duskel::Async::TaskCompletionSource<bool> Answer;
};

struct AudioDeviceTest : ScreenTest, IVoiceManager {
    AudioDeviceTest() { BX::Core::SingletonManual<IVoiceManager>::SetInstance(this); }
    ~AudioDeviceTest() override { BX::Core::SingletonManual<IVoiceManager>::SetInstance(nullptr); }
    IVoiceDevices& AudioInputDevices() override { return Microphones; }
    IVoiceDevices& AudioOutputDevices() override { return Speakers; }
    std::string Shown() { return Get<ZRText>("text").Text(); }
    Devices Microphones, Speakers;
};

TEST_F(AudioDeviceTest, OneAfterAnother) {
    Show("", Widget("device", "battle/emotes/device", {0, 0},
                    R"({ "type": "AudioDeviceSwitchBehaviour", "_isInputDevices": true })"));
    auto& device = Get<AudioDeviceSwitchBehaviour>("device");
    EXPECT_EQ(Shown(), "Headset");
    Tap("back");
    EXPECT_THAT(Microphones.Asked, testing::ElementsAre("Camera"));
    device.SwitchNext();
    EXPECT_EQ(Microphones.Asked.size(), 1u) << "the service hasn't answered yet";
    Microphones.Answer.TrySetResult(true);
    StepUntil([this] { return Shown() == "Camera"; });

    Microphones.Known = {Microphones.Chosen = {"b", "Desk"}};
    Microphones.EventAvailableChanged.SafeInvoke();
    EXPECT_EQ(Shown(), "Desk");
    device.SwitchNext();
    EXPECT_EQ(Microphones.Asked.size(), 1u) << "there is no other one";

    Microphones.Known.Clear();
    Microphones.EventAvailableChanged.SafeInvoke();
    EXPECT_FALSE(device.GetObject().IsActive());
}

}
