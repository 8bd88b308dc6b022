#include "client/hud/joystick/JoystickPanel.h"

#include "app/texts/StringExt.h"
#include "arena/scenario/ScenarioManager.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/Singleton.h"
#include "engine/routine/Time.h"
#include "engine/ui/CanvasGroup.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/data/balance/BattleBalance.h"
#include "ui/devices/InputHACK.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

using Vevozu::Engine::ScenarioManager;

DESCRIBE(JoystickPanel, Base<ZRPanel>, m_go, m_joystickRect, m_hudDisableDummy, m_joystickDummy, m_infoLabelDomination,
         m_infoLabelLarge, m_infoLabelSmall, m_deadLabelColor, m_characterSlots, m_characterAISelectorHint,
         m_timeBeforeBattleStartToShowCharacterChoiceList, m_keyBehaviour, m_keyIconMover, OPERATION(OnMiniMapClick))

namespace {

void ShowLine(ZRText& line, const std::string& key) {
    line.GetObject().SetActive(true);
    line.SetText(StringExt::Translate(key));
}
void HideLine(ZRText& line) { line.GetObject().SetActive(false); }

void StartArenaSounds() {
    const BattleRenderer* const battle = BattleRenderer::TryInstance();
    if (const auto arena = battle ? battle->BattleSettings() : nullptr) arena->PlayEmbientSounds();
}

bool IsAnyHeroComing() {
    const auto ship = GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(Session().AccountID());
    return ship && ship->Characters.Exists(
                       [](const auto& hero) { return hero->State() == DrakarCharacterState::PreparingToSpawn; });
}

std::string Rounded(float seconds) { return base::ToText(int32_t(std::nearbyint(seconds))); }

}

JoystickPanel* JoystickPanel::Current() {
    return Frontend() ? dynamic_cast<JoystickPanel*>(Frontend()->CurrentPanel().Get()) : nullptr;
}

void JoystickPanel::OnInit() {
    m_largeLabelColor = m_infoLabelLarge->Style().Color;
    ViewSubscriptions::Add(m_subscriptions, Session().EventSessionStateChanged,
                           [this](BattleSessionState) { RefreshControlsState(); });
    m_subscriptions.Add(MainManager::Instance()->EventApplicationFocus, [this](bool hasFocus) {
        if (!hasFocus && m_fingerId != -1) OnJoystickRelease();
    });
    if (m_keyIconMover)
        m_subscriptions.Add(m_keyIconMover->EventMovingFinished, Method<&JoystickPanel::OnKeyIconArrived>(this));
    ApplyControlType(InputHACK::GetInputTypeHACK());
    for (const auto& slot : m_characterSlots) {
        m_subscriptions.Add(slot->EventCharacterChoiceListShowBegin,
                            [this](BattleCharacterSlotBehaviour& opened, bool) {
                                for (const auto& other : m_characterSlots)
                                    if (other.Get() != &opened && other->AnySelectorShown())
                                        other->ForceHideSelectors();
                                if (m_isHeroHintShown) ShowHeroChoiceHint();
                            });
        m_subscriptions.Add(slot->EventCharacterChoiceListHideEnded, [this](BattleCharacterSlotBehaviour&, bool) {
            if (m_isHeroHintShown) ShowHeroChoiceHint();
        });
    }
    if (m_characterAISelectorHint) m_characterAISelectorHint->SubscribeForHint(m_characterSlots);
    if (!LocalHeroTracker::AreAllDead(Session().AccountID())) return;
    // The player returns to the battle, but their last hero has died in the meantime.
    m_playerSpawnedAtLeastOnce = m_lastPlayerIsDead = true;
    StartArenaSounds();
}

void JoystickPanel::OnDeInit() {
    if (m_characterAISelectorHint) m_characterAISelectorHint->UnsubscribeForHint();
}

void JoystickPanel::Show() {
    ZRPanel::Show();
    m_go->SetActive(false);
    const auto enableForTouch = [this](CursorController::InputType type) {
        m_joystickRect->GetObject().SetActive(type == CursorController::InputType::Touch);
    };
    enableForTouch(CursorController::Instance().LastInputType());
    m_shownEvents.Add(CursorController::Instance().EventLastInputChanged, enableForTouch);
    m_shownEvents.Add(m_joystickRect->EventDown, Method<&JoystickPanel::OnJoystickDown>(this));
    m_shownEvents.Add(m_joystickRect->EventRelease, Method<&JoystickPanel::OnJoystickRelease>(this));
    m_player.Start(
        [this](CharacterHuman& hero, ViewSubscriptions& subscriptions) { SubscribeToHero(hero, subscriptions); },
        [this](CharacterHuman& hero) { OnHeroLost(hero); });
    RefreshControlsState();
    if (m_keyBehaviour &&
        !GameProgram().BattleController()->LootController->GetCollectedKeys(Session().AccountID()).empty())
        m_keyBehaviour->EnableKeyIcon();
    if (const auto& help = UIManager::Instance().GamepadHelp()) help->DisableHelp();
    EnableForceShowCharacterChoiceList = true;
    m_registered.emplace(*this);
}

