#pragma once

#include "app/sound/VoiceDevices.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// Shows which microphone or playback device is used, and switches to the next one. Hidden if there are none.
class AudioDeviceSwitchBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    void SwitchNext() { Switch(1); }
    void SwitchPrevious() { Switch(-1); }
    RECORD(AudioDeviceSwitchBehaviour)

private:
    IVoiceDevices* Devices() const;
    void Refresh();
    void ShowCurrent();
    void Show(VoiceDevice device);
    void Switch(int32_t step);
    Duskel::Async::FireAndForget BeginRequest(VoiceDevice device);

    engine::Handle<ZRText> _label;
    bool _isInputDevices = false;
    BXList<VoiceDevice> _items;
    VoiceDevice _currentItem;
    bool _requestedChange = false; // a request that hasn't been answered yet
};
