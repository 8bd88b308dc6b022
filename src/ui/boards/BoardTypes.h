#pragma once

#include "ui/boards/UIMessageBoardType.h"

#include <array>
#include <span>

namespace ZR_Client::UI {

/// The properties of a type of message board: a row of the table in the source file. Boards that show more than texts
/// and buttons have their own settings class, which depends on the template.
struct BoardType {
    static constexpr int32_t NoButton = -1;

    UIMessageBoardType Type;
    int32_t Priority;                   ///< usually 1; higher for boards that end the game and replace others
    const char* Template;               ///< relative to templates/ui/boards/
    std::array<const char*, 3> Buttons; ///< localisation keys; the buttons answer Yes, No and Cancel
    int32_t EscapeButton = 0;           ///< the index of the button that the Escape key presses
    /// A localisation key; {0} is the first argument. If it is empty, the title depends on the picture or the template.
    const char* Title = "";

    /// True for boards that end the game, for example because the connection is lost. They replace other boards, and
    /// UIMessageBoard::HidePanel() keeps them.
    static bool EndsGame(int32_t priority) { return priority > 1; }
    std::string AssetPath() const { return std::string("templates/ui/boards/") + Template; }
    /// Empty for boards without special settings.
    std::string SettingsClass() const;

    static std::span<const BoardType> All();
    /// Null if the table has no row for this type.
    static const BoardType* Find(UIMessageBoardType type);
};

}
