#include "screens/popups/CompleteProcessPopup.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/RateInfoControllerClient.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/FriendActions.h"
#include "client/village/actions/GroupActions.h"
#include "engine/routine/Time.h"
#include "engine/ui/Canvas.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

using ZR::MetagameService::RateInfo;

DESCRIBE(CompleteProcessPopupSettings, Type, MoveType, Image, Prototype, LifeTime, WaitRePositionTime, FadeOutTime,
         Sound, HasTime)
DESCRIBE(CompleteProcessPopup::PopupImage, Type, Image)
DESCRIBE(CompleteProcessPopup, Base<UIBehaviourBase>, m_textTitle, m_text, m_moveClickLabel, m_animator, m_startShow,
         m_startHide, m_popupImages, OPERATION(OnButtonClose), OPERATION(OnMoveButtonClick))
DESCRIBE(CompleteProcessPopupDisLike, Base<CompleteProcessPopup>)
DESCRIBE(CompleteProcessPopupLike, Base<CompleteProcessPopupDisLike>, m_resultText)
DESCRIBE(CompleteProcessPopupChallenge, Base<CompleteProcessPopup>)
DESCRIBE(CompleteProcessPopupFriend, Base<CompleteProcessPopup>, OPERATION(Accept), OPERATION(Decline))
DESCRIBE(CompleteProcessPopupBattleGroup, Base<CompleteProcessPopup>, OPERATION(Accept))

// ---- Life cycle

void CompleteProcessPopup::SetInfo(const CompleteProcessPopupSettings& settings,
                                   const CompleteProcessArgs::Popup& args) {
    m_settings = settings;
    m_args = args;
    SetMessages();
    m_positionCurve = {};
    m_lastStateSwitchTime = engine::Time::SinceStart();
    SetCurrentState(State::FadingIn);
    for (const PopupImage& image : m_popupImages) image.Image->SetActive(image.Type == settings.Image);
    if (m_moveClickLabel) m_moveClickLabel->SetActive(CompleteProcessNavigation::Exists(settings.MoveType));
}

void CompleteProcessPopup::SetCurrentState(State state) {
    if (std::exchange(m_currentState, state) == state) return;
    if (state == State::Showing || state == State::FadingOut) {
        const bool isShown = state == State::Showing;
        if (Control()) Control()->GetObject().SetActive(isShown);
        m_animator->Play(isShown ? m_startShow : m_startHide);
    }
    EventChangeCurrentState.SafeInvoke(state);
}

/// True if a board or a story covers the pop-up, so that the player can't press it.
static bool IsCovered() {
    const auto* const boards = UIMessageBoard::TryInstance();
    return (boards && boards->CurrentMessage()) || UIManager::ComicsContainer;
}

/// CompleteProcessPopupContainer sets the states that follow FadingIn and FadingOut.
void CompleteProcessPopup::Advance() {
    const double now = engine::Time::SinceStart();
    const auto switchAfter = [&](float seconds, State next) {
        if (now - m_lastStateSwitchTime <= seconds) return;
        SetCurrentState(next);
        m_lastStateSwitchTime = now;
    };
    switch (m_currentState) {
    case State::Showing:
        if (IsCovered()) m_lastStateSwitchTime = now;
        if (now - m_lastStateSwitchTime <= m_settings.LifeTime) break;
        OnTimeout();
        m_lastStateSwitchTime = now;
        break;
    case State::WaitRePosition: switchAfter(m_settings.WaitRePositionTime, State::OutTime); break;
    case State::OutTime: switchAfter(m_settings.FadeOutTime, State::ReadyToDestroy); break;
    case State::FadingOut:
    case State::ReadyToDestroy: break;
    default:
        BX::Core::Engine::Assert::Throw("Trying to tick a message in " + base::EnumText(m_currentState) + " state");
    }
    UpdatePosition();
}

// ---- Position

static engine::Rectangle& GetRectangle(const CompleteProcessPopup& popup) {
    return *popup.GetObject().Get<engine::Rectangle>();
}

float CompleteProcessPopup::GetHeight() const {
    return GetRectangle(*this).Size().Y / engine::Canvas::CanvasUnitsPerSceneUnit;
}

void CompleteProcessPopup::MoveTo(float offset, const engine::Curve& curve) {
    m_positionCurve = curve;
    m_moveStartTime = engine::Time::SinceStart();
    m_startingPosition = GetRectangle(*this).AnchoredPosition().Y;
    m_targetPosition = -offset * engine::Canvas::CanvasUnitsPerSceneUnit;
    if (curve.Keys.empty()) GetRectangle(*this).SetAnchoredPosition({0, m_targetPosition});
}

void CompleteProcessPopup::UpdatePosition() {
    if (m_positionCurve.Keys.empty()) return;
    const auto time = static_cast<float>(engine::Time::SinceStart() - m_moveStartTime);
    const bool hasArrived = time > m_positionCurve.Last().Time;
    const float progress = hasArrived ? 1 : std::clamp(m_positionCurve.At(time), 0.f, 1.f);
    GetRectangle(*this).SetAnchoredPosition({0, std::lerp(m_startingPosition, m_targetPosition, progress)});
    if (hasArrived) m_positionCurve = {};
}

