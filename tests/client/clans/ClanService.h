#pragma once

#include "app/profile/Profile.h"
#include "async/TaskCompletionSource.h"
#include "standin/Gateway.h"
#include "standin/program/ServerContent.h"

/// The clan web service, with the clans from the content and players who use it. It has no villages, so players pay
/// nothing: a full StandIn::Servers would use the client's balance and clock.
class ClanService {
public:
    ClanService() {
        const auto settings = base::Make<ServerSettings>();
        settings->ApiGatewayUrl = m_gateway.Url();
        Profile::Instance().AuthenticationSettings.ServerSettings = settings;
    }
    /// Adds a player, who becomes the caller of the client's requests. Returns their account ID.
    int32_t ComeAs(const std::string& name) {
        const auto account = m_accounts->Register({.Name = name, .Password = "longship"}).Info;
        m_tokens[account.ID] = account.Token;
        AskAs(account.ID);
        return account.ID;
    }
    void AskAs(int32_t account) { Profile::Instance().AuthenticationSettings.PlayerToken = m_tokens[account]; }

    /// Each clan gets the gold for its division.
    void EndSeason() {
        for (const int32_t season : {1, 2}) m_clans->BeginSeason(season);
    }

    /// Starts recording the requests. Request number `misheard` gets `answer` instead of its own, or none until Hurry
    /// is called.
    void Listen(int32_t misheard = -1, std::optional<base::HttpResponse> answer = {}) {
        const std::scoped_lock lock(m_mutex);
        m_asked.clear();
        m_misheard = misheard;
        m_answer = std::move(answer);
        m_hurry = {};
    }
    void Hurry() { m_hurry.SetResult(); }
    /// The requests since Listen was called.
    std::vector<std::string> Asked() const {
        const std::scoped_lock lock(m_mutex);
        return m_asked;
    }

private:
    using Service = StandIn::WebService;

    /// Answers a request on the network thread.
    Duskel::Async::Task<base::HttpResponse> Answer(const base::HttpRequest& request) {
        {
            const std::scoped_lock lock(m_mutex);
            m_asked.push_back(request.Method + " " + request.Url);
            if (int32_t(m_asked.size()) == m_misheard + 1)
                return m_answer ? *m_answer : Later(m_hurry.Task(), m_service, request);
        }
        return m_service(request);
    }
    static Duskel::Async::Task<base::HttpResponse> Later(Duskel::Async::Task<> hurry, Service service,
                                                         base::HttpRequest request) {
        co_await std::move(hurry);
        co_return co_await service(request);
    }

    mutable std::mutex m_mutex;
    std::vector<std::string> m_asked;
    int32_t m_misheard = -1;
    std::optional<base::HttpResponse> m_answer;
    Duskel::Async::TaskCompletionSource<> m_hurry;
    const StandIn::ServerContent m_content{"content/server"};
    std::map<int32_t, std::string> m_tokens;
    const base::Ref<StandIn::Accounts> m_accounts =
        base::Make<StandIn::Accounts>(base::Make<StandIn::Store>(), StandIn::Accounts::Settings{.HashIterations = 1});
    const base::Ref<StandIn::Players> m_players = base::Make<StandIn::Players>(m_accounts, m_content.Bots);
    const base::Ref<StandIn::Clans> m_clans =
        base::Make<StandIn::Clans>(m_accounts->Store, m_players, m_content.ClanRules, m_content.Clans);
    const Service m_service{m_accounts,
                            {StandIn::ClanRows(m_clans, m_content.Countries),
                             StandIn::CountryRows(m_players, m_content.Countries), StandIn::PlayerRows(m_players),
                             StandIn::RatingRows(base::Make<StandIn::Ratings>(m_players, m_clans))}};
    const StandIn::Gateway m_gateway{{}, {{"/", [this](const auto& request) { return Answer(request); }}}};
};
