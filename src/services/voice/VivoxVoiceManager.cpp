/*
 * Runs voice chat over a relay: Login creates a mixer for the sound and a connection for packets
 * and control messages. The relay's messages confirm the login and the channels and add or remove
 * participants, which is passed on as events. Once a frame, Tick gives the mixer the current
 * devices, volumes and mutes, then reads back who is speaking. Channels can only be joined after
 * the relay has confirmed the login, and EndLogin takes everything down again.
 */
#include "services/voice/VivoxVoiceManager.h"

#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "base/ThreadPool.h"
#include "logging/AotLog.h"
#include "services/voice/VoiceSoundCard.h"

#include <cmath>

using Aldermoor::Logging::AotLog;
using base::Ref;
using Duskel::Async::Task;

DESCRIBE(VivoxVoiceManager, Base<engine::Component>, _server)

static void LogError(const std::string& what) {
    AotLog::Error("{Sender}{Error}", "<color=green>VivoxVoice: </color>: ", what);
}

// ---- Devices

float VoiceDeviceList::Volume() const {
    // Turns the adjustment into a factor on a logarithmic scale: 0 gives 1, and within the limits
    // +20 gives 10^0.5, about 3.16, and -20 about 0.32.
    return std::pow(10.0f, float(std::clamp(VolumeAdjustment, -MaxAdjustment, MaxAdjustment)) / 40);
}

Task<bool> VoiceDeviceList::SetActiveAsync(VoiceDevice device) {
    // An unknown device leaves the active one unchanged and gives false. The check has to come
    // before the move, which empties the argument.
    const bool isAvailable = m_available.Contains(device);
    if (isAvailable) m_active = std::move(device); // the mixer switches to it
    return isAvailable;
}

void VoiceDeviceList::SetEffective(const std::string& name) {
    // UpdateMixer calls this every frame, so without this check the event would be raised every
    // frame too.
    if (m_effective.Name == name) return;
    m_effective = {name, name};
    // An empty key means that no device has been chosen yet. The one in use then becomes the
    // choice, but an earlier choice is never overridden.
    if (m_active.Key.empty()) m_active = m_effective;
    EventEffectiveChanged.SafeInvoke();
}

Duskel::Async::FireAndForget VoiceDeviceList::Refresh() {
    Duskel::Async::TaskCompletionSource<std::vector<std::string>> found;
    // The search runs on the thread pool so that it doesn't hold up the caller. The lambda has its
    // own copies of the function and the completion source, and doesn't touch the list's members.
    base::ThreadPool::Post([found, find = m_find] { found.SetResult(find()); });
    BXList<VoiceDevice> devices;
    for (const std::string& name : co_await found.Task()) devices.Add({name, name});
    // An unchanged list raises no event.
    if (devices == m_available) co_return;
    m_available = std::move(devices);
    if (m_active.Key.empty() && !m_available.empty()) m_active = m_available[0];
    EventAvailableChanged.SafeInvoke();
}

// ---- Start and end

VivoxVoiceManager::VivoxVoiceManager()
    : m_inputDevices(base::Make<VoiceDeviceList>(&VoiceSoundCard::Microphones)),
      m_outputDevices(base::Make<VoiceDeviceList>(&VoiceSoundCard::OutputDevices)) {}

void VivoxVoiceManager::Init() {
    SingletonSceneObject::Init();
    m_service.emplace(*this);
}
void VivoxVoiceManager::DeInit() {
    // The reverse order of Init: the login ends while the service and the base class are still
    // there.
    EndLogin();
    m_service.reset();
    SingletonSceneObject::DeInit();
}

// ---- Login

void VivoxVoiceManager::Login(const std::string& /*id*/, const std::string& token,
                              BX::Network::Rudp::RudpConfiguration relay) {
    // A second Login replaces the first one without raising OnUserLoggedOutEvent.
    EndLogin();
    if (!_server.empty()) relay = {.Url = _server}; // a shared relay doesn't know this battle's secret
    m_state = State::LoggingIn;
    // Made before the connection, because OnVoice holds a reference of its own to the mixer.
    // Packets that arrive after EndLogin has cleared m_mixer therefore still find an object.
    m_mixer = base::Make<VoiceMixer>(CreateAudio ? CreateAudio() : base::Make<VoiceSoundCard>(),
                                     [this](VoicePacket packet) { m_connection->Send(std::move(packet)); });
    m_connection = VoiceConnection::Open(
        std::move(relay),
        {.OnControlMessage = [this](const VoiceControlMessage& message) { OnControlMessage(message); },
         .OnEnd =
             [this] {
                 // Read before EndLogin, which resets the state. Only a connection that closes
                 // before the login was confirmed is logged as a failed login.
                 const bool wasIn = m_state == State::LoggedIn;
                 EndLogin();
                 if (!wasIn) LogError("Login failed: the relay has closed the connection.");
                 OnUserLoggedOutEvent.SafeInvoke();
             },
         .OnVoice = [mixer = m_mixer](VoicePacket packet) { mixer->AddPacket(std::move(packet)); }});
    // The state stays LoggingIn until the relay answers with LoggedIn, and JoinChannel refuses to
    // work until then.
    m_connection->Send({.What = VoiceControlMessage::Kind::Login, .Text = token});
    if (CreateAudio) return; // tests don't use real devices
    m_inputDevices->Refresh();
    m_outputDevices->Refresh();
}