void CompleteProcessPopup::OnMoveButtonClick() {
    OnButtonClose();
    CompleteProcessNavigation::NavigateTo(m_settings.MoveType, *m_args);
}

// ---- Texts

std::string GetCompleteProcessPopup(CompleteProcessPopupType type) {
    return TextProvider::Named("CompleteProcess_", type);
}
std::string GetCompleteProcessPopupTitle(CompleteProcessPopupType type) {
    return TextProvider::Named("CompleteProcess_", type, "_title");
}

std::string CompleteProcessPopup::FormatMessage(const MessageBoardArgs& entry) const {
    return entry.Fill(GetCompleteProcessPopup(m_args->Type));
}

void CompleteProcessPopup::SetTexts(std::string title, std::string text) {
    m_textTitle->SetText(std::move(title));
    m_text->SetText(std::move(text));
}

/// True if the text ends with its own punctuation. A full stop is added to others.
static bool EndsWithPunctuation(CompleteProcessPopupType type) {
    using enum CompleteProcessPopupType;
    return type == TakenBattleRewards || type == NoClustersInRegion || type == StartedWithWorstPing ||
           type == LobbyServerBecameAvailable || type == FriendInvite || type == BattleGroupInvite;
}

/// Joins the entries, as a list if there are several.
static std::string JoinLines(const std::vector<std::string>& entries) {
    if (entries.size() == 1) return entries[0];
    std::string text;
    for (const std::string& entry : entries) text += (text.empty() ? "- " : "\n- ") + entry;
    return text;
}

void CompleteProcessPopup::SetMessages() {
    std::vector<std::string> entries;
    for (const MessageBoardArgs& entry : m_args->Args) entries.push_back(FormatMessage(entry));
    SetTexts(GetCompleteProcessPopupTitle(m_args->Type),
             JoinLines(entries) + (EndsWithPunctuation(m_args->Type) ? "" : "."));
}

void CompleteProcessPopupDisLike::SetMessages() {
    BXList<RateInfo> rates;
    std::vector<std::string> names;
    for (const MessageBoardArgs& entry : Args().Args) {
        rates.Add(entry.At<RateInfo>(0));
        names.push_back(FormatMessage({rates.Last().SenderName}));
    }
    SetTexts(TextProvider::GetCompleteProcessPopup(rates[0].Type), JoinLines(names));
    PlayerRatings().SetRateInfoViewed(rates);
}

void CompleteProcessPopupLike::SetMessages() {
    CompleteProcessPopupDisLike::SetMessages();
    m_resultText->SetText(
        StringExt::SetMessageArgs(StringExt::Translate("CompleteProcess_like_result"), Args().Args.Count()));
}

void CompleteProcessPopupChallenge::SetMessages() {
    MessageBoardArgs arguments = Args().Args[0];
    const std::string name = arguments.TextAt(0);
    arguments.PopFirst<std::string>();
    SetTexts("\"" + name + "\"", FormatMessage(arguments));
}

// ---- Requests. An entry contains the sender's name and ID and, for battle groups, the ID of the group.

void CompleteProcessPopupFriend::Accept() {
    for (const MessageBoardArgs& entry : Args().Args) PlayerActions::AddFriendFromClient(entry.At<int32_t>(1));
    OnButtonClose();
}
void CompleteProcessPopupFriend::Decline() {
    for (const MessageBoardArgs& entry : Args().Args) PlayerActions::RejectFriend(entry.At<int32_t>(1));
    OnButtonClose();
}

static void JoinGroup(int32_t inviter, int32_t group) {
    if (Village().BattleGroupID == group) return;
    const bool hasOtherMembers = Village().IsInBattleGroup() && PlayerSession().BattleGroup.Players.Count() > 1;
    if (!hasOtherMembers) return PlayerActions::AcceptInviteInBattleGroup(inviter, group);
    const auto isInvited = [=] {
        // There is no village if the board closes because the game restarts.
        const auto village = BX::Core::SingletonManual<IVillageSessionClient>::Instance();
        return village && village->Session().IsHaveInviteInBattleGroup(inviter, group);
    };
    const auto accept = [=] {
        const bool canJoin = isInvited();
        if (canJoin) PlayerActions::AcceptInviteInBattleGroup(inviter, group); // also removes the invitation
        UIMessageBoard::Instance().HidePanel();
        if (!canJoin) UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::BattleGroupNoInvite);
    };
    // Without an answer, the other player would wait, and couldn't send another invitation.
    const auto declineIfUnanswered = [=] {
        if (isInvited()) PlayerActions::RejectInviteInBattleGroup(inviter, group);
    };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::AcceptInviteInOtherBattleGroup,
                                           {.FirstButtonCallback = accept, .PanelHideCallback = declineIfUnanswered});
}

void CompleteProcessPopupBattleGroup::Accept() {
    for (const MessageBoardArgs& entry : Args().Args) JoinGroup(entry.At<int32_t>(1), entry.At<int32_t>(2));
    SetCurrentState(State::FadingOut);
}
void CompleteProcessPopupBattleGroup::OnButtonClose() {
    for (const MessageBoardArgs& entry : Args().Args)
        PlayerActions::RejectInviteInBattleGroup(entry.At<int32_t>(1), entry.At<int32_t>(2));
    CompleteProcessPopup::OnButtonClose();
}
