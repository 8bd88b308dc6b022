/*
 * Shows a clan's details and offers the actions that the player has for another clan or their own.
 * The information views bind texts to properties of the model, while the interaction views also
 * keep the controller and the handlers that Show receives, because their buttons need them later.
 * Whether a button is visible follows from the permissions in the model. Actions go through Send
 * with the panel's token, and where the outcome may have changed those permissions, the clan is
 * refreshed so that the bound handlers update the buttons.
 */
#include "screens/clans/ClanViews.h"

#include "app/texts/Numbers.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/clans/ClanController.h"
#include "client/clans/ClanExceptions.h"
#include "client/clans/ClanUtils.h"
#include "client/village/PlayersVillage.h"
#include "protocol/metagame/ClanCommands.h"
#include "ui/boards/InputFieldMessageBoard.h"
#include "ui/touch/Locks.h"

using ZR_Client::Utils::StringUtils;

DESCRIBE(ClanMainInfoView, Base<ClanBaseView>, _clanName, _clanWelcomeMessage, _clanEmblem)
DESCRIBE(ClanInfoView, Base<ClanBaseView>, _clanInvitePolicy, _clanMembersCount, _minTrophies, _clanLocation, _trophies)
DESCRIBE(ClanInteractionView, Base<ClanBaseView>, _sendRequest, _joinClan, _backButton)
DESCRIBE(CurrentClanInteractionView, Base<ClanBaseView>, _editClan, _leaveClan)

// ---- Clan information

void ClanMainInfoView::Show(ClanMainInfoModel& clan) {
    ClanBaseView::Show();
    const auto showName = [this, &clan] {
        _clanName->SetText(clan.Name->empty() ? StringExt::Translate("lbl_no_clan_yet") : *clan.Name);
    };
    Bind(clan, {{"Name", showName},
                {"EmblemGuid", [this, &clan] { _clanEmblem->SetEmblem(*clan.EmblemGuid); }},
                {"WelcomeMessage", [this, &clan] { _clanWelcomeMessage->SetText(*clan.WelcomeMessage); }}});
}

void ClanInfoView::Show(ClanBaseModel& clan) {
    ClanBaseView::Show();
    const auto showCount = [this, &clan] {
        // The maximum comes from the general clan configuration, not from this clan. With 12
        // members and a maximum of 50, the text is "12/50".
        const int32_t maximum = PlayerClans().ConfigurationData.MembersMaxCount;
        _clanMembersCount->SetText(base::Format("{0}/{1}", *clan.MemberCount, maximum));
    };
    Bind(
        clan,
        {{"InvitePolicy", [this, &clan] { _clanInvitePolicy->SetText(TranslateUtils::Translate(*clan.InvitePolicy)); }},
         {"MemberCount", showCount},
         {"MinTrophies", [this, &clan] { _minTrophies->SetText(Numbers::FormatGrouped(*clan.MinTrophies) + "+"); }},
         {"CountryCode",
          [this, &clan] { _clanLocation->SetText(TextProvider::GetCountryNameByCode(*clan.CountryCode)); }},
         {"Trophies",
          [this, &clan] { _trophies->SetText(StringUtils::FormatNumberByDigitNumber(*clan.Trophies, 3)); }}});
}

// ---- Other clans

void ClanInteractionView::OnInit() {
    OnClick(_backButton, Method<&ClanInteractionView::GoBack>(this));
    OnClick(_joinClan, Method<&ClanInteractionView::Join>(this));
    OnClick(_sendRequest, Method<&ClanInteractionView::SendRequest>(this));
}

void ClanInteractionView::Show(SomeClanController& clan, Handler<> onBack, Handler<> onJoin) {
    ClanBaseView::Show();
    m_clan = base::Ref(&clan);
    m_onBack = std::move(onBack);
    // Has to be set before Bind, because the handlers below test it. Without it, both buttons stay
    // hidden whatever the model permits.
    m_onJoin = std::move(onJoin);
    auto& model = clan.Model();
    _backButton->GetObject().SetActive(bool(m_onBack));
    // The view can be shown again for a different clan, so a lock from an earlier request must not
    // remain.
    SetRequestSent(false);
    Bind(model,
         {{"CanSendRequest", [&, this] { _sendRequest->GetObject().SetActive(m_onJoin && *model.CanSendRequest); }},
          {"CanJoinClan", [&, this] { _joinClan->GetObject().SetActive(m_onJoin && *model.CanJoinClan); }}});
    // The event isn't tied to one clan, so the handler compares the id before it unlocks the
    // button.
    m_shownSubscriptions.Add(ZR_MultiplayerCore::CmdUpdateClan::EventExecute, [&, this](const auto& command) {
        if (command->ClanId == model.ClanId) SetRequestSent(false); // the clan has answered
    });
}

