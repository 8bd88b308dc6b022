#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "client/clans/ClanModels.h"

namespace ZR_MultiplayerCore {
struct CmdUpdateClanDesc;
}

namespace ZR_Client::Clans {

/// A clan that the player is viewing, either their own or another one.
class IShownClan : public base::Object {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;
    using Token = base::CancellationToken;

    virtual ClanBaseModel& Model() = 0;
    virtual Task<> Refresh(Token token) = 0;
    /// Loads the whole clan again, because there is no request for the members alone.
    Task<> RefreshMemberList(Token token) { return Refresh(std::move(token)); }
};

/// The player's own clan, and what the player does with it. Each screen has its own controller with its own model.
/// Requests fail with the same exceptions as those of the ClanController, and then the model doesn't change, except
/// after ChangeClan.
class CurrentClanController final : public IShownClan {
public:
    CurrentClanModel& Model() override { return m_model; }

    /// From now on, the model is updated when the village host reports changes to the clan.
    void SubscribeUpdates();
    void UnsubscribeUpdates();

    /// Only loads whether the player is in a clan.
    Task<> RefreshExist(Token token);
    Task<> Refresh(Token token) override;
    Task<> RefreshTreasury(Token token);

    Task<> AcceptRequest(int64_t joinRequestId, Token token);
    Task<> RejectRequest(int64_t joinRequestId, Token token);
    /// Returns no value if the request hasn't been answered yet.
    Task<std::optional<bool>> RequestWasAccepted(int64_t joinRequestId, Token token);

    /// Saves the model's values as those of the clan. If they aren't allowed, a message explains why. In this case, and
    /// if the request fails, the model returns to the clan's values. The request continues when the screen is hidden:
    /// the host charges the price of a new name, so the client has to charge it as well.
    Task<> ChangeClan();
    Task<> DistributeGold(ClanRecords::ClanBankTransactionDto gifts, Token token);
    Task<> LeaveFromClan(Token token);

private:
    void UpdateModel(const ClanRecords::ClanStartPageDto& page, const ClanRecords::ClanMemberDto& player,
                     const ClanRecords::ClanConfigurationData& configuration);
    bool ValidateChange() const;
    void ApplySavedValues();
    void ClearClan();
    Duskel::Async::FireAndForget OnClanUpdated(base::Ref<ZR_MultiplayerCore::CmdUpdateClanDesc> update);

    CurrentClanModel m_model;
    ClanRecords::ModifyClanRequest m_savedValues; // the values that the player can change, as saved in the clan
    base::CancellationSource m_updates;           // cancels refreshes that the host's messages have started
    Subscriptions m_subscriptions;
};

}

using ZR_Client::Clans::CurrentClanController;
using ZR_Client::Clans::IShownClan;
