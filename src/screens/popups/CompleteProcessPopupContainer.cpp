#include "screens/popups/CompleteProcessPopupContainer.h"

#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageCompleteProcessClient.h"
#include "core/utils/CallIfRegistered.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

using State = CompleteProcessPopup::State;

DESCRIBE(CompleteProcessPopupContainer, Base<UIBehaviourBase>, m_maxPopupInQueue, m_maxHeightQueue, m_popupSettings,
         m_anchor, m_elementTransitionCurve)

void CompleteProcessPopupContainer::OnInit() {
    PlayerPopups().StartCompleteProcessCollection(
        Method<&CompleteProcessPopupContainer::OnContinueProcessRegistered>(this),
        Method<&CompleteProcessPopupContainer::OnContinueProcessDeregistered>(this));
    m_subscriptions.Add(PlayerPopups().EventForceQuitPopups,
                        Method<&CompleteProcessPopupContainer::OnForceQuitPopups>(this));
    m_subscriptions.Add(PlayerPopups().EventForceQuitPrevPopup,
                        Method<&CompleteProcessPopupContainer::OnForceQuitPrevPopup>(this));
    m_subscriptions.Add(PlayerPopups().EventForceQuitPopup,
                        Method<&CompleteProcessPopupContainer::OnForceQuitPopup>(this));
}

/// Queues an unanswered battle group invitation again, because the sender is waiting for an answer.
static void RequeueInvitation(const CompleteProcessPopup& popup) {
    if (popup.Args().Type != CompleteProcessPopupType::BattleGroupInvite || popup.CurrentState() > State::Showing)
        return;
    for (const MessageBoardArgs& entry : popup.Args().Args)
        PlayerPopups().Register(
            CompleteProcessArgs::BattleGroupInvite(entry.At<int32_t>(1), entry.At<int32_t>(2), entry.TextAt(0)));
}

/// Pop-ups that are still waiting are shown by the next container. m_currentPopupInQueue contains those that are
/// already on the screen.
void CompleteProcessPopupContainer::OnDeInit() {
    PlayerPopups().StopCompleteProcessCollection(
        Method<&CompleteProcessPopupContainer::OnContinueProcessRegistered>(this),
        Method<&CompleteProcessPopupContainer::OnContinueProcessDeregistered>(this));
    for (const Popup& popup : m_currentPopupInQueue) RequeueInvitation(*popup);
    m_currentPopupInQueue.Clear();
    m_waitDestroyPopupQueue.Clear();
    for (const auto& [type, pool] : std::exchange(m_pools, {})) pool->DeInit();
}

void CompleteProcessPopupContainer::OnContinueProcessRegistered(const Args& args) { m_popupQueue.Add(args); }
void CompleteProcessPopupContainer::OnContinueProcessDeregistered(const Args& args) { m_popupQueue.Remove(args); }

// ---- Early removal

template <class F> void CompleteProcessPopupContainer::ForceQuit(F matches) {
    for (const Popup& popup : m_currentPopupInQueue)
        if (matches(popup->Args())) popup->SetCurrentState(State::FadingOut);
}
void CompleteProcessPopupContainer::OnForceQuitPopups() {
    for (const Popup& popup : m_currentPopupInQueue) RequeueInvitation(*popup);
    ForceQuit([](const CompleteProcessArgs&) { return true; });
}

static bool IsReadyState(CompleteProcessPopupType type) {
    return type == CompleteProcessPopupType::FriendReadyToBattle ||
           type == CompleteProcessPopupType::FriendNotReadyToBattle;
}
/// Hides the previous pop-ups about the same friend, who is identified by the argument at index `argNumber`.
void CompleteProcessPopupContainer::OnForceQuitPrevPopup(const Args& args, int32_t argNumber) {
    if (!IsReadyState(args->Type)) return;
    const auto value = args->Args[0].At<int32_t>(argNumber);
    ForceQuit([=](const CompleteProcessArgs& popup) {
        return IsReadyState(popup.Type) && popup.Args[0].At<int32_t>(argNumber) == value;
    });
}
void CompleteProcessPopupContainer::OnForceQuitPopup(int32_t value, int32_t argNumber, CompleteProcessPopupType type) {
    ForceQuit([=](const CompleteProcessArgs& popup) {
        return popup.Type == type && popup.Args[0].At<int32_t>(argNumber) == value;
    });
}

// ---- Updates

void CompleteProcessPopupContainer::Tick() {
    if (!m_popupQueue.empty()) CreateQueuedPopups();
    UpdateShownPopups();
    UpdateFadingPopups();
}

