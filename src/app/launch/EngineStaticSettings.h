#pragma once

#include "logging/FilteredLogger.h"

/// Initialises what all other code needs: the log, crash reports, cryptography, and the game's folders.
struct EngineStaticSettings {
    // Names of device settings about runs that were killed. The index of the run is appended to the last two names.

    /// The number of these runs.
    static constexpr const char* ReportsCountString = "MemoryReportsCount";
    /// When the next run started, despite the name.
    static constexpr const char* ReportTimeHasFocusString = "MemoryReportTimeHasFocusGeneral";
    /// When the run was last in the foreground.
    static constexpr const char* ReportLastSaveTimeString = "MemoryReportLastSaveGeneralTime";

    /// If set, the log is also written to the terminal, for debugging. Must be set before Init.
    static inline bool IsLogInTerminal = false;

    /// The maximum time in milliseconds that a callback may block the main thread.
    static constexpr int32_t TickReponseTimeout = 90'000;

    /// Initialises everything at the first call. Later calls do nothing.
    static void Init();

    /// Returns the logger that forwards warnings and errors of the game code to the engine's log. Its filter may be
    /// replaced. The first call also initialises everything, like Init.
    static BX::Core::FilteredLogger& EngineFilteredLogger();
};
