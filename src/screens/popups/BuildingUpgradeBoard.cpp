#include "screens/popups/BuildingUpgradeBoard.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "ui/touch/Locks.h"
#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageBuildingsController.h"

DESCRIBE(ZRUpgradeBuildingMessageBoardSettings, Base<ZRPaymentMessageBoardSettings>, BuildingType, NewBuildingLevel,
         OldBuildingImagePath, NewBuildingImagePath, IsUpgradeAvailable)
DESCRIBE(ZRUpgradeBuildingMessageBoard, Base<ZRPaymentMessageBoard>, m_oldBuildingLevel, m_newBuildingLevel,
         m_oldBuildingImage, m_newBuildingImage)

void ZRUpgradeBuildingMessageBoardSettings::ReadArguments(MessageBoardArgs& arguments) {
    ZRPaymentMessageBoardSettings::ReadArguments(arguments);
    BuildingType = arguments.PopFirst<VillageBuildingType>();
    const auto& village = Village();
    NewBuildingLevel = village.VillageBuildingsController->GetBuilding(BuildingType).Level() + 1;
    const auto getImagePath = [this](int32_t level) {
        return BuildingType == VillageBuildingType::Drakkar
                   ? AssetPathProvider::DrakkarIcon(level)
                   : AssetPathProvider::BuildingUpgradeIcon(BuildingType, level);
    };
    OldBuildingImagePath = getImagePath(NewBuildingLevel - 1);
    NewBuildingImagePath = getImagePath(NewBuildingLevel);
    using enum UIMessageBoardType;
    // These two types and those between them mean that another building or the village needs a higher level first.
    IsUpgradeAvailable =
        MessageType < CannotUpgradeSmithyDueToGreatHallLevel || MessageType > CannotUpgradeGreatHallDueToVillageLevel;
}

void ZRUpgradeBuildingMessageBoard::SetSettings(const MessageBoardPanelSettings& settings,
                                                const MessageBoardArgs& arguments) {
    ZRPaymentMessageBoard::SetSettings(settings, arguments);
    const auto& boardSettings = dynamic_cast<const ZRUpgradeBuildingMessageBoardSettings&>(settings);
    const auto showLevel = [](const auto& label, int32_t level) {
        label->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_level"), level));
    };
    showLevel(m_oldBuildingLevel, boardSettings.NewBuildingLevel - 1);
    showLevel(m_newBuildingLevel, boardSettings.NewBuildingLevel);
    SetSprite(m_oldBuildingImage, boardSettings.OldBuildingImagePath);
    SetSprite(m_newBuildingImage, boardSettings.NewBuildingImagePath);
    engine::SceneObject& yes = Buttons()[0]->GetObject();
    SetLocked(/*control*/ yes, /*widget*/ yes, !boardSettings.IsUpgradeAvailable);
}
