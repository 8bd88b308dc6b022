#pragma once

#include "app/sound/AudioSourceController.h"
#include "base/Enum.h"
#include "engine/assets/Asset.h"
#include "game/battle/IMainManager.h"

class NarrationItem;

/// Where narrations ask to be heard.
struct INarrationQueue {
    virtual ~INarrationQueue() = default;
    using Predicate = std::function<bool(const NarrationItem& narration)>;
    /// False when it isn't taken.
    virtual bool EnqueueNarration(NarrationItem& narration) = 0;
    virtual void DequeueNarrations(const Predicate& predicate) = 0;
    virtual void DequeueNarrations(const BXList<base::Ref<NarrationItem>>& narrations) = 0;
    /// Stops the one that sounds, if it matches.
    virtual void CancelNarrations(const Predicate& predicate) = 0;
};

/// Something that the announcer says at certain moments of a battle. Each kind knows its moments: it asks to be heard
/// from events of the battle, or in ProcessNarration, which is called in each frame while it may.
class NarrationItem : public engine::Asset {
public:
    INNER_ENUM(State, int32_t, Idle, Playing, Queued)

    float Priority() const noexcept { return _priority; } // the lower, the earlier
    float TriggerChance() const noexcept { return _triggerChance; }
    State NarrationState() const noexcept { return m_narrationState; }
    bool HasExpired() const noexcept { return _canExpire && m_expirationTimeLeft <= 0; }
    bool HasCooldown() const noexcept { return _hasCooldown && m_cooldownTimeLeft > 0; }
    /// Whether it was heard in this battle.
    bool AlreadyStarted = false;

    virtual std::string SoundName() const;
    virtual void Init(INarrationQueue& narrationQueue);
    virtual void DeInit() { Reset(); }
    virtual void Tick();

    void Play();
    void Stop();
    RECORD(NarrationItem)

protected:
    virtual void Reset();
    virtual void ProcessNarration() {}
    bool EnqueueNarration();

    static base::Ptr<BattleSessionBase> Session() { return Main().Session(); }
    static base::Ptr<::BattleController> BattleController() { return Main().BattleController(); }
    INarrationQueue* NarrationQueue = nullptr; // none between battles

private:
    float _priority = 1;
    float _triggerChance = 1;
    float _expirationTime = 3; // that a request may wait, in seconds
    float _cooldownTime = 0;   // after it has sounded
    bool _canExpire = true;
    bool _hasCooldown = false;
    bool _isOneShot = false;
    std::string _defaultSoundName;
    BXList<std::string> _alternativeSoundNames;
    BXList<base::Ref<NarrationItem>> _dequeueOnActivation; // which it makes needless

    float m_cooldownTimeLeft = 0, m_expirationTimeLeft = 0;
    base::Ref<AudioSourceController> m_sourceController;
    State m_narrationState = State::Idle;
};
