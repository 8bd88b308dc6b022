#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/records/News.h"

/// The news that the player can read.
class NewsModel : public base::Object {
public:
    using News = BXList<ZR_Core::NewsLocalizedDesc>;

    explicit NewsModel(const News& news) { UpdateNews(news, {}, {}); }
    void UpdateNews(const News& newsToAdd, const News& newsToModify, const BXList<int32_t>& newsIdsToDelete) {
        for (const auto& news : newsToAdd)
            if (!m_news.ContainsKey(news.ID)) m_news.Add(news.ID, news);
        for (const auto& news : newsToModify) m_news.Set(news.ID, news);
        for (const int32_t id : newsIdsToDelete) m_news.Remove(id);
        EventNewsUpdated.SafeInvoke();
    }
    ActionNative<> EventNewsUpdated;

private:
    BXDictionary<int32_t, ZR_Core::NewsLocalizedDesc> m_news;
};
