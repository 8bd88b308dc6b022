/*
 * Keeps the local player logged in to the voice service and in the battle's channel. Tick drives
 * this: while logged out it counts down to login attempts, and while logged in it tries to join
 * the channel and reapplies mutes. Login and joining each use up a token from the host; when one
 * is missing, a request goes out and a later tick tries again. Init subscribes to events of the
 * voice service, the application and the sound settings, and DeInit drops them. The set of muted
 * players is static and outlives the controller.
 */
#include "client/battle/session/BattleVoiceController.h"

#include "app/profile/Profile.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/battle/session/MultiPlayerSessionClient.h"
#include "core/utils/CallIfRegistered.h"
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "game/battle/session/TimeManager.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/services/VoiceCommands.h"
#include "services/voice/VivoxVoiceManager.h"

using namespace ZR_MultiplayerCore;

DESCRIBE(BattleVoiceSettings, Base<engine::Asset>, _loginAttemptInterval, _minIncomingAdjustment,
         _maxIncomingAdjustment, _minOutcomingAdjustment, _maxOutcomingAdjustment, _muteUpdateTime, _tokenUpdateTime,
         _joinEmptyBattles)

static constexpr float MinDelay = 0.01f; // seconds; 0 would mean that no attempt is planned

/// The UniqueSessionId of each muted player, which is only valid for one battle. Static, so that these players are
/// still muted when the local player returns to the battle.
static std::set<std::string> MutedPlayers;

static VivoxVoiceManager& Voices() { return VivoxVoiceManager::Instance(); }
static SoundManager& Sounds() { return SoundManager::Instance(); }

// ---- The course of a battle

BattleVoiceController::BattleVoiceController()
    : m_settings(engine::Resources::Load<BattleVoiceSettings>("settings/BattleVoice")) {}

void BattleVoiceController::Init() {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    // Because LastEvent starts at now, no token is requested until TokenUpdateTime has passed
    // since Init.
    m_loginToken = m_joinToken = {.Text = {}, .LastEvent = now};
    m_loginAttemptTimeLeft = m_muteAttemptTimeLeft = MinDelay;
    for (const auto& player : Session().SessionInfoPlayers) m_players[player->UniqueSessionId] = player;
    m_chatEnabled = m_settings->JoinEmptyBattles() || dynamic_cast<MultiPlayerSessionClient*>(&Session());
    if (m_chatEnabled) Subscribe();
}

void BattleVoiceController::Subscribe() {
    VivoxVoiceManager& voices = Voices();
    // After a logout the next attempt waits the full interval, 30 s by default, unless a new token
    // from the host shortens the wait to MinDelay.
    m_subscriptions.Add(voices.OnUserLoggedOutEvent,
                        [this] { m_loginAttemptTimeLeft = float(m_settings->LoginAttemptInterval()); });
    m_subscriptions.Add(voices.OnUserLoggedInEvent, [this] {
        UpdateOutcomingVolume();
        UpdateIncomingVolume();
        AttemptJoiningChannel();
    });
    m_subscriptions.Add(voices.OnSpeechDetectedEvent, [this](VoiceParticipant& participant, auto&, bool isSpeaking) {
        OnSpeechDetected(participant, isSpeaking);
    });
    m_subscriptions.Add(voices.OnParticipantAddedEvent,
                        [this](VoiceParticipant& participant, auto&) { ApplyMute(participant); });
    // A participant who leaves while speaking is reported as silent, so that the speaking
    // indicator doesn't stay on.
    m_subscriptions.Add(voices.OnParticipantRemovedEvent, [this](VoiceParticipant& participant, auto&) {
        OnSpeechDetected(participant, /*isSpeaking*/ false);
    });
    if (const auto program = MainManager::Instance()) {
        m_subscriptions.Add(program->EventApplicationQuit, [] {
            Voices().DisconnectAllChannels();
            Voices().Logout();
        });
        m_subscriptions.Add(program->EventApplicationPause, [this](bool isPaused) {
            m_paused = isPaused;
            UpdateOutcomingVolume();
            UpdateIncomingVolume();
        });
    }
    SoundManager& sounds = Sounds();
    m_subscriptions.Add(sounds.EventVoiceIncomingEnabledChanged,
                        Method<&BattleVoiceController::OnIncomingEnabledChanged>(this));
    m_subscriptions.Add(sounds.EventVoiceOutcomingEnabledChanged, [this](bool) { UpdateOutcomingEnabled(); });
    m_subscriptions.Add(sounds.EventVoiceIncomingVolumeChanged, [this](float) { UpdateIncomingVolume(); });
    m_subscriptions.Add(sounds.EventVoiceOutcomingVolumeChanged, [this](float) { UpdateOutcomingVolume(); });
}

