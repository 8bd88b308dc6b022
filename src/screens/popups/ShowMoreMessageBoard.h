#pragma once

#include "ui/boards/ZRMessageBoardPanel.h"

/// Tells what went wrong, in short. A button shows all that is known of it, and support hears of it too.
class ZRShowMoreMessageBoard final : public ZRMessageBoardPanel {
public:
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;
    void Show() override;
    void Hide() override;
    /// Answers as the first button does.
    void OnAdditionalFirstButtonClick();
    RECORD(ZRShowMoreMessageBoard)

private:
    void OnButton(MessageBoardButtonType button);
    void ShowMore();

    engine::Handle<engine::SceneObject> m_titleDummy;        // goes when the large text comes
    engine::Handle<engine::SceneObject> m_largeMessageDummy; // holds that
    TextAdapter m_largeMessageText;
    int32_t m_maxSmallMessageCharactersCount = 127;

    std::string m_fullMessage;
    Handler<MessageBoardButtonType> m_originalCallback;
};
