#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/records/NewsRecords.h"
#include "servers/Store.h"

namespace GameServers {

/// For a month, tells players in their news that data was lost to a damaged disk.
class DataLossNews : public base::Object {
public:
    /// The news, by what was lost. Edited by hand in content/server/losses.json.
    using Texts = BXDictionary<StoreLoss, ZR_Core::NewsDesc>;

    DataLossNews(const base::Ref<Store>& store, Texts texts);
    std::vector<ZR_Core::NewsDesc> News() const { return m_news.All(); }

private:
    void Announce(StoreLoss loss);

    const Texts m_texts;
    Records<ZR_Core::NewsDesc> m_news;
    Subscriptions m_subscriptions;
};

}
