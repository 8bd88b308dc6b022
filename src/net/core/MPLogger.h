#pragma once

#include "base/SpinLock.h"
#include "logging/Logger.h"
#include "net/core/BuiltInMessages.h"

#include <array>
#include <mutex>

namespace BX::Network {

/// Decides which lines about messages are logged. "Trap" means that a line is suppressed. Must be thread-safe.
/// The game uses an MPLogFilter, which developers can adjust.
struct IMPLogFilter {
    virtual ~IMPLogFilter() = default;
    virtual bool IsTrapCmdReceived(const CmdDesc& message) = 0;
    virtual bool IsTrapCmdSended(const CmdDesc& message) = 0;
    /// For lines about the handling of a received message, such as errors.
    virtual bool IsTrapCmdHandle(Core::LogType level, const CmdDesc& message) = 0;
};

/// Suppresses only the lines that report sent and received pings. Failures to handle them are logged.
struct DefaultMPLogFilter final : base::Object, IMPLogFilter {
    const std::array<const base::RecordType*, 2> IgnoredMessageTypes{&base::RecordTypeOf<CmdPingDesc>(),
                                                                     &base::RecordTypeOf<CmdPingAnswerDesc>()};
    static const base::Ref<DefaultMPLogFilter>& Shared() {
        static const auto& shared = *new const auto(base::Make<DefaultMPLogFilter>());
        return shared;
    }
    bool IsTrapCmdReceived(const CmdDesc& message) override { return IsIgnored(message); }
    bool IsTrapCmdSended(const CmdDesc& message) override { return IsIgnored(message); }
    bool IsTrapCmdHandle(Core::LogType, const CmdDesc&) override { return false; }

private:
    bool IsIgnored(const CmdDesc& message) const {
        return std::ranges::count(IgnoredMessageTypes, &message.TypeInfo().Type) > 0;
    }
};

/// Holds the current filter.
class MPLogger {
public:
    /// Null means that all lines are logged.
    static base::Ref<IMPLogFilter> Filter() {
        std::lock_guard guard(s_lock);
        return Slot().Lock();
    }
    /// The caller has to keep the filter alive.
    static void SetFilter(const base::Ref<IMPLogFilter>& filter) {
        std::lock_guard guard(s_lock);
        Slot() = base::Weak<IMPLogFilter>(filter);
    }
    /// Example: MPLogger::IsTrapped<&IMPLogFilter::IsTrapCmdSended>(message)
    template <auto Check, class... A> static bool IsTrapped(const A&... arguments) {
        const auto filter = Filter();
        return filter && ((*filter).*Check)(arguments...);
    }

private:
    static base::Weak<IMPLogFilter>& Slot() {
        static auto& filter = *new base::Weak<IMPLogFilter>(DefaultMPLogFilter::Shared());
        return filter;
    }
    static inline base::SpinLock s_lock;
};

}
