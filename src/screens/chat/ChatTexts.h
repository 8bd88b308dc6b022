#pragma once

#include "game/data/metagame/ChatMessages.h"

/// What a message of a chat says in the language of the player: what somebody wrote, or what has happened. It has no
/// tags.
struct ChatTexts {
    using Message = ZR::MetagameService::Chats::ChatMessageDto;
    static std::string TextOf(const Message& message);
    /// As players see what others write: without what his profile filters, and without characters that no font has.
    static std::string Filtered(const std::string& text);
};