void BattleVoiceController::DeInit() {
    // Cleared first, so that the logout below no longer reaches the handler that plans another
    // login.
    m_subscriptions.Clear();
    m_chatEnabled = false;
    Voices().DisconnectAllChannels();
    Voices().Logout();
    m_players.clear();
    m_channelId.clear();
}

void BattleVoiceController::OnGameStarted(const CmdStartGameDesc& start) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    // The channel ID is what lets Tick attempt a login; until it is set, the countdown stands
    // still. The call below joins only if the channel can already be joined. Otherwise the login
    // comes first, and the handler of OnUserLoggedInEvent tries to join.
    m_channelId = start.VivoxSessionId;
    m_loginToken = {start.VivoxLoginToken, now};
    m_joinToken = {start.VivoxJoinToken, now};
    AttemptJoiningChannel();
}
void BattleVoiceController::OnLoginTokenUpdated(const std::string& token) {
    m_loginToken.Text = token;
    m_loginAttemptTimeLeft = MinDelay;
}
void BattleVoiceController::OnJoinTokenUpdated(const std::string& token) {
    m_joinToken.Text = token;
    m_loginAttemptTimeLeft = MinDelay; // while logged out, the next login attempt follows at once
}

// ---- Joining the channel, with repeated attempts

void BattleVoiceController::Tick() {
    if (!m_chatEnabled) return;
    const float elapsed = TimeManager::DeltaTime;
    const bool isListening = Sounds().VoiceIncomingEnabled();
    if (Voices().LoginState() == VivoxVoiceManager::State::LoggedIn) {
        if (!isListening) {
            // With incoming voice switched off, the player leaves the channel but isn't logged
            // out, so switching it on again needs only a join.
            if (Voices().IsConnectedToChannel(m_channelId)) Voices().DisconnectAllChannels();
            return;
        }
        AttemptJoiningChannel();
        if ((m_muteAttemptTimeLeft -= elapsed) <= 0) ApplyMutes();
    } else if (Voices().LoginState() == VivoxVoiceManager::State::LoggedOut && isListening && !m_channelId.empty()) {
        // At 0 or less no attempt is planned. From MinDelay, a frame of 0.016 s takes the value to
        // -0.006, so the attempt is made in that tick. The interval is set before AttemptLogin, so
        // an attempt that only requests a token or fails is followed by another.
        if (m_loginAttemptTimeLeft <= 0 || (m_loginAttemptTimeLeft -= elapsed) > 0) return;
        m_loginAttemptTimeLeft = float(m_settings->LoginAttemptInterval());
        AttemptLogin();
    }
}

// Tick can get here every frame while a token is missing, so requests are limited. With LastEvent
// at 10 s and TokenUpdateTime at 1 s, a call at 10.4 s does nothing, while one at 11.2 s sends M
// and moves LastEvent to 11.2.
template <class M> void BattleVoiceController::RequestToken(Token& token) {
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    if (token.LastEvent + base::TimeSpan::FromSeconds(m_settings->TokenUpdateTime()) >= now) return;
    token.LastEvent = now;
    CallIfRegistered(&IBattleHostConnection::Send, BX::Network::CmdDesc::Get<M>(),
                     BX::Network::DeliveryMethod::ReliableOrdered);
}

void BattleVoiceController::AttemptLogin() {
    if (m_loginToken.Text.empty()) return RequestToken<CmdVivoxLoginTokenRequestDesc>(m_loginToken);
    // Emptied as it is taken, so that a repeated attempt asks the host for a new token instead of
    // using this one twice.
    const std::string token = std::exchange(m_loginToken.Text, {});
    const auto& account = Profile::Instance().AuthenticationSettings;
    Voices().Login(LocalPlayerInfo().UniqueSessionId, token,
                   account.BattleConnectionConfig(VoiceProtocol::RelayAddress(token), account.SecretBattleKey));
}

bool BattleVoiceController::CanJoinChannel() const {
    return !m_channelId.empty() && Voices().CanJoinChannel(m_channelId);
}
// Reached from Tick, the login event, the sound setting and OnGameStarted, so it checks its
// conditions itself and does nothing while one of them fails. Without a token it only requests
// one, and a later tick joins once OnJoinTokenUpdated has stored it.
void BattleVoiceController::AttemptJoiningChannel() {
    if (!m_chatEnabled || !Sounds().VoiceIncomingEnabled() || !CanJoinChannel()) return;
    if (m_joinToken.Text.empty()) return RequestToken<CmdVivoxJoinTokenRequestDesc>(m_joinToken);
    Voices().JoinChannel(m_channelId, std::exchange(m_joinToken.Text, {}), VoiceChannelType::NonPositional,
                         /*switchTransmission*/ true);
}

void BattleVoiceController::OnIncomingEnabledChanged(bool isEnabled) {
    isEnabled ? AttemptJoiningChannel() : Voices().DisconnectAllChannels();
}

