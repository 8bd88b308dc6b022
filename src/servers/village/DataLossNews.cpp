#include "servers/village/DataLossNews.h"

#include "base/Clock.h"

namespace GameServers {

DataLossNews::DataLossNews(const base::Ref<Store>& store, Texts texts)
    : m_texts(std::move(texts)), m_news(store, "losses") {
    Announce(store->PopLoss());
    m_subscriptions.Add(store->EventDataLost, Method<&DataLossNews::Announce>(this));
}

void DataLossNews::Announce(StoreLoss loss) {
    const ZR_Core::NewsDesc* const text = m_texts.Find(loss);
    if (!text) return;
    ZR_Core::NewsDesc news = *text;
    news.StartTime = base::Clock::Device().UtcNow();
    news.EndTime = news.StartTime.AddMonths(1);
    // Clients remember the IDs of the news that they have shown. A damaged store may assign an ID twice, so it is taken
    // from the clock.
    news.ID = static_cast<int32_t>((news.StartTime - base::DateTime::UnixEpoch).TotalMinutes());
    m_news.Put(news.ID, news);
}

}
