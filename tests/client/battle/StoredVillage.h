#pragma once

#include "app/profile/Profile.h"
#include "app/singletons/TickableManager.h"
#include "client/IMainManagerClient.h"
#include "client/village/Forward.h"
#include "client/workflow/ClientWorkflow.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/util/ITimeController.h"
#include "village/session/VillageSessionDesc.h"

/// The village of content/server/village/ in place of a login, so that the game needs no servers.
class StoredVillage final : public base::Object, public ITimeController, public BX::Core::ITickable {
public:
    /// Programs begin with it as long as this lives.
    struct InPlaceOfLogin {
        InPlaceOfLogin();
        ~InPlaceOfLogin();
        void GoToBattle(ZR_Client::ClientWorkflow& workflow) const;

        /// The player goes into a training battle at once, and from the village into the next. Otherwise he stays at
        /// home.
        bool WantsBattles = true;
        ArenaType Arena = ArenaType::Breendalen; ///< of these battles
        ::BattleMode BattleMode = ::BattleMode::Training;
        bool SeesIntro = false; ///< of the village
        /// Lets him begin with another village.
        std::function<void(VillageSessionDesc&)> Change = [](VillageSessionDesc&) {};
    };

    /// All buildings have this level.
    static void SetLevels(VillageDesc& village, int32_t level);
    /// Puts a new hero of this type on board, alone.
    static void SendOnly(VillageSessionDesc& village, CharacterType type);

    explicit StoredVillage(const InPlaceOfLogin& login);
    ~StoredVillage() override;
    base::DateTime UtcNow() const override;
    void Tick() override;

private:
    const InPlaceOfLogin& m_login;
    const base::Ref<VillageSessionClient> m_session;
};
