#include "ui/items/Counters.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "ui/manager/UIServices.h"

namespace ZR_Client::UI::Common {

using BX::Core::Engine::StringExt;

DESCRIBE(OnlinePlayersCounterBehaviour, Base<UIBehaviourBase>, m_lblPlayersOnline, m_lblPlayersInBattle,
         m_txtPlayersOnline, m_txtPlayersInBattle)
DESCRIBE(ViewedBehaviour, _notViewedDummy, _notViewedCounter)

void OnlinePlayersCounterBehaviour::OnInit() {
    m_lblPlayersOnline.SetText(StringExt::Translate("lbl_players_online"));
    m_lblPlayersInBattle.SetText(StringExt::Translate("lbl_players_in_battle"));
    const auto online = BX::Core::SingletonManual<IOnlinePlayers>::Instance();
    if (!online) return;
    m_subscriptions.Add(online->EventTotalOnlineChanged, Method<&OnlinePlayersCounterBehaviour::OnTotalChanged>(this));
    m_subscriptions.Add(online->EventBattleOnlineChanged,
                        Method<&OnlinePlayersCounterBehaviour::OnBattleChanged>(this));
    OnTotalChanged(online->TotalPlayersCount());
    OnBattleChanged(online->BattlePlayersCount());
}

void ViewedBehaviour::SetCountNotViewed(int32_t count) {
    m_hasNotViewed = count > 0;
    _notViewedDummy->SetActive(m_hasNotViewed);
    if (_notViewedCounter) _notViewedCounter->SetText(base::ToText(count));
}

}
