#include "screens/shared/replays/ReplayBehaviour.h"

#include "app/profile/Profile.h"
#include "app/texts/Numbers.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "app/utils/DateTimeExtensions.h"
#include "async/TaskFunctions.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/ChatActions.h"
#include "client/workflow/ClientWorkflow.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/replay/Replay.h"
#include "logging/AotLog.h"
#include "protocol/battle/ReplayRecorder.h"
#include "protocol/metagame/ChatCommands.h"
#include "protocol/metagame/StoredReplays.h"
#include "screens/shared/ShareReplay.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using Duskel::Async::Task;
using ZR_Client::Utils::StringUtils;

DESCRIBE(ReplayBehaviour, Base<UIBehaviourBase>, _resultText, _timeText, _infoText, _viewsText, _unavailableText,
         _resultIcons, _victoryColor, _defeatColor, _drawColor, _highlightColor, _watchButtonRoot, _shareButtonRoot)
DESCRIBE(ShareableReplayBehaviour, Base<UIBehaviourBase>, _replayBehaviour, _shareContextMenuOpener)

// ---- Content

void ReplayBehaviour::OnInit() {
    m_subscriptions.Add(_watchButtonRoot->EventClick, Method<&ReplayBehaviour::Watch>(this));
}

void ReplayBehaviour::SetDesc(int32_t playerId, const BattleResult& battle) {
    m_playerId = playerId;
    m_battle = battle;
    const Outcome outcome = GetOutcome();
    const engine::Color color = outcome == Outcome::Win    ? _victoryColor
                                : outcome == Outcome::Loss ? _defeatColor
                                                           : _drawColor;
    _resultText->SetText(StringExt::Translate("lbl_" + base::ToLower(base::EnumText(outcome))));
    _resultText->SetStyleColor(color);
    for (const auto& icon : _resultIcons) icon->Color = color;
    _timeText->SetText(DateTimeExtensions::FormatChatDateTime(battle.Date));
    _infoText->SetText(Score());
    UpdateViews(battle.Views);
    const bool canBeWatched = CanBeWatched();
    _watchButtonRoot->GetObject().SetActive(canBeWatched);
    // Moderators can share all replays, other players only those of their own battles.
    const auto isThisBattle = [&](const BattleResult& result) { return result.BattleId == battle.BattleId; };
    const bool canBeShared = PlayerSession().PlayerDesc.IsModerator || PlayerSession().ReplayDescs.Exists(isThisBattle);
    if (_shareButtonRoot) _shareButtonRoot->SetActive(canBeWatched && canBeShared);
    _unavailableText->GetObject().SetActive(!canBeWatched);
}

ReplayBehaviour::Outcome ReplayBehaviour::GetOutcome() const {
    if (m_battle.Team1Win == m_battle.Team2Win) return Outcome::Draw;
    const bool isInSecondTeam = IsInSecondTeam();
    if (!isInSecondTeam && !m_battle.Team1Accounts.Contains(m_playerId))
        AotLog::Error("Failed to determine winning side for player: {Player} Local: {Local} Result: {Result}",
                      m_playerId, PlayerSession().AccountID, base::ToJson(m_battle, base::CompactJson));
    return (isInSecondTeam ? m_battle.Team2Win : m_battle.Team1Win) ? Outcome::Win : Outcome::Loss;
}

/// Returns the arena and, for both teams, the number of burnt ships ("lbl_score") and the points ("lbl_valor"). The
/// player's own team comes first.
std::string ReplayBehaviour::Score() const {
    const auto formatScore = [this](const char* label, int32_t first, int32_t second) {
        if (IsInSecondTeam()) std::swap(first, second);
        const std::string score = Numbers::FormatGrouped(first) + "-" + Numbers::FormatGrouped(second);
        return " " + StringExt::Translate(label) + " " + StringUtils::GetRichTextColored(score, _highlightColor) + ".";
    };
    const auto& settings = ZR_Core::Managers::BalanceManager::Instance().BattleSettings[m_battle.ArenaType];
    const int32_t pointsPerShip = std::max(settings->ActionScoreValues.DrakarDestruction, 1);
    std::string score = StringExt::Translate(base::EnumText(m_battle.ArenaType)) + ".";
    if (HasAnyFlag(settings->WinCondition, ZR_Core::WinCondition::AllDrakkarsDead))
        score += formatScore("lbl_score", m_battle.Team1DrakkarScore / pointsPerShip,
                             m_battle.Team2DrakkarScore / pointsPerShip);
    return score + formatScore("lbl_valor", m_battle.Team1TotalScore, m_battle.Team2TotalScore);
}

void ReplayBehaviour::UpdateViews(int32_t count) {
    _viewsText->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_views"), std::max(count, 0)));
}

