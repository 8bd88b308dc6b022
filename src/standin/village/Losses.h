#pragma once

#include "core/collections/BXDictionary.h"
#include "game/data/records/NewsRecords.h"
#include "standin/Store.h"

namespace StandIn {

/// What a damaged disk has taken from players. They read of it in their news, for a month.
class Losses : public base::Object {
public:
    /// What they read, by what they have lost. People write it in content/server/losses.json.
    using Texts = BXDictionary<StoreLoss, ZR_Core::NewsDesc>;

    Losses(const base::Ref<Store>& store, Texts texts);
    std::vector<ZR_Core::NewsDesc> News() const { return m_news.All(); }

private:
    void Announce(StoreLoss loss);

    const Texts m_texts;
    Records<ZR_Core::NewsDesc> m_news;
    Subscriptions m_subscriptions;
};

}
