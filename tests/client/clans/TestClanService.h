#pragma once

#include "app/profile/Profile.h"
#include "async/TaskCompletionSource.h"
#include "servers/Gateway.h"
#include "servers/program/ServerContent.h"

/// The clan web service, with the clans from the content and players who use it. Unlike GameServers::Servers, it has no
/// villages, since they would share the client's balance and clock. So players pay nothing.
class TestClanService {
public:
    TestClanService() {
        const auto settings = base::Make<ServerSettings>();
        settings->ApiGatewayUrl = m_gateway.Url();
        Profile::Instance().AuthenticationSettings.ServerSettings = settings;
    }
    /// Adds a player, who becomes the caller of the client's requests. Returns their account ID.
    int32_t AddPlayer(const std::string& name) {
        const auto account = m_accounts->Register({.Name = name, .Password = "longship"}).Info;
        m_tokens[account.ID] = account.Token;
        SetCaller(account.ID);
        return account.ID;
    }
    void SetCaller(int32_t account) { Profile::Instance().AuthenticationSettings.PlayerToken = m_tokens[account]; }

    /// Lets a bot that has no clan yet join this one.
    void AddBot(int32_t clan) {
        const auto bots = m_players->Bots();
        const auto isFree = [&](const auto& bot) { return !m_clans->FindByMember(bot.AccountId); };
        m_clans->Join(std::ranges::find_if(bots, isFree)->AccountId, {.ClanId = clan});
    }
    /// Ends the season, and gives each clan the gold for its division.
    void EndSeason() {
        for (const int32_t season : {1, 2}) m_clans->BeginSeason(season); // the second ends the first
    }

    /// Starts recording the requests. The request at index `overridden` gets `answer` instead of the service's answer.
    /// Without `answer`, it has to wait until ReleaseAnswer is called.
    void RecordRequests(int32_t overridden = -1, std::optional<base::HttpResponse> answer = {}) {
        const std::scoped_lock lock(m_mutex);
        m_requests.clear();
        m_overriddenRequest = overridden;
        m_overridingAnswer = std::move(answer);
        m_release = {};
    }
    void ReleaseAnswer() { m_release.SetResult(); }
    /// Returns the requests since RecordRequests was called.
    std::vector<std::string> RecordedRequests() const {
        const std::scoped_lock lock(m_mutex);
        return m_requests;
    }

private:
    using Service = GameServers::WebService;

    /// Answers a request on the network thread.
    Duskel::Async::Task<base::HttpResponse> Answer(const base::HttpRequest& request) {
        {
            const std::scoped_lock lock(m_mutex);
            m_requests.push_back(request.Method + " " + request.Url);
            if (int32_t(m_requests.size()) == m_overriddenRequest + 1)
                return m_overridingAnswer ? *m_overridingAnswer
                                          : AnswerWhenReleased(m_release.Task(), m_service, request);
        }
        return m_service(request);
    }
    static Duskel::Async::Task<base::HttpResponse> AnswerWhenReleased(Duskel::Async::Task<> released, Service service,
                                                                      base::HttpRequest request) {
        co_await std::move(released);
        co_return co_await service(request);
    }

    mutable std::mutex m_mutex;
    std::vector<std::string> m_requests;
    int32_t m_overriddenRequest = -1;
    std::optional<base::HttpResponse> m_overridingAnswer;
    Duskel::Async::TaskCompletionSource<> m_release;
    const GameServers::ServerContent m_content{"content/server"};
    std::map<int32_t, std::string> m_tokens;
    const base::Ref<GameServers::Accounts> m_accounts = base::Make<GameServers::Accounts>(
        base::Make<GameServers::Store>(), GameServers::Accounts::Settings{.HashIterations = 1});
    const base::Ref<GameServers::Players> m_players = base::Make<GameServers::Players>(m_accounts, m_content.Bots);
    const base::Ref<GameServers::Clans> m_clans =
        base::Make<GameServers::Clans>(m_accounts->Store, m_players, m_content.ClanRules, m_content.Clans);
    const Service m_service{m_accounts,
                            {GameServers::ClanRoutes(m_clans, m_content.Countries),
                             GameServers::CountryRoutes(m_players, m_content.Countries),
                             GameServers::PlayerRoutes(m_players),
                             GameServers::RankingRoutes(base::Make<GameServers::PlayerRankings>(m_players, m_clans))}};
    const GameServers::Gateway m_gateway{{}, {{"/", [this](const auto& request) { return Answer(request); }}}};
};
