#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/boards/MessageBoardContainer.h"
#include "ui/boards/MessageBoardRequest.h"
#include "ui/touch/ControlInput.h"

namespace ZR_Client::UI {

/// Shows message boards before any other screens exist, with its own camera and input. The boards are part of its
/// template. Must be freed after use.
class UIMessageBoardReduced final : public MessageBoardContainer<UIMessageBoardReduced> {
public:
    /// Supports only ConfirmPrivacyPolicy, and throws InvalidOperationException for other types. The board appears
    /// immediately.
    void ShowMessage(UIMessageBoardType type, MessageBoardRequest request = {});
    const engine::Handle<MessageBoardPanel>& CurrentMessage() const noexcept { return CurrentMessageBoard(); }
    /// True if the player has accepted with the button for players who already have a village.
    bool HasVillage() const noexcept { return m_playerHasVillage; }
    void Tick() override;
    RECORD(UIMessageBoardReduced)

private:
    using RaycastClicker = BX::Core::Engine::UILegacy::RaycastClicker;

    void Init() override;
    void DeInit() override;

    engine::Handle<MessageBoardPanel> m_privacyPolicyMessageBoard;
    engine::Handle<MessageBoardButton> m_hasVillageButton; // also accepts the policy
    engine::Handle<engine::Camera> m_messageBoardCamera;
    engine::Handle<engine::SpriteRenderer> m_picture; // the background, which is the first picture that players see
    engine::Handle<BX::Core::Engine::UILegacy::ControlInput> m_controlInput;
    RaycastClicker::Desc m_2dClickerDesc;

    base::Ref<RaycastClicker> m_clicker;
    bool m_playerHasVillage = false;
};

}

using ZR_Client::UI::UIMessageBoardReduced;
