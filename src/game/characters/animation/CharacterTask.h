#pragma once

#include "game/characters/animation/AnimationSystem.h"

#include <optional>
#include <utility>

/// An action of a character, such as a strike, with its own clock. The character's locomotion creates one for each task
/// of the animation system and reuses it.
class CharacterTask : public base::Object {
public:
    enum class Priority : uint8_t { Low, BelowNormal, Normal, AboveNormal, Hight, UltraHight, Realtime };

    CharacterTask(CharacterLocomotion& locomotion, const CharacterTaskDesc& desc);

    float StartTime = 0;                           // when the task last started, by TimeManager::Time
    base::Ptr<const ICharacterArrow> CurrentArrow; // the movement of the current animation

    void Init();
    void DeInit();
    void Start(float switchingTime, float speed, float startNormalizedTime);
    void Tick();
    void Finish() { m_finished = true; }
    bool IsFinished() const { return m_finished; }

    /// Values for the next start. SetTime and SetSpeed store them while the task isn't running.
    struct StartRequest {
        std::optional<float> Time; // seconds into the animation
        std::optional<float> Speed;
    };
    StartRequest ConsumeStartRequest() { return std::exchange(m_startRequest, {}); }
    /// True if it was started with a specific speed, for example to catch up.
    bool HasOwnSpeed() const { return m_hasOwnSpeed; }
    void SetHasOwnSpeed(bool hasOwnSpeed) { m_hasOwnSpeed = hasOwnSpeed; }

    const CharacterTaskDesc& GetDesc() const { return *m_desc; }
    int32_t GetID() const { return m_desc->m_id; }
    const std::string& GetName() const { return m_desc->m_name; }
    const AnimMarkers& GetMarkers() const { return m_desc->m_markers; }
    bool IsTaskTransit() const { return m_desc->m_type == CharacterTaskDesc::Type::Transit; }
    bool HasTag(int32_t tag) const { return (m_desc->m_tag & tag) == tag; }
    bool HasTagShift(int32_t n) const { return HasTag(1 << n); }
    bool EqualTagShift(int32_t n) const { return m_desc->m_tag == 1 << n; }
    Priority GetPriority() const { return m_priority; }
    void SetPriority(Priority priority) { m_priority = priority; }
    bool GetCanBreak() const { return m_canBreak; }
    void SetCanBreak(bool canBreak) { m_canBreak = canBreak; }

    float Length() const; ///< in seconds
    float GetAnimationLength() const { return Length(); }
    float Time() const { return m_time; }
    void SetTime(float value);
    float Speed() const { return m_speed; }
    void SetSpeed(float value);
    float NormalizedTime() const { return m_time / Length(); }
    void SetNormalizedTime(float value) { SetTime(Length() * value); }
    float GetCurrentTime() const { return NormalizedTime(); } ///< from 0 to 1, unlike Time
    void SetCurrentTime(float normalizedTime) { SetNormalizedTime(normalizedTime); }
    float TimeLeftInSeconds() const { return Length() - m_time; }
    std::string GetCurAnimationName() const { return CurrentArrow->Name(); }
    bool CheckIfCanTransitFrom(int32_t zoneID) const;
    /// Called when the character changes from the animation set `oldIndex` to `index`. `autoplay` is true if the task
    /// is running: then the new animation starts at the point that the old one has reached.
    void SwitchAnimation(int32_t oldIndex, int32_t index, bool autoplay);

protected:
    void Log(const std::string& message) const;

private:
    Priority m_priority = Priority::Normal;
    bool m_canBreak;
    bool m_finished = true;
    base::Ptr<CharacterLocomotion> m_locomotion;
    const base::Ptr<const CharacterTaskDesc> m_desc;
    float m_speed = 1;
    float m_time = 0;
    StartRequest m_startRequest;
    bool m_hasOwnSpeed = false;
};

/// A transition from one task to another.
class CharacterTaskTransit : public CharacterTask {
public:
    CharacterTaskTransit(CharacterLocomotion& locomotion, const CharacterTaskTransitDesc& desc)
        : CharacterTask(locomotion, desc) {}
    int32_t GetFromID() const { return static_cast<const CharacterTaskTransitDesc&>(GetDesc()).m_fromId; }
    int32_t GetToID() const { return static_cast<const CharacterTaskTransitDesc&>(GetDesc()).m_toId; }
};
