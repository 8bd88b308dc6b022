#pragma once

#include "village/Forward.h"

/// Chats and mails.
class CommunicationController : public base::Object {
public:
    virtual void Init(const VillageSessionDesc& desc, VillageSessionBase& session) {}
    virtual void DeInit() {}
};
