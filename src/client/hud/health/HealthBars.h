#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/Character.h"
#include "ui/bars/DelayedProgressBar.h"
#include "ui/panels/Panel.h"
#include "ui/texts/SpriteText.h"
#include "ui/texts/ZRText.h"

/// Shows the health of whatever has one.
class HealthControllerBar : public ZR_Client::UI::Common::GradientProgressBar {
public:
    /// None: it is empty.
    virtual void SetHealthController(base::Ptr<HealthController> controller);
    void OnDeInit() override;
    RECORD(HealthControllerBar)

private:
    void UpdateValue();

    base::Ptr<HealthController> m_healthController;
    ViewSubscriptions m_healthSubscriptions;
};

/// The health of one of the player's heroes, with his class and level while he lives.
class CharacterHealthControllerBar final : public HealthControllerBar {
public:
    void SetHealthController(base::Ptr<HealthController> controller) override;
    void SetProgressBarSprite(base::Ref<engine::Sprite> sprite);
    void UpdateProgress() override;
    RECORD(CharacterHealthControllerBar)

private:
    static int32_t LevelOf(const Character& character);

    engine::Handle<engine::Image> m_icon;
    engine::Handle<ZRText> m_level;
    engine::Handle<engine::SceneObject> m_deadIcon;
};

/// Over a barrel or a box: how much is left of it.
class BreakableHealthBarBehaviour final : public UIProgressBarBehaviour {
public:
    void OnInit() override;
    void InitHealthController(BreakableBase& breakable);
    void DeInitHealthController();
    RECORD(BreakableHealthBarBehaviour)

private:
    void UpdateValue();

    Vector3f m_headTagShift{0, 0.2f, 0};
    base::Ptr<BreakableBase> m_breakable;
    ViewSubscriptions m_hits;
};

/// The game has no such bar any more: a screen that still uses one is told so.
struct DeprecatedHealthBar : UIProgressBarBehaviour {
    void OnInit() override;
};
/// No template has one yet.
struct ProgressbarHealthBehaviour final : DeprecatedHealthBar {
    RECORD(ProgressbarHealthBehaviour)
};
/// No template has one yet.
struct ProgressbarSlowHealthBehavoiur final : DeprecatedHealthBar {
    RECORD(ProgressbarSlowHealthBehavoiur)
};

/// A name and a level. No template has one yet.
class CharacterNameBehaviour final : public UIBehaviourBase {
public:
    void SetCharacterInfo(const std::string& name, int32_t level, engine::Color color);
    bool Active() const { return GetObject().IsActive(); }
    void SetActive(bool isActive);
    RECORD(CharacterNameBehaviour)

private:
    engine::Handle<SpriteText> m_name, m_level;
    engine::Handle<engine::SpriteRenderer> m_levelIcon;
};
