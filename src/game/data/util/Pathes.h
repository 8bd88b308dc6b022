#pragma once

#include <string>

namespace ZR_Core::PlatformUtils {

/// The program's folders. Set at start-up.
struct Pathes {
    static inline std::string ResourcesPath;
    static inline std::string ConfigPath;
    static inline std::string CertificatesPath;
    static inline std::string StreamingAssetsPath = "configs/";
};

}
