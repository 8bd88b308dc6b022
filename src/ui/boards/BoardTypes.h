#pragma once

#include "ui/boards/UIMessageBoardType.h"

#include <array>
#include <span>

namespace ZR_Client::UI {

/// What a type of board offers: a row of the table in the source. A board that shows more than a text and buttons has
/// settings of a class of its own, which goes with its template.
struct BoardType {
    static constexpr int32_t NoButton = -1;

    UIMessageBoardType Type;
    int32_t Priority;                   ///< 1, or more for what ends the game: that pushes the shown board out
    const char* Template;               ///< below templates/ui/boards/
    std::array<const char*, 3> Buttons; ///< keys of their texts; they answer Yes, No and Cancel
    int32_t EscapeButton = 0;           ///< which of them the escape key presses
    const char* Title = ""; ///< its key; empty: that of the board's picture or template. {0} is the first argument

    /// The connection or the account is lost, and the board's button begins anew. It stays until then.
    static bool IsEnd(int32_t priority) { return priority > 1; }
    std::string AssetPath() const { return std::string("templates/ui/boards/") + Template; }
    /// Empty for plain settings.
    std::string SettingsClass() const;

    static std::span<const BoardType> All();
    /// None for a type without a row.
    static const BoardType* Find(UIMessageBoardType type);
};

}
