#pragma once

#include "ui/boards/ZRMessageBoardPanel.h"

/// Shows a short error message, and sends it to support with all details. A button shows the details.
class ZRShowMoreMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void Hide() override;
    /// Has the same effect as the first button.
    void OnAdditionalFirstButtonClick();
    RECORD(ZRShowMoreMessageBoard)

private:
    void OnButton(MessageBoardButtonType button);
    void ShowMore();

    engine::Handle<engine::SceneObject> m_titleDummy;        // hidden while long details are shown
    engine::Handle<engine::SceneObject> m_largeMessageDummy; // shows long details; short ones replace the message
    TextAdapter m_largeMessageText;
    int32_t m_maxSmallMessageCharactersCount = 127;

    std::string m_fullMessage;
    Handler<MessageBoardButtonType> m_originalCallback;
};
