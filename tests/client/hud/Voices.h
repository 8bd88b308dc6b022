/*
 * Registers itself as the voice controller singleton for as long as it lives and reports as
 * speaking the players passed to Speak.
 */
#pragma once

#include "app/sound/SoundManager.h"

#include <set>

/// A voice service in which the test decides who speaks.
struct Voices : IBattleVoiceController {
    Voices() { BX::Core::SingletonManual<IBattleVoiceController>::SetInstance(this); }
    ~Voices() override { BX::Core::SingletonManual<IBattleVoiceController>::SetInstance(nullptr); }
    void Init() override {}
    void DeInit() override {}
    void Tick() override {}
    bool IsSpeechDetected(const SessionInfoPlayer& player) const override { return Speaking.contains(&player); }
    bool IsPlayerMuted(const SessionInfoPlayer& player) const override { return Muted.contains(&player); }
    void MutePlayer(const SessionInfoPlayer& player, bool) override { Muted.insert(&player); }
    void Speak(SessionInfoPlayer& player) {
        // The set changes before the event, so a handler that asks IsSpeechDetected gets true.
        Speaking.insert(&player);
        EventSpeechDetected.SafeInvoke(player, true);
    }
    std::set<const SessionInfoPlayer*> Speaking, Muted;
};
