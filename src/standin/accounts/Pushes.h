#pragma once

#include "game/data/records/NewsRecords.h"
#include "standin/Store.h"

namespace StandIn {

struct PushDevice;

/// A message for somebody who may not look at the game.
struct Push {
    std::string Title, Body;
    int64_t Time = 0; ///< when it was sent, in ticks
    RECORD(Push)
};

/// Sends news to devices when they begin, in the languages whose topics a device wants: "NewsEnglish" and
/// "NewsRussian". Devices have tokens, and ask for what is new. Whoever gives a token that nobody has is refused with
/// Unauthorized.
class Pushes : public base::Object {
public:
    Pushes(base::Ref<Store> store, std::vector<ZR_Core::NewsDesc> news);

    /// A device that is known keeps its token.
    std::string Register(const std::string& token);
    void SetTopic(const std::string& token, const std::string& topic, bool isWanted);
    /// All after the time of the last one that has arrived, the oldest first. A lost answer so costs nothing.
    std::vector<Push> Take(const std::string& token, int64_t last);

private:
    PushDevice Find(const std::string& token) const;
    void MakeRoom();

    const std::vector<ZR_Core::NewsDesc> m_news;
    Records<PushDevice> m_devices;
};

}
