/*
 * Answers questions about speech and muting from two sets that the test can fill and read. The
 * object is the voice controller singleton from its construction to its destruction.
 */
#pragma once

#include "app/sound/SoundManager.h"

#include <set>

/// A voice service in which the test decides who speaks.
struct TestVoices : IBattleVoiceController {
    TestVoices() { BX::Core::SingletonManual<IBattleVoiceController>::SetInstance(this); }
    ~TestVoices() override { BX::Core::SingletonManual<IBattleVoiceController>::SetInstance(nullptr); }
    void Init() override {}
    void DeInit() override {}
    void Tick() override {}
    bool IsSpeechDetected(const SessionInfoPlayer& player) const override { return Speaking.contains(&player); }
    bool IsPlayerMuted(const SessionInfoPlayer& player) const override { return Muted.contains(&player); }
    void MutePlayer(const SessionInfoPlayer& player, bool isMuted) override {
        isMuted ? void(Muted.insert(&player)) : void(Muted.erase(&player));
    }
    void StartSpeaking(SessionInfoPlayer& player) {
        // Inserted before the event is raised, so a handler that calls IsSpeechDetected already
        // gets true.
        Speaking.insert(&player);
        EventSpeechDetected.SafeInvoke(player, true);
    }
    std::set<const SessionInfoPlayer*> Speaking, Muted;
};
