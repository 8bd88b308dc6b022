#pragma once

#include "engine/ui/Label.h"
#include "ui/texts/SpriteText.h"

namespace BX::Core::Engine {

/// The text component that designers have assigned to a widget: a SpriteText, or a label on a canvas. If both are set,
/// the SpriteText is used.
class TextAdapter {
public:
    static constexpr size_t MaxLength = 2000;

    bool HasComponent() const { return m_spriteText || m_label; }
    engine::Handle<engine::Component> Component() const;
    /// Replaces the previous component. Can be null.
    void SetComponent(const engine::Handle<engine::Component>& component);

    /// Empty without a component.
    std::string Text() const;
    /// Truncates texts that are longer than MaxLength.
    void SetText(std::string text);
    /// Black without a component.
    engine::Color Color() const;
    void SetColor(engine::Color color);
    RECORD(TextAdapter)

private:
    engine::Handle<SpriteText> m_spriteText;
    engine::Handle<engine::Label> m_label;
};

}

using BX::Core::Engine::TextAdapter;
