#pragma once

#include "screens/popups/OfferBoards.h"

struct ZRUpgradeBuildingMessageBoardSettings final : ZRPaymentMessageBoardSettings {
    VillageBuildingType BuildingType{};
    int32_t NewBuildingLevel = 0;
    std::string OldBuildingImagePath, NewBuildingImagePath;
    bool IsUpgradeAvailable = false; ///< else something else has to rise first
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRUpgradeBuildingMessageBoardSettings)
};

/// Shows a building, or the ship, as it is and as it will be.
class ZRUpgradeBuildingMessageBoard final : public ZRPaymentMessageBoard {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRUpgradeBuildingMessageBoard)

private:
    engine::Handle<ZRText> m_oldBuildingLevel, m_newBuildingLevel;
    engine::Handle<engine::Image> m_oldBuildingImage, m_newBuildingImage;
};
