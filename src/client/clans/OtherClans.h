#pragma once

#include "client/clans/CurrentClanController.h"

// All players can search for clans and view them. Players without a clan can also join one, or create their own.
// Requests fail with the same exceptions as those of the ClanController, and then the models don't change.

namespace ZR_Client::Clans {

/// Any clan that the player is viewing.
class SomeClanController final : public IShownClan {
public:
    SomeClanModel& Model() override { return m_model; }

    Task<> Refresh(int32_t clanId, Token token);
    /// Loads the same clan again.
    Task<> Refresh(Token token) override { return Refresh(m_model.ClanId, std::move(token)); }

    Task<> JoinClan(Token token);
    /// Asks the clan to admit the player.
    Task<> SendRequest(std::string message, Token token);

private:
    SomeClanModel m_model;
};

/// A clan that the player creates.
class ClanCreateController final : public base::Object {
public:
    using Task = Duskel::Async::Task<>;

    ClanCreateModel& Model() { return m_model; }

    /// Sets the initial values.
    Task Refresh(base::CancellationToken token);
    /// Creates the clan and charges its price. The request continues when the screen is hidden: the host charges
    /// the price, so the client has to charge it as well.
    Task CreateClan();

private:
    ClanCreateModel m_model;
};

class ClanSearchController final : public base::Object {
public:
    ClanSearchController();

    ClanSearchModel& Model() { return m_model; }

    /// Replaces the previous results with the clans that match the model.
    Duskel::Async::Task<> SearchClan(base::CancellationToken token);
    /// Removes the clan from the results.
    void DeleteClan(int32_t clanId);

private:
    ClanSearchModel m_model;
};

}

using ZR_Client::Clans::ClanCreateController;
using ZR_Client::Clans::ClanSearchController;
using ZR_Client::Clans::SomeClanController;
