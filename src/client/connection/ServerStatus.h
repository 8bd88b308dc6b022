#pragma once

#include "client/CompleteProcessPopupType.h"
#include "client/connection/HostSearch.h"

/// What the status code of a server's answer means to the game.
struct ServerStatus {
    INNER_ENUM(Web, uint8_t, Unknown, Done,
               Refused, // by who understood the question
               Lost)    // nobody is there who could answer
    int64_t Code = 0;
    Web Request{};                                          ///< of a plain question
    MultiPlayerAsync::NetworkConnectionResult Connection{}; ///< when it answers who wants to connect
    CompleteProcessPopupType Lobby{};                       ///< the same for the lobby

    /// What a code means. An unknown one in answer to a connection is a failure to connect.
    static ServerStatus Of(int64_t code);
};