void VivoxVoiceManager::Logout() {
    if (m_state == State::LoggedOut) return;
    EndLogin();
    OnUserLoggedOutEvent.SafeInvoke();
}

void VivoxVoiceManager::EndLogin() {
    // Set first, so that handlers of the events raised below can't join a channel again. The loop
    // uses a copy because RemoveChannel changes m_channels. The mixer has to end before
    // m_connection is cleared, since its callback dereferences that member.
    m_state = State::LoggedOut;
    for (const auto& channel : BXList(m_channels)) RemoveChannel(channel);
    if (m_connection) m_connection->Close();
    if (m_mixer) m_mixer->End(); // its thread sends over the connection
    m_mixer = nullptr;
    m_connection = nullptr;
}

// ---- Channels

base::Ptr<VivoxVoiceManager::Channel> VivoxVoiceManager::Find(const std::string& name) const {
    const auto* found = m_channels.Find([&](const Ref<Channel>& channel) { return channel->Name == name; });
    return found ? found->Get() : nullptr;
}
base::Ptr<VivoxVoiceManager::Channel> VivoxVoiceManager::TransmittingSession() const {
    const auto* found = m_channels.Find([](const Ref<Channel>& channel) { return channel->IsTransmitting; });
    return found ? found->Get() : nullptr;
}

bool VivoxVoiceManager::CanJoinChannel(const std::string& channelName) const {
    // A channel that the relay hasn't confirmed yet is already in the list, so it can't be joined
    // twice. IsConnectedToChannel is true only after the confirmation.
    return m_state == State::LoggedIn && !Find(channelName);
}
bool VivoxVoiceManager::IsConnectedToChannel(const std::string& channelName) const {
    const auto channel = Find(channelName);
    return channel && channel->AudioState == Channel::State::Connected;
}

void VivoxVoiceManager::JoinChannel(const std::string& channelName, const std::string& token,
                                    VoiceChannelType channelType, bool switchTransmission) {
    if (m_state != State::LoggedIn) return LogError("Cannot join a channel when not logged in.");
    if (Find(channelName)) return;
    const auto channel = base::Make<Channel>();
    channel->Name = channelName;
    channel->Type = channelType;
    channel->IsTransmitting = switchTransmission;
    // Only one channel transmits at a time, so the others lose the flag before the new channel is
    // added.
    if (switchTransmission)
        for (const auto& other : m_channels) other->IsTransmitting = false;
    // Added before the request is sent, because OnControlMessage ignores messages about channels
    // it can't find, and that would include the relay's reply.
    m_channels.Add(channel);
    m_connection->Send({.What = VoiceControlMessage::Kind::Join,
                        .Channel = channelName,
                        .Text = token,
                        .Type = channelType,
                        .Transmits = switchTransmission});
}

void VivoxVoiceManager::DisconnectAllChannels() {
    for (const auto& channel : BXList(m_channels)) {
        if (m_connection) m_connection->Send({.What = VoiceControlMessage::Kind::Leave, .Channel = channel->Name});
        RemoveChannel(channel);
    }
}

void VivoxVoiceManager::RemoveChannel(Ref<Channel> channel) {
    // Does nothing if the channel is already gone, for example because an event handler has
    // removed it. The parameter is a Ref by value, so the channel outlives its removal from the
    // list while its participants are taken out one by one.
    if (!m_channels.Remove(channel)) return;
    channel->AudioState = Channel::State::Disconnected;
    while (!channel->Participants.empty()) Remove(*channel, channel->Participants[0]->Speaker);
}

