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

/// What a board says and asks. Boards of their own kind have settings of their own kind.
struct MessageBoardPanelSettings : base::Object {
    ActionNative<MessageBoardButtonType> Callback; ///< for whoever hands the settings on; boards don't look at it
    int32_t Priority = 0;
    std::string Subject; ///< one at a time is asked or told about it; empty: each is
    std::string Message;
    BXList<MessageBoardButtonSettings> ButtonsSettings; ///< the template has at least as many buttons
    Handler<> DefaultCallback;   ///< another board pushes this one out, before the player has chosen
    Handler<> PanelHideCallback; ///< the board begins to hide, for whatever reason
};

/// A button of a message board. It reports one click, unless designers allow more.
class MessageBoardButton : public UIBehaviourBase {
public:
    ActionNative<MessageBoardButtonType> EventClick;
    MessageBoardButtonType ButtonType = MessageBoardButtonType::Disabled; ///< what it reports

    void OnInit() override;
    virtual void SetSettings(const MessageBoardButtonSettings& settings, const MessageBoardArgs& arguments);
    std::string Text() const { return m_uiText ? m_uiText->Text() : m_text->Text(); }
    void SetText(std::string text);
    RECORD(MessageBoardButton)

protected:
    virtual void OnClick();

private:
    engine::Handle<SpriteText> m_text;
    engine::Handle<engine::Label> m_uiText; // in its place
    bool m_isNeedUsingButtonArgs = false;
    bool m_isRepeatable = false;
};

/// A question or notice over all screens, with a row of buttons. A MessageBoardContainer shows it.
class MessageBoardPanel : public Panel {
public:
    virtual void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments);
    /// Hears of clicks until the board hides.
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
