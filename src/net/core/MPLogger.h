#pragma once

#include "base/Object.h"
#include "net/core/BuiltInMessages.h"

#include <array>

namespace BX::Network {

/// Chooses what the log shows of messages. The developer tools have one.
struct IMPLogFilter {
    virtual ~IMPLogFilter() = default;
};

/// Shows all but those that only measure the connection.
struct DefaultMPLogFilter final : base::Object, IMPLogFilter {
    const std::array<const base::RecordType*, 2> IgnoredMessageTypes{&base::RecordTypeOf<CmdPingDesc>(),
                                                                     &base::RecordTypeOf<CmdPingAnswerDesc>()};
    static const base::Ref<DefaultMPLogFilter>& Shared() {
        static const auto& shared = *new const auto(base::Make<DefaultMPLogFilter>());
        return shared;
    }
};

struct MPLogger {
    /// The filter in use, or none. The main thread's.
    static base::Weak<IMPLogFilter>& Filter() {
        static auto& filter = *new base::Weak<IMPLogFilter>(DefaultMPLogFilter::Shared());
        return filter;
    }
};

}