void VivoxVoiceManager::Add(Channel& channel, const VoiceControlMessage& message) {
    // The local player is recognized by the speaker number that came with LoggedIn.
    const auto participant = base::Make<Participant>(message.Text, message.Speaker, message.Speaker == m_speaker);
    channel.Participants.Add(participant);
    OnParticipantAddedEvent.SafeInvoke(*participant, channel.Name);
}
void VivoxVoiceManager::Remove(Channel& channel, uint16_t speaker) {
    const auto* found = channel.Participants.Find([=](const auto& candidate) { return candidate->Speaker == speaker; });
    if (!found) return;
    // Copied because `found` points into the list and is no longer valid after the removal.
    const Ref<Participant> participant = *found;
    channel.Participants.Remove(participant);
    // Whoever is removed while speaking is first reported as silent, so that each start of speech
    // that listeners have seen also gets an end.
    if (std::exchange(participant->SpeechDetected, false))
        OnSpeechDetectedEvent.SafeInvoke(*participant, channel.Name, false);
    OnParticipantRemovedEvent.SafeInvoke(*participant, channel.Name);
    if (m_mixer) m_mixer->RemoveSpeaker(speaker);
}

// ---- Messages from the relay

void VivoxVoiceManager::OnControlMessage(const VoiceControlMessage& message) {
    using enum VoiceControlMessage::Kind;
    // Handled before the lookup, because this message isn't about a channel.
    if (message.What == LoggedIn) {
        m_speaker = message.Speaker;
        m_state = State::LoggedIn;
        return OnUserLoggedInEvent.SafeInvoke();
    }
    const auto found = Find(message.Channel);
    if (!found) return; // the player has left the channel in the meantime
    // Keeps the channel alive even if a handler of the events below removes it from the list.
    const Ref<Channel> channel(found.Get());
    if (message.What == Joined) channel->AudioState = Channel::State::Connected;
    if (message.What == Added) Add(*channel, message);
    if (message.What == Removed) Remove(*channel, message.Speaker);
    if (message.What != Refused) return;
    LogError("Could not connect to voice channel: " + message.Text);
    // JoinChannel has added the channel in advance, so a refusal has to take it out again.
    RemoveChannel(channel);
}

// ---- Frames

void VivoxVoiceManager::Tick() {
    // There is a mixer only between Login and EndLogin.
    if (!m_mixer) return;
    UpdateMixer();
    UpdateSpeech();
}

void VivoxVoiceManager::UpdateMixer() {
    // Built anew each frame, so a changed device, volume or mute reaches the mixer without a
    // notification of its own.
    VoiceMixer::Settings settings{.Microphone = m_inputDevices->Active().Name,
                                  .OutputDevice = m_outputDevices->Active().Name,
                                  .MicrophoneVolume = m_inputDevices->Volume(),
                                  .OutputVolume = m_outputDevices->Volume(),
                                  .IsMicrophoneMuted = m_inputDevices->IsMuted,
                                  .IsOutputMuted = m_outputDevices->IsMuted,
                                  .IsTransmitting = bool(TransmittingSession())};
    for (const auto& channel : m_channels)
        for (const auto& participant : channel->Participants)
            if (participant->LocalMute) settings.Muted.insert(participant->Speaker);
    m_mixer->Set(std::move(settings));
    // The mixer may use another device than the one asked for, so the names it reports are read
    // back.
    m_inputDevices->SetEffective(m_mixer->Microphone());
    m_outputDevices->SetEffective(m_mixer->OutputDevice());
}

void VivoxVoiceManager::UpdateSpeech() {
    const std::map<uint16_t, float> speaking = m_mixer->SpeakerLoudness(); // 0 is the local player
    // Copies, because handlers of the events may change both lists during the loops.
    for (const auto& channel : BXList(m_channels))
        for (const auto& participant : BXList(channel->Participants)) {
            // With loudness {0: 0.3, 7: 0.1}, the local player gets 0.3 and speaker 7 gets 0.1. A
            // speaker who isn't in the map gets 0 and counts as silent.
            const auto loudness = speaking.find(participant->IsSelf ? 0 : participant->Speaker);
            const float energy = loudness == speaking.end() ? 0 : loudness->second;
            const bool speaks = energy > 0;
            // Events are raised for changes only: going from 0.2 to 0.1 raises just the energy
            // event, and from 0.1 to 0 the speech event as well.
            if (std::exchange(participant->AudioEnergy, energy) != energy)
                OnAudioEnergyChangedEvent.SafeInvoke(*participant, channel->Name, energy);
            if (std::exchange(participant->SpeechDetected, speaks) != speaks)
                OnSpeechDetectedEvent.SafeInvoke(*participant, channel->Name, speaks);
        }
}
