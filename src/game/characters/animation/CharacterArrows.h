#pragma once

#include "base/Record.h"
#include "core/collections/BXDictionary.h"
#include "game/battle/session/EngineCharacter.h"

#include <memory>

/// Values over time in seconds, interpolated linearly.
class EngineAnimationCurve : public IAnimationCurve {
public:
    struct Key {
        float Time = 0;
        float Value = 0;
    };
    /// If `keys` is empty, the curve gets a single key with the value 0 at time 0.
    explicit EngineAnimationCurve(BXList<Key> keys);

    float FirstKeyValue() const override { return m_keys[0].Value; }
    float LastKeyValue() const override { return m_keys.Last().Value; }
    float Duration() const override { return m_keys.Last().Time; }
    int32_t Length() const override { return m_keys.Count(); }
    /// Constant before the first key and after the last one.
    float Evaluate(float time) const override;

private:
    BXList<Key> m_keys;
};

/// How an animation moves a character, in stored form: alternating times and values.
struct CharacterArrow {
    std::string Name;
    std::string m_animationName;
    BXList<float> m_positionX;
    BXList<float> m_positionZ;
    BXList<float> m_rotation;
    RECORD(CharacterArrow)
};

struct CharacterArrows {
    BXList<CharacterArrow> Arrows;
    RECORD(CharacterArrows)
};

class EngineCharacterArrow : public base::Object, public ICharacterArrow {
public:
    explicit EngineCharacterArrow(const CharacterArrow& arrow);

    const std::string& Name() const override { return m_name; }
    const std::string& AnimName() const override { return m_animName; }
    const IAnimationCurve& PositionX() const override { return m_positionX; }
    const IAnimationCurve& PositionZ() const override { return m_positionZ; }
    const IAnimationCurve& Rotation() const override { return m_rotation; }

private:
    const std::string m_name;
    const std::string m_animName;
    const EngineAnimationCurve m_positionX;
    const EngineAnimationCurve m_positionZ;
    const EngineAnimationCurve m_rotation;
};

/// The arrows of all animations, read from the content on the first request.
class CharacterArrowContainer : public ICharacterArrowManager {
public:
    static constexpr const char* Path = "animation/in-game/main_characters/character_arrows";

    /// Uses these arrows instead of those in the content. Throws ArgumentException for duplicate names.
    void Load(const CharacterArrows& arrows);
    void Unload() override { m_arrowsByName.reset(); }
    base::Ref<const ICharacterArrow> GetCharArrow(const std::string& name) override;

private:
    using ArrowsByName = BXDictionary<std::string, base::Ref<const EngineCharacterArrow>>;
    std::optional<ArrowsByName> m_arrowsByName;
};
