#pragma once

#include "engine/ui/Image.h"
#include "ui/boards/MessageBoardPanel.h"
#include "ui/boards/UIMessageBoardType.h"
#include "ui/navigation/InputableButton.h"
#include "ui/panels/UISpin.h"

namespace ZR_Client::UI {

using BX::Core::Engine::UILegacy::MessageBoardButton;
using BX::Core::Engine::UILegacy::MessageBoardPanel;
using BX::Core::Engine::UILegacy::MessageBoardPanelSettings;

/// Boards that show more than texts and buttons have settings of a class of their own, which takes what it needs from
/// the arguments. BoardTypes.cpp names it.
struct ZRMessageBoardPanelSettings : MessageBoardPanelSettings {
    UIMessageBoardType MessageType{};
    std::string TitleLocalizationKey; ///< empty: the title of the template
    ActionNative<> FirstButtonCallback, SecondButtonCallback, ThirdButtonCallback;
    int32_t EscapeButtonIndex = 0; ///< which button the escape key presses; -1 for none

    /// What it leaves fills the texts of the board.
    virtual void TakeFrom(MessageBoardArgs& arguments) {}
    /// Calls what belongs to the button.
    void Answer(MessageBoardButtonType button);
    RECORD(ZRMessageBoardPanelSettings)
};

/// What stands beside the texts of these types, and what they are about.
struct MessageBoardPicture {
    base::Ref<engine::Sprite> Sprite;
    std::string Title; ///< its key; empty: that of the template
    BXList<UIMessageBoardType> Types;
    RECORD(MessageBoardPicture)
};

/// A board of the game, with a title. Input is blocked while it hides.
class ZRMessageBoardPanel : public MessageBoardPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Hide() override;
    void HideFinish() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;

    UIMessageBoardType MessageType() const noexcept { return m_messageType; }
    /// Empty without a title.
    std::string Title() const { return m_title.Text(); }
    void SetTitle(std::string title) {
        if (m_title.HasComponent()) m_title.SetText(std::move(title));
    }
    RECORD(ZRMessageBoardPanel)

private:
    void Lock();
    void Unlock() { m_block.reset(); }
    void ShowSubject(const std::string& title);

    TextAdapter m_title;                     // may be missing
    engine::Handle<engine::Image> m_picture; // the same
    BXList<MessageBoardPicture> m_pictures;  // others have the one of the template

    base::Ref<engine::Sprite> m_initialPicture;
    std::string m_initialTitleLocalizationKey; // what the template says
    UIMessageBoardType m_messageType{};
    std::optional<UIBlock> m_block;
};

/// A button that the escape key can press.
class ZRMessageBoardButton : public MessageBoardButton {
public:
    void SetEscapeButtonState(bool isEnabled);
    RECORD(ZRMessageBoardButton)

private:
    engine::Handle<engine::Component> m_escapeButton;
};

/// A button that can be switched off. It doesn't hear clicks then.
class MessageBoardButtonTwoState : public MessageBoardButton {
public:
    void OnInit() override;
    bool Active() const noexcept { return m_active; }
    void SetActive(bool isActive);
    RECORD(MessageBoardButtonTwoState)

protected:
    void OnClick() override;
    virtual void OnActiveChanged();

private:
    engine::Handle<engine::SceneObject> m_onState, m_offState; // either may be missing
    bool m_active = true;
};

}

using ZR_Client::UI::ZRMessageBoardPanel;
using ZR_Client::UI::ZRMessageBoardPanelSettings;
