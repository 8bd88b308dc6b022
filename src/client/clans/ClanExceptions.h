#pragma once

#include "base/Errors.h"

// Why the clan service refuses something. Whatever has no class here reaches the caller as a ResponseCodeException.

namespace ZR_Client::Clans {

struct ClanException : base::Exception {
    using Exception::Exception;
};
struct AlreadyInClanException : ClanException {};
struct PlayerInClanException : ClanException {}; ///< somebody else, who can't be taken in
struct NotInClanException : ClanException {};
struct ClanNotFoundException : ClanException {};
struct ClanNotEmptyException : ClanException {};
struct InviteNotFoundException : ClanException {};
struct MemberNotFoundException : ClanException {};
struct NotHaveRequiredRolesException : ClanException {};
struct InvalidClanOperationException : ClanException {};
/// The message is the name of a Failure.
struct ClanResponseException : ClanException {
    using ClanException::ClanException;
};
/// The message is a ValidationErrors record in JSON.
struct ClanValidationException : ClanException {
    using ClanException::ClanException;
};

}
