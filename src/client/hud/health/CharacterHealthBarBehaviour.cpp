/*
 * Draws the health bar and name above a character. SetCharacter binds the bar to a renderer and
 * subscribes to health and absorb events, which refresh the fill, while UpdateHealthBarColor picks
 * the settings for the character's relation to the player. Each Tick then decides on visibility,
 * name and scale from the battle's state, the hero's fight and the camera. ScreenAreaOn reports
 * the room that the plate wants on the screen, and MoveTo shifts only the lifted child towards the
 * area it is given, so the attachment point stays fixed.
 */
#include "client/hud/health/CharacterHealthBarBehaviour.h"

#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/ITutorialFlow.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/nameplates/PlateSpacing.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "client/presentation/objects/location/VisibleObjects.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterHelper.h"

DESCRIBE(HealthBarSettings, m_healthBarType, m_healthBarColor, m_showName, m_showingCondition, m_timeToHide)
DESCRIBE(CharacterHealthBarBehaviour, Base<GradientProgressBar>, m_backgroundProgressBar, m_overhealthProgressBar,
         m_overhealthBackgroundProgressBar, m_visibleWallsLayers, m_headTagShift, m_name, m_effectDisplay, m_settings,
         _premiumFontReplacementSettings, m_lifted, m_barSize)

void CharacterHealthBarBehaviour::OnInit() {
    GradientProgressBar::OnInit();
    GetObject().SetLocalPosition(GetObject().LocalPosition() + m_headTagShift);
    ShowParts();
    ViewSubscriptions::Add(m_subscriptions, GameProgram().Session()->EventLocalSessionInfoChanged,
                           Method<&CharacterHealthBarBehaviour::UpdateHealthBarColor>(this));
}

void CharacterHealthBarBehaviour::OnDeInit() {
    UnsubscribeFromEffects();
    m_healthSubscriptions.Clear();
    m_healthController = nullptr;
    RemovePunchTime();
    m_character = nullptr;
    m_characterRenderer = nullptr;
}

// Can be called again for another character: the old subscriptions are dropped first, so events of
// the former character no longer change this bar. The renderer must not be null.
void CharacterHealthBarBehaviour::SetCharacter(engine::Handle<CharacterRenderer> renderer) {
    UnsubscribeFromEffects();
    m_healthSubscriptions.Clear();
    m_characterRenderer = renderer;
    m_character = &renderer->Character();
    m_healthController = m_character->HealthController.Get();
    m_healthSubscriptions.Add(m_healthController->EventHealthControllerInited,
                              [this](HealthController&) { UpdateHealth(); });
    m_healthSubscriptions.Add(m_healthController->EventHealthChange,
                              [this](HealthController&, float, base::Ptr<const PunchInfo>) { UpdateHealth(); });
    // The total is 0 as long as the health controller has no calculator. The bar is then filled
    // later, by the subscription to EventHealthControllerInited.
    if (TotalHealth() > 0) UpdateHealth();
    UpdateHealthBarColor();

    GetObject().Attach(renderer->TagHealthBar, m_headTagShift);

    // Kept with the effect subscriptions, so UnsubscribeFromEffects also ends the updates of the
    // shield bar.
    m_effectSubscriptions.Add(m_character->EventAbsorbChanged, [this](Character&, float, float) { UpdateHealth(); });
    if (m_effectDisplay) {
        m_effectDisplay->RegisterCharacter(*m_character);
        m_effectSubscriptions.Add(m_character->EventCharacterDeInit, [this](Character&) { UnsubscribeFromEffects(); });
    }
    UpdateVisibility();
}

void CharacterHealthBarBehaviour::UnsubscribeFromEffects() {
    m_effectSubscriptions.Clear();
    if (m_effectDisplay) m_effectDisplay->DeregisterCharacter();
}

// ---- Type

