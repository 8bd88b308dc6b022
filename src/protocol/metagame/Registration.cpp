/*
 * Describes the messages for registering an account, recovering a password, linking other accounts
 * and fetching the stored profile. Registration with its answer, the resent mail and the forgotten
 * password request build on CmdMasterServerDesc, the rest on CmdDesc. Each link answer pairs an
 * Error with the address, ID or credentials concerned.
 */
#include "protocol/metagame/Registration.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

// The flags for optional fields have opposite senses: PresentFlag for AccountInfo and
// AccountExtra, MissingFlag for ZelmoraAuthorizationData. Swapping one for the other would reverse
// what the flag tells the receiver.
DESCRIBE_WIRE(CmdRegisterAccountDesc, Base<CmdMasterServerDesc>, RegisterType, UserName, Secret(Password), Email,
              FacebookData, VKData, GameCenterData, AppleCredentialsData, MissingFlag(ZelmoraAuthorizationData),
              Language, Platform)
DESCRIBE_WIRE(CmdRegisterAccountAnswerDesc, Base<CmdMasterServerDesc>, Error, PresentFlag(AccountInfo),
              PresentFlag(AccountExtra))
DESCRIBE_WIRE(CmdResendEmailDesc, Base<CmdMasterServerDesc>, Secret(Password))
DESCRIBE_WIRE(CmdForgotPasswordDesc, Base<CmdMasterServerDesc>, Mail)
DESCRIBE_WIRE(CmdForgotPasswordAnswerDesc, Base<CmdDesc>, Error, Mail)

DESCRIBE_WIRE(CmdLinkMailDesc, Base<CmdDesc>, Mail, Secret(NewPassword))
DESCRIBE_WIRE(CmdLinkMailAnswerDesc, Base<CmdDesc>, Error, Mail)
DESCRIBE_WIRE(CmdLinkFacebookDesc, Base<CmdDesc>, FacebookID, Secret(Token))
DESCRIBE_WIRE(CmdLinkFacebookAnswerDesc, Base<CmdDesc>, Error, FacebookID)
DESCRIBE_WIRE(CmdLinkGameCenterDesc, Base<CmdDesc>, GameCenterData)
DESCRIBE_WIRE(CmdLinkGameCenterAnswerDesc, Base<CmdDesc>, Error, GameCenterID)
DESCRIBE_WIRE(CmdLinkAppleDesc, Base<CmdDesc>, AppleCredentials)
DESCRIBE_WIRE(CmdLinkAppleAnswerDesc, Base<CmdDesc>, Error, AppleCredentials)
DESCRIBE_WIRE(CmdLinkVKAnswerDesc, Base<CmdDesc>, Error, VKID)

DESCRIBE_WIRE(CmdGetProfileDesc, Base<CmdDesc>)
DESCRIBE_WIRE(CmdGetProfileAnswerDesc, Base<CmdDesc>, Secret(BinaryProfile))

}
