/*
 * Stateless helpers that recolor texts and images, wrap a text in a color tag and restart an
 * effect.
 */
#pragma once

#include "app/texts/StringUtils.h"
#include "engine/ui/Image.h"
#include "ui/manager/UIManager.h"
#include "ui/texts/ZRText.h"

/// Helpers for level progress bars.
struct LevelLook {
    static constexpr engine::Color White{1, 1, 1, 1};

    static std::string AddColorTag(engine::Color color, const std::string& text) {
        // The helper supplies the opening tag, so only the closing one is added here.
        return ZR_Client::Utils::StringUtils::GetStringColorRepresentationSdfText(color) + text + "</color>";
    }
    static void SetColor(engine::Color color, std::initializer_list<engine::Handle<ZRText>> texts,
                         std::initializer_list<engine::Handle<engine::Image>> images) {
        for (const auto& text : texts) text->SetStyleColor(color);
        for (const auto& image : images) image->Color = color;
    }
    /// Restarts an effect that plays when it is activated.
    static void Replay(engine::SceneObject& effect) {
        // An object that is already active wouldn't be activated again, so this step is needed to
        // play the effect a second time.
        effect.SetActive(false);
        effect.SetActive(true);
    }
};
