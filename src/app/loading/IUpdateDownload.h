#pragma once

#include "core/events/Event.h"

/// The download of a newer balance, behind the loading screen. Whoever does it registers itself as
/// SingletonManual<IUpdateDownload>.
struct IUpdateDownload {
    virtual ~IUpdateDownload() = default;
    ActionNative<> EventUpdateDownloadStarted;
    ActionNative<float> EventUpdateDownloadProgressChanged;       ///< the share that has come
    ActionNative<const std::string&> EventUpdateDownloadFinished; ///< the error, or nothing
};