HealthBarType CharacterHealthBarBehaviour::GetHealthBarType() const {
    const BattleSessionBase& session = *GameProgram().Session();
    const CharacterHuman& character = *m_character;
    if (character.IsNPC()) return HealthBarType::NPC;
    if (character.IsLocalPlayer()) return HealthBarType::LocalPlayer;
    // A character without session info counts as an enemy.
    const bool isAlly = character.SessionInfo &&
                        CharacterHelper::CharactersAreAlly(session.GetLocalPlayerSessionInfo(), *character.SessionInfo);
    const bool isOwn = character.AccountID() == session.AccountID();
    if (character.IsPlayer()) {
        // The IsLocalPlayer check above has already failed here, so in a replay the account
        // decides who gets the local player's bar.
        if (GameProgram().IsReplay() && isOwn) return HealthBarType::LocalPlayer;
        return isAlly ? HealthBarType::FriendlyPlayer : HealthBarType::EnemyPlayer;
    }
    if (character.IsPlayerAI()) {
        // The enemy check comes before the account check: an AI on the player's own account gets
        // LocalPlayerAI only if it is also an ally.
        if (!isAlly) return HealthBarType::EnemyPlayerAI;
        return isOwn ? HealthBarType::LocalPlayerAI : HealthBarType::FriendlyPlayerAI;
    }
    BX::Core::Engine::Assert::Throw("Wrong logic", this);
    return HealthBarType::Undefined;
}

void CharacterHealthBarBehaviour::UpdateHealthBarColor() {
    // The session event can arrive while no character is set.
    if (!m_character) return;
    m_healthBarType = GetHealthBarType();
    const auto found = std::ranges::find(m_settings, m_healthBarType, &HealthBarSettings::HealthBarType);
    // Points into m_settings, so that list must not change while the pointer is in use.
    m_currentBarSettings = found == m_settings.end() ? nullptr : &*found;
    // Removed before the early return, so a type without settings doesn't keep the timing of the
    // previous type. SetPunchTime adds a new behaviour for the new settings.
    RemovePunchTime();
    if (!m_currentBarSettings) return;
    Renderer().Color = m_currentBarSettings->HealthBarColor();
    const bool isLocalPlayer = m_healthBarType == HealthBarType::LocalPlayer;
    for (const auto& part : GetObject().GetAllInChildren<engine::Renderer>(engine::Inactive::Included))
        part->SortingOrder = isLocalPlayer ? 1 : 0; // players look for their own bar
    if (m_backgroundProgressBar) m_backgroundProgressBar->UpdateWithoutDelay();
    m_name->GetObject().SetActive(m_currentBarSettings->ShowName() && !m_characterRenderer->HideName);
    if (m_currentBarSettings->ShowName() && m_healthBarType != HealthBarType::NPC) ShowAccountName();
    SetPunchTime();
}

void CharacterHealthBarBehaviour::ShowAccountName() {
    const auto player = GameProgram().Session()->GetSessionInfoPlayerByAccount(m_character->AccountID());
    if (!player) return;
    FontReplacementSettings::ShowPlayerName(*m_name, player->Name(), _premiumFontReplacementSettings,
                                            player->IsBattlePassPremium, m_healthBarType == HealthBarType::LocalPlayer);
}

void CharacterHealthBarBehaviour::SetPunchTime() {
    // Without a behaviour m_punchTimeBehaviour stays null, which MayBeVisible takes as no
    // restriction.
    if (m_currentBarSettings->ShowingCondition() == PunchTimeBehaviour::ShowingConditionType::Always) return;
    auto& behaviour = GetObject().Add<PunchTimeBehaviour>();
    behaviour.SetUp(m_currentBarSettings->ShowingCondition(), *m_character, m_currentBarSettings->TimeToHide());
    m_punchTimeBehaviour = behaviour;
    Panel()->AddBehaviour(behaviour);
}

void CharacterHealthBarBehaviour::RemovePunchTime() {
    // The field is cleared before the behaviour is destroyed, so it can't be left pointing to a
    // destroyed object. A second call does nothing.
    const auto behaviour = std::exchange(m_punchTimeBehaviour, nullptr);
    if (!behaviour) return;
    Panel()->TryRemoveBehaviourImmediate(*behaviour);
    engine::Destroy(behaviour);
}

