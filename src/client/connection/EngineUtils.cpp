#include "client/connection/EngineUtils.h"

#include "logging/Logger.h"

namespace HTTP {

using ZR_Core::DataType;

Answer EngineUtils::ParseAnswer(const engine::WebRequest& request, DataType dataType, Protection protection) {
    const base::HttpResponse& answer = request.Response();
    return ParseAnswer(answer.Url, request.IsDone(), answer.Error, answer.Body, dataType, protection);
}

Answer EngineUtils::ParseAnswer(const std::string& url, bool isDone, const std::string& error, base::ByteView bytes,
                                DataType dataType, Protection protection) {
    if (!isDone)
        throw Answer::Exception(Error::ConnectionError,
                                "WWW stream has not completed the download yet. Wait in a loop until it is done.");
    if (!error.empty())
        throw Answer::Exception(Error::ConnectionError,
                                "WWWError: " + error + "; Url: " + url + "; Data: " + std::string(base::AsText(bytes)));
    return Utils::ParseAnswer(bytes, dataType, protection);
}

void EngineUtils::Log(std::string_view message) { BX::Core::Logger::Log("HTTP.EngineUtils. " + std::string(message)); }

}
