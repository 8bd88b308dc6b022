#pragma once

#include "village/Forward.h"

/// Adverts that pay who watches them.
class AdsController : public base::Object {
public:
    void Init(VillageSessionBase& session) {}
};
