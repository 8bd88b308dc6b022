#pragma once

#include "engine/web/WebRequest.h"
#include "game/data/web/HttpUtils.h"

namespace HTTP {

/// Parses answers that engine::WebRequest has received from the older web services, which use forms (HTTP::Utils).
struct EngineUtils {
    /// Throws Answer::Exception if there is no answer or if it can't be parsed. Errors that the service reports are
    /// handled by Answer::CheckError.
    static Answer ParseAnswer(const engine::WebRequest& request, ZR_Core::DataType dataType,
                              Protection protection = Protection::None);
    static Answer ParseAnswer(const std::string& url, bool isDone, const std::string& error, base::ByteView bytes,
                              ZR_Core::DataType dataType, Protection protection = Protection::None);
    static void Log(std::string_view message);
};

}
