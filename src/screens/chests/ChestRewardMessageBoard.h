#pragma once

#include "screens/chests/VidezevudChestScreen.h"
#include "ui/boards/ZRMessageBoardPanel.h"

struct ChestRewardMessageBoardSettings final : ZRMessageBoardPanelSettings {
    ZR_Core::VidezevudChest Chest;
    void ReadArguments(MessageBoardArgs& arguments) override { Chest = arguments.PopFirst<ZR_Core::VidezevudChest>(); }
    RECORD(ChestRewardMessageBoardSettings)
};

/// The player opens a chest, then claims its contents.
class ChestRewardMessageBoard final : public ZRMessageBoardPanel {
public:
    void OnInit() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;

    /// Called by the template's button.
    void OnOpenClick();
    RECORD(ChestRewardMessageBoard)

private:
    void SetButtonsState(bool isOpen) const;

    engine::Handle<::VidezevudChestScreen> m_videzevudChestScreen;
    engine::Handle<engine::SceneObject> _openDummy;    // the button that opens the chest
    engine::Handle<engine::SceneObject> _buttonsDummy; // shown when the chest is open
};
