/*
 * Builds one toggle for each deletion reason except None, and keeps the Yes button locked until
 * the player has typed the translated confirmation word. OnInit creates the toggles once and
 * listens to the input field, while Show clears the text and the toggles on each opening. The
 * chosen reason has no effect on the lock and is read from the toggles on request.
 */
#include "screens/account/DeleteAccountMessageBoard.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "engine/template/Instantiate.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/Locks.h"

namespace ZR_Client::UI {

using Reason = ZR_MultiplayerCore::AccountDeletionReason;
using BX::Core::Engine::UILegacy::MessageBoardButtonType;

DESCRIBE(AccountDeletionReasonToggleBehaviour, Base<UIBehaviourBase>, _toggle)
DESCRIBE(DeleteAccountMessageBoard, Base<ZRMessageBoardPanel>, _inputField, _toggleGroup, _deletionReasonToggleTemplate)

void DeleteAccountMessageBoard::OnInit() {
    ZRMessageBoardPanel::OnInit();
    for (const Reason reason : base::EnumValues<Reason>()) {
        if (reason == Reason::None) continue;
        auto& toggle = engine::Instantiate(*_deletionReasonToggleTemplate, {.Parent = _toggleGroup->GetObject()});
        AddBehaviours(toggle.GetObject());
        toggle.AccountDeletionReason = reason;
        toggle.GetObject()
            .GetInChildren<ZRText>(engine::Inactive::Included)
            ->SetText(StringExt::Translate(base::EnumText(reason)));
        toggle.Toggle().SetChecked(false);
        toggle.Toggle().SetGroup(_toggleGroup);
        m_reasons.Add(toggle);
    }
    m_subscriptions.Add(_inputField->EventValueChanged, [this](const std::string&) { UpdateButton(); });
}

void DeleteAccountMessageBoard::Show() {
    ZRMessageBoardPanel::Show();
    _inputField->SetText(""); // discard the text from last time
    for (const auto& reason : m_reasons) reason->Toggle().SetChecked(false);
    // Locks the button again without relying on SetText to raise EventValueChanged.
    UpdateButton();
}

Reason DeleteAccountMessageBoard::AccountDeletionReason() const {
    const auto* const chosen = m_reasons.Find([](const auto& reason) { return reason->Toggle().IsChecked(); });
    // Find gives a pointer to the list element, or null if no toggle is checked.
    return chosen ? (*chosen)->AccountDeletionReason : Reason::None;
}

void DeleteAccountMessageBoard::UpdateButton() {
    // The match is exact: if the translation is "DELETE", then "delete" or "DELETE " keeps the
    // button locked.
    const bool isConfirmed = _inputField->Text() == StringExt::Translate("lbl_DELETE");
    for (const auto& button : Buttons())
        if (button->ButtonType == MessageBoardButtonType::Yes)
            SetLocked(/*control*/ button->GetObject(), /*widget*/ button->GetObject(), !isConfirmed);
}

}
