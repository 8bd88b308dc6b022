/*
 * Tests the widget that switches between audio devices against device lists that the test
 * controls. The fixture is itself the voice manager singleton and hands out two TestDevices. A
 * request to switch is recorded by name and stays pending until the test completes Answer.
 */
#include "client/hud/emotes/AudioDeviceSwitchBehaviour.h"
#include "core/utils/Singleton.h"
#include "ui/ScreenTest.h"

namespace {

struct TestDevices : IVoiceDevices {
    BXList<VoiceDevice> Available() const override { return AllDevices; }
    VoiceDevice Active() const override { return ActiveDevice; }
    VoiceDevice Effective() const override { return EffectiveDevice; }
    Duskel::Async::Task<bool> SetActiveAsync(VoiceDevice device) override {
        RequestedDevices.push_back(device.Name);
        return Answer.Task();
    }
    BXList<VoiceDevice> AllDevices{{"a", "Headset"}, {"b", "Desk"}, {"c", "Camera"}};
    // Both copy the first entry of AllDevices, so they must be declared after it.
    VoiceDevice ActiveDevice = AllDevices[0], EffectiveDevice = ActiveDevice;
    std::vector<std::string> RequestedDevices;
    Duskel::Async::TaskCompletionSource<bool> Answer;
};

struct AudioDeviceTest : ScreenTest, IVoiceManager {
    AudioDeviceTest() { BX::Core::SingletonManual<IVoiceManager>::SetInstance(this); }
    ~AudioDeviceTest() override { BX::Core::SingletonManual<IVoiceManager>::SetInstance(nullptr); }
    IVoiceDevices& AudioInputDevices() override { return Microphones; }
    IVoiceDevices& AudioOutputDevices() override { return Speakers; }
    std::string ShownText() { return GetComponent<ZRText>("text").Text(); }
    TestDevices Microphones, Speakers;
};

TEST_F(AudioDeviceTest, ThePlayerSwitchesFromDeviceToDevice) {
    Show("", MakeWidget("device", "battle/emotes/device", {0, 0},
                        R"({ "type": "AudioDeviceSwitchBehaviour", "_isInputDevices": true })"));
    auto& device = GetComponent<AudioDeviceSwitchBehaviour>("device");
    EXPECT_EQ(ShownText(), "Headset");
    // Headset is the first of three devices, so one step back wraps round to the last, Camera.
    Tap("back");
    EXPECT_THAT(Microphones.RequestedDevices, testing::ElementsAre("Camera"));
    device.SwitchNext();
    EXPECT_EQ(Microphones.RequestedDevices.size(), 1u) << "the service hasn't answered yet";
    Microphones.Answer.TrySetResult(true);
    StepUntil([this] { return ShownText() == "Camera"; });

    // The inner assignment makes Desk the effective device, and the same value becomes the only
    // entry of the list. Both change before the event, so that its handler reads the new state.
    Microphones.AllDevices = {Microphones.EffectiveDevice = {"b", "Desk"}};
    Microphones.EventAvailableChanged.SafeInvoke();
    EXPECT_EQ(ShownText(), "Desk") << "the player has unplugged the chosen device";
    device.SwitchNext();
    EXPECT_EQ(Microphones.RequestedDevices.size(), 1u) << "there is no other device";

    // With no device left, the widget has nothing to offer and deactivates its object.
    Microphones.AllDevices.Clear();
    Microphones.EventAvailableChanged.SafeInvoke();
    EXPECT_FALSE(device.GetObject().IsActive());
}

}
