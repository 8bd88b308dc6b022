#pragma once

#include "app/texts/StringUtils.h"
#include "engine/ui/Image.h"
#include "ui/manager/UIManager.h"
#include "ui/texts/ZRText.h"

/// What the bars of levels have in common.
struct LevelLook {
    static constexpr engine::Color White{1, 1, 1, 1};

    static std::string Colored(engine::Color color, const std::string& text) {
        return ZR_Client::Utils::StringUtils::GetStringColorRepresentationSdfText(color) + text + "</color>";
    }
    static void Paint(engine::Color color, std::initializer_list<engine::Handle<ZRText>> texts,
                      std::initializer_list<engine::Handle<engine::Image>> images) {
        for (const auto& text : texts) text->SetStyleColor(color);
        for (const auto& image : images) image->Color = color;
    }
    /// An effect that begins when it is switched on.
    static void Replay(engine::SceneObject& effect) {
        effect.SetActive(false);
        effect.SetActive(true);
    }
};
