#pragma once

#include <cstdint>

namespace ZR_Core {

/// The versions of the databases in which servers store statistics. The local servers have no such databases.
struct DBUtils {
    static constexpr const char* LogLayer = "ZR.DB.Utils";
    static constexpr int32_t CommonVersion = 0;
    static constexpr int32_t ClickHouseCommonVersion = 45;
    static constexpr int32_t ClickHouseDBFormatVersion = ClickHouseCommonVersion;
};

}
