#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "base/Errors.h"
#include "game/data/metagame/ClanRecords.h"
#include "ui/context/ContextButton.h"

namespace BX::Network {
class NetworkConnection;
}
namespace ZR::MetagameService {
struct BattleResult;
}
namespace ZR_Core {
struct ExtendedPlayerInfo;
}

namespace ZR_Client::UI::ContextMenu {

// What the options below ask of the village. Each registers itself as SingletonManual of its interface; an option that
// needs one which isn't there isn't offered.

struct IClanInvites {
    template <class T> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;
    using ClanMemberDto = ZR::MetagameService::Clans::ClanMemberDto;
    using ClanStartPageDto = ZR::MetagameService::Clans::ClanStartPageDto;

    virtual ~IClanInvites() = default;
    virtual bool InClan() const = 0;
    virtual int32_t ClanID() const = 0;
    virtual int32_t MembersMaxCount() const = 0;
    virtual Task<bool> PlayerHasAccessToClans(int32_t accountId, Token token) = 0;
    /// The player himself.
    virtual Task<ClanMemberDto> GetCurrentClanMember(Token token) = 0;
    virtual Task<BXList<ClanMemberDto>> GetClanMembers(int32_t clanId, Token token) = 0;
    virtual Task<bool> AlreadyInvited(int32_t accountId, Token token) = 0;
    virtual Task<ClanStartPageDto> GetCurrentClanStartInfo(Token token) = 0;
    virtual bool HasActiveOutcomingInvite(int32_t accountId) const = 0;
    /// Tells the player when the clan refuses.
    virtual void SendInvite(int32_t accountId) = 0;
};

/// The server that the village is on.
struct IVillageHost {
    virtual ~IVillageHost() = default;
    virtual BX::Network::NetworkConnection& Connection() = 0;
};

struct IBattleHistory {
    virtual ~IBattleHistory() = default;
    /// The local player.
    virtual bool IsModerator() const = 0;
};
/// The panel BattleHistoryPanel.
struct IBattleHistoryPanel {
    virtual ~IBattleHistoryPanel() = default;
    virtual void UpdateInfo(const ZR_Core::ExtendedPlayerInfo& player,
                            const BXList<ZR::MetagameService::BattleResult>& battles) = 0;
};

struct IAdSpeedUps {
    virtual ~IAdSpeedUps() = default;
    virtual int32_t InterBattleSpeedUsCount() const = 0; ///< that are left
    virtual void LogAdBegins(bool isUpgrade) = 0;
    // The advert took a while: what it is for may have ended by now.
    virtual void HastenUpgrade(VillageBuildingType building) = 0;
    virtual void HastenForging(int32_t processId) = 0;
};

/// Options that several screens offer for a player or a building.
struct ContextButtonSettingsUtils {
    /// Adds it when the player may invite the other one to his clan. What fails on the way leaves it out.
    static Duskel::Async::Task<> TryAddInviteToClanOption(std::shared_ptr<BXList<ContextButtonSettings>> options,
                                                          int32_t accountId, base::CancellationToken token);
    /// Shows a moderator the battles of a player.
    static std::optional<ContextButtonSettings>
    TryGetBattleHistoryButtonSettings(const ZR_Core::ExtendedPlayerInfo& player);
    // An advert for so many seconds less.
    static ContextButtonSettings GetSpeedUpByAdButtonSettings(VillageBuildingType building, int32_t seconds);
    static ContextButtonSettings GetSpeedUpByAdButtonSettings(VillageBuildingType building, int32_t processId,
                                                              int32_t seconds);
};

}
