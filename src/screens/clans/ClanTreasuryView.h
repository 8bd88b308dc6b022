#pragma once

#include "client/clans/CurrentClanController.h"
#include "screens/clans/ClanBaseView.h"
#include "screens/shared/CountBehaviours.h"
#include "screens/shared/players/PlayerCard.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/toggles/UIToggleBehaviour.h"

/// An entry in the treasury's history: gold that was received or distributed.
class GoldHistoryScrollItem final : public ZRScrollListItem {
public:
    void SetTransfer(const ClanRecords::ClanBankTransferDto& transfer);
    RECORD(GoldHistoryScrollItem)

private:
    engine::Handle<ZRText> _text;
};

/// The treasury of the player's clan.
class ClanTreasuryView final : public ClanBaseView {
public:
    static constexpr int32_t MinMembersForWarning = 10; ///< smaller clans see a hint: more members bring more gold

    void OnInit() override;
    void Show(CurrentClanController& clan);
    RECORD(ClanTreasuryView)

private:
    void ShowHistory();
    void OnDistributeClick();

    engine::Handle<ZRText> _countText, _warning;
    ButtonHandle _distributeButton;
    engine::Handle<ZRScrollList> _history;
    base::Ref<engine::SceneObject> _prototype;

    base::Ref<CurrentClanController> m_clan;
};

/// A member who may receive a share of the gold.
class DistributeClanGoldScrollItem final : public UIBehaviourBase {
public:
    ActionNative<DistributeClanGoldScrollItem&> EventOnCountChanged; ///< the player has changed the share or the toggle

    void OnInit() override;
    void OnDeInit() override { _playerInfo->DeInit(); }
    void SetMember(const ClanRecords::DetailedClanMemberDto& member);
    int32_t AccountId() const noexcept { return m_accountId; }

    bool Enable() const { return _enableToggle->Toggled(); }
    int32_t GoldCount() const { return _goldCount->Count(); }
    int32_t MaxGoldCount() const { return _goldCount->MaxCount(); }
    void SetCount(int32_t count, int32_t maxCount, bool notify) { _goldCount->SetCount(count, maxCount, notify); }
    RECORD(DistributeClanGoldScrollItem)

private:
    engine::Handle<ZR_Client::UI::Village::UIPlayerInfo> _playerInfo;
    engine::Handle<ZRText> _rank;
    engine::Handle<ChangeableCountBehaviour> _goldCount;
    engine::Handle<UIToggleBehaviour> _enableToggle;

    int32_t m_accountId = 0;
};

struct DistributeClanGoldMessageBoardSettings final : ZRMessageBoardPanelSettings {
    base::Ref<CurrentClanController> Controller;
    void ReadArguments(MessageBoardArgs& arguments) override {
        Controller = arguments.PopFirst<base::Ref<CurrentClanController>>();
    }
    RECORD(DistributeClanGoldMessageBoardSettings)
};

/// Distributes gold among the clan members. The shares of the selected members add up to the chosen amount.
class DistributeClanGoldMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void HideFinish() override;
    /// The distribution that the player has chosen.
    ClanRecords::ClanBankTransactionDto Transaction() const;
    RECORD(DistributeClanGoldMessageBoard)

private:
    using Row = DistributeClanGoldScrollItem;
    /// `changedRow` is the row that the player has just changed, or null. Its share stays the same if possible.
    void DistributeGold(int32_t amount, const Row* changedRow);

    engine::Handle<ChangeableCountBehaviour> _goldCount;
    engine::Handle<engine::SceneObject> _holder;
    base::Ref<engine::SceneObject> _prototype;

    std::set<int32_t> _lastDistributionIncrements; // indices of rows that have received gold left over by rounding
    BXList<engine::Handle<Row>> _scrollItems;
    base::Ref<CurrentClanController> m_controller;
};
