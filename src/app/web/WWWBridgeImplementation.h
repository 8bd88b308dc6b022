#pragma once

#include "game/data/web/WWWBridge.h"

namespace Vevozu::Engine {

/// Reads URLs through the engine, including "file://", and blocks the thread until they are loaded. These functions
/// are for the main thread only, but the inherited ones are thread-safe.
class WWWBridgeImplementation final : public ZR_Core::Utils::WWWBridgeImplementation {
public:
    /// A path without a scheme is a file. Throws if it can't be read.
    static base::Bytes ReadBytes(const std::string& path);
    static std::string ReadText(const std::string& path);
};

}
