#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "app/sound/VoiceDevices.h"
#include "core/utils/ITickable.h"
#include "core/utils/Singleton.h"
#include "services/voice/VoiceConnection.h"
#include "services/voice/VoiceMixer.h"

/// A participant of a channel, including the local player.
struct VoiceParticipant final : base::Object {
    VoiceParticipant(std::string account, uint16_t speaker, bool isSelf)
        : Account(std::move(account)), Speaker(speaker), IsSelf(isSelf) {}
    const std::string Account;
    const uint16_t Speaker; ///< the participant's ID at the relay
    const bool IsSelf;
    bool SpeechDetected = false;
    float AudioEnergy = 0;  ///< from 0 to 1
    bool LocalMute = false; ///< true if the local player has muted this participant; can be set at any time
};

struct VoiceChannel final : base::Object {
    INNER_ENUM(State, int32_t, Disconnected, Connecting, Connected, Disconnecting)

    std::string Name;
    VoiceChannelType Type{};
    State AudioState = State::Connecting;
    bool IsTransmitting = false; ///< the player's voice is sent to this channel
    BXList<base::Ref<VoiceParticipant>> Participants;
};

/// The available microphones, or the available output devices.
class VoiceDeviceList final : public base::Object, public IVoiceDevices {
public:
    explicit VoiceDeviceList(std::vector<std::string> (*find)()) : m_find(find) {}

    BXList<VoiceDevice> Available() const override { return m_available; }
    VoiceDevice Active() const override { return m_active; }
    VoiceDevice Effective() const override { return m_effective; }
    Duskel::Async::Task<bool> SetActiveAsync(VoiceDevice device) override;

    static constexpr int32_t MaxAdjustment = 50;
    int32_t VolumeAdjustment = 0; ///< from -50 to 50, in steps of half a decibel
    bool IsMuted = false;
    float Volume() const; ///< as a factor

    /// Looks for devices in a background thread, and then updates the list.
    Duskel::Async::FireAndForget Refresh();
    void SetEffective(const std::string& name);

private:
    std::vector<std::string> (*const m_find)();
    BXList<VoiceDevice> m_available;
    VoiceDevice m_active, m_effective;
};

/// Voice chat: a login at a relay, and channels there. Exists as long as the client. Errors are logged and reflected in
/// the states.
class VivoxVoiceManager final : public BX::Core::Engine::SingletonSceneObject<VivoxVoiceManager>,
                                public BX::Core::ITickable,
                                public IVoiceManager {
public:
    INNER_ENUM(State, int32_t, LoggedOut, LoggedIn, LoggingIn, LoggingOut)
    using Channel = VoiceChannel;
    using Participant = VoiceParticipant;
    VivoxVoiceManager();

    ActionNative<Participant&, const std::string&, bool> OnSpeechDetectedEvent; ///< passes the name of the channel
    ActionNative<Participant&, const std::string&, float> OnAudioEnergyChangedEvent;
    ActionNative<Participant&, const std::string&> OnParticipantAddedEvent, OnParticipantRemovedEvent;
    ActionNative<> OnUserLoggedInEvent, OnUserLoggedOutEvent;

    State LoginState() const { return m_state; }
    /// Ends any previous login. `token` is valid only for the account `id`. `relay` contains the relay's address,
    /// which comes from the token: see VoiceProtocol::RelayAddress.
    void Login(const std::string& id, const std::string& token, BX::Network::Rudp::RudpConfiguration relay);
    void Logout();

    const BXList<base::Ref<Channel>>& ActiveChannels() const { return m_channels; }
    /// Null if the player's voice isn't sent anywhere.
    base::Ptr<Channel> TransmittingSession() const;
    void JoinChannel(const std::string& channelName, const std::string& token, VoiceChannelType channelType,
                     bool switchTransmission);
    /// False if the player is in the channel or joining it.
    bool CanJoinChannel(const std::string& channelName) const;
    bool IsConnectedToChannel(const std::string& channelName) const;
    void DisconnectAllChannels();

    VoiceDeviceList& AudioInputDevices() override { return *m_inputDevices; }
    VoiceDeviceList& AudioOutputDevices() override { return *m_outputDevices; }

    /// Replaces the sound devices in tests.
    static inline std::function<base::Ref<IVoiceAudio>()> CreateAudio;
    RECORD(VivoxVoiceManager)

private:
    void Init() override;
    void DeInit() override;
    void Tick() override;

    void OnControlMessage(const VoiceControlMessage& message);
    void EndLogin();
    void Add(Channel& channel, const VoiceControlMessage& message);
    void Remove(Channel& channel, uint16_t speaker);
    void RemoveChannel(base::Ref<Channel> channel);
    base::Ptr<Channel> Find(const std::string& name) const;
    void UpdateSpeech();
    void UpdateMixer();

    // A relay for all battles, used instead of the one passed to Login. Empty if each battle's host has its own.
    std::string _server;

    State m_state = State::LoggedOut;
    uint16_t m_speaker = 0; // the local player's ID at the relay
    BXList<base::Ref<Channel>> m_channels;
    base::Ref<VoiceConnection> m_connection;
    base::Ref<VoiceMixer> m_mixer; // null while logged out
    const base::Ref<VoiceDeviceList> m_inputDevices, m_outputDevices;
    std::optional<BX::Core::Registered<IVoiceManager>> m_service;
};
