/*
 * Runs an error board in two steps. SetSettings stores the details, Show reports them and puts
 * OnButton between the buttons and the caller's callback, and Hide gives the board its own
 * callback back. While the board is shown, No expands the details in place through ShowMore, and
 * Yes reaches the caller. SetSettings has to come before Show, which reads the stored details.
 */
#include "screens/popups/ShowMoreMessageBoard.h"

#include "app/utils/Assert.h"
#include "app/web/IErrorReports.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "core/utils/Singleton.h"
#include "engine/text/MarkedText.h"

DESCRIBE(ZRShowMoreMessageBoard, Base<ZRMessageBoardPanel>, m_titleDummy, m_largeMessageDummy, m_largeMessageText,
         m_maxSmallMessageCharactersCount, OPERATION(OnAdditionalFirstButtonClick))

/// The only argument is the detailed text, not a format argument. It may be missing after a lost connection.
void ZRShowMoreMessageBoard::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    m_fullMessage = arguments.Count() > 0 ? arguments.At<std::string>(0) : "";
    ZRMessageBoardPanel::SetSettings(settings, {});
}

void ZRShowMoreMessageBoard::Show() {
    Buttons()[1]->GetObject().SetActive(!m_fullMessage.empty()); // the button that shows the details
    Buttons()[2]->GetObject().SetActive(false); // "Report a problem": not needed, since a report is always sent
    m_titleDummy->SetActive(true);
    m_largeMessageDummy->SetActive(false);
    if (const auto reports = BX::Core::SingletonManual<IErrorReports>::Instance())
        reports->SendErrorData(base::EnumText(MessageType()), Message(), m_fullMessage);
    m_originalCallback = Callback();
    SetCallback(Method<&ZRShowMoreMessageBoard::OnButton>(this));
    ZRMessageBoardPanel::Show();
}

void ZRShowMoreMessageBoard::Hide() {
    // If OnButton stayed set, the next Show could save it as the original callback, and Yes would
    // then call itself without end.
    SetCallback(std::exchange(m_originalCallback, nullptr)); // Show replaces it again
    ZRMessageBoardPanel::Hide();
}

void ZRShowMoreMessageBoard::OnButton(MessageBoardButtonType button) {
    switch (button) {
    case MessageBoardButtonType::Yes: return m_originalCallback.SafeInvoke(button);
    case MessageBoardButtonType::No: return ShowMore();
    default: BX::Core::Engine::Assert::Throw("Unhandled button type '" + base::EnumText(button) + "'");
    }
}

void ZRShowMoreMessageBoard::ShowMore() {
    Buttons()[1]->GetObject().SetActive(false);
    const std::string text = engine::ParsedText::Escape(m_fullMessage);
    // The limit counts UTF-16 units of the text before escaping. With the default of 127, a text
    // of 127 units replaces the short message, and one of 128 opens the large view.
    if (int32_t(base::ToUtf16(m_fullMessage).size()) <= m_maxSmallMessageCharactersCount) return SetMessage(text);
    m_largeMessageDummy->SetActive(true);
    m_titleDummy->SetActive(false);
    m_largeMessageText.SetText(text);
}

// While the board is shown, this callback is OnButton, which passes Yes on to the original one.
void ZRShowMoreMessageBoard::OnAdditionalFirstButtonClick() { Callback().SafeInvoke(MessageBoardButtonType::Yes); }
