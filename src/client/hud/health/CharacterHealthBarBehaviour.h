#pragma once

#include "client/hud/effects/EffectIcons.h"
#include "client/hud/health/PunchTimeBehaviour.h"
#include "client/presentation/characters/CharacterRenderer.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/scene/Layers.h"
#include "engine/text/TextMesh.h"
#include "game/characters/CharacterHuman.h"
#include "ui/bars/DelayedProgressBar.h"
#include "ui/texts/FontReplacementSettings.h"

class CameraManager;

/// The relation of a character to the player.
ENUM(HealthBarType, int32_t, Undefined, LocalPlayer, LocalPlayerAI, FriendlyPlayer, FriendlyPlayerAI, EnemyPlayer,
     EnemyPlayerAI, NPC)

/// The look of the bars of one type.
class HealthBarSettings {
public:
    using ShowingConditionType = PunchTimeBehaviour::ShowingConditionType;

    ::HealthBarType HealthBarType() const noexcept { return m_healthBarType; }
    engine::Color HealthBarColor() const noexcept { return m_healthBarColor; }
    bool ShowName() const noexcept { return m_showName; }
    ShowingConditionType ShowingCondition() const noexcept { return m_showingCondition; }
    float TimeToHide() const noexcept { return m_timeToHide; }
    RECORD(HealthBarSettings)

private:
    ::HealthBarType m_healthBarType{};
    engine::Color m_healthBarColor{0.5f, 0.5f, 0.5f, 1};
    bool m_showName = false;
    ShowingConditionType m_showingCondition{};
    float m_timeToHide = 5; // seconds
};

/// True if the widgets above characters and objects are shown. Once the battle is decided, only its outcome is shown;
/// and nothing covers the finishing move of the player's hero.
bool ArePlatesShown();

/// Above a character: its health and shields, its name, and its effects.
class CharacterHealthBarBehaviour final : public ZR_Client::UI::Common::GradientProgressBar {
public:
    /// A switch for developers: false hides all health bars.
    static inline bool EnableHealthBar = true;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;
    /// Attaches the bar to a character.
    void SetCharacter(engine::Handle<CharacterRenderer> renderer);
    const engine::Handle<engine::TextMesh>& NameText() const noexcept { return m_name; }

    ::HealthBarType GetHealthBarType() const;

    bool IsPlayerTarget() const;

    /// The area of the screen that it covers at its original position.
    engine::Rect ScreenAreaOn(const engine::Camera& camera) const;
    /// Moves smoothly to the area, which is further up if other bars need space. Hides the bar if the area has no size.
    void MoveTo(const engine::Rect& area, const engine::Camera& camera);
    /// Shows or hides all parts of the bar, depending on EnableHealthBar and the available space.
    void ShowParts();
    RECORD(CharacterHealthBarBehaviour)

private:
    using Bar = UIProgressBarBehaviour;

    void UpdateHealthBarColor(); // and everything else that depends on the type
    void ShowAccountName();
    void SetPunchTime();
    void RemovePunchTime();
    void UpdateHealth();
    void UpdateVisibility();
    bool MayBeVisible() const;
    bool IsInSight() const;
    bool IsBlockingFollowedCharacter(const CameraManager& cameras) const;
    bool IsInPlayerFight() const;
    void UnsubscribeFromEffects();
    float TotalHealth() const;
    Vector2f Size() const;
    static float PixelsPerUnit(const engine::Camera& camera, Vector3f position);

    engine::Handle<ZR_Client::UI::Common::DelayedProgressBar> m_backgroundProgressBar; // follows with a delay
    engine::Handle<Bar> m_overhealthProgressBar, m_overhealthBackgroundProgressBar;
    engine::LayerMask m_visibleWallsLayers; // layers of walls that hide it
    Vector3f m_headTagShift{0, 0.2f, 0};
    engine::Handle<engine::TextMesh> m_name;
    engine::Handle<BaseEffectsDisplay> m_effectDisplay;
    BXList<HealthBarSettings> m_settings;
    base::Ref<FontReplacementSettings> _premiumFontReplacementSettings;
    engine::Handle<engine::SceneObject> m_lifted; // contains all visible parts, and is moved up
    Vector2f m_barSize{1.2f, 0.2f};               // in the scene, without the name

    base::Ptr<CharacterHuman> m_character;
    engine::Handle<CharacterRenderer> m_characterRenderer;
    base::Ptr<CharacterHealthController> m_healthController;
    float m_currentLift = 0;     // current vertical offset
    float m_hiddenTimeLeft = 0;  // remaining seconds until it is shown again
    float m_visibleTimeLeft = 0; // remaining seconds until it is hidden, once something covers it
    ::HealthBarType m_healthBarType{};
    const HealthBarSettings* m_currentBarSettings = nullptr;
    engine::Handle<PunchTimeBehaviour> m_punchTimeBehaviour; // null if no hit is needed to show the bar
    ViewSubscriptions m_healthSubscriptions, m_effectSubscriptions;
};
