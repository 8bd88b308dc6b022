/*
 * Logs the exception being handled, so it must run inside a catch block.
 */
#include "client/connection/OnlineVillage.h"

#include "logging/AotLog.h"

void OnlineVillage::LogFailedScreen() {
    Aldermoor::Logging::AotLog::Error(std::current_exception(), "A screen failed to handle a change in the village.");
}
