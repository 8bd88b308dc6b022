#pragma once

#include "app/sound/AudioSourceController.h"
#include "base/Enum.h"
#include "engine/assets/Asset.h"
#include "game/battle/IMainManager.h"

class NarrationItem;

/// The queue in which narrations wait to be played.
struct INarrationQueue {
    virtual ~INarrationQueue() = default;
    using Predicate = std::function<bool(const NarrationItem& narration)>;
    /// Returns false if the narration was rejected.
    virtual bool EnqueueNarration(NarrationItem& narration) = 0;
    virtual void DequeueNarrations(const Predicate& predicate) = 0;
    virtual void DequeueNarrations(const BXList<base::Ref<NarrationItem>>& narrations) = 0;
    /// Stops the current narration if it matches.
    virtual void CancelNarrations(const Predicate& predicate) = 0;
};

/// An announcement that is played at certain moments of a battle. Derived classes detect these moments: they call
/// EnqueueNarration in event handlers of the battle or in ProcessNarration, which is called each frame while the
/// narration can be played.
class NarrationItem : public engine::Asset {
public:
    INNER_ENUM(State, int32_t, Idle, Playing, Queued)

    float Priority() const noexcept { return _priority; } // lower numbers are played first
    float TriggerChance() const noexcept { return _triggerChance; }
    State NarrationState() const noexcept { return m_narrationState; }
    bool HasExpired() const noexcept { return _canExpire && m_expirationTimeLeft <= 0; }
    bool HasCooldown() const noexcept { return _hasCooldown && m_cooldownTimeLeft > 0; }
    /// True if the narration was enqueued in this battle, or if its moment has passed. One-shot narrations aren't
    /// played after that.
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

    static base::Ptr<BattleSessionBase> Session() { return GameProgram().Session(); }
    static base::Ptr<::BattleController> BattleController() { return GameProgram().BattleController(); }
    INarrationQueue* NarrationQueue = nullptr; // null outside of battles

private:
    float _priority = 1;
    float _triggerChance = 1;
    float _expirationTime = 3; // maximum waiting time in the queue, in seconds
    float _cooldownTime = 0;   // pause after it was played, in seconds
    bool _canExpire = true;
    bool _hasCooldown = false;
    bool _isOneShot = false;
    std::string _defaultSoundName;
    BXList<std::string> _alternativeSoundNames;
    BXList<base::Ref<NarrationItem>> _dequeueOnActivation; // narrations that this one makes redundant

    float m_cooldownTimeLeft = 0, m_expirationTimeLeft = 0;
    base::Ref<AudioSourceController> m_sourceController;
    State m_narrationState = State::Idle;
};
