#pragma once

#include "client/clans/CurrentClanController.h"
#include "client/clans/OtherClans.h"
#include "screens/clans/ClanBaseView.h"
#include "ui/boards/ClanEmblems.h"

/// Information that is shown for all clans, including one that is being created.
class ClanMainInfoView final : public ClanBaseView {
public:
    void Show(ClanMainInfoModel& clan);
    RECORD(ClanMainInfoView)

private:
    engine::Handle<ZRText> _clanName, _clanWelcomeMessage;
    engine::Handle<ZR_Client::UI::Village::ClanEmblemVisualizer> _clanEmblem;
};

/// More information about a clan that exists.
class ClanInfoView final : public ClanBaseView {
public:
    void Show(ClanBaseModel& clan);
    RECORD(ClanInfoView)

private:
    engine::Handle<ZRText> _clanInvitePolicy, _clanMembersCount, _minTrophies, _clanLocation, _trophies;
};

/// The player's actions for another clan.
class ClanInteractionView final : public ClanBaseView {
public:
    void OnInit() override;
    /// Without `onBack`, there is no back button. Without `onJoin`, the player can only view the clan.
    void Show(SomeClanController& clan, Handler<> onBack, Handler<> onJoin);
    void Hide() override;
    void GoBack() { m_onBack.SafeInvoke(); }
    RECORD(ClanInteractionView)

private:
    void Join();
    void SendRequest();
    void SetRequestSent(bool isRequestSent);
    void Reload(bool isRequestSent);

    ButtonHandle _sendRequest, _joinClan, _backButton;

    base::Ref<SomeClanController> m_clan;
    Handler<> m_onBack, m_onJoin;
};

/// The player's actions for their own clan.
class CurrentClanInteractionView final : public ClanBaseView {
public:
    void OnInit() override;
    void Show(CurrentClanController& clan, Handler<> onEdit);
    RECORD(CurrentClanInteractionView)

private:
    void Leave();

    ButtonHandle _editClan, _leaveClan;

    base::Ref<CurrentClanController> m_clan;
    Handler<> m_onEdit;
};
