#pragma once

#include "engine/web/WebRequest.h"
#include "game/data/web/HttpUtils.h"

namespace HTTP {

/// Answers of the older web services, which take forms (HTTP::Utils), to requests of the engine.
struct EngineUtils {
    /// Throws Answer::Exception when there is none, and for what is no answer. What the service reports is left to
    /// Answer::CheckError.
    static Answer ParseAnswer(const engine::WebRequest& request, ZR_Core::DataType dataType,
                              Protection protection = Protection::None);
    static Answer ParseAnswer(const std::string& url, bool isDone, const std::string& error, base::ByteView bytes,
                              ZR_Core::DataType dataType, Protection protection = Protection::None);
    static void Log(std::string_view message);
};

}
