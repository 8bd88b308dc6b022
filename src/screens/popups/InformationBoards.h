#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/boards/ZRMessageBoardPanel.h"

// Boards that mainly show information.

/// Shown while the servers are down. Links to pages where players can find out more.
class ZRMaintenanceMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    RECORD(ZRMaintenanceMessageBoard)

private:
    BXList<engine::Handle<engine::SceneObject>> m_socialSceneObjects;
};

struct ZRNewsMessageBoardSettings final : ZRMessageBoardPanelSettings {
    std::string BodyText, Title;
    void ReadArguments(MessageBoardArgs& arguments) override;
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
    bool CompleteTaskToAccess = false; ///< if false, the building exists but has to be upgraded
    /// The key of the message's text.
    const char* LabelBuildingTypeToMsgTranslate() const {
        return CompleteTaskToAccess ? "MessageBoard_CompleteTaskToAccessBuilding"
                                    : "MessageBoard_CompleteTaskToUpgradeBuilding";
    }
    void ReadArguments(MessageBoardArgs& arguments) override;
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
