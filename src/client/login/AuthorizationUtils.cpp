/*
 * Converts a Sign in with Apple credential into the record for the game's login requests, and
 * turns a failed attempt into a message box.
 */
#include "client/login/AuthorizationUtils.h"

#include "ui/boards/UIMessageBoard.h"

ZR_Core::AppleCredentialsData& AuthorizationUtils::FromCredentials(ZR_Core::AppleCredentialsData& record,
                                                                   const AppleCredential& credential) {
    record = {};
    record.AppleUserId = credential.User;
    // Proof holds one alternative at a time, so at most one of the two blocks runs. With monostate
    // neither does, and the reset above leaves all fields but the user ID at their defaults.
    if (const auto* const keychain = std::get_if<AppleCredential::Keychain>(&credential.Proof)) {
        record.KeychainUser = keychain->User;
        record.KeychainPassword = keychain->Password;
    }
    if (const auto* const appleID = std::get_if<AppleCredential::AppleID>(&credential.Proof)) {
        record.AppleAuthorizationCode = base::AsText(appleID->AuthorizationCode);
        record.AppleIdentityToken = base::AsText(appleID->IdentityToken);
        record.AppleRealUserStatus = base::EnumText(appleID->Status);
        record.AppleState = appleID->State;
        record.AppleAuthScopes = appleID->Scopes;
        record.AppleEmail = appleID->Email;
        record.AppleFullName = appleID->FullName;
    }
    return record;
}

void AuthorizationUtils::HandleAppleLoginError(const IAppleAuthorization::Failure& error) {
    auto& boards = UIMessageBoard::Instance();
    const auto hide = [] { UIMessageBoard::Instance().HidePanel(); };
    // Code 1000 gets the general message, 1001 shows nothing, and any other code, such as 1004,
    // gets the message with the error's description.
    if (error.Code == Unknown)
        boards.ShowMessage(UIMessageBoardType::AppleIDAuthorizationFailedUnknown, hide);
    else if (error.Code != Canceled)
        boards.ShowMessage(UIMessageBoardType::AppleIDAuthorizationFailed,
                           {.FirstButtonCallback = hide, .Args = {error.Description}});
}
