#pragma once

#include "logging/FilteredLogger.h"

/// What must stand before anything else runs: the log, the crash files, cryptography, and the folders of the game.
struct EngineStaticSettings {
    /// In the settings of the device: how many runs ended without a word, and two times of each, under these names and
    /// its number: when it was noticed, and when that run was last in the foreground.
    static constexpr const char* ReportsCountString = "MemoryReportsCount";
    static constexpr const char* ReportTimeHasFocusString = "MemoryReportTimeHasFocusGeneral";
    static constexpr const char* ReportLastSaveTimeString = "MemoryReportLastSaveGeneralTime";

    /// Whether the terminal shows the log too, for who looks for a fault. To be said before Init.
    static inline bool IsLogInTerminal = false;

    /// How long a callback may hold up the main thread, in milliseconds.
    static constexpr int32_t TickReponseTimeout = 90'000;

    /// The first call sets all of it up. Later ones do nothing.
    static void Init();

    /// Brings warnings and errors of the game code to the engine's log. Its filter may be exchanged. There from Init
    /// on.
    static BX::Core::FilteredLogger& EngineFilteredLogger();
};