// ---- Health

float CharacterHealthBarBehaviour::TotalHealth() const {
    return m_healthController->Calculator ? m_healthController->Calculator->TotalHealth() : 0;
}

/// In the tutorial, the bar only shows the health, without shields. Berserkers are an exception.
void CharacterHealthBarBehaviour::UpdateHealth() {
    const bool showsOnlyHealth = CallIfRegistered(&ZR_Client::ITutorialFlow::IsPackagePlaying) &&
                                 m_character->ViewType != CharacterViewType::Berserk;
    // Both bars share this maximum. With 60 health, 40 absorb and a total of 200, the health bar
    // shows 0.3 and the shield bar 0.2. In the tutorial with a maximum health of 150, they show
    // 0.4 and 0. A maximum of 0 empties both instead of dividing by zero.
    const float maxHealth = showsOnlyHealth ? m_healthController->MaxHealth() : TotalHealth();
    const float fraction = maxHealth > 0 ? m_healthController->CurrentHealth() / maxHealth : 0;
    SetValue(fraction);
    if (m_backgroundProgressBar) m_backgroundProgressBar->SetValue(fraction);
    for (const auto& bar : {m_overhealthProgressBar, m_overhealthBackgroundProgressBar})
        if (bar) bar->SetValue(showsOnlyHealth || maxHealth <= 0 ? 0 : m_character->Absorb / maxHealth);
}

// ---- Visibility

void CharacterHealthBarBehaviour::Tick() {
    GradientProgressBar::Tick();
    UpdateVisibility();
}

// Seconds until the bar disappears once it is out of sight, and until it returns once there is space for it. Without
// this delay, it would flicker in crowds.
static constexpr float MinVisibilityTime = 0.4f;

void CharacterHealthBarBehaviour::UpdateVisibility() {
    if (!m_characterRenderer || !m_character || !m_currentBarSettings) return;
    // There are three cases: a bar that isn't allowed disappears at once, a bar in sight gets the
    // full 0.4 seconds, and one out of sight counts down. With frames of 0.15 seconds the rest
    // goes 0.25, 0.1, -0.05, so it disappears in the third frame. The wall test in IsInSight is
    // skipped when MayBeVisible already fails.
    m_visibleTimeLeft = !MayBeVisible() ? 0
                        : IsInSight()   ? MinVisibilityTime
                                        : m_visibleTimeLeft - engine::Time::FrameTime();
    const bool isVisible = m_visibleTimeLeft > 0;
    GetObject().SetActive(isVisible);
    const bool isInPlayerFight = IsInPlayerFight();
    m_name->GetObject().SetActive(isVisible && m_currentBarSettings->ShowName() && !m_characterRenderer->HideName &&
                                  !isInPlayerFight);
    // Other characters' bars shrink during a nearby fight, but the player's own keeps its size.
    // Size and MoveTo both read this scale back.
    GetObject().SetLocalScale(Vector3f{1, 1, 1} * (isInPlayerFight && !m_character->IsLocalPlayer() ? 0.6f : 1));
}

/// Null once the hero's renderer has been removed.
static engine::Handle<CharacterRendererHuman> FindHeroRenderer() {
    const auto& fighters = *CharactersRenderer::Instance();
    const engine::Handle<CharacterRendererHuman>& hero = fighters.PlayerRenderer();
    return hero && fighters.CharacterRenderers.Contains(hero) ? hero : nullptr;
}

bool CharacterHealthBarBehaviour::IsPlayerTarget() const {
    return CharactersRenderer::Instance()->PlayerTarget() == m_characterRenderer.Get();
}
/// True if the character is so close that its name and large bar would cover the player's fight, or the place where
/// their hero has died.
bool CharacterHealthBarBehaviour::IsInPlayerFight() const {
    constexpr float FightRadius = 7; // metres
    const auto hero = FindHeroRenderer();
    // The hero is at distance 0 from themselves, so their own name is hidden too while they fight.
    // The player's target is exempt and keeps its name and full size.
    return hero && (hero->Character().IsFighting() || hero->Character().Dead()) && !IsPlayerTarget() &&
           Vector3f::Distance(hero->GetActualPosition(), m_characterRenderer->GetActualPosition()) < FightRadius;
}

