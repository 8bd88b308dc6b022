/*
 * Lists the fields of the messages that change or delete a player's account. Most have a binary
 * wire format, but CmdDeleteAccountDesc is a JSON command and so uses plain DESCRIBE.
 */
#include "protocol/metagame/Account.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

using BX::MasterServer::CmdMasterServerDesc;

// The base named here has to match the struct's: CmdMasterServerDesc for the e-mail messages,
// which concern the master server, and CmdDesc or CmdJsonDesc for the others.
DESCRIBE_WIRE(CmdChangeNameDesc, Base<CmdDesc>, NewName)
DESCRIBE_WIRE(CmdChangeNameAnswerDesc, Base<CmdDesc>, NewName, Answer, CostResourceType, Cost)

DESCRIBE_WIRE(CmdChangeEmailDesc, Base<CmdMasterServerDesc>, Mail, Secret(Password))
DESCRIBE_WIRE(CmdChangeEmailAnswerDesc, Base<CmdMasterServerDesc>, Error, Mail)

DESCRIBE_WIRE(CmdChangePasswordDesc, Base<CmdDesc>, Secret(OldPassword), Secret(NewPassword),
              Secret(ConfirmNewPassword))
DESCRIBE_WIRE(CmdChangePasswordAnswerDesc, Base<CmdDesc>, Answer)

DESCRIBE(CmdDeleteAccountDesc, Base<CmdJsonDesc>, JsonObject, AccountDeletionReason)
DESCRIBE_WIRE(CmdDeleteAccountAnswerDesc, Base<CmdDesc>, DisallowReason)

DESCRIBE_WIRE(CmdChangeAvatarDesc, Base<CmdDesc>, Type, AvatarUrl)
DESCRIBE_WIRE(CmdChangeLanguageDesc, Base<CmdDesc>, Language)
DESCRIBE_WIRE(CmdChangeInputTypeDesc, Base<CmdDesc>, Type)
DESCRIBE_WIRE(CmdChangeCameraInputTypeDesc, Base<CmdDesc>, Type)
DESCRIBE_WIRE(CmdConfirmChangeVIPStatusDesc, Base<CmdDesc>)

DESCRIBE_WIRE(CmdAllEpisodesOpenedDesc, Base<CmdDesc>, Type)

}
