#pragma once

#include "game/data/balance/StoreBalance.h"
#include "game/data/kinds/VillageTypes.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/boards/ZRMessageBoardPanel.h"

struct ZRItemDestroyedMessageBoardSettings final : ZRMessageBoardPanelSettings {
    CraftingResourceType ResourceType{};
    BXList<ZR_Core::MaterialDesc> Materials;
    BXList<ZR_Core::RuneDesc> Runes;
    ::ResourceType MoneyType{};
    int32_t MoneyCount = 0;
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRItemDestroyedMessageBoardSettings)
};

/// Shows the resources that the player gets back for a destroyed item or glyph, or for cancelled work.
class ZRItemDestroyedMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRItemDestroyedMessageBoard)

private:
    BXList<engine::Handle<UIRewardItem>> m_resources; // those that aren't needed are hidden
};

struct ZRKnorrExchangeMessageBoardSettings final : ZRMessageBoardPanelSettings {
    int32_t SourceAmount = 0, TargetAmount = 0;
    ZR_Core::CraftingCurrencyType SourceCurrencyType{}, TargetCurrencyType{};
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRKnorrExchangeMessageBoardSettings)
};

/// Shows what the trader takes and what the player gets for it.
class ZRKnorrExchangeMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRKnorrExchangeMessageBoard)

private:
    engine::Handle<UIRewardItem> _sourceItemDisplay, _targetItemDisplay;
};
