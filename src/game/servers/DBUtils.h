#pragma once

#include <cstdint>

namespace ZR_Core {

/// Versions of the databases in which the servers keep their statistics.
struct DBUtils {
    static constexpr const char* LogLayer = "ZR.DB.Utils";
    static constexpr int32_t CommonVersion = 0; // of every server's own database
    static constexpr int32_t ClickHouseCommonVersion = 45;
    static constexpr int32_t ClickHouseDBFormatVersion = ClickHouseCommonVersion;
};

}
