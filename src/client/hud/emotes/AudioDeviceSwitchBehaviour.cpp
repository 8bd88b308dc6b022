/*
 * Lets the player step through the microphones or playback devices of the voice manager. Events
 * and Refresh keep the list and the label current, while Switch picks a neighbour of the shown
 * device and BeginRequest asks for it asynchronously. The label follows a request only after it
 * has succeeded, and one request runs at a time.
 */
#include "client/hud/emotes/AudioDeviceSwitchBehaviour.h"

#include "base/Describe.h"
#include "core/utils/Singleton.h"
#include "engine/text/MarkedText.h"

DESCRIBE(AudioDeviceSwitchBehaviour, Base<UIBehaviourBase>, _label, _isInputDevices, OPERATION(SwitchNext),
         OPERATION(SwitchPrevious))

IVoiceDevices* AudioDeviceSwitchBehaviour::Devices() const {
    const auto voices = BX::Core::SingletonManual<IVoiceManager>::Instance();
    if (!voices) return nullptr;
    return _isInputDevices ? &voices->AudioInputDevices() : &voices->AudioOutputDevices();
}

void AudioDeviceSwitchBehaviour::OnInit() {
    _requestedChange = false;
    IVoiceDevices* devices = Devices();
    if (!devices) return GetObject().SetActive(false);
    m_subscriptions.Add(devices->EventAvailableChanged, Method<&AudioDeviceSwitchBehaviour::Refresh>(this));
    // A change of the device in use is shown directly; the list stays the same.
    m_subscriptions.Add(devices->EventEffectiveChanged, [this, devices] { Show(devices->Effective()); });
    Refresh();
}

void AudioDeviceSwitchBehaviour::Refresh() {
    _items = Devices()->Available();
    GetObject().SetActive(!_items.empty());
    ShowCurrent();
}

/// Shows the device that the player has chosen or, if it was removed, the one in use.
void AudioDeviceSwitchBehaviour::ShowCurrent() {
    const VoiceDevice choice = Devices()->Active();
    Show(_items.Contains(choice) ? choice : Devices()->Effective());
}

void AudioDeviceSwitchBehaviour::Show(VoiceDevice device) {
    _currentItem = std::move(device);
    // Device names come from outside the game, so characters that look like markup are escaped.
    _label->SetText(engine::ParsedText::Escape(_currentItem.Name));
}

/// Wraps around between the last device and the first.
void AudioDeviceSwitchBehaviour::Switch(int32_t step) {
    if (!Devices()) return;
    const int32_t index = _items.IndexOf(_currentItem), count = _items.Count();
    // The shown device is no longer in the list, so there is no neighbour to step to.
    if (index < 0) return ShowCurrent();
    // Adding count keeps the remainder from being negative: with 3 devices, a step of -1 from
    // index 0 gives (0 - 1 + 3) % 3 = 2, and +1 from index 2 gives 0.
    if (count > 1 && !_requestedChange) BeginRequest(_items[(index + step + count) % count]);
}

Duskel::Async::FireAndForget AudioDeviceSwitchBehaviour::BeginRequest(VoiceDevice device) {
    // The behaviour may be destroyed during the wait, so the handle is checked before any member
    // is used again.
    const engine::Handle self(this);
    _requestedChange = true;
    bool isDone = false;
    try {
        isDone = co_await Devices()->SetActiveAsync(device);
    } catch (const base::Exception&) { // the player can try again
    }
    if (!self) co_return;
    // Reached after a failure, too. Otherwise one failed request would block switching for good.
    _requestedChange = false;
    if (isDone) Show(device);
}
