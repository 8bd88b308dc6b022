/*
 * Runs the privacy policy question with a camera and input of its own. Init prepares the boards
 * found among the children and connects the input, after which ShowMessage can queue the policy
 * board with its settings. An answer reaches the callbacks of the request through those settings,
 * and the additional button for village owners also sets the flag that HasVillage reports. DeInit
 * hides the boards before it shuts them and the input down.
 */
#include "ui/boards/UIMessageBoardReduced.h"

#include "app/utils/Utils.h"
#include "base/Describe.h"

namespace ZR_Client::UI {

DESCRIBE(UIMessageBoardReduced, Base<engine::Component>, m_privacyPolicyMessageBoard, m_hasVillageButton,
         m_messageBoardCamera, m_picture, m_controlInput, m_2dClickerDesc)

void UIMessageBoardReduced::Init() {
    // Must come first, because the loop below hands this camera to each board and the clicker is
    // built with it.
    Camera = m_messageBoardCamera;
    MessageBoardContainer::Init();
    for (const auto& board : GetObject().GetAllInChildren<MessageBoardPanel>(engine::Inactive::Included)) {
        board->Init(Camera);
        board->GetObject().SetActive(false);
        EventPanelLoadInternal.SafeInvoke(*this, nullptr, *board);
    }
    m_controlInput->Init();
    m_clicker = base::Make<BX::Core::Engine::UILegacy::Raycast2DClicker>(m_2dClickerDesc, Camera);
    m_controlInput->AddClicker(m_clicker);
}

void UIMessageBoardReduced::DeInit() {
    HideAll();
    for (const auto& board : GetObject().GetAllInChildren<MessageBoardPanel>(engine::Inactive::Included))
        board->DeInit();
    // The exchange empties the member and passes the clicker on, so it is removed before the input
    // itself is shut down.
    m_controlInput->RemoveClicker(std::exchange(m_clicker, nullptr));
    m_controlInput->DeInit();
    MessageBoardContainer::DeInit();
    Camera = nullptr;
}

void UIMessageBoardReduced::Tick() {
    MessageBoardContainer::Tick();
    Utils::AdjustToScreenSize(*m_picture, *m_messageBoardCamera); // the size of the window may have changed
    m_controlInput->Tick();
}

void UIMessageBoardReduced::ShowMessage(UIMessageBoardType type, MessageBoardRequest request) {
    if (type != UIMessageBoardType::ConfirmPrivacyPolicy)
        throw base::InvalidOperationException("UIMessageBoardReduced doesn't support this type of message!");
    static constexpr BoardType Row{UIMessageBoardType::ConfirmPrivacyPolicy,
                                   1000, // the priority
                                   "privacy_policy",
                                   {"lbl_accept", "lbl_privacy_policy", "lbl_decline"},
                                   BoardType::NoButton}; // for the Escape key
    const auto settings = request.MakeSettings(type, Row, [this] {
        if (CurrentMessage()) HidePanel();
    });
    MessageBoardQueue::ShowMessage(*m_privacyPolicyMessageBoard, settings,
                                   OwningMethod<&ZRMessageBoardPanelSettings::Answer>(settings), request.Args);
    // Cleared for each message, so that an earlier answer doesn't count for this one.
    m_playerHasVillage = false;
    m_hasVillageButton->SetSettings(settings->ButtonsSettings[0], request.Args);
    m_hasVillageButton->EventClick += [this, settings](MessageBoardButtonType answer) {
        // Set before Answer, so that a callback which asks HasVillage already sees the new value.
        m_playerHasVillage = true;
        settings->Answer(answer);
    };
}

}
