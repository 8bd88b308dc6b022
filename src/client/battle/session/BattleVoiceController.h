#pragma once

#include "app/sound/SoundManager.h"
#include "base/DateTime.h"
#include "engine/assets/Asset.h"

struct VoiceParticipant;

/// The designers' settings for voice chat in battles: content/resources/settings/BattleVoice.json.
class BattleVoiceSettings final : public engine::Asset {
public:
    int32_t LoginAttemptInterval() const { return _loginAttemptInterval; } ///< seconds
    // How much the voice service amplifies voices: the minimum for volume 0 in the player's settings, the maximum
    // for 1.
    int32_t MinIncomingAdjustment() const { return _minIncomingAdjustment; }
    int32_t MaxIncomingAdjustment() const { return _maxIncomingAdjustment; }
    int32_t MinOutcomingAdjustment() const { return _minOutcomingAdjustment; }
    int32_t MaxOutcomingAdjustment() const { return _maxOutcomingAdjustment; }
    float MuteUpdateTime() const { return _muteUpdateTime; }    ///< seconds after which mutes are applied again
    float TokenUpdateTime() const { return _tokenUpdateTime; }  ///< minimum time between two requests for a token
    bool JoinEmptyBattles() const { return _joinEmptyBattles; } ///< also joins in local battles, without other players
    RECORD(BattleVoiceSettings)

private:
    int32_t _loginAttemptInterval = 30;
    int32_t _minIncomingAdjustment = -15, _maxIncomingAdjustment = 25;
    int32_t _minOutcomingAdjustment = -15, _maxOutcomingAdjustment = 25;
    float _muteUpdateTime = 0.5f;
    float _tokenUpdateTime = 1;
    bool _joinEmptyBattles = false;
};

/// Voice chat within the player's team. The voice service knows each player by their UniqueSessionId.
class BattleVoiceController final : public base::Object, public IBattleVoiceController {
public:
    BattleVoiceController();

    void Init() override;
    void DeInit() override;
    void Tick() override;

    void OnGameStarted(const ZR_MultiplayerCore::CmdStartGameDesc& start) override;
    void OnLoginTokenUpdated(const std::string& token) override;
    void OnJoinTokenUpdated(const std::string& token) override;

    bool IsSpeechDetected(const ZR_Core::SessionInfoPlayer& player) const override;
    bool IsPlayerMuted(const ZR_Core::SessionInfoPlayer& player) const override;
    void MutePlayer(const ZR_Core::SessionInfoPlayer& player, bool isMuted) override;

private:
    /// From the host, valid for one use.
    struct Token {
        std::string Text;
        base::TimeSpan LastEvent; ///< when the token was last requested; until then, the time of Init
    };
    void Subscribe();
    bool CanJoinChannel() const;
    void AttemptJoiningChannel();
    void AttemptLogin();
    template <class M> void RequestToken(Token& token);
    void ApplyMutes();
    void UpdateOutcomingVolume();
    void UpdateIncomingVolume();
    void UpdateOutcomingEnabled();
    void OnIncomingEnabledChanged(bool isEnabled);
    void OnSpeechDetected(VoiceParticipant& participant, bool isSpeaking);
    void ApplyMute(VoiceParticipant& participant) const;
    base::Ptr<VoiceParticipant> FindParticipant(const ZR_Core::SessionInfoPlayer& player) const;

    const base::Ref<BattleVoiceSettings> m_settings;
    std::map<std::string, base::Ref<ZR_Core::SessionInfoPlayer>> m_players; // by UniqueSessionId
    Token m_loginToken, m_joinToken;
    bool m_permissionRequested = false; // since the microphone was switched on
    float m_loginAttemptTimeLeft = 0, m_muteAttemptTimeLeft = 0;
    std::string m_channelId; // empty until the host sends it
    bool m_chatEnabled = false;
    bool m_paused = false;
    Subscriptions m_subscriptions;
    const BX::Core::Registered<IBattleVoiceController> m_service{*this};
};
