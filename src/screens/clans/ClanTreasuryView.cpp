/*
 * Shows the treasury of a clan and its history, and lets the player split gold among the members.
 * The button opens a board that creates a row for each member and starts with the whole treasury
 * as the amount. Changes of the amount, of a share or of a toggle all lead to DistributeGold,
 * which recalculates the shares together: first in proportion to the present ones, then unit by
 * unit for what rounding left over. The rows themselves store the shares, so the result of one
 * pass is the input of the next. When the board reports back, Transaction turns the rows into a
 * request, which the treasury view sends through the clan controller.
 */
#include "screens/clans/ClanTreasuryView.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "client/clans/ClanUtils.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "engine/template/Instantiate.h"
#include "screens/shared/ListRows.h"
#include "screens/shared/VillageOverlayUpperContainer.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(GoldHistoryScrollItem, Base<ZRScrollListItem>, _text)
DESCRIBE(ClanTreasuryView, Base<ClanBaseView>, _countText, _warning, _distributeButton, _history, _prototype)
DESCRIBE(DistributeClanGoldScrollItem, Base<UIBehaviourBase>, _playerInfo, _rank, _goldCount, _enableToggle)
DESCRIBE(DistributeClanGoldMessageBoardSettings, Base<ZRMessageBoardPanelSettings>)
DESCRIBE(DistributeClanGoldMessageBoard, Base<ZRMessageBoardPanel>, _goldCount, _holder, _prototype)

// ---- Treasury

void GoldHistoryScrollItem::SetTransfer(const ClanRecords::ClanBankTransferDto& transfer) {
    // The translated text for the type takes its arguments in a fixed order: amount, sender,
    // receiver. Translations depend on that order.
    _text->SetText(StringExt::SetMessageArgs(TranslateUtils::Translate(transfer.Type), transfer.GoldAmount,
                                             transfer.From, transfer.To));
}

void ClanTreasuryView::OnInit() { OnClick(_distributeButton, Method<&ClanTreasuryView::OnDistributeClick>(this)); }

void ClanTreasuryView::Show(CurrentClanController& clan) {
    ClanBaseView::Show();
    // ShowHistory reads the clan from this member, so it is set before the handlers are bound.
    m_clan = base::Ref(&clan);
    auto& model = clan.Model();
    const auto showWarning = [&, this] { // only in small clans
        _warning->GetObject().SetActive(model.Members->Count() < MinMembersForWarning);
    };
    Bind(model, {{"TreasuryCache",
                  [&, this] { _countText->SetText(StringUtils::FormatNumberByDigitNumber(*model.TreasuryCache, 3)); }},
                 {"TreasuryLogsData", Method<&ClanTreasuryView::ShowHistory>(this)},
                 {"CanDistribute", [&, this] { _distributeButton->GetObject().SetActive(model.CanDistribute); }},
                 {"Members", showWarning}});
}

void ClanTreasuryView::ShowHistory() {
    const auto show = [this](GoldHistoryScrollItem& row, int32_t index) {
        row.SetTransfer((*m_clan->Model().TreasuryLogsData)[index]);
    };
    ShowRows<GoldHistoryScrollItem>(*_history, *_prototype, m_clan->Model().TreasuryLogsData->Count(), show);
}

void ClanTreasuryView::OnDistributeClick() {
    // Another screen, such as a battle offer, may be above this one.
    const auto* const overlay = VillageOverlayUpperContainer::Current();
    if (overlay && (overlay->CurrentPanel() || overlay->IsNextPanelLoading())) return;
    const auto distribute = [this](const DistributeClanGoldMessageBoard& board) {
        // Hiding the panel doesn't cancel the request, because the gold may have been distributed by then.
        Send(m_clan->DistributeGold(board.Transaction(), PlayerSession().CancellationTokenSource.Token()),
             /*onDone*/ nullptr, /*onClosed*/ nullptr);
    };
    Ask<DistributeClanGoldMessageBoard>(UIMessageBoardType::DistributeClanGold, {m_clan}, distribute);
}

// ---- Member's share

void DistributeClanGoldScrollItem::OnInit() {
    // The argument is ignored so that one handler fits both events. The board reads the current
    // values from the row instead.
    const auto notify = [this](auto&&) { EventOnCountChanged.SafeInvoke(*this); };
    m_subscriptions.Add(_goldCount->EventOnCountChanged, notify);
    m_subscriptions.Add(_enableToggle->EventToggle, notify);
    _playerInfo->Init();
}

void DistributeClanGoldScrollItem::SetMember(const ClanRecords::DetailedClanMemberDto& member) {
    m_accountId = member.AccountId;
    _playerInfo->SetInfo(member);
    _rank->SetText(TranslateUtils::Translate(member.Rank));
}

// ---- Distribution board

void DistributeClanGoldMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    // Without a changed row no share is kept, so all selected members are scaled to the new
    // amount.
    m_subscriptions.Add(_goldCount->EventOnCountChanged,
                        [this](int32_t count) { DistributeGold(count, /*changedRow*/ nullptr); });
}

void DistributeClanGoldMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                 const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The cast throws std::bad_cast if the settings belong to another kind of board.
    m_controller = dynamic_cast<const DistributeClanGoldMessageBoardSettings&>(settings).Controller;
    const auto& clan = m_controller->Model();
    const int32_t treasury = clan.TreasuryCache;
    // Doesn't notify, because there are no rows yet. The call at the end distributes the amount
    // once they all exist.
    _goldCount->SetCount(treasury, treasury, /*notify*/ false);
    for (const auto& member : *clan.Members) {
        engine::SceneObject& object = engine::Instantiate(*_prototype, {.Parent = _holder});
        AddBehaviours(object);
        Row& row = *object.Get<Row>();
        row.SetMember(member);
        row.EventOnCountChanged += [this](Row& changed) { DistributeGold(_goldCount->Count(), &changed); };
        _scrollItems.Add(row);
    }
    DistributeGold(treasury, /*changedRow*/ nullptr);
}

