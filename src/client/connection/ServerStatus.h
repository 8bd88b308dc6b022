#pragma once

#include "client/CompleteProcessPopupType.h"
#include "client/connection/HostSearch.h"

/// The meaning of an HTTP status code for the game.
struct ServerStatus {
    INNER_ENUM(Web, uint8_t, Unknown, Done,
               Refused, // by a server that understood the request
               Lost)    // no server can answer, or the player has to log in again
    int64_t Code = 0;
    Web Request{};                                          ///< as the answer to a web request
    MultiPlayerAsync::NetworkConnectionResult Connection{}; ///< why an attempt to connect has failed
    CompleteProcessPopupType Lobby{};                       ///< why connecting to the lobby has failed

    static ServerStatus FromCode(int64_t code);
};
