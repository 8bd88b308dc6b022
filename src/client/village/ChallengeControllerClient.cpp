#include "client/village/ChallengeControllerClient.h"

#include "client/village/VillageSessionClient.h"
#include "protocol/metagame/ChallengeCommands.h"

using namespace BX::Challenges::Core;

void ChallengeControllerClient::GetPlaceInSeasonLeaderboardAsync(int32_t year, ChallengeSeasonType seasonType,
                                                                 const Handler<int32_t>& callback,
                                                                 base::CancellationToken token) {
    const auto session = VillageSessionClient::Current();
    if (!session || !session->NetworkSession) return;
    using Answer = CmdGetPlaceInSeasonLeaderboardAnswerDesc;
    session->NetworkSession->DoAddHandler<Answer>(
        {},
        [callback, token](Answer& answer) {
            if (!token.IsCancellationRequested()) callback.SafeInvoke(answer.Place);
        },
        true);
    auto question = BX::Network::CmdDesc::Get<CmdGetPlaceInSeasonLeaderboardDesc>();
    question->Year = year;
    question->SeasonType = seasonType;
    session->SendToHost(std::move(question));
}
