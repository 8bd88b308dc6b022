#pragma once

#include "client/clans/CurrentClanController.h"

// What a player without a clan needs: he looks for one, looks at it, and joins it, or founds his own. Requests fail as
// those of the ClanController do, and the models stay as they were then.

namespace ZR_Client::Clans {

/// Any clan at which the player looks.
class SomeClanController final : public IShownClan {
public:
    SomeClanModel& Model() override { return m_model; }

    Task<> Refresh(int32_t clanId, Token token);
    /// The same clan again.
    Task<> Refresh(Token token) override { return Refresh(m_model.ClanId, std::move(token)); }

    Task<> JoinClan(Token token);
    /// Asks to be let in.
    Task<> SendRequest(std::string message, Token token);

private:
    SomeClanModel m_model;
};

/// One that the player founds.
class ClanCreateController final : public base::Object {
public:
    using Task = Duskel::Async::Task<>;

    ClanCreateModel& Model() { return m_model; }

    /// What it is before the player changes it.
    Task Refresh(base::CancellationToken token);
    /// Founds it, and takes the price. It goes on when the screen hides: the host takes the price too.
    Task CreateClan();

private:
    ClanCreateModel m_model;
};

class ClanSearchController final : public base::Object {
public:
    ClanSearchController();

    ClanSearchModel& Model() { return m_model; }

    /// Clans that fit the model take the place of what was found before.
    Duskel::Async::Task<> SearchClan(base::CancellationToken token);
    /// From what was found.
    void DeleteClan(int32_t clanId);

private:
    ClanSearchModel m_model;
};

}

using ZR_Client::Clans::ClanCreateController;
using ZR_Client::Clans::ClanSearchController;
using ZR_Client::Clans::SomeClanController;
