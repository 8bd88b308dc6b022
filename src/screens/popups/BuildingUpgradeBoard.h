#pragma once

#include "screens/popups/OfferBoards.h"

struct ZRUpgradeBuildingMessageBoardSettings final : ZRPaymentMessageBoardSettings {
    VillageBuildingType BuildingType{};
    int32_t NewBuildingLevel = 0;
    std::string OldBuildingImagePath, NewBuildingImagePath;
    bool IsUpgradeAvailable = false; ///< false if another building or the village needs a higher level
    void ReadArguments(MessageBoardArgs& arguments) override;
    RECORD(ZRUpgradeBuildingMessageBoardSettings)
};

/// Compares the current and the next level of a building or the ship.
class ZRUpgradeBuildingMessageBoard final : public ZRPaymentMessageBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRUpgradeBuildingMessageBoard)

private:
    engine::Handle<ZRText> m_oldBuildingLevel, m_newBuildingLevel;
    engine::Handle<engine::Image> m_oldBuildingImage, m_newBuildingImage;
};
