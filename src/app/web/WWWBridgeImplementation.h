#pragma once

#include "game/data/web/WWWBridge.h"

namespace Vevozu::Engine {

/// Reads addresses through the engine, so that "file://" works too, and blocks the thread until they are there. Main
/// thread only, but for the reader that it builds on.
class WWWBridgeImplementation final : public ZR_Core::Utils::WWWBridgeImplementation {
public:
    /// An address without a scheme is a file. Throws when it can't be read.
    static base::Bytes ReadBytes(const std::string& path);
    static std::string ReadText(const std::string& path);
};

}
