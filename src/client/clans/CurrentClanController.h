#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/clans/ClanModels.h"

namespace ZR_MultiplayerCore {
struct CmdUpdateClanDesc;
}

namespace ZR_Client::Clans {

/// A clan at which the player looks, be it his own or another one.
class IShownClan : public base::Object {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;

    virtual ClanBaseModel& Model() = 0;
    virtual Task<> Refresh(Token token) = 0;
    /// Nobody tells of the members alone.
    Task<> RefreshMemberList(Token token) { return Refresh(std::move(token)); }
};

/// The player's own clan, and what he does with it. Each screen has one of these, with a model of its own. Requests
/// fail as those of the ClanController do, and the model stays as it was then.
class CurrentClanController final : public IShownClan {
public:
    CurrentClanModel& Model() override { return m_model; }

    /// From now on the model follows what the village's host tells of the clan.
    void SubscribeUpdates();
    void UnsubscribeUpdates();

    /// Only whether he is in one.
    Task<> RefreshExist(Token token);
    Task<> Refresh(Token token) override;
    Task<> RefreshTreasury(Token token);

    Task<> AcceptRequest(int64_t joinRequestId, Token token);
    Task<> RejectRequest(int64_t joinRequestId, Token token);
    /// None while nobody has answered it.
    Task<std::optional<bool>> RequestWasAccepted(int64_t joinRequestId, Token token);

    /// Makes the clan what the model says, if it may be that; or else a board tells why not, and the model goes back to
    /// what the clan has. It goes on when the screen hides: the host takes the price of a new name, and so the player
    /// has to as well.
    Task<> ChangeClan();
    Task<> DistributeGold(ClanRecords::ClanBankTransactionDto gifts, Token token);
    Task<> LeaveFromClan(Token token);

private:
    void Show(const ClanRecords::ClanStartPageDto& page, const ClanRecords::ClanMemberDto& player,
              const ClanRecords::ClanConfigurationData& configuration);
    bool MayChange() const;
    void ShowSaved();
    void ShowNoClan();
    Duskel::Async::FireAndForget OnClanUpdated(base::Ref<ZR_MultiplayerCore::CmdUpdateClanDesc> update);

    CurrentClanModel m_model;
    ClanRecords::ModifyClanRequest m_saved; // what the player can change, as the clan has it
    base::CancellationSource m_updates;     // refreshes that the host has caused
    Subscriptions m_subscriptions;
};

}

using ZR_Client::Clans::CurrentClanController;
using ZR_Client::Clans::IShownClan;
