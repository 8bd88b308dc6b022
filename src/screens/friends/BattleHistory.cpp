/*
 * Fills a list with a player's battles and drives the two places that show it. The tab reads the
 * local player's battles from the session whenever it starts to appear, while the panel is given a
 * player and battles through UpdateInfo. Both hand them to LoadReplays, which sorts them, picks
 * the state to show, rebuilds the rows and starts polling their view counts.
 */
#include "screens/friends/BattleHistory.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/panels/PanelExtentions.h"

DESCRIBE(BattleHistoryBehaviour, Base<UIBehaviourBase>, _replayScrollItemTemplate, _replaysList, _states)
DESCRIBE(BattleHistoryTab, Base<UITabBehaviour>, _battleHistoryBehaviour)
DESCRIBE(BattleHistoryPanel, Base<VillagePanel>, _battleHistoryBehaviour, _playerNameText, _playerIdText,
         OPERATION(OnBackButtonClick))

void BattleHistoryBehaviour::LoadReplays(int32_t playerId, Battles battles) {
    // Battles with the same date keep the order in which they came.
    std::ranges::stable_sort(battles, std::greater(), &ReplayBehaviour::BattleResult::Date);
    _states->Show(battles.empty() ? PieceState::Empty : PieceState::Ready, StringExt::Translate("lbl_no_battles_yet"));
    // Without this, a second call would add its rows to those of the first.
    ClearReplays();
    // The counter i gives each row the next battle, so this relies on the rows being set up in
    // list order.
    _replaysList->AddItems<ReplayBehaviour>(
        *_replayScrollItemTemplate, battles.Count(),
        [=, i = 0](ReplayBehaviour& replay) mutable { replay.SetDesc(playerId, battles[i++]); });
    PanelExtentions::ProcessBackgroundTaskAsync(
        *Panel(), [this](auto token) { return ReplayBehaviour::PollViewCounts(GetObject(), std::move(token)); });
}

void BattleHistoryTab::OnInit() {
    UITabBehaviour::OnInit();
    SubscribeToPanel();
}
void BattleHistoryTab::OnAppearStart() {
    _battleHistoryBehaviour->LoadReplays(PlayerSession().AccountID, PlayerSession().ReplayDescs);
}

void BattleHistoryPanel::UpdateInfo(const ZR_Core::ExtendedPlayerInfo& player,
                                    const BattleHistoryBehaviour::Battles& battles) {
    _playerNameText->SetText(StringExt::Translate("lbl_player") + " " + player.Name);
    _playerIdText->SetText(base::Format("{0} {1}", StringExt::Translate("lbl_player_id"), player.AccountId));
    _battleHistoryBehaviour->LoadReplays(player.AccountId, battles);
    // Runs after LoadReplays, so the rows of the previous player are already gone.
    GetObject().Get<GamepadPanelBehaviour>()->SelectIn(_battleHistoryBehaviour->GetObject());
}
void BattleHistoryPanel::OnBackButtonClick() {
    const auto showChats = [](const engine::Handle<::Panel>& first) {
        if (auto* const chats = dynamic_cast<ICommunicationsPanel*>(first.Get()))
            chats->OpenChatSubpanel(ChatChannelType::Undefined); // keeps the selected channel
    };
    // Without a current container the button does nothing. If the first panel is not an
    // ICommunicationsPanel, the cast in showChats gives null and no chat subpanel is opened.
    if (auto* const screens = SubpanelsContainer::Current()) screens->BackToFirstPanel(showChats);
}