bool ArePlatesShown() {
    const auto hero = FindHeroRenderer();
    return !IsAnyFinish(GameProgram().Session()->SessionState()) && !(hero && IsMakingFinishingMove(hero->Character()));
}

bool CharacterHealthBarBehaviour::MayBeVisible() const {
    const BattleSessionState state = GameProgram().Session()->SessionState();
    const bool canBeHurt = state == BattleSessionState::Battle || state == BattleSessionState::BattlePaused;
    // The punch time limits only bars that have such a behaviour, and the player's target is shown
    // even when its time has run out. The earlier conditions apply to the target as well.
    return canBeHurt && ArePlatesShown() && !m_characterRenderer->HideHealthBar &&
           m_characterRenderer->IsRenderVisible() && (m_character->IsLocalPlayer() || m_character->RenderVisible()) &&
           (!m_punchTimeBehaviour || m_punchTimeBehaviour->IsShowing() || IsPlayerTarget());
}

// ---- Position

Vector2f CharacterHealthBarBehaviour::Size() const {
    // The name is stacked on the bar: heights add up, while the width is that of the wider part. A
    // bar of 2 by 0.25 units with a name of 1.5 by 0.5 gives 2 by 0.75. A hidden name takes no
    // room.
    Vector2f size = m_barSize;
    if (m_name->GetObject().IsActive()) {
        const Vector2f name = m_name->Layout().Size();
        size = {std::max(size.X, name.X * engine::TextMesh::UnitsPerPoint),
                size.Y + name.Y * engine::TextMesh::UnitsPerPoint};
    }
    const Vector3f scale = m_lifted->LocalScale() * GetObject().LocalScale().X;
    return {size.X * scale.X, size.Y * scale.Y};
}

float CharacterHealthBarBehaviour::PixelsPerUnit(const engine::Camera& camera, Vector3f position) {
    // The step of one unit follows the camera's up axis, so the depth stays the same and the
    // distance measures only pixels.
    return Vector3f::Distance(camera.WorldToScreen(position), camera.WorldToScreen(position + camera.GetObject().Up()));
}

engine::Rect CharacterHealthBarBehaviour::ScreenAreaOn(const engine::Camera& camera) const {
    // Uses the attachment point and not the lifted position. Otherwise each shift by MoveTo would
    // change the area that the next one is based on. With 50 pixels per unit, a plate of 2 by 0.5
    // units at (400, 300) covers (350, 300) to (450, 325).
    const Vector3f position = GetObject().Position(), foot = camera.WorldToScreen(position);
    const float scale = PixelsPerUnit(camera, position);
    const Vector2f size = Size();
    return {{foot.X - size.X * scale / 2, foot.Y}, {foot.X + size.X * scale / 2, foot.Y + size.Y * scale}};
}

void CharacterHealthBarBehaviour::ShowParts() {
    for (int32_t i = 0; i < GetObject().ChildCount(); i++) {
        engine::SceneObject& part = GetObject().Child(i);
        // Only the lifted part waits for free space; the other children follow EnableHealthBar
        // alone.
        part.SetActive(EnableHealthBar && (m_hiddenTimeLeft <= 0 || &part != m_lifted.Get()));
    }
}

