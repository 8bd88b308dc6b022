#include "client/hud/frontend/UIFrontend.h"

#include "base/Describe.h"
#include "client/avatars/AvatarManager.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/hud/joystick/JoystickPanel.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "core/utils/Singleton.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "logging/Debug.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"

DESCRIBE(UIFrontend, Base<PanelContainer>)

static const bool isRegistered = UIManager::UIFrontend.RegisterClass<UIFrontend>();

void UIFrontend::Init(engine::Handle<engine::Camera> camera) {
    ZRPanelContainer::Init(camera);
    m_battleEvents.Add(GameProgram().Session()->EventSessionStateChanged,
                       Method<&UIFrontend::OnSessionStateChanged>(this));
    m_battleEvents.Add(GameProgram().BattleController()->CharacterManager->EventCharacterDead,
                       Method<&UIFrontend::OnCharacterDead>(this));
    m_registered.emplace(*this);
    CachedAvatarsOfPlayers();
}

/// Adds the avatars from social networks to the cache. Each is downloaded when a widget shows it for the first time.
void UIFrontend::CachedAvatarsOfPlayers() {
    const BattleSessionBase& session = *GameProgram().Session();
    for (const auto& player : session.SessionInfoPlayers) {
        const auto* info = session.PlayersGameplayInfo.Find(player->AccountID);
        if (!info) continue;
        const ZR_Core::PlayerAvatarDesc& avatar = (*info)->Avatar;
        if (avatar.Type == AvatarType::Facebook || avatar.Type == AvatarType::VK)
            AvatarManager::Instance().GetAvatar(avatar.Type, avatar.Url, /*halfResolution*/ false);
    }
}

void UIFrontend::DeInit() {
    m_registered.reset();
    m_battleEvents.Clear();
    m_requestedTabs.Clear();
    ZRPanelContainer::DeInit();
}

void UIFrontend::ShowStartPanel() {
    SetStartPanel(PanelTypeExt::GetPanelPath(PanelType::JoystickPanel, ClassName()));
    ZRPanelContainer::ShowStartPanel();
}

bool UIFrontend::IsBattlefieldVisible() const {
    const auto* controls = dynamic_cast<const JoystickPanel*>(CurrentPanel().Get());
    return controls && controls->State() == PanelState::Show;
}

// ---- The menu

bool UIFrontend::IsMenuShown() const {
    return dynamic_cast<BattleSubpanels*>(CurrentPanel().Get()) && BattleSubpanelsSubpanelShown;
}

void UIFrontend::ShowMainHUD() {
    if (IsShownOrLoading(PanelType::BattleSubpanels)) BackToFirstPanel();
}

void UIFrontend::ShowStatistics(bool force) {
    const auto* header = UIManager::UIBattleHeader.As<UIBattleHeader>();
    if (const auto emotes = header ? header->GetSmileyBoard() : nullptr) emotes->HideSmileyBoard();
    ShowTab({"Statistics", &BattleSubpanels::ShowStatisticsSubpanel}, force);
}
void UIFrontend::ShowMiniMap(::MapActionType mapAction, std::optional<int32_t> signalTarget) {
    if (IsAnyFinish(GameProgram().Session()->SessionState())) return;
    MapActionType = mapAction;
    SignalTarget = signalTarget;
    ShowTab({"MiniMap", &BattleSubpanels::ShowMiniMapSubpanel}, /*force*/ false);
}
void UIFrontend::ShowBattleCharactersPanel(float /*delay*/) {
    if (!IsAnyFinish(GameProgram().Session()->SessionState()))
        ShowTab({"BattleCharacters", &BattleSubpanels::ShowBattleCharactersSubpanel}, /*force*/ false);
}

/// With `force`, waits for a menu that is closing, and then opens a new one.
void UIFrontend::ShowTab(const Tab& tab, bool force) {
    auto* const menu = dynamic_cast<BattleSubpanels*>(CurrentPanel().Get());
    const bool isShownOrLoading = IsShownOrLoading(PanelType::BattleSubpanels);
    if (menu && isShownOrLoading) return (menu->*tab.Show)();
    if (force && !isShownOrLoading)
        return ForceShowPanel(PanelType::BattleSubpanels,
                              [this, tab](engine::Handle<Panel>) { ShowTab(tab, /*force*/ false); });
    if (menu) return; // it is closing
    m_requestedTabs.Add(tab);
    ShowPanel(PanelType::BattleSubpanels);
}

void UIFrontend::BackToPanel(int32_t count, OnShown callback) {
    if (GameProgram().Session()->SessionState() != BattleSessionState::BattleFinished)
        ZRPanelContainer::BackToPanel(count, std::move(callback));
}

/// Shows the requested tabs. If another panel than the menu has opened, the requests are dropped.
void UIFrontend::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    EventPanelShown.SafeInvoke(CurrentPanel());
    for (const Tab& tab : std::exchange(m_requestedTabs, {})) {
        if (auto* menu = dynamic_cast<BattleSubpanels*>(CurrentPanel().Get()))
            (menu->*tab.Show)();
        else
            Debug::LogWarning(std::string("!!!OnBattleSubpanelsShownShow") + tab.Name +
                              ": panel is null or panel isn't BattleSubpanel. Type of the panel is:" +
                              (CurrentPanel() ? CurrentPanel().ClassName() : ""));
    }
}

// ---- Events that open the menu

void UIFrontend::OnSessionStateChanged(BattleSessionState state) {
    switch (state) {
    case BattleSessionState::WaitPlayers:
    case BattleSessionState::WaitStartBattle:
    case BattleSessionState::Battle:
    case BattleSessionState::BattlePaused: return;
    case BattleSessionState::BattleFinishing: return ShowMainHUD(); // the winner stands where the menu would be
    case BattleSessionState::BattleFinished: return ShowStatistics(/*force*/ true);
    }
    throw base::Exception("unknown sessionState " + base::EnumText(state));
}

void UIFrontend::OnCharacterDead(Character& character, const PunchInfo&) {
    const BattleSessionBase& session = *GameProgram().Session();
    if (IsAnyFinish(session.SessionState()) || character.AccountID() != session.AccountID()) return;
    if (LocalHeroTracker::AreAllDead(session.AccountID())) ShowStatistics(/*force*/ true);
}
