/*
 * Picks the news whose period includes the present moment and turns each into the form for one
 * language. Both ends of the period count, and the order of the list is kept.
 */
#include "standin/village/News.h"

#include "base/Clock.h"

namespace StandIn {

BXList<ZR_Core::NewsLocalizedDesc> NewsIn(std::string_view language, const std::vector<ZR_Core::NewsDesc>& news) {
    const base::DateTime now = base::Clock::Device().UtcNow();
    BXList<ZR_Core::NewsLocalizedDesc> shown;
    for (const ZR_Core::NewsDesc& item : news) {
        if (item.StartTime > now || item.EndTime < now) continue;
        ZR_Core::NewsLocalizedDesc& local = shown.Add({});
        local.ID = item.ID;
        local.StartTime = item.StartTime;
        local.EndTime = item.EndTime;
        local.SetNewsType(item.NewsType);
        // Any language but "russian" gets the English text.
        const bool isRussian = language == "russian" && !item.RussianJson.empty();
        local.NewsContent =
            ZR_Core::NewsContent::ReadNewsContent(item.NewsType, isRussian ? item.RussianJson : item.EnglishJson);
    }
    return shown;
}

}