void ClanInteractionView::Hide() {
    m_onBack = nullptr; // so that GoBack does nothing while this view is hidden
    ClanBaseView::Hide();
}

/// Locks the button until the clan answers, because one request is enough.
void ClanInteractionView::SetRequestSent(bool isRequestSent) {
    SetLocked(/*control*/ _sendRequest->GetObject(), /*widget*/ _sendRequest->GetObject(), isRequestSent);
}

/// If the clan no longer exists, only hides the buttons, because the player already knows.
static Duskel::Async::Task<> RefreshIfExists(base::Ref<SomeClanController> clan, base::CancellationToken token) {
    // The coroutine takes the clan and the token by value, so its frame still has them when the
    // calling lambda has returned. Exceptions other than the one caught here reach the caller.
    try {
        co_await clan->Refresh(std::move(token));
    } catch (const ZR_Client::Clans::ClanNotFoundException&) {
        // Changing the model is enough, because the handlers bound in Show react to these two
        // properties and hide the buttons.
        clan->Model().CanJoinClan = false;
        clan->Model().CanSendRequest = false;
    }
}
void ClanInteractionView::Reload(bool isRequestSent) {
    // The lock isn't part of the model, so a refresh alone wouldn't set or release it.
    SetRequestSent(isRequestSent);
    ClanPanelUtils::Load(*Panel(), [this](auto token) { return RefreshIfExists(m_clan, std::move(token)); });
}

/// If the player presses twice, they may already be a member. If the clan has started to require approval in the
/// meantime, the clan service turns the attempt to join into a request.
void ClanInteractionView::Join() {
    if (PlayerClans().InClan()) return m_onJoin.SafeInvoke();
    // Membership is checked again when the answer arrives. If the call succeeded but the player
    // still isn't in a clan, the attempt has become a request, so the button is locked.
    const auto proceed = [this] { PlayerClans().InClan() ? m_onJoin.SafeInvoke() : Reload(/*isRequestSent*/ true); };
    Send(m_clan->JoinClan(Panel()->Token()), proceed, [this] { Reload(/*isRequestSent*/ false); });
}

void ClanInteractionView::SendRequest() {
    Ask<InputFieldMessageBoard>(UIMessageBoardType::RequestClan, {StringExt::Translate("i_want_to_join_clan")},
                                [this](const InputFieldMessageBoard& board) {
                                    // Locks before sending, so that a second request can't start
                                    // while the first is under way. Success needs no handler: the
                                    // lock stays until the clan is updated or the view is shown
                                    // again. The last handler releases it and refreshes the clan.
                                    SetRequestSent(true);
                                    Send(m_clan->SendRequest(board.Text(), Panel()->Token()), nullptr,
                                         [this] { Reload(/*isRequestSent*/ false); });
                                });
}

// ---- The player's own clan

void CurrentClanInteractionView::OnInit() {
    // Reads the handler at the time of the click, because OnInit connects the button once while
    // each Show may bring another handler.
    OnClick(_editClan, [this] { m_onEdit.SafeInvoke(); });
    OnClick(_leaveClan, Method<&CurrentClanInteractionView::Leave>(this));
}

void CurrentClanInteractionView::Show(CurrentClanController& clan, Handler<> onEdit) {
    ClanBaseView::Show();
    m_clan = base::Ref(&clan);
    m_onEdit = std::move(onEdit);
    auto& model = clan.Model();
    // One button serves for both leaving and destroying the clan, so either permission shows it,
    // and a change of either one updates it.
    const auto showLeave = [&, this] { _leaveClan->GetObject().SetActive(model.CanLeaveClan || model.CanDestroyClan); };
    Bind(model, {{"CanEditClan", [&, this] { _editClan->GetObject().SetActive(model.CanEditClan); }},
                 {"CanLeaveClan", showLeave},
                 {"CanDestroyClan", showLeave}});
}

void CurrentClanInteractionView::Leave() {
    // Reads m_clan when it runs. It is captured by copy below, because the confirmation is
    // answered after Leave has returned.
    const auto loadAgain = [this] {
        ClanPanelUtils::Load(*Panel(), [this](auto token) { return m_clan->Refresh(token); });
    };
    // Only the question differs. The same call to LeaveFromClan follows in both cases, and if both
    // permissions are set, the player is asked about destroying the clan.
    Confirm(m_clan->Model().CanDestroyClan ? UIMessageBoardType::ConfirmDestroyClan
                                           : UIMessageBoardType::ConfirmLeaveFromClan,
            [=, this] { Send(m_clan->LeaveFromClan(Panel()->Token()), nullptr, loadAgain); });
}