// ---- Volumes

static int32_t ToVolumeAdjustment(float volume, int32_t minimum, int32_t maximum) {
    constexpr int32_t Limit = VoiceDeviceList::MaxAdjustment;
    const float fraction = std::clamp(volume, 0.0f, 1.0f);
    // With the default range of -15 to 25, volume 0.5 gives -15 + 40 * 0.5 = 5. The cast drops the
    // fraction, and the clamp keeps settings that are too wide within the limit.
    return std::clamp(int32_t(float(minimum) + float(maximum - minimum) * fraction), -Limit, Limit);
}

void BattleVoiceController::UpdateIncomingVolume() {
    const float volume = Sounds().VoiceIncomingVolume();
    VoiceDeviceList& speakers = Voices().AudioOutputDevices();
    speakers.VolumeAdjustment =
        ToVolumeAdjustment(volume, m_settings->MinIncomingAdjustment(), m_settings->MaxIncomingAdjustment());
    // Volume 0 still maps to the minimum adjustment, -15 by default, which need not be silence, so
    // the mute flag is set as well.
    speakers.IsMuted = volume <= 0 || m_paused;
}
void BattleVoiceController::UpdateOutcomingVolume() {
    Voices().AudioInputDevices().VolumeAdjustment = ToVolumeAdjustment(
        Sounds().VoiceOutcomingVolume(), m_settings->MinOutcomingAdjustment(), m_settings->MaxOutcomingAdjustment());
    UpdateOutcomingEnabled();
}
void BattleVoiceController::UpdateOutcomingEnabled() {
    const bool isOn = Sounds().VoiceOutcomingEnabled();
    constexpr auto MicrophonePermission = "android.permission.RECORD_AUDIO"; // its name on all systems
    // m_permissionRequested follows the switch, so the permission is requested when the microphone
    // goes from off to on, and not again when the volume or the pause state changes.
    if (isOn && !m_permissionRequested) engine::Device::Current().RequestPermission(MicrophonePermission);
    m_permissionRequested = isOn;
    Voices().AudioInputDevices().IsMuted = !isOn || Sounds().VoiceOutcomingVolume() <= 0 || m_paused;
}

// ---- Speaking and muting

void BattleVoiceController::OnSpeechDetected(VoiceParticipant& participant, bool isSpeaking) {
    const auto player = m_players.find(participant.Account);
    // m_players is filled in Init, so a participant who wasn't in the session then is ignored.
    if (player == m_players.end()) return;
    EventSpeechDetected.SafeInvoke(*player->second, isSpeaking);
    // Applied at once when someone starts to speak, without waiting for the next pass of
    // ApplyMutes.
    if (isSpeaking) ApplyMute(participant);
}

void BattleVoiceController::ApplyMute(VoiceParticipant& participant) const {
    if (m_players.contains(participant.Account)) participant.LocalMute = MutedPlayers.contains(participant.Account);
}
void BattleVoiceController::ApplyMutes() {
    m_muteAttemptTimeLeft = m_settings->MuteUpdateTime();
    if (const auto channel = Voices().TransmittingSession())
        for (const auto& participant : channel->Participants) ApplyMute(*participant);
}

base::Ptr<VoiceParticipant> BattleVoiceController::FindParticipant(const ZR_Core::SessionInfoPlayer& player) const {
    const auto channel = Voices().TransmittingSession();
    if (!channel) return nullptr;
    const auto* participant =
        channel->Participants.Find([&](const auto& each) { return each->Account == player.UniqueSessionId; });
    return participant ? participant->Get() : nullptr;
}
bool BattleVoiceController::IsSpeechDetected(const ZR_Core::SessionInfoPlayer& player) const {
    const auto participant = FindParticipant(player);
    return participant && participant->SpeechDetected;
}
bool BattleVoiceController::IsPlayerMuted(const ZR_Core::SessionInfoPlayer& player) const {
    return MutedPlayers.contains(player.UniqueSessionId);
}
void BattleVoiceController::MutePlayer(const ZR_Core::SessionInfoPlayer& player, bool isMuted) {
    // The set is changed first, for two reasons. It must hold the choice even if the player isn't
    // in the channel yet, so that ApplyMute finds it when they arrive. And OnSpeechDetected below
    // may call ApplyMute, which would undo the new LocalMute if the set were still old.
    isMuted ? void(MutedPlayers.insert(player.UniqueSessionId)) : void(MutedPlayers.erase(player.UniqueSessionId));
    const auto participant = FindParticipant(player);
    if (!participant) return;
    m_muteAttemptTimeLeft = m_settings->MuteUpdateTime();
    participant->LocalMute = isMuted;
    OnSpeechDetected(*participant, participant->SpeechDetected); // makes the speaking indicator check IsPlayerMuted
}
