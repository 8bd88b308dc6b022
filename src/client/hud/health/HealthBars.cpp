/*
 * Fills progress bars from the health of a controller or the durability of a breakable object. A
 * change event leads to UpdateValue, which turns the current state into a ratio for SetValue; the
 * bar for heroes also swaps portrait and level for a dead icon when its progress is redrawn. The
 * callbacks capture the bar itself, so the subscriptions end before the target is forgotten.
 */
#include "client/hud/health/HealthBars.h"

#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "ui/places/ScenePlaces.h"

DESCRIBE(HealthControllerBar, Base<GradientProgressBar>)
DESCRIBE(CharacterHealthControllerBar, Base<HealthControllerBar>, m_icon, m_level, m_deadIcon)
DESCRIBE(BreakableHealthBarBehaviour, Base<UIProgressBarBehaviour>, m_headTagShift)
DESCRIBE(ProgressbarHealthBehaviour, Base<UIProgressBarBehaviour>)
DESCRIBE(ProgressbarSlowHealthBehavoiur, Base<UIProgressBarBehaviour>)
DESCRIBE(CharacterNameBehaviour, Base<UIBehaviourBase>, m_name, m_level, m_levelIcon)

// ---- Objects with a health controller

void HealthControllerBar::SetHealthController(base::Ptr<HealthController> controller) {
    m_healthSubscriptions.Clear();
    m_healthController = controller;
    UpdateValue();
    if (controller)
        m_healthSubscriptions.Add(controller->EventHealthChange,
                                  [this](HealthController&, float, base::Ptr<const PunchInfo>) { UpdateValue(); });
}
void HealthControllerBar::UpdateValue() {
    // A missing controller or a maximum of 0 counts as an empty bar; HealthRatio is asked only
    // when the maximum is positive.
    const bool hasHealth = m_healthController && m_healthController->MaxHealth() > 0;
    SetValue(hasHealth ? m_healthController->HealthRatio() : 0);
}
void HealthControllerBar::OnDeInit() {
    m_healthSubscriptions.Clear();
    m_healthController = nullptr;
}

void CharacterHealthControllerBar::SetHealthController(base::Ptr<HealthController> controller) {
    HealthControllerBar::SetHealthController(controller);
    // The cast gives null both for no controller and for one of another kind. The bar itself is
    // already up to date then, and portrait and level stay as they were.
    const auto* health = dynamic_cast<CharacterHealthController*>(controller.Get());
    if (!health) return;
    const Character& character = *health->CharacterOwner;
    SetSprite(m_icon, HeroPortrait(character.AccountID(), character.DBID, character.ViewType));
    m_level->SetText(base::ToText(LevelOf(character)));
}

int32_t CharacterHealthControllerBar::LevelOf(const Character& character) {
    const auto* account = GameProgram().Session()->PlayersGameplayInfo.Find(character.AccountID());
    if (!account) return 0;
    const auto* hero = (*account)->Characters.Find([&](const auto& hired) { return hired.DBID == character.DBID; });
    return hero ? hero->Level() : 0;
}

void CharacterHealthControllerBar::SetProgressBarSprite(base::Ref<engine::Sprite> sprite) {
    m_image->Sprite = std::move(sprite);
    UpdateProgress();
}

void CharacterHealthControllerBar::UpdateProgress() {
    HealthControllerBar::UpdateProgress();
    const bool isDead = Value() == m_minAlphaValue; // the bar is empty
    m_deadIcon->SetActive(isDead);
    m_icon->GetObject().SetActive(!isDead);
    m_level->GetObject().SetActive(!isDead);
}

// ---- Breakables

void BreakableHealthBarBehaviour::OnInit() {
    UIProgressBarBehaviour::OnInit();
    GetObject().SetLocalPosition(GetObject().LocalPosition() + m_headTagShift);
}
void BreakableHealthBarBehaviour::InitHealthController(BreakableBase& breakable) {
    m_breakable = &breakable;
    m_hitSubscriptions.Clear();
    m_hitSubscriptions.Add(breakable.EventTakeHit, [this](Punchable&, base::Ptr<const PunchInfo>) { UpdateValue(); });
    UpdateValue();
}
void BreakableHealthBarBehaviour::DeInitHealthController() {
    // The subscriptions must go first: UpdateValue uses m_breakable without a null check, so no
    // hit may reach it after the next line.
    m_hitSubscriptions.Clear();
    m_breakable = nullptr;
}
void BreakableHealthBarBehaviour::UpdateValue() {
    // The casts keep the fraction even for integers: a durability of 30 out of 120 gives 0.25, not
    // 0. With a maximum of 0 the division is skipped and the bar keeps its value.
    if (m_breakable->MaxHealth != 0) SetValue(float(m_breakable->Durability) / float(m_breakable->MaxHealth));
}

void DeprecatedHealthBar::OnInit() {
    UIProgressBarBehaviour::OnInit();
    throw base::InvalidOperationException("depricated component " + base::TypeName(typeid(*this)));
}

void CharacterNameBehaviour::SetCharacterInfo(const std::string& name, int32_t level, engine::Color color) {
    m_name->SetText(name);
    m_level->SetText(base::ToText(level));
    m_level->SetColor(color);
    m_levelIcon->Color = color;
}

/// A hidden name isn't shown again when the camera comes closer.
void CharacterNameBehaviour::SetActive(bool isActive) {
    GetObject().SetActive(isActive);
    // The object may just have been switched off together with its children, so the search has to
    // include inactive ones.
    for (const auto& behaviour :
         GetObject().GetAllInChildren<ZR_Client::UI::Common::DistanceBehaviour>(engine::Inactive::Included))
        behaviour->Active = isActive;
}
