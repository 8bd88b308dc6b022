/*
 * Keeps the client's copy of the season up to date. One answer from the host covers the season,
 * battle pass and league; Refresh hands the parts on and then waits for the season's end, when Get
 * asks again and the cycle repeats. The two parts are initialised after the base class and shut
 * down before it.
 */
#include "client/village/SeasonControllerClient.h"

#include "app/profile/Profile.h"
#include "app/web/RequestFailure.h"
#include "village/session/GameTime.h"

using namespace ZR_MultiplayerCore;
using BX::Network::CmdDesc;
using Duskel::Async::FireAndForget;
using Duskel::Async::Task;

SeasonControllerClient::SeasonControllerClient() : LeaderboardController(base::Make<LeaderboardControllerClient>()) {
    BattlePassController = base::Make<BattlePassControllerClient>();
    LeagueController = base::Make<LeagueControllerClient>();
}

void SeasonControllerClient::Init(VillageSessionBase& session, const BattlePassDesc& battlePassDesc,
                                  const LeagueDesc& leagueDesc, const SeasonDesc& seasonDesc) {
    SeasonControllerBase::Init(session, battlePassDesc, leagueDesc, seasonDesc);
    BattlePass().Init(Session());
    League().Init(Session());
}
void SeasonControllerClient::DeInit() {
    m_token.Dispose();
    League().DeInit();
    BattlePass().DeInit();
    SeasonControllerBase::DeInit();
}

base::TimeSpan SeasonControllerClient::TimeToSeasonEnd() const { return FinishSeasonTime - GameTime(); }

Task<> SeasonControllerClient::Get(Token token) {
    const auto answer = co_await Session().RequestAsync(CmdDesc::Get<CmdGetSeasonDesc>(), std::move(token));
    // The controller may have been shut down while the request was running; then the answer is
    // dropped.
    if (m_session) Refresh(*answer);
}

void SeasonControllerClient::Refresh(const CmdGetSeasonAnswerDesc& answer) {
    SetSeasonNumber(answer.SeasonNumber);
    FinishSeasonTime = answer.FinishSeasonTime;
    NewSeasonViewed = answer.NewSeasonViewed;
    PreviousSeasonPlace = answer.PreviousSeasonPlace;
    BattlePass().Refresh(answer.BattlePassCommandDesc);
    League().Refresh(answer.LeagueCommandDesc);

    auto& settings = Profile::Instance().MiscSettings;
    // Stores the new number and compares the old one. If 4 was stored and season 5 arrives, the
    // viewed level goes back to 0; the next refresh compares 5 with 5 and keeps it.
    if (std::exchange(settings.BattlePassLastViewedSeason, SeasonNumber()) != SeasonNumber())
        settings.BattlePassLastViewedAvailableLevel = 0;

    m_token.RefreshToken();
    // The wait and the request that follows it share this token, which ties both to `m_token`.
    const Token token = m_token.Token();
    WaiterBehaviour::BeginWait(FinishSeasonTime, token, [this, token] { return Get(token); });
}

FireAndForget SeasonControllerClient::ViewNewSeason(Token token) {
    // Set before the request and kept if that fails. Request failures are ignored here, but other
    // exceptions are passed on.
    NewSeasonViewed = true;
    try {
        co_await Session().RequestAsync(CmdDesc::Get<CmdViewNewSeasonDesc>(), std::move(token));
    } catch (...) {
        if (!ZR_Client::IsRequestFailure(std::current_exception())) throw;
    }
}
