#pragma once

#include "core/events/ViewSubscriptions.h"
#include "game/battle/world/Breakables.h"
#include "game/characters/Character.h"
#include "ui/bars/DelayedProgressBar.h"
#include "ui/panels/Panel.h"
#include "ui/texts/SpriteText.h"
#include "ui/texts/ZRText.h"

/// Shows the health of an object that has a health controller.
class HealthControllerBar : public ZR_Client::UI::Common::GradientProgressBar {
public:
    /// Null: the bar is empty.
    virtual void SetHealthController(base::Ptr<HealthController> controller);
    void OnDeInit() override;
    RECORD(HealthControllerBar)

private:
    void UpdateValue();

    base::Ptr<HealthController> m_healthController;
    ViewSubscriptions m_healthSubscriptions;
};

/// The health of one of the player's heroes, and the hero's portrait and level while alive.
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

/// Above a barrel or a box: its remaining durability.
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
    ViewSubscriptions m_hitSubscriptions;
};

/// A type of bar that is no longer supported: throws an exception if a screen still uses it.
struct DeprecatedHealthBar : UIProgressBarBehaviour {
    void OnInit() override;
};
/// Not used by any template.
struct ProgressbarHealthBehaviour final : DeprecatedHealthBar {
    RECORD(ProgressbarHealthBehaviour)
};
/// Not used by any template.
struct ProgressbarSlowHealthBehavoiur final : DeprecatedHealthBar {
    RECORD(ProgressbarSlowHealthBehavoiur)
};

/// A name and a level. Not used by any template yet.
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
