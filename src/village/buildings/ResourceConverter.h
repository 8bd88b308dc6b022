#pragma once

#include "village/Forward.h"

/// Changes gold into silver.
class ResourceConverter : public base::Object {
public:
    void Init(::VillageController& villageController) { m_villageController = &villageController; }
    void DeInit() { m_villageController = nullptr; }

private:
    base::Ptr<::VillageController> m_villageController;
};
