/*
 * Fills a message board from its settings and blocks input while the board disappears. SetSettings
 * passes texts and buttons to the base class, then chooses picture and title by the message type
 * and marks the button for the Escape key. Hide takes the block and HideFinish releases it. A
 * click comes back through Answer, which picks one of three callbacks, and a two-state button
 * swallows clicks while it is inactive.
 */
#include "ui/boards/ZRMessageBoardPanel.h"

#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/ShowEither.h"

namespace ZR_Client::UI {

DESCRIBE(ZRMessageBoardPanelSettings, MessageType, TitleLocalizationKey, EscapeButtonIndex)
DESCRIBE(MessageBoardPicture, Sprite, Title, Types)
DESCRIBE(ZRMessageBoardPanel, Base<MessageBoardPanel>, m_title, m_picture, m_pictures)
DESCRIBE(ZRMessageBoardButton, Base<MessageBoardButton>, m_escapeButton)
DESCRIBE(MessageBoardButtonTwoState, Base<MessageBoardButton>, m_onState, m_offState)

void ZRMessageBoardPanelSettings::Answer(MessageBoardButtonType button) {
    switch (button) {
    case MessageBoardButtonType::Yes: return FirstButtonCallback.SafeInvoke();
    case MessageBoardButtonType::No: return SecondButtonCallback.SafeInvoke();
    case MessageBoardButtonType::Cancel: return ThirdButtonCallback.SafeInvoke();
    default: BX::Core::Engine::Assert::Throw("Unknown button type '" + base::EnumText(button) + "'");
    }
}

// Remembers what the template shows before SetSettings overwrites it, so that a later message
// without a picture or title of its own can return to it.
void ZRMessageBoardPanel::OnInit() {
    m_initialTitleLocalizationKey = m_title.Text();
    if (m_picture) m_initialPicture = m_picture->Sprite;
}
void ZRMessageBoardPanel::OnDeInit() {
    if (IsVisible(State())) Hide();
    // Hide has just taken the block, and this releases it without waiting for HideFinish.
    Unlock();
}
void ZRMessageBoardPanel::Hide() {
    Lock();
    MessageBoardPanel::Hide();
}
void ZRMessageBoardPanel::HideFinish() {
    MessageBoardPanel::HideFinish();
    Unlock();
}
void ZRMessageBoardPanel::Lock() {
    // One block is enough: a second Hide before HideFinish keeps the first. Without a UIManager
    // there is nothing to block.
    if (UIManager::Inited() && !m_block) m_block.emplace();
}

void ZRMessageBoardPanel::SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) {
    MessageBoardPanel::SetSettings(settings, arguments);
    const auto* boardSettings = dynamic_cast<const ZRMessageBoardPanelSettings*>(&settings);
    // Plain settings have no type, title key or Escape button, so the template's look stays as it
    // is.
    if (!boardSettings) return;
    // Must be set before ShowPictureAndTitle, which searches by this type.
    m_messageType = boardSettings->MessageType;
    ShowPictureAndTitle(boardSettings->TitleLocalizationKey);
    for (int32_t i = 0; i < settings.ButtonsSettings.Count(); i++)
        if (auto* button = dynamic_cast<ZRMessageBoardButton*>(Buttons()[i].Get()))
            button->SetEscapeButtonState(i == boardSettings->EscapeButtonIndex);
}

/// If the key is empty, the title depends on the picture or the template.
void ZRMessageBoardPanel::ShowPictureAndTitle(const std::string& titleKey) {
    const auto* const picture =
        m_pictures.Find([this](const auto& candidate) { return candidate.Types.Contains(m_messageType); });
    if (m_picture) m_picture->Sprite = picture ? picture->Sprite : m_initialPicture;
    // The key from the settings wins, then the title of the picture, then the one from the
    // template. A picture with an empty title therefore changes only the image.
    const std::string& defaultKey = picture && !picture->Title.empty() ? picture->Title : m_initialTitleLocalizationKey;
    SetTitle(StringExt::Translate(titleKey.empty() ? defaultKey : titleKey));
}

void ZRMessageBoardButton::SetEscapeButtonState(bool isEnabled) {
    if (m_escapeButton) m_escapeButton->SetOn(isEnabled);
}

void MessageBoardButtonTwoState::OnInit() {
    MessageBoardButton::OnInit();
    // Called directly, because SetActive reacts only to changes and the button starts active.
    OnActiveChanged();
}
void MessageBoardButtonTwoState::SetActive(bool isActive) {
    if (std::exchange(m_active, isActive) != isActive) OnActiveChanged();
}
void MessageBoardButtonTwoState::OnActiveChanged() { ShowEither(m_active, m_onState, m_offState); }
void MessageBoardButtonTwoState::OnClick() {
    if (m_active) MessageBoardButton::OnClick();
}

}