void JoystickPanel::Hide() {
    m_registered.reset();
    HideCharactersChoiceList();
    if (const auto& help = UIManager::Instance().GamepadHelp()) help->EnableHelp();
    m_shownEvents.Clear();
    m_player.Stop();
    if (m_keyIconMover) m_keyIconMover->BreakMovementIfActive();
    ZRPanel::Hide();
}

/// Only the second and the third layout have a stick.
void JoystickPanel::ApplyControlType(InputType controlType) {
    if (m_joystickDummy)
        m_joystickDummy->SetActive(controlType == InputType::Second || controlType == InputType::Third);
}

void JoystickPanel::OnMiniMapClick() {
    if (auto* frontend = Frontend()) frontend->ShowMiniMap(MapActionType::None);
}

void JoystickPanel::EnableKeyIcon(engine::SceneObject& flyingIcon) {
    if (IsShow(State()) && m_keyIconMover)
        m_keyIconMover->Move(flyingIcon);
    else
        OnKeyIconArrived(flyingIcon);
}
void JoystickPanel::OnKeyIconArrived(engine::Handle<engine::SceneObject> icon) {
    if (m_keyBehaviour) m_keyBehaviour->EnableKeyIcon();
    if (icon) engine::Destroy(*icon);
}

// ---- The floating stick

void JoystickPanel::OnJoystickDown() {
    m_fingerId = m_joystickRect->Touch.FingerId;
    const Vector3f finger = m_joystickRect->Touch.WorldPosition;
    m_go->SetPosition({finger.X, finger.Y, m_go->Position().Z});
}
void JoystickPanel::OnJoystickRelease() {
    m_fingerId = -1;
    m_go->SetActive(false);
}

// ---- The player's hero

void JoystickPanel::SubscribeToHero(CharacterHuman& hero, ViewSubscriptions& subscriptions) {
    if (!std::exchange(m_playerSpawnedAtLeastOnce, true)) StartArenaSounds();
    CharacterModeControllerHumanNormal& mode = *hero.Locomotion().ModeNormal;
    subscriptions.Add(hero.EventDead, [this](Character&, const PunchInfo&) { RefreshControlsState(); });
    subscriptions.Add(mode.EventRobbingStart, [this](CharacterHuman&) { RefreshControlsState(); });
    subscriptions.Add(mode.EventRobbingHouseLeave, [this] { RefreshControlsState(); });
    RefreshControlsState();
}

/// False while the hero is inside a building, where no control works.
bool JoystickPanel::CanControlHero() const {
    const auto hero = m_player.Get();
    return hero && !hero->Dead() && !hero->Locomotion().ModeNormal->StateBetweenRobbingStartAndHouseLeave();
}

void JoystickPanel::OnHeroLost(CharacterHuman& hero) {
    m_lastPlayerIsDead = hero.Dead();
    RefreshControlsState();
}

// ---- Messages

void JoystickPanel::RefreshControlsState() {
    m_isHeroHintShown = false;
    const BattleSessionState state = Session().SessionState();
    switch (state) {
    case BattleSessionState::WaitPlayers:
    case BattleSessionState::WaitStartBattle:
    case BattleSessionState::BattlePaused: return ShowWaiting(state);
    case BattleSessionState::Battle:
        m_hudDisableDummy->SetActive(CanControlHero()); // the controls that need a hero
        if (!m_player.Get()) return ShowWithoutHero();
        HideLine(*m_infoLabelLarge);
        return HideLine(*m_infoLabelSmall);
    case BattleSessionState::BattleFinishing:
    case BattleSessionState::BattleFinished:
        GetObject().Get<engine::CanvasGroup>()->Opacity = 0; // only the outcome is visible now
        HideCharactersChoiceList();
        m_hudDisableDummy->SetActive(false);
        for (const auto& line : {m_infoLabelLarge, m_infoLabelSmall, m_infoLabelDomination}) HideLine(*line);
        return;
    }
    throw base::Exception("unknown sessionState " + base::EnumText(state));
}

void JoystickPanel::ShowWaiting(BattleSessionState state) {
    const bool isPaused = state == BattleSessionState::BattlePaused;
    m_hudDisableDummy->SetActive(state == BattleSessionState::WaitStartBattle && m_player.Get());
    m_infoLabelLarge->GetObject().SetActive(!isPaused);
    ShowLine(*m_infoLabelSmall, "lbl_waiting_for_other_players_to_join");
    if (isPaused) HideLine(*m_infoLabelSmall);
    HideLine(*m_infoLabelDomination);
}

void JoystickPanel::ShowWithoutHero() {
    if (!m_playerSpawnedAtLeastOnce) {
        HideLine(*m_infoLabelLarge);
        ShowHeroChoiceHint();
    } else if (m_lastPlayerIsDead) { // otherwise, the player is about to get another hero
        ShowLine(*m_infoLabelLarge, "lbl_you_are_dead");
        m_infoLabelLarge->SetStyleColor(m_deadLabelColor);
        if (LocalHeroTracker::AreAllDead(Session().AccountID()))
            ShowLine(*m_infoLabelSmall, "lbl_all_characters_are_dead");
        else
            ShowHeroChoiceHint();
    }
}

