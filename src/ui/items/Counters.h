#pragma once

#include "app/texts/Numbers.h"
#include "engine/ui/Label.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/TextAdapter.h"

namespace ZR_Client::UI::Common {

/// Shows how many players are online and how many of them are in battle. Not used by any template yet.
class OnlinePlayersCounterBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(OnlinePlayersCounterBehaviour)

private:
    void OnTotalChanged(uint32_t count) { m_txtPlayersOnline.SetText(Numbers::FormatGrouped(count)); }
    void OnBattleChanged(uint32_t count) { m_txtPlayersInBattle.SetText(Numbers::FormatGrouped(count)); }

    TextAdapter m_lblPlayersOnline, m_lblPlayersInBattle; // the captions
    TextAdapter m_txtPlayersOnline, m_txtPlayersInBattle;
};

/// The number of items on a screen that the player hasn't seen yet. Used as a field of the screen.
class ViewedBehaviour {
public:
    bool HasNotViewed() const noexcept { return m_hasNotViewed; }
    void SetCountNotViewed(int32_t count);
    void SetViewed() { SetCountNotViewed(0); }
    RECORD(ViewedBehaviour)

private:
    engine::Handle<engine::SceneObject> _notViewedDummy; // shown if there are any
    engine::Handle<engine::Label> _notViewedCounter;     // null: the number isn't shown
    bool m_hasNotViewed = false;
};

}
