#pragma once

#include "engine/ui/Label.h"
#include "ui/texts/SpriteText.h"

namespace BX::Core::Engine {

/// The text that designers gave a widget: a sprite text, or a label on a canvas. Should both be set, the first counts.
class TextAdapter {
public:
    static constexpr size_t MaxLength = 2000;

    bool HasComponent() const { return m_spriteText || m_label; }
    engine::Handle<engine::Component> Component() const;
    /// In place of what was set before. It may be none.
    void SetComponent(const engine::Handle<engine::Component>& component);

    /// Empty without a component.
    std::string Text() const;
    /// Shows the start of one that is longer than MaxLength.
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
