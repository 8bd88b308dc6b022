/*
 * Fills a message board and passes the player's answer to whoever asked. SetSettings prepares the
 * buttons and texts, after which SetCallback connects one handler to all buttons. A click reports
 * the type of its button through that handler, and Hide disconnects it. The same panel can show
 * many messages in turn, so each step has to undo what the previous message left behind.
 */
#include "ui/boards/MessageBoardPanel.h"

#include "base/Describe.h"
#include "ui/touch/Control.h"

namespace BX::Core::Engine::UILegacy {

DESCRIBE(MessageBoardButton, Base<UIBehaviourBase>, m_text, m_uiText, m_isNeedUsingButtonArgs, m_isRepeatable)
DESCRIBE(MessageBoardPanel, Base<Panel>, m_buttons, m_message)

void MessageBoardButton::OnInit() {
    ButtonType = MessageBoardButtonType::Disabled;
    m_subscriptions.Add(Control()->EventClick, Method<&MessageBoardButton::OnClick>(this));
}

void MessageBoardButton::SetText(std::string text) {
    m_uiText ? m_uiText->SetText(std::move(text)) : m_text->SetText(std::move(text));
}

void MessageBoardButton::SetSettings(const MessageBoardButtonSettings& settings, const MessageBoardArgs& arguments) {
    // Without the flag, a placeholder such as {0} stays in the text as it is.
    SetText(m_isNeedUsingButtonArgs ? arguments.Fill(settings.Text) : settings.Text);
    ButtonType = settings.ButtonType;
}

/// Removes the handlers first, because one of them may show the board again with new ones.
void MessageBoardButton::OnClick() {
    if (m_isRepeatable) return EventClick.SafeInvoke(ButtonType);
    const auto handlers = std::move(EventClick);
    handlers.SafeInvoke(ButtonType);
}

void MessageBoardPanel::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    // Disconnects the previous message's callback, so it can't receive answers to this one.
    SetCallback(nullptr);
    for (int32_t i = 0; i < settings.ButtonsSettings.Count(); ++i) {
        m_buttons[i]->GetObject().SetActive(true);
        m_buttons[i]->SetSettings(settings.ButtonsSettings[i], arguments);
    }
    // With three buttons and settings for two, buttons 0 and 1 are active and button 2 is hidden.
    for (int32_t i = settings.ButtonsSettings.Count(); i < m_buttons.Count(); ++i)
        m_buttons[i]->GetObject().SetActive(false);
    SetMessage(arguments.Fill(settings.Message));
    m_priority = settings.Priority;
}

void MessageBoardPanel::SetCallback(Handler<MessageBoardButtonType> callback) {
    for (const auto& button : m_buttons) {
        // Removing the old handler first keeps one callback per button. m_callback may change only
        // after the loop, since every button needs the old value.
        button->EventClick -= m_callback;
        button->EventClick += callback;
    }
    m_callback = std::move(callback);
}

void MessageBoardPanel::SetMessage(std::string message) {
    if (m_message.HasComponent()) m_message.SetText(std::move(message));
}

void MessageBoardPanel::Hide() {
    // Clicks while the board is hiding no longer reach the callback.
    SetCallback(nullptr);
    Panel::Hide();
}

}