/// Tells the player to choose a hero, or that the next hero is getting ready.
void JoystickPanel::ShowHeroChoiceHint() {
    m_isHeroHintShown = true;
    ShowLine(*m_infoLabelSmall, !m_playerSpawnedAtLeastOnce ? "lbl_choose_character_to_start_battle"
                                : IsChoiceListShown()       ? "lbl_choose_other_character_or_respawn"
                                                            : "lbl_next_character_gets_ready");
}

void JoystickPanel::OnTick() {
    if (m_fingerId == -1) m_go->SetActive(false);
    const float millisecondsToStart = float(GameProgram().BattleSettings()->TimeToStartBattle) -
                                      GameProgram().BattleController()->CurrBattleTime() * 1000;
    if (millisecondsToStart > 0) ShowTimeToStart(millisecondsToStart);
    ShowDomination();
    if (millisecondsToStart <= m_timeBeforeBattleStartToShowCharacterChoiceList * 1000) OpenHeroList();
}

void JoystickPanel::ShowTimeToStart(float milliseconds) {
    m_infoLabelLarge->SetStyleColor(m_largeLabelColor);
    // A lesson can delay the start of the battle indefinitely.
    const bool isHeldBack = GameProgram().BattleController()->CurrBattleTime() < 0;
    m_infoLabelLarge->SetText(
        isHeldBack ? ""
                   : StringExt::SetMessageArgs(StringExt::Translate("lbl_battle_starts_within_waiting_screen"),
                                               base::ToText(int32_t(std::ceil(milliseconds / 1000)))));
}

void JoystickPanel::ShowDomination() {
    const auto domination =
        dynamic_cast<ScenarioManager&>(*GameProgram().SceneController()->ScenarioManager()).DominationInProcess();
    const bool isShown = domination && Session().SessionState() == BattleSessionState::Battle;
    m_infoLabelDomination->GetObject().SetActive(isShown);
    if (!isShown) return;
    const bool isOwn = IsLocalTeam(domination->Team);
    std::string format = StringExt::Translate(isOwn ? "lbl_domination_ally_format" : "lbl_domination_enemy_format");
    if (domination->IsContested) { // the line pulses
        const double phase = std::fmod(engine::Time::Game(), 2.0);
        const auto opacity = uint32_t(std::nearbyint((phase < 1 ? phase : 2 - phase) * 255));
        constexpr std::string_view Orange = "color=orange";
        const std::string pulsing = "color=#FFA300" + base::ToText(opacity, "X2");
        for (size_t position = 0; (position = format.find(Orange, position)) != std::string::npos;
             position += pulsing.size())
            format.replace(position, Orange.size(), pulsing);
    }
    m_infoLabelDomination->SetText(StringExt::SetMessageArgs(format, Rounded(domination->SecondsLeft)));
}

// ---- The lists of heroes

void JoystickPanel::EnableRespawnControls() {
    for (const auto& slot : m_characterSlots) slot->EnableRespawnControls();
}
void JoystickPanel::HideCharactersChoiceList() {
    for (const auto& slot : m_characterSlots)
        if (slot->AnySelectorShown()) slot->ForceHideSelectors();
}

bool JoystickPanel::CloseLineupList() {
    const bool isOptional = m_characterSlots.Exists([](const auto& slot) { return slot->AnySelectorShown(); }) &&
                            LocalHeroTracker::IsAnyFighting(Session().AccountID());
    if (isOptional) HideCharactersChoiceList();
    return isOptional;
}

bool JoystickPanel::IsChoiceListShown() const {
    return m_characterSlots.Exists([](const auto& slot) { return slot->ChoiceListShown(); });
}

/// Opens the list as soon as the player has to choose a hero, and again if something has closed it. After a death, it
/// waits until "You have fallen" appears: until then, the player still presses keys and buttons for the fight.
void JoystickPanel::OpenHeroList() {
    const int32_t account = Session().AccountID();
    const auto& respawn = BattleClient().RespawnControllerClient();
    if (m_player.Get() || IsChoiceListShown() || !IsShow(State()) || PlayerInput().BattleSmileyBoardVisible() ||
        !EnableForceShowCharacterChoiceList || !GameProgram().BattleSettings()->SpawningAllowed ||
        IsAnyFinish(Session().SessionState()) || LocalHeroTracker::IsAnyFighting(account) || IsAnyHeroComing() ||
        LocalHeroTracker::AreAllDead(account) || !respawn.IsAnyRespawnSlotAvailable(account))
        return;
    // The next hero gets the first slot, so players find that hero and the list at the same place after each death.
    const int32_t free = respawn.GetFreeRespawnSlot(account);
    const auto& first = m_characterSlots[0];
    for (const auto& slot : m_characterSlots)
        if (slot != first && slot->Index() == free) first->SwapSlots(*slot);
    first->ForceShowCharacterChoiceList();
    ShowHeroChoiceHint();
}