void DistributeClanGoldMessageBoard::HideFinish() {
    // Empties the list first, so that nothing that runs during the removal can reach a row through
    // it.
    for (const auto& row : std::exchange(_scrollItems, {})) {
        RemoveBehavioursImmediate(row->GetObject());
        engine::Destroy(row->GetObject());
    }
    ZRMessageBoardPanel::HideFinish();
}

namespace {
struct GoldShare {
    int32_t Gold;
    bool IsAdjustable; // false if the share must not change
};

/// Distributes `amount` in proportion to the current shares and returns the remainder.
int32_t DistributeProportionally(std::vector<GoldShare>& shares, int32_t amount) {
    const auto receivers = std::ranges::count(shares, true, &GoldShare::IsAdjustable);
    // Includes a kept share as well. That doesn't distort the result, because the weights are
    // divided by their own sum below.
    int64_t total = 0;
    for (const GoldShare& share : shares) total += share.Gold;
    const auto weight = [&](const GoldShare& share) {
        // While nobody has any gold, all receivers weigh the same: 100 among three gives 33 each
        // and leaves 1.
        return total >= 1 ? float(share.Gold) / float(total) : 1 / float(receivers);
    };
    float weights = 0;
    for (const GoldShare& share : shares)
        if (share.IsAdjustable) weights += weight(share);
    // Happens when only the kept share has gold, for example when it is lowered from 100 to 70
    // while the others have 0. Dividing by 0 would give NaN. With 1, the others get nothing here
    // and all 30 become the remainder.
    if (!(weights > 0)) weights = 1;
    // Without receivers the remainder must be 0, because the loop in DistributeRemainder ends only
    // when somebody has taken it all.
    int32_t left = receivers > 0 ? amount : 0;
    for (GoldShare& share : shares) {
        if (!share.IsAdjustable) continue;
        // The conversion cuts off fractions. The limit keeps float rounding from handing out more
        // than there is, so the remainder can't become negative.
        share.Gold = std::min(int32_t(weight(share) / weights * float(amount)), left);
        left -= share.Gold;
    }
    return left;
}

/// Gives the remainder first to members who got nothing of earlier remainders. When all got something, starts again.
void DistributeRemainder(std::vector<GoldShare>& shares, int32_t left, std::set<int32_t>& lastReceivers) {
    const auto receivers = int32_t(std::ranges::count(shares, true, &GoldShare::IsAdjustable));
    for (int32_t i = 0, skipped = 0; left > 0; i = (i + 1) % int32_t(shares.size())) {
        if (!shares[i].IsAdjustable) continue;
        if (lastReceivers.insert(i).second) {
            ++shares[i].Gold;
            --left;
        } else if (++skipped == receivers) {
            // Every receiver is in the set by now, so a new round begins.
            lastReceivers.clear();
            skipped = i = 0;                               // the loop continues with the second member
            // Subtracting 1 leaves between 1 and `receivers` units for the loop, so that the set
            // records who got the last ones. For example, 30 for two receivers and an empty set: 1
            // each, then 27 / 2 = 13 each at once, then the last 2 singly, which makes 15 each.
            const int32_t rounds = (left - 1) / receivers; // full rounds, all at once
            for (GoldShare& share : shares)
                if (share.IsAdjustable) share.Gold += rounds;
            left -= rounds * receivers;
        }
    }
}
}

// Suppose that three members have 33, 34 and 33 of 100 and the player raises the second to 50.
// That share is kept, and the other two divide the remaining 50 equally, 25 each. With a single
// selected member nothing is kept, because nobody else could take the rest.
void DistributeClanGoldMessageBoard::DistributeGold(int32_t amount, const Row* changedRow) {
    const auto enabled = std::ranges::count_if(_scrollItems, [](const auto& row) { return row->Enable(); });
    // Keep a share that the player has just chosen. A row that was only switched on still has a maximum of 0.
    const bool isShareKept = changedRow && enabled > 1 && changedRow->Enable() &&
                             changedRow->MaxGoldCount() == amount && changedRow->GoldCount() <= amount;
    // A row that is switched off counts as 0 and can't receive, so its former gold goes to the
    // others.
    std::vector<GoldShare> shares;
    for (const auto& row : _scrollItems)
        shares.push_back(
            {row->Enable() ? row->GoldCount() : 0, row->Enable() && !(isShareKept && row.Get() == changedRow)});
    const int32_t left = DistributeProportionally(shares, isShareKept ? amount - changedRow->GoldCount() : amount);
    // The set outlives this call, so repeated changes don't give the extra units to the first rows
    // each time.
    DistributeRemainder(shares, left, _lastDistributionIncrements);
    // The maximum set here is what the next call compares with its amount. A notification would
    // lead back into this method.
    for (int32_t i = 0; i < _scrollItems.Count(); ++i)
        _scrollItems[i]->SetCount(shares[i].Gold, _scrollItems[i]->Enable() ? amount : 0, /*notify*/ false);
}

// Must run before HideFinish, which clears the rows. Selected members are included even if their
// share is 0.
ClanRecords::ClanBankTransactionDto DistributeClanGoldMessageBoard::Transaction() const {
    ClanRecords::ClanBankTransactionDto transaction;
    if (const auto& player = m_controller->Model().PlayerClanData) transaction.FromId = player->AccountId;
    for (const auto& row : _scrollItems)
        if (row->Enable()) transaction.Transfers.Add(row->AccountId(), uint32_t(row->GoldCount()));
    return transaction;
}
