/*
 * Reads files directly and URLs through a web request that it waits for. ReadText converts the
 * result of ReadBytes, so both fail in the same way.
 */
#include "app/web/WWWBridgeImplementation.h"

#include "app/web/HttpHeadersFunctions.h"
#include "base/File.h"

namespace Vevozu::Engine {

base::Bytes WWWBridgeImplementation::ReadBytes(const std::string& path) {
    // Without a scheme, no request is made.
    if (path.find("://") == path.npos) return base::ReadFile(path);
    const auto request = HttpHeadersFunctions::Get(path);
    request->Wait();
    const base::HttpResponse& answer = request->Response();
    // Response() is read only after Wait, when the outcome is known.
    if (!answer.Error.empty()) throw base::Exception("Error unpacking " + path + "\n" + answer.Error);
    return answer.Body;
}

std::string WWWBridgeImplementation::ReadText(const std::string& path) {
    return std::string(base::AsText(ReadBytes(path)));
}

}
