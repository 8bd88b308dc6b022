/*
 * Supplies the movement of animations as curves over time, found by arrow name. The container
 * loads all arrows from a JSON resource at the first request and turns their flat number lists
 * into curves of keys.
 */
#include "game/characters/animation/CharacterArrows.h"

#include "base/Describe.h"
#include "core/serialization/JsonSerializer.h"
#include "core/utils/Singleton.h"
#include "game/data/util/EngineServices.h"

DESCRIBE(CharacterArrow, Name, m_animationName, m_positionX, m_positionZ, m_rotation)
DESCRIBE(CharacterArrows, Arrows)

EngineAnimationCurve::EngineAnimationCurve(BXList<Key> keys) : m_keys(std::move(keys)) {
    // There is at least one key from here on, so Evaluate has a first and a last value to return.
    if (m_keys.empty()) m_keys.Add({});
}

float EngineAnimationCurve::Evaluate(float time) const {
    // Finds the first key after `time`, so previous.Time <= time < next->Time and the division
    // below can't be by zero. With the keys (0, 0) and (2, 10), time 0.5 gives 0 + 10 * (0.5 / 2)
    // = 2.5. Outside the keys, the nearest end value is held. The keys must be in order of time.
    const Key* next = std::ranges::find_if(m_keys, [time](const Key& key) { return key.Time > time; });
    if (next == m_keys.begin()) return FirstKeyValue();
    if (next == m_keys.end()) return LastKeyValue();
    const Key& previous = next[-1];
    return previous.Value + (next->Value - previous.Value) * ((time - previous.Time) / (next->Time - previous.Time));
}

namespace {
BXList<EngineAnimationCurve::Key> KeysOf(const BXList<float>& numbers) {
    BXList<EngineAnimationCurve::Key> keys;
    // Two numbers make a key, and an odd one at the end is ignored. Writing i + 1 < size avoids
    // the unsigned wrap of size - 1 for an empty list.
    for (size_t i = 0; i + 1 < numbers.size(); i += 2) keys.Add({numbers[i], numbers[i + 1]});
    return keys;
}
}

EngineCharacterArrow::EngineCharacterArrow(const CharacterArrow& arrow)
    : m_name(arrow.Name), m_animName(arrow.m_animationName), m_positionX(KeysOf(arrow.m_positionX)),
      m_positionZ(KeysOf(arrow.m_positionZ)), m_rotation(KeysOf(arrow.m_rotation)) {}

void CharacterArrowContainer::Load(const CharacterArrows& arrows) {
    // Filled separately and moved at the end, so an exception on the way leaves the previous
    // arrows in place.
    ArrowsByName byName;
    for (const CharacterArrow& arrow : arrows.Arrows) byName.Add(arrow.Name, base::Make<EngineCharacterArrow>(arrow));
    m_arrowsByName = std::move(byName);
}

base::Ref<const ICharacterArrow> CharacterArrowContainer::GetCharArrow(const std::string& name) {
    // If Load has been called before, the resource isn't read. An unknown name gives null.
    if (!m_arrowsByName) {
        const auto bridge = BX::Core::SingletonManual<ZR_Core::IEngineBridge>::Instance();
        Load(JsonSerializer::FromJson<CharacterArrows>(bridge->Resources().LoadText(Path)));
    }
    const auto* arrow = m_arrowsByName->Find(name);
    return arrow ? base::Ref<const ICharacterArrow>(*arrow) : nullptr;
}
