#pragma once

#include "engine/ui/Toggle.h"
#include "protocol/metagame/Account.h"
#include "screens/shared/MainScreen.h"
#include "ui/boards/ZRMessageBoardPanel.h"
#include "ui/inputs/InputFieldAdapter.h"

namespace ZR_Client::UI {

/// A reason for deleting the account.
class AccountDeletionReasonToggleBehaviour final : public UIBehaviourBase {
public:
    engine::Toggle& Toggle() const { return *_toggle; }
    ZR_MultiplayerCore::AccountDeletionReason AccountDeletionReason{};
    RECORD(AccountDeletionReasonToggleBehaviour)

private:
    engine::Handle<engine::Toggle> _toggle;
};

/// Asks whether to delete the player's account for good. The player has to type a word to confirm, so that it can't
/// happen by mistake.
class DeleteAccountMessageBoard final : public ZRMessageBoardPanel, public IDeleteAccountBoard {
public:
    void OnInit() override;
    void Show() override;
    /// The first selected reason, or None.
    ZR_MultiplayerCore::AccountDeletionReason AccountDeletionReason() const override;
    RECORD(DeleteAccountMessageBoard)

private:
    void UpdateButton();

    engine::Handle<ZRInputField> _inputField;
    engine::Handle<engine::ToggleGroup> _toggleGroup;
    base::Ref<AccountDeletionReasonToggleBehaviour> _deletionReasonToggleTemplate;
    BXList<engine::Handle<AccountDeletionReasonToggleBehaviour>> m_reasons;
};

}
