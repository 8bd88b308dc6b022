#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/records/NewsRecords.h"

/// The news items that the player can read, and those that are shown as messages.
class NewsModel : public base::Object {
public:
    using NewsList = BXList<ZR_Core::NewsLocalizedDesc>;

    /// Throws ArgumentException if two items have the same ID.
    explicit NewsModel(const NewsList& news) {
        for (const auto& item : news) m_news.Add(item.ID, item);
    }

    ActionNative<> EventNewsUpdated;
    NewsList News() const { return FindAll(/*onBoards*/ false); }
    NewsList MessageBoardNews() const { return FindAll(/*onBoards*/ true); }
    /// The number of items of both kinds, without the excluded ones.
    int32_t GetNewsCount(const BXList<int32_t>& excludedNewsId) const {
        return m_news.Count() - excludedNewsId.FindAll([this](int32_t id) { return m_news.ContainsKey(id); }).Count();
    }

    /// Items that already exist aren't changed.
    void AddNews(const NewsList& news) {
        for (const auto& item : news)
            if (!m_news.ContainsKey(item.ID)) m_news.Add(item.ID, item);
    }
    void UpdateNews(const NewsList& newsToAdd, const NewsList& newsToModify, const BXList<int32_t>& newsIdsToDelete) {
        AddNews(newsToAdd);
        for (const auto& item : newsToModify) m_news.Set(item.ID, item);
        for (const int32_t id : newsIdsToDelete) m_news.Remove(id);
        EventNewsUpdated.SafeInvoke();
    }

private:
    NewsList FindAll(bool onBoards) const {
        return m_news.Values().FindAll(
            [=](const auto& item) { return (item.NewsType() == ZR_Core::NewsType::MessageBoard) == onBoards; });
    }

    BXDictionary<int32_t, ZR_Core::NewsLocalizedDesc> m_news;
};
