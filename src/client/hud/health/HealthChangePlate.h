#pragma once

#include "client/presentation/characters/CharacterRenderer.h"
#include "engine/animation/Animation.h"
#include "engine/text/TextMesh.h"
#include "ui/panels/Panel.h"

/// A number or text that appears at a character for a moment, such as the damage of a hit. Removes itself.
class HealthChangePlate final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Without `color`, the text keeps its colour. `animation` is an index into the template's animations.
    void SetMessage(std::string text, const CharacterRenderer& target, int32_t animation = 0,
                    std::optional<engine::Color> color = {});
    void SetMessage(float healthChange, const CharacterRenderer& target, int32_t animation = 0,
                    std::optional<engine::Color> color = {}) {
        SetMessage(base::ToText(int32_t(healthChange)), target, animation, color);
    }
    void RemoveBehaviour(bool immediate);
    RECORD(HealthChangePlate)

private:
    void OnLate() override;
    engine::TextMesh& ShownLabel() const { return m_lossLabel && m_isLoss ? *m_lossLabel : *m_healthLabel; }

    engine::Handle<engine::TextMesh> m_healthLabel;
    engine::Handle<engine::TextMesh> m_lossLabel; // shows losses, if those look different
    float m_lifeTime = 1, m_timeOnHide = 0.3f;    // seconds
    engine::Handle<engine::Animation> m_animation;
    float m_currentlifeTime = 1; // the seconds left
    bool m_isLoss = false;
};
