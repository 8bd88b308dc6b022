#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/boards/ZRMessageBoardPanel.h"

// Boards that tell something, and have little to do.

/// The servers are down. Meanwhile the player may look what others write about it.
class ZRMaintenanceMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRMaintenanceMessageBoard)

private:
    BXList<engine::Handle<engine::SceneObject>> m_socialSceneObjects;
};

struct ZRNewsMessageBoardSettings final : ZRMessageBoardPanelSettings {
    std::string BodyText, Title;
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRNewsMessageBoardSettings)
};

class ZRNewsMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRNewsMessageBoard)
};

struct ZRBuildingUnavailableMessageBoardSettings final : ZRMessageBoardPanelSettings {
    ::VillageBuildingType VillageBuildingType{};
    std::string TaskDescription;
    bool CompleteTaskToAccess = false; ///< else the building is there, and has to be upgraded
    const char* LabelBuildingTypeToMsgTranslate() const {
        return CompleteTaskToAccess ? "MessageBoard_CompleteTaskToAccessBuilding"
                                    : "MessageBoard_CompleteTaskToUpgradeBuilding";
    }
    void TakeFrom(MessageBoardArgs& arguments) override;
    RECORD(ZRBuildingUnavailableMessageBoardSettings)
};

class ZRBuildingUnavailableMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void HideFinish() override;
    RECORD(ZRBuildingUnavailableMessageBoard)

private:
    engine::Handle<engine::Image> m_spriteBuildindg;
};
