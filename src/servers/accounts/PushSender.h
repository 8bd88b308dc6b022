#pragma once

#include "game/data/records/NewsRecords.h"
#include "servers/Store.h"

namespace GameServers {

struct PushDevice;

/// A push notification, for players who may not be in the game.
struct Push {
    std::string Title, Body;
    int64_t Time = 0; ///< when the news was published, in ticks
    RECORD(Push)
};

/// Sends news to devices from the time of publication on, in the languages whose topics a device has subscribed to:
/// "NewsEnglish" and "NewsRussian". Devices have tokens and poll for new messages. Unknown tokens are rejected with
/// Unauthorized.
class PushSender : public base::Object {
public:
    PushSender(base::Ref<Store> store, std::vector<ZR_Core::NewsDesc> news);

    /// Returns a new token, or the same one if it is already registered.
    std::string Register(const std::string& token);
    void SetTopic(const std::string& token, const std::string& topic, bool isWanted);
    /// Returns all messages that are newer than `last`, the oldest first. Devices pass the time of the newest message
    /// that has arrived, so a lost response loses no messages.
    std::vector<Push> GetNewPushes(const std::string& token, int64_t last);

private:
    PushDevice Find(const std::string& token) const;
    void RemoveIdleDevice();

    const std::vector<ZR_Core::NewsDesc> m_news;
    Records<PushDevice> m_devices;
};

}
