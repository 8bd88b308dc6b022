#pragma once

#include "arena/bridge/IBattleView.h"
#include "client/presentation/camera/CameraStage.h"
#include "core/utils/Singleton.h"

class BattleRenderer;
class CharacterRenderer;

/// The screens of a battle, registered as a SingletonManual.
struct IBattleScreens {
    virtual ~IBattleScreens() = default;
    virtual bool IsBattlefieldVisible() const = 0;
    /// True while a tab of the battle's menu is open, such as the result.
    virtual bool IsMenuShown() const = 0;
};

/// The rendered battle, as its cameras and the player's input see it.
class BattleStage final : public base::Object, public ICameraStage, public IBattleView {
public:
    /// Called after the characters' renderers are initialised, and before the cameras are.
    void Init(BattleRenderer& battle);
    void DeInit();

    const BXList<engine::Handle<ICharacterView>>& Characters() const override { return m_characters; }
    void HideObject(engine::Collider& collider) override;
    void RunCameraRobbing(const CharacterHuman& robber) override;

    engine::Handle<engine::Camera> MainCamera() const override;
    bool IsUI(Vector2f screenPoint) const override;
    bool IsBattlefieldVisible() const override;
    bool IsOverDebugMenu(Vector2f screenPoint) const override;
    base::Ptr<IRendererTarget> RendererOf(const Character& character) const override;
    float InputSensitivity() const override;

private:
    void OnAdded(CharacterRenderer& character);
    void OnRemoved(CharacterRenderer& character);

    engine::Handle<BattleRenderer> m_battle;
    BXList<engine::Handle<ICharacterView>> m_characters;
    std::optional<BX::Core::Registered<ICameraStage, IBattleView>> m_registered;
};
