#pragma once

#include "engine/render/SpriteRenderer.h"
#include "ui/boards/MessageBoardContainer.h"
#include "ui/boards/MessageBoardRequest.h"
#include "ui/touch/ControlInput.h"

namespace ZR_Client::UI {

/// Asks before there are any other screens, with a camera and input of its own. Its boards are part of its template.
/// Whoever needs it frees it afterwards.
class UIMessageBoardReduced final : public MessageBoardContainer<UIMessageBoardReduced> {
public:
    /// Only ConfirmPrivacyPolicy; throws InvalidOperationException for any other. The board is there at once.
    void ShowMessage(UIMessageBoardType type, MessageBoardRequest request = {});
    const engine::Handle<MessageBoardPanel>& CurrentMessage() const noexcept { return CurrentMessageBoard(); }
    /// The player has accepted with the words that he has one.
    bool HasVillage() const noexcept { return m_isVillageKnown; }
    void Tick() override;
    RECORD(UIMessageBoardReduced)

private:
    using RaycastClicker = BX::Core::Engine::UILegacy::RaycastClicker;

    void Init() override;
    void DeInit() override;

    engine::Handle<MessageBoardPanel> m_privacyPolicyMessageBoard;
    engine::Handle<MessageBoardButton> m_hasVillage; // accepts it too
    engine::Handle<engine::Camera> m_messageBoardCamera;
    engine::Handle<engine::SpriteRenderer> m_picture; // behind its boards: the first that players see of the game
    engine::Handle<BX::Core::Engine::UILegacy::ControlInput> m_controlInput;
    RaycastClicker::Desc m_2dClickerDesc;

    base::Ref<RaycastClicker> m_clicker;
    bool m_isVillageKnown = false;
};

}

using ZR_Client::UI::UIMessageBoardReduced;