bool ReplayBehaviour::CanBeWatched() const {
    const Profile& profile = Profile::Instance();
    return m_battle.ReplaysVersion == ZR_Core::ReplayVersion && m_battle.CmdVersion == BX::Network::CmdDesc::Version &&
           m_battle.AccountExtra.CompatiableWith(profile.MiscSettings.AccountExtra) &&
           m_battle.BalanceVersion == profile.AuthenticationSettings.UpdateVersion;
}

// ---- Watching

static base::Ptr<ZR_Client::IClientWorkflow> Workflow() {
    return BX::Core::SingletonManual<ZR_Client::IClientWorkflow>::Instance();
}

void ReplayBehaviour::Watch() {
    if (Workflow() && !Workflow()->CanStartBattle()) return;
    PanelExtentions::ProcessTaskAsync(*Panel(), [this](auto token) { return WatchAsync(std::move(token)); });
}

Task<> ReplayBehaviour::WatchAsync(base::CancellationToken token) {
    const int32_t battleId = m_battle.BattleId, playerId = m_playerId;
    const engine::Handle<::Panel> screen = Panel();
    auto request = CmdDesc::Get<CmdGetReplayRequestDesc>();
    request->BattleID = battleId;
    const auto answer = co_await PlayerSession().RequestAsync(std::move(request), token);
    token.ThrowIfCancellationRequested();
    if (answer->ResponseCode == CmdGetReplayResponseCode::Success) {
        // If the replay is damaged, the player stays on this screen.
        try {
            auto replay = ReplayUtils::DeserializeReplay(answer->ReplayData);
            auto& workflow = dynamic_cast<ZR_Client::ClientWorkflow&>(*Workflow());
            if (!workflow.CanStartBattle()) co_return; // the player's group may have started a search
            screen->Hide();
            workflow.LoadReplayBattle(battleId, std::move(replay), playerId);
            co_return;
        } catch (const base::Exception&) {
            AotLog::Error(std::current_exception(), "The replay of battle {Battle} is damaged.", battleId);
        }
    }
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::InvalidReplay);
}

Task<> ReplayBehaviour::PollViewCounts(engine::Handle<engine::SceneObject> root, base::CancellationToken token) {
    constexpr base::TimeSpan Pause = std::chrono::seconds(5);
    for (;; co_await Duskel::Async::Delay(Pause, token)) {
        if (!root || token.IsCancellationRequested()) co_return;
        auto request = CmdDesc::Get<CmdGetReplayViewsRequestDesc>();
        for (const auto& replay : root->GetAllInChildren<ReplayBehaviour>(engine::Inactive::Included))
            request->BattleIDs.Add(replay->m_battle.BattleId);
        if (request->BattleIDs.empty()) continue;
        const auto answer = co_await PlayerSession().RequestAsync(std::move(request), token);
        if (!root || token.IsCancellationRequested()) co_return;
        for (const auto& replay : root->GetAllInChildren<ReplayBehaviour>(engine::Inactive::Included))
            for (const auto& views : answer->Views)
                if (views.BattleID == replay->m_battle.BattleId) replay->UpdateViews(views.Views);
    }
}

// ---- Sharing

void ShareableReplayBehaviour::OnInit() {
    if (Control())
        m_subscriptions.Add(Control()->EventClick, Method<&ShareableReplayBehaviour::ShowShareContextMenu>(this));
}

/// Lets the player add a message.
static void WriteAndSend(std::function<void(std::string)> send) {
    const auto settings = base::Make<ShareReplayMessageBoardSettings>();
    settings->ShareMessage = StringExt::Translate("lbl_view_this_battle");
    const auto share = [=] {
        UIMessageBoard::Instance().HidePanel();
        send(settings->ShareMessage);
    };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ShareReplay,
                                           {.FirstButtonCallback = share, .Args = {settings}});
}

void ShareableReplayBehaviour::ShowShareContextMenu() {
    const int32_t battleId = _replayBehaviour->Desc().BattleId;
    const auto shareWithRegion = [battleId](std::string text) {
        (void)PlayerActions::SharedReplay(std::move(text), battleId);
    };
    const auto shareWithGroup = [battleId](std::string text) {
        PlayerActions::ShareReplayWithGroup(std::move(text), battleId);
    };
    _shareContextMenuOpener->CreateContextMenu({{.Name = StringExt::Translate("lbl_share_to_general_chat"),
                                                 .Callback = [=] { WriteAndSend(shareWithRegion); },
                                                 .UnlockTimeGetter = [] { return Village().ReplayRegionChatTimeout; }},
                                                {.Name = StringExt::Translate("lbl_share_to_group_chat"),
                                                 .Callback = [=] { WriteAndSend(shareWithGroup); },
                                                 .Locker = [] { return !Village().IsInBattleGroup(); }}});
}
