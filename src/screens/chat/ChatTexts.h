#pragma once

#include "game/data/metagame/ChatMessages.h"

/// Chat messages as text in the player's language: what a player wrote, or a description of an event. For labels
/// with tags, the text has to be escaped, because players can write anything.
struct ChatTexts {
    using Message = ZR::MetagameService::Chats::ChatMessageDto;
    static std::string TextOf(const Message& message);
    /// Replaces forbidden words in a player's text, unless that is off in the settings, and removes characters that no
    /// font supports.
    static std::string FilterText(const std::string& text);
};
