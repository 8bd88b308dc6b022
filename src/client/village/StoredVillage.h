#pragma once

#include "client/village/Forward.h"
#include "core/utils/ITickable.h"
#include "game/data/util/ITimeController.h"

/// The village of content/server/village/, without a host: what the player does in it stays on this device until
/// the program ends.
class StoredVillage final : public base::Object, public ITimeController, public BX::Core::ITickable {
public:
    /// Throws when the files are missing or broken.
    StoredVillage();
    ~StoredVillage() override;

    const base::Ref<VillageSessionClient> Session;
    base::DateTime UtcNow() const override;
    void Tick() override;
};
