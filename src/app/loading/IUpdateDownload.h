#pragma once

#include "core/events/Event.h"

/// The download of new balance files, which happens during the loading screen. Its owner registers itself as
/// SingletonManual<IUpdateDownload>.
struct IUpdateDownload {
    virtual ~IUpdateDownload() = default;
    ActionNative<> EventUpdateDownloadStarted;
    ActionNative<float> EventUpdateDownloadProgressChanged;       ///< from 0 to 1
    ActionNative<const std::string&> EventUpdateDownloadFinished; ///< the error message; empty on success
};
