#pragma once

#include "client/village/Forward.h"

/// Knows which messages of his battle group the player hasn't read yet.
class ViewedChatMessagesControllerClient : public base::Object {
public:
    void Init() {}
    void DeInit() {}
};
