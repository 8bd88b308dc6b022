#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "app/sound/VoiceDevices.h"
#include "core/utils/ITickable.h"
#include "core/utils/Singleton.h"
#include "services/voice/VoiceLine.h"
#include "services/voice/VoiceMixer.h"

/// One of a channel's people, the player too.
struct VoiceParticipant final : base::Object {
    VoiceParticipant(std::string account, uint16_t speaker, bool isSelf)
        : Account(std::move(account)), Speaker(speaker), IsSelf(isSelf) {}
    const std::string Account;
    const uint16_t Speaker;
    const bool IsSelf;
    bool SpeechDetected = false;
    float AudioEnergy = 0;  ///< from 0 to 1
    bool LocalMute = false; ///< the player doesn't hear him. Set it as you like.
};

struct VoiceChannel final : base::Object {
    INNER_ENUM(State, int32_t, Disconnected, Connecting, Connected, Disconnecting)

    std::string Name;
    VoiceChannelType Type{};
    State AudioState = State::Connecting;
    bool IsTransmitting = false; ///< the player's voice goes there
    BXList<base::Ref<VoiceParticipant>> Participants;
};

/// Microphones, or what voices are heard from.
class VoiceDeviceList final : public base::Object, public IVoiceDevices {
public:
    explicit VoiceDeviceList(std::vector<std::string> (*find)()) : m_find(find) {}

    BXList<VoiceDevice> Available() const override { return m_available; }
    VoiceDevice Active() const override { return m_active; }
    VoiceDevice Effective() const override { return m_effective; }
    Duskel::Async::Task<bool> SetActiveAsync(VoiceDevice device) override;

    static constexpr int32_t MaxAdjustment = 50;
    int32_t VolumeAdjustment = 0; ///< from -50 to 50, in half decibels
    bool IsMuted = false;
    float Volume() const; ///< as a factor

    /// Looks which there are, on another thread.
    Duskel::Async::FireAndForget Refresh();
    void SetEffective(const std::string& name);

private:
    std::vector<std::string> (*const m_find)();
    BXList<VoiceDevice> m_available;
    VoiceDevice m_active, m_effective;
};

/// The service through which players talk: a login at a relay, and channels there. It begins with the client and ends
/// with it. What fails is logged, and shows in the states.
class VivoxVoiceManager final : public BX::Core::Engine::SingletonSceneObject<VivoxVoiceManager>,
                                public BX::Core::ITickable,
                                public IVoiceManager {
public:
    INNER_ENUM(State, int32_t, LoggedOut, LoggedIn, LoggingIn, LoggingOut)
    using Channel = VoiceChannel;
    using Participant = VoiceParticipant;
    VivoxVoiceManager();

    ActionNative<Participant&, const std::string&, bool> OnSpeechDetectedEvent; ///< the channel's name
    ActionNative<Participant&, const std::string&, float> OnAudioEnergyChangedEvent;
    ActionNative<Participant&, const std::string&> OnParticipantAddedEvent, OnParticipantRemovedEvent;
    ActionNative<> OnUserLoggedInEvent, OnUserLoggedOutEvent;

    State LoginState() const { return m_state; }
    /// Ends a former login. The token is for that account alone, and the relay is the one that it names.
    void Login(const std::string& id, const std::string& token, BX::Network::Rudp::RudpConfiguration relay);
    void Logout();

    const BXList<base::Ref<Channel>>& ActiveChannels() const { return m_channels; }
    /// Null when the player's voice goes nowhere.
    base::Ptr<Channel> TransmittingSession() const;
    void JoinChannel(const std::string& channelName, const std::string& token, VoiceChannelType channelType,
                     bool switchTransmission);
    /// False while it is on its way, and when he is in it.
    bool CanJoinChannel(const std::string& channelName) const;
    bool IsConnectedToChannel(const std::string& channelName) const;
    void DisconnectAllChannels();

    VoiceDeviceList& AudioInputDevices() override { return *m_inputDevices; }
    VoiceDeviceList& AudioOutputDevices() override { return *m_outputDevices; }

    /// What a test hears and says instead.
    static inline std::function<base::Ref<IVoiceSound>()> MakeSound;
    RECORD(VivoxVoiceManager)

private:
    void Init() override;
    void DeInit() override;
    void Tick() override;

    void OnNote(const VoiceNote& note);
    void EndLogin();
    void Add(Channel& channel, const VoiceNote& note);
    void Remove(Channel& channel, uint16_t speaker);
    void RemoveChannel(base::Ref<Channel> channel);
    base::Ptr<Channel> Find(const std::string& name) const;
    void UpdateSpeech();
    void UpdateMixer();

    std::string _server; // of a relay for all battles. Without one each battle's host has its own.

    State m_state = State::LoggedOut;
    uint16_t m_speaker = 0; // the player's own number
    BXList<base::Ref<Channel>> m_channels;
    base::Ref<VoiceLine> m_line;
    base::Ref<VoiceMixer> m_mixer; // while he is logged in
    const base::Ref<VoiceDeviceList> m_inputDevices, m_outputDevices;
    std::optional<BX::Core::Registered<IVoiceManager>> m_service;
};
