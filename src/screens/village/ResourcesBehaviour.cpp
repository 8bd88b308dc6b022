/*
 * Keeps two counters in step with the village's silver and gold, and plays a sound when they
 * change.
 */
#include "screens/village/ResourcesBehaviour.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "ui/manager/UIManager.h"

DESCRIBE(ResourcesBehaviour, Base<UIBehaviourBase>, m_premiumResourceCount, m_ordinaryResourceCount,
         m_premiumCountChangeSound, m_ordinaryCountChangeSound)

void ResourcesBehaviour::OnInit() {
    auto& village = Village();
    // The first amounts are set directly, without the sound that ShowAmount may play.
    m_ordinaryResourceCount->SetCounterInstant(village.Silver());
    m_premiumResourceCount->SetCounterInstant(village.Gold());
    // Reads the current amount from the village and ignores the event's arguments. The village
    // must outlive this subscription.
    m_subscriptions.Add(village.EventSilverChanged, [this, &village](const auto&...) {
        ShowAmount(*m_ordinaryResourceCount, village.Silver(), m_ordinaryCountChangeSound);
    });
    m_subscriptions.Add(village.EventGoldChanged, [this, &village](const auto&...) {
        ShowAmount(*m_premiumResourceCount, village.Gold(), m_premiumCountChangeSound);
    });
}

void ResourcesBehaviour::ShowAmount(IncrementalCounterBehaviour& counter, int32_t amount, SoundItem& sound) {
    counter.SetCounter(amount);
    // A hidden header skips the sound but not the new amount.
    if (UIManager::Instance().HeaderCamera()->IsOn()) sound.TryPlay(*this);
}