/// False during tutorials and stories, and while a pop-up fades out, because the others are about to move.
bool CompleteProcessPopupContainer::HasSpace() const {
    if (UIManager::VillageIntroContainer || UIManager::ComicsContainer || !m_waitDestroyPopupQueue.empty())
        return false;
    if (CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying)) return false;
    if (m_currentPopupInQueue.Count() >= m_maxPopupInQueue) return false;
    float height = 0;
    for (const Popup& popup : m_currentPopupInQueue) {
        if (popup->CurrentState() > State::Showing) return false;
        height += popup->GetHeight();
    }
    return height <= static_cast<float>(m_maxHeightQueue);
}

/// Also true while one screen replaces another. Otherwise, pop-ups that can wait would flash up in between.
static bool IsScreenOpen() {
    const auto* const screens = SubpanelsContainer::Current();
    return screens && screens->IsActive();
}

static bool IsBoardOpen() {
    const auto* const boards = UIMessageBoard::TryInstance();
    return boards && boards->CurrentMessage();
}

/// Overlays hide all pop-ups, which would run out without being seen.
static bool IsOverlayOpen() {
    const auto* const overlays = VillageOverlayUpperContainer::Current();
    return overlays && overlays->IsActive();
}

/// While a screen or board covers the village, or the results of a battle are about to, pop-ups that can wait (HasTime)
/// stay in the queue. They also wait for other pop-ups to disappear, because a second one covers signs of the village.
const CompleteProcessPopupContainer::Args* CompleteProcessPopupContainer::FindNext() const {
    if (IsOverlayOpen()) return nullptr;
    const bool isPlaceTaken =
        IsScreenOpen() || IsBoardOpen() || !PlayerBattleResults().empty() || !m_currentPopupInQueue.empty();
    return m_popupQueue.Find([=, this](const Args& args) {
        const auto* const settings = m_popupSettings.Find([&](const auto& entry) { return entry.Type == args->Type; });
        return !isPlaceTaken || !settings || !settings->HasTime;
    });
}

void CompleteProcessPopupContainer::CreateQueuedPopups() {
    bool isAnyNew = false;
    for (const Args* first; HasSpace() && (first = FindNext()); isAnyNew = true) {
        const Args next = *first;
        PlayerPopups().Deregister(next); // also removes it from the queue
        CreatePopup(next);
    }
    if (!isAnyNew) return;
    RepositionElements({});
    for (const Popup& popup : m_currentPopupInQueue)
        if (popup->CurrentState() == State::FadingIn) popup->SetCurrentState(State::Showing);
}

void CompleteProcessPopupContainer::CreatePopup(const Args& args) {
    auto* const settings =
        m_popupSettings.Find([&](const CompleteProcessPopupSettings& entry) { return entry.Type == args->Type; });
    if (!settings) return;
    if (!m_pools.ContainsKey(args->Type)) {
        const auto pool = base::Make<Pool>();
        pool->Init(*settings->Prototype, Panel(), 1);
        m_pools.Add(args->Type, pool);
    }
    CompleteProcessPopup& popup = m_pools[args->Type]->GetFromPool();
    popup.GetObject().SetParent(m_anchor, engine::Keep::LocalTransform);
    Panel()->AddBehaviours(popup.GetObject());
    popup.SetInfo(*settings, args);
    m_currentPopupInQueue.Add(popup);
    settings->Sound.TryPlay(*this);
}

void CompleteProcessPopupContainer::RepositionElements(const engine::Curve& curve) {
    float offset = 0;
    for (const Popup& popup : m_currentPopupInQueue) {
        popup->MoveTo(offset, curve);
        offset += popup->GetHeight();
    }
}

void CompleteProcessPopupContainer::UpdateShownPopups() {
    if (IsScreenOpen()) // pop-ups with HasTime would hide its buttons
        for (const Popup& popup : m_currentPopupInQueue)
            if (popup->Settings().HasTime && popup->CurrentState() == State::Showing)
                popup->SetCurrentState(State::FadingOut);
    for (int32_t i = 0; i < m_currentPopupInQueue.Count();) {
        const Popup popup = m_currentPopupInQueue[i];
        // FadingOut only starts the animation, so the next state begins at once.
        if (popup->CurrentState() == State::FadingOut) popup->SetCurrentState(State::WaitRePosition);
        popup->Advance();
        if (popup->CurrentState() != State::OutTime) {
            ++i;
            continue;
        }
        m_waitDestroyPopupQueue.Add(popup);
        m_currentPopupInQueue.RemoveAt(i);
        RepositionElements(m_elementTransitionCurve);
    }
}

void CompleteProcessPopupContainer::UpdateFadingPopups() {
    for (const Popup& popup : BXList(m_waitDestroyPopupQueue)) {
        popup->Advance();
        if (popup->CurrentState() != State::ReadyToDestroy) continue;
        m_waitDestroyPopupQueue.Remove(popup);
        m_pools[popup->Settings().Type]->ReturnToPool(*popup);
    }
}
