#pragma once

#include "ui/boards/MessageBoardArgs.h"
#include "ui/panels/Panel.h"
#include "ui/texts/TextAdapter.h"

namespace BX::Core::Engine::UILegacy {

ENUM(MessageBoardButtonType, int32_t, Disabled = -2, Cancel, No, Yes)

struct MessageBoardButtonSettings {
    std::string Text;
    MessageBoardButtonType ButtonType = MessageBoardButtonType::Disabled;
};

/// The contents of a message board. Special boards have derived settings.
struct MessageBoardPanelSettings : base::Object {
    ActionNative<MessageBoardButtonType> Callback; ///< nothing uses this at the moment
    int32_t Priority = 0;
    std::string Subject; ///< only one board per subject is shown; empty: no limit
    std::string Message;
    BXList<MessageBoardButtonSettings> ButtonsSettings; ///< at most as many as the template has buttons
    Handler<> DefaultCallback;   ///< called if another board replaces this one before the player has answered
    Handler<> PanelHideCallback; ///< called when the board starts to hide, for any reason
};

/// A button of a message board. It reports only one click unless it is set to be repeatable.
class MessageBoardButton : public UIBehaviourBase {
public:
    ActionNative<MessageBoardButtonType> EventClick;
    MessageBoardButtonType ButtonType = MessageBoardButtonType::Disabled; ///< the reported answer

    void OnInit() override;
    virtual void SetSettings(const MessageBoardButtonSettings& settings, const MessageBoardArgs& arguments);
    std::string Text() const { return m_uiText ? m_uiText->Text() : m_text->Text(); }
    void SetText(std::string text);
    RECORD(MessageBoardButton)

protected:
    virtual void OnClick();

private:
    engine::Handle<SpriteText> m_text;
    engine::Handle<engine::Label> m_uiText; // used instead if set
    bool m_isNeedUsingButtonArgs = false;   // the text has placeholders for arguments
    bool m_isRepeatable = false;
};

/// A question or message on top of all screens, with a row of buttons. Shown by a MessageBoardContainer.
class MessageBoardPanel : public Panel {
public:
    virtual void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments);
    /// Sets the function that clicks call until the board hides.
    void SetCallback(Handler<MessageBoardButtonType> callback);
    const Handler<MessageBoardButtonType>& Callback() const noexcept { return m_callback; }
    std::string Message() const { return m_message.Text(); }
    void SetMessage(std::string message);
    const BXList<engine::Handle<MessageBoardButton>>& Buttons() const noexcept { return m_buttons; }
    int32_t Priority() const noexcept { return m_priority; }
    void Hide() override;
    RECORD(MessageBoardPanel)

private:
    BXList<engine::Handle<MessageBoardButton>> m_buttons;
    TextAdapter m_message;
    Handler<MessageBoardButtonType> m_callback;
    int32_t m_priority = 0;
};

}

using BX::Core::Engine::UILegacy::MessageBoardButton;
using BX::Core::Engine::UILegacy::MessageBoardButtonSettings;
using BX::Core::Engine::UILegacy::MessageBoardButtonType;
using BX::Core::Engine::UILegacy::MessageBoardPanel;
using BX::Core::Engine::UILegacy::MessageBoardPanelSettings;
