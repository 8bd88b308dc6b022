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

// ---- The treasury

void GoldHistoryScrollItem::SetTransfer(const ClanRecords::ClanBankTransferDto& transfer) {
    _text->SetText(StringExt::SetMessageArgs(TranslateUtils::Translate(transfer.Type), transfer.GoldAmount,
                                             transfer.From, transfer.To));
}

void ClanTreasuryView::OnInit() { OnClick(_distributeButton, Method<&ClanTreasuryView::OnDistributeClick>(this)); }

void ClanTreasuryView::Show(CurrentClanController& clan) {
    ClanBaseView::Show();
    m_clan = base::Ref(&clan);
    auto& model = clan.Model();
    const auto showWarning = [&, this] {
        _warning->GetObject().SetActive(model.Members->Count() < MinMembersForWarning);
    };
    Follow(model,
           {{"TreasuryCache",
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
    const auto* const overlay = VillageOverlayUpperContainer::Current();
    if (overlay && (overlay->CurrentPanel() || overlay->IsNextPanelLoading())) return;
    const auto distribute = [this](const DistributeClanGoldMessageBoard& board) {
        // It goes on when the screen hides: the gold has gone then.
        Send(m_clan->DistributeGold(board.Transaction(), PlayersSession().CancellationTokenSource.Token()), nullptr,
             nullptr);
    };
    Ask<DistributeClanGoldMessageBoard>(UIMessageBoardType::DistributeClanGold, {m_clan}, distribute);
}

// ---- A member's share

void DistributeClanGoldScrollItem::OnInit() {
    const auto tell = [this](auto&&) { EventOnCountChanged.SafeInvoke(*this); };
    m_subscriptions.Add(_goldCount->EventOnCountChanged, tell);
    m_subscriptions.Add(_enableToggle->EventToggle, tell);
    _playerInfo->Init();
}

void DistributeClanGoldScrollItem::SetMember(const ClanRecords::DetailedClanMemberDto& member) {
    m_accountId = member.AccountId;
    _playerInfo->SetInfo(member);
    _rank->SetText(TranslateUtils::Translate(member.Rank));
}

// ---- The board

void DistributeClanGoldMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    m_subscriptions.Add(_goldCount->EventOnCountChanged, [this](int32_t count) { DistributeGold(count, nullptr); });
}

void DistributeClanGoldMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                 const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    m_controller = dynamic_cast<const DistributeClanGoldMessageBoardSettings&>(settings).Controller;
    const auto& clan = m_controller->Model();
    const int32_t treasury = clan.TreasuryCache;
    _goldCount->SetCount(treasury, treasury, false);
    for (const auto& member : *clan.Members) {
        engine::SceneObject& object = engine::Instantiate(*_prototype, {.Parent = _holder});
        AddBehaviours(object);
        Row& row = *object.Get<Row>();
        row.SetMember(member);
        row.EventOnCountChanged += [this](Row& changed) { DistributeGold(_goldCount->Count(), &changed); };
        _scrollItems.Add(row);
    }
    DistributeGold(treasury, nullptr);
}

void DistributeClanGoldMessageBoard::HideFinish() {
    for (const auto& row : std::exchange(_scrollItems, {})) {
        RemoveBehavioursImmediate(row->GetObject());
        engine::Destroy(row->GetObject());
    }
    ZRMessageBoardPanel::HideFinish();
}

void DistributeClanGoldMessageBoard::DistributeGold(int32_t amount, const Row* held) {
    const int32_t count = _scrollItems.Count();
    std::vector<int32_t> shares(count);
    int32_t receivers = 0;
    int64_t sum = 0;
    for (int32_t i = 0; i < count; ++i) {
        if (!_scrollItems[i]->Enable()) continue;
        shares[i] = _scrollItems[i]->GoldCount();
        sum += shares[i];
        ++receivers;
    }
    const bool isHeld =
        held && receivers > 1 && held->Enable() && held->MaxGoldCount() == amount && held->GoldCount() <= amount;
    const int32_t rest = isHeld ? amount - held->GoldCount() : amount;
    if (isHeld) --receivers;
    const auto receives = [&](int32_t i) {
        return _scrollItems[i]->Enable() && !(isHeld && _scrollItems[i].Get() == held);
    };

    // Each gets as much of it as he had of the whole before.
    const auto weight = [&](int32_t i) { return sum >= 1 ? float(shares[i]) / float(sum) : 1 / float(receivers); };
    float weights = 0;
    for (int32_t i = 0; i < count; ++i)
        if (receives(i)) weights += weight(i);
    if (!(weights > 0)) weights = 1;
    int32_t left = receivers > 0 ? rest : 0;
    for (int32_t i = 0; i < count; ++i) {
        if (!receives(i)) continue;
        shares[i] = std::min(int32_t(weight(i) / weights * float(rest)), left);
        left -= shares[i];
    }

    // What is left over goes to those first who got nothing of it last time.
    for (int32_t i = 0, passed = 0; left > 0; i = (i + 1) % count) {
        if (!receives(i)) continue;
        if (_lastDistributionIncrements.insert(i).second) {
            ++shares[i];
            --left;
        } else if (++passed == receivers) {
            _lastDistributionIncrements.clear();
            passed = i = 0;
            const int32_t rounds = (left - 1) / receivers; // whole ones, at once
            for (int32_t each = 0; each < count; ++each)
                if (receives(each)) shares[each] += rounds;
            left -= rounds * receivers;
        }
    }
    for (int32_t i = 0; i < count; ++i)
        _scrollItems[i]->SetCount(shares[i], _scrollItems[i]->Enable() ? amount : 0, false);
}

ClanRecords::ClanBankTransactionDto DistributeClanGoldMessageBoard::Transaction() const {
    ClanRecords::ClanBankTransactionDto transaction;
    if (const auto& player = m_controller->Model().PlayerClanData) transaction.FromId = player->AccountId;
    for (const auto& row : _scrollItems)
        if (row->Enable()) transaction.Transfers.Add(row->AccountId(), uint32_t(row->GoldCount()));
    return transaction;
}
