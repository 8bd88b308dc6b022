#pragma once

#include "app/texts/Numbers.h"
#include "engine/ui/Label.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/TextAdapter.h"

namespace ZR_Client::UI::Common {

/// How many players there are, and how many of them fight. No template has one yet.
class OnlinePlayersCounterBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(OnlinePlayersCounterBehaviour)

private:
    void OnTotalChanged(uint32_t count) { m_txtPlayersOnline.SetText(Numbers::Grouped(count)); }
    void OnBattleChanged(uint32_t count) { m_txtPlayersInBattle.SetText(Numbers::Grouped(count)); }

    TextAdapter m_lblPlayersOnline, m_lblPlayersInBattle; // what the numbers mean
    TextAdapter m_txtPlayersOnline, m_txtPlayersInBattle;
};

/// How many things of a screen the player hasn't seen yet. A field of the screen.
class ViewedBehaviour {
public:
    bool HasNotViewed() const noexcept { return m_hasNotViewed; }
    void SetCountNotViewed(int32_t count);
    void SetViewed() { SetCountNotViewed(0); }
    RECORD(ViewedBehaviour)

private:
    engine::Handle<engine::SceneObject> _notViewedDummy; // shown while there are any
    engine::Handle<engine::Label> _notViewedCounter;     // none: only that there are
    bool m_hasNotViewed = false;
};

}