void CharacterHealthBarBehaviour::MoveTo(const engine::Rect& area, const engine::Camera& camera) {
    constexpr float Speed = 16; // fraction of the distance per second
    // An empty area hides the bar.
    m_hiddenTimeLeft = area.Size().Y > 0 ? m_hiddenTimeLeft - engine::Time::FrameTime() : MinVisibilityTime;
    ShowParts();
    const Vector3f position = GetObject().Position();
    // Converts pixels to world units: an area that starts 30 pixels above the attachment point, at
    // 60 pixels per unit, gives a lift of 0.5.
    const float lift = (area.Min.Y - camera.WorldToScreen(position).Y) / PixelsPerUnit(camera, position);
    // Covers part of the remaining way, about 0.27 of it in a frame of 1/60 second. The limit of 1
    // keeps frames longer than 1/16 second from overshooting the goal.
    m_currentLift += (lift - m_currentLift) * std::min(engine::Time::FrameTime() * Speed, 1.0f);
    // The parent's scale also applies to this local position, so it is divided out: at scale 0.6,
    // a lift of 0.5 needs about 0.83.
    m_lifted->SetLocalPosition({0, m_currentLift / GetObject().LocalScale().Y, 0});
}

/// True if the character isn't transparent, the bar doesn't cover the character that the camera follows, and no wall is
/// between the bar and the camera, apart from hidden walls.
bool CharacterHealthBarBehaviour::IsInSight() const {
    const CameraManager& cameras = *CameraManager::Instance();
    const auto camera = cameras.WatchingCamera();
    if (!camera) return false;
    const Vector3f eye = camera->GetObject().Position();
    // The wall test comes last, so it runs only for bars that pass the other two checks.
    return !m_characterRenderer->IsMostlyTransparent() && !IsBlockingFollowedCharacter(cameras) &&
           !BattleRenderer::Instance().VisibleObjectsController->IsAnyBetween(GetObject().Position(), eye,
                                                                              m_visibleWallsLayers);
}

/// The area of the screen that a character covers.
static engine::Rect CharacterScreenArea(const engine::Camera& camera, Vector3f chest) {
    const Vector3f middle = camera.WorldToScreen(chest);
    const float metre = Vector3f::Distance(middle, camera.WorldToScreen(chest + camera.GetObject().Up()));
    // Assumes a body 0.8 metres wide and 1.8 metres high around the chest, whatever the
    // character's real size or pose.
    const Vector2f halfSize = {0.4f * metre, 0.9f * metre};
    return {{middle.X - halfSize.X, middle.Y - halfSize.Y}, {middle.X + halfSize.X, middle.Y + halfSize.Y}};
}

/// True if the bar is between the camera and the followed character, where it would be large or hide the character. The
/// overview camera (Spectator) follows no character: there the bar would hide the heroes that the player can choose.
bool CharacterHealthBarBehaviour::IsBlockingFollowedCharacter(const CameraManager& cameras) const {
    constexpr float MinDistance = 8; // metres; closer bars would be too large
    if (cameras.IsMain(CameraManager::CameraType::Spectator))
        return Vector3f::Distance(GetObject().Position(), cameras.MainCamera->GetObject().Position()) < MinDistance;
    const auto& focusPoint = cameras.MainCamera->FocusPoint;
    const auto& follow = cameras.IntellectualCameraController();
    // The followed character's own bar doesn't count as blocking, and without a focus point there
    // is nothing to block.
    if (!focusPoint || !follow || follow->RenderPlayer().Get() == m_characterRenderer.Get()) return false;
    const engine::Camera& camera = *cameras.MainCamera;
    const Vector3f eye = camera.GetObject().Position();
    // The bar's distance from the camera relative to that of the focus point: near 0 at the
    // camera, 1 at the same distance as the focus. With the focus 12 metres away, a bar at 8
    // metres gives 0.67 and is blocking, unless it belongs to the target, whose limit is 0.5. A
    // bar at 10 metres gives 0.83 and blocks only if it overlaps the character on the screen.
    const float fraction = Vector3f::Distance(GetObject().Position(), eye) / Vector3f::Distance(*focusPoint, eye);
    if (IsPlayerTarget()) return fraction < 0.5f;
    return fraction < 0.75f ||
           (fraction < 1 && Overlaps(ScreenAreaOn(camera), CharacterScreenArea(camera, *focusPoint)));
}
