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

/// The village from content/server/village/. It replaces the login, so that the game needs no servers.
class StoredVillage final : public base::Object, public ITimeController, public BX::Core::ITickable {
public:
    /// While this object exists, programs start with the stored village.
    struct LoginBypass {
        LoginBypass();
        ~LoginBypass();
        void GoToBattle(ZR_Client::ClientWorkflow& workflow) const;

        /// If true, the player starts in a battle, and goes from the village into the next one. Otherwise, the player
        /// stays in the village.
        bool StartsBattles = true;
        ArenaType Arena = ArenaType::Breendalen; ///< the arena of these battles
        ::BattleMode BattleMode = ::BattleMode::Training;
        bool ShowsIntro = false; ///< whether the village's intro is shown
        /// Changes the village before the player enters it.
        std::function<void(VillageSessionDesc&)> ChangeVillage = [](VillageSessionDesc&) {};
    };

    /// Sets the level of all buildings.
    static void SetLevels(VillageDesc& village, int32_t level);
    /// Puts a new hero of this type on board, without any others.
    static void PutOnlyHeroAboard(VillageSessionDesc& village, CharacterType type);

    explicit StoredVillage(const LoginBypass& login);
    ~StoredVillage() override;
    base::DateTime UtcNow() const override;
    void Tick() override;

private:
    const LoginBypass& m_login;
    const base::Ref<VillageSessionClient> m_session;
};
