#pragma once

#include "base/Errors.h"

// The reasons why the clan service refuses a request. If the reason is unknown, the caller gets a
// ResponseCodeException.

namespace ZR_Client::Clans {

struct ClanException : base::Exception {
    using Exception::Exception;
};
struct AlreadyInClanException : ClanException {};
struct PlayerInClanException : ClanException {}; ///< the player who is being invited or admitted is already in a clan
struct NotInClanException : ClanException {};
struct ClanNotFoundException : ClanException {};
struct ClanNotEmptyException : ClanException {};
struct InviteNotFoundException : ClanException {};
struct MemberNotFoundException : ClanException {};
struct NotHaveRequiredRolesException : ClanException {};
struct InvalidClanOperationException : ClanException {};
/// The message is the name of a ClanRecords::Failure.
struct ClanResponseException : ClanException {
    using ClanException::ClanException;
};
/// The message is a ValidationErrors record in JSON.
struct ClanValidationException : ClanException {
    using ClanException::ClanException;
};

}
