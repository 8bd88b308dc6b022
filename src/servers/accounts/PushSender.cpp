/*
 * Keeps registered devices and gives each one, when it asks, the news it hasn't received yet.
 * Register hands out a token, which SetTopic and GetNewPushes require; they refuse an unknown one.
 * The device itself reports how far it has read, and that time decides both what it gets next and
 * which device is removed at the limit.
 */
#include "servers/accounts/PushSender.h"

#include "base/Clock.h"
#include "base/Describe.h"
#include "base/Limits.h"
#include "base/SecureRandom.h"
#include "servers/Refusal.h"
#include "servers/accounts/Secrets.h"

namespace GameServers {

DESCRIBE(Push, Title, Body, Time)

/// A device, found by the hash of its token.
struct PushDevice {
    int64_t Id = 0;
    BXList<std::string> Topics;
    int64_t Last = 0; ///< the time of the last message that it has received; at first, of its registration
    RECORD(PushDevice)
};
DESCRIBE(PushDevice, Id, Topics, Last)

static int64_t Ticks() { return base::Clock::Device().UtcNow().Ticks(); }

PushSender::PushSender(base::Ref<Store> store, std::vector<ZR_Core::NewsDesc> news)
    : m_news(std::move(news)), m_devices(std::move(store), "push devices") {}

/// Anybody can register devices, so their number is limited. At the limit, this removes the device that has received
/// nothing for the longest time; it registers again with its next request.
void PushSender::RemoveIdleDevice() {
    const std::vector<PushDevice> devices = m_devices.All();
    // Runs before the new device is stored, so reaching the limit already requires a free place.
    if (devices.size() >= base::Limits::PushDevices)
        m_devices.Remove(std::ranges::min_element(devices, {}, &PushDevice::Last)->Id);
}

std::string PushSender::Register(const std::string& token) {
    // A known token stays valid, so registering again doesn't create a second device.
    if (m_devices.FindByKey(HashSecret(token))) return token;
    RemoveIdleDevice();
    std::string newToken = base::NewSecret();
    const int64_t id = m_devices.NewId();
    // Only the hash is stored; the token itself can't be read back later.
    m_devices.Put(id, {.Id = id, .Topics = {}, .Last = Ticks()}, HashSecret(newToken));
    return newToken;
}

PushDevice PushSender::Find(const std::string& token) const {
    auto device = m_devices.FindByKey(HashSecret(token));
    if (!device) throw Refusal(Unauthorized);
    return *std::move(device);
}

void PushSender::SetTopic(const std::string& token, const std::string& topic, bool isWanted) {
    PushDevice device = Find(token);
    // Removing the topic first prevents duplicates and frees its place: with 20 topics, choosing
    // one of them again works, but a 21st is silently ignored.
    device.Topics.Remove(topic);
    constexpr int32_t MaxTopics = 20;
    if (isWanted && device.Topics.Count() < MaxTopics && topic.size() <= base::Limits::DeviceName)
        device.Topics.Add(topic);
    m_devices.Put(device.Id, device, HashSecret(token));
}

std::vector<Push> PushSender::GetNewPushes(const std::string& token, int64_t last) {
    PushDevice device = Find(token);
    const int64_t now = Ticks();
    // Last never moves back or into the future: with Last at 50 and now at 100, reports of 30, 70
    // and 400 give 50, 70 and 100. The inner max keeps the bounds in order if the clock has been
    // set back.
    device.Last = std::clamp(last, device.Last, std::max(now, device.Last));
    m_devices.Put(device.Id, device, HashSecret(token));
    std::vector<Push> pushes;
    for (const ZR_Core::NewsDesc& news : m_news) {
        const int64_t start = news.StartTime.Ticks();
        // Returning news doesn't advance Last, so the same news comes again until the device
        // reports its time.
        if (start <= device.Last || start > now) continue;
        for (const auto& [topic, text] :
             {std::pair("NewsEnglish", &news.EnglishJson), {"NewsRussian", &news.RussianJson}}) {
            // An empty text becomes an object without a header, which is skipped below.
            const base::Json content = base::Json::Parse(text->empty() ? "{}" : *text);
            if (device.Topics.Contains(topic) && !content["Header"].IsNull())
                pushes.push_back({content["Header"].Get<std::string>(""), content["Body"].Get<std::string>(""), start});
        }
    }
    std::ranges::sort(pushes, {}, &Push::Time);
    return pushes;
}

}
