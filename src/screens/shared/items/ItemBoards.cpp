/*
 * Fills two message boards: one shows the resources returned for an item, the other both sides of
 * a currency exchange. For each, `ReadArguments` turns the untyped argument list into typed
 * settings, and `SetSettings` converts these into `RewardLook` objects for the displays. The
 * arguments are read by position, so callers must pass them in exactly the order in which they are
 * read here.
 */
#include "screens/shared/items/ItemBoards.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"

using namespace ZR_Core;

DESCRIBE(ZRItemDestroyedMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, ResourceType, Materials, Runes,
         MoneyType, MoneyCount)
DESCRIBE(ZRItemDestroyedMessageBoard, Base<ZRMessageBoardPanel>, m_resources)
DESCRIBE(ZRKnorrExchangeMessageBoardSettings, Base<ZRMessageBoardPanelSettings>, SourceAmount, TargetAmount,
         SourceCurrencyType, TargetCurrencyType)
DESCRIBE(ZRKnorrExchangeMessageBoard, Base<ZRMessageBoardPanel>, _sourceItemDisplay, _targetItemDisplay)

// ---- Returned resources

void ZRItemDestroyedMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // The type comes first because it decides which kind of list follows. Only the matching list
    // is read; an unknown type stops before the money is read.
    ResourceType = arguments.PopFirst<CraftingResourceType>();
    if (ResourceType == CraftingResourceType::Rune)
        Runes = arguments.PopFirst<BXList<RuneDesc>>();
    else if (ResourceType == CraftingResourceType::Material)
        Materials = arguments.PopFirst<BXList<MaterialDesc>>();
    else
        return BX::Core::Engine::Assert::Throw("Unknown resource type: " + base::EnumText(ResourceType));
    // The member `ResourceType` hides the enum of the same name, hence the `::`.
    MoneyType = arguments.PopFirst<::ResourceType>();
    MoneyCount = arguments.PopFirst<int32_t>();
}

void ZRItemDestroyedMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // Settings of another type make this cast throw `std::bad_cast`.
    const auto& boardSettings = dynamic_cast<const ZRItemDestroyedMessageBoardSettings&>(settings);
    std::vector<RewardLook> looks;
    for (const RuneDesc& rune : boardSettings.Runes) looks.push_back(RewardLook::Of(rune));
    for (const MaterialDesc& material : boardSettings.Materials) looks.push_back(RewardLook::Of(material));
    if (boardSettings.MoneyCount != 0)
        looks.push_back(RewardLook::Of(boardSettings.MoneyType, boardSettings.MoneyCount));
    // The slots are fixed and get reused, so those without a resource must be hidden. With two
    // runes and some money, the first three slots are filled, the money last, and the others are
    // switched off.
    for (size_t i = 0; i < m_resources.size(); ++i) {
        m_resources[i]->GetObject().SetActive(i < looks.size());
        if (i < looks.size()) m_resources[i]->Show(looks[i]);
    }
}

// ---- The trader's exchange

void ZRKnorrExchangeMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    // Each `PopFirst` moves the rest forward. Of the arguments A, 50, B, 5, the source takes A and
    // 50, after which B is at index 0 and 5 at index 1. Popping the target as well would leave the
    // texts without their values.
    SourceCurrencyType = arguments.PopFirst<CraftingCurrencyType>();
    SourceAmount = arguments.PopFirst<int32_t>();
    TargetCurrencyType = arguments.At<CraftingCurrencyType>(0); // stays in the arguments, for the texts
    TargetAmount = arguments.At<int32_t>(1);
}

void ZRKnorrExchangeMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                              const MessageBoardArgs& arguments) {
    ZRMessageBoardPanel::SetSettings(settings, arguments);
    // The base class has to run first, because the title is read back from the board and its
    // placeholders are then filled in.
    SetTitle(arguments.Fill(Title()));
    const auto& boardSettings = dynamic_cast<const ZRKnorrExchangeMessageBoardSettings&>(settings);
    _sourceItemDisplay->Show(RewardLook::Of(boardSettings.SourceCurrencyType, boardSettings.SourceAmount));
    _targetItemDisplay->Show(RewardLook::Of(boardSettings.TargetCurrencyType, boardSettings.TargetAmount));
}
