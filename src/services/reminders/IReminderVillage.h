#pragma once

#include <string>

class VillageSessionBase;

namespace ZR_Client::Notifications {

/// The village of the logged-in player. It is registered while its data is available.
struct IReminderVillage {
    virtual ~IReminderVillage() = default;
    virtual const VillageSessionBase& Village() const = 0;
    /// Sends an analytics event through the host.
    virtual void SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) = 0;
};

}
