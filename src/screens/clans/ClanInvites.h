#pragma once

#include "async/Task.h"
#include "base/Cancellation.h"
#include "game/data/metagame/ClanRecords.h"
#include "screens/shared/Timers.h"
#include "ui/kit/PieceStates.h"
#include "ui/lists/ZRScrollList.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/toggles/UITabBehaviour.h"

/// A clan's invitation to the player.
class ClanInviteScrollItem final : public ZRScrollListItem {
public:
    using Invite = ZR::MetagameService::Clans::ClanInviteOfPlayerDto;

    void OnInit() override;
    /// `onRefused` is called if the player can't join the clan any more.
    void SetData(const Invite& invite, Handler<> onRefused);
    /// Joins the clan and opens it.
    void JoinClan();
    void ShowInfo();
    RECORD(ClanInviteScrollItem)

private:
    engine::Handle<VillageTimerBehaviour> _timer;
    engine::Handle<ZRText> _infoText;
    engine::Handle<BX::Core::Engine::UILegacy::Control> _joinButton, _showButton;

    Invite m_invite;
    Handler<> m_onRefused;
};

/// All clan invitations, the latest first.
class ClanInviteTab final : public UITabBehaviour {
public:
    void OnInit() override;
    RECORD(ClanInviteTab)

private:
    void OnAppearStart() override;
    void OnHideStart() override { _list->Clear(); }
    Duskel::Async::Task<> Load(base::CancellationToken token);
    void Reload();

    engine::Handle<PieceStates> _states; // shows the list, or why there is none
    engine::Handle<ZRScrollList> _list;
    base::Ref<engine::SceneObject> _prototype;
};
