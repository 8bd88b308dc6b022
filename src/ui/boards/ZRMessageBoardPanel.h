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

/// Boards that show more than texts and buttons have derived settings, which read their values from the arguments. The
/// classes are listed in BoardTypes.cpp.
struct ZRMessageBoardPanelSettings : MessageBoardPanelSettings {
    UIMessageBoardType MessageType{};
    std::string TitleLocalizationKey; ///< if empty, the title comes from the MessageBoardPicture or the template
    ActionNative<> FirstButtonCallback, SecondButtonCallback, ThirdButtonCallback;
    int32_t EscapeButtonIndex = 0; ///< the index of the button that the Escape key presses; -1: none

    /// Reads and removes the arguments that the settings need. The remaining ones are used in the texts.
    virtual void ReadArguments(MessageBoardArgs& arguments) {}
    /// Calls the callback of the button.
    void Answer(MessageBoardButtonType button);
    RECORD(ZRMessageBoardPanelSettings)
};

/// The picture and title for certain types of boards.
struct MessageBoardPicture {
    base::Ref<engine::Sprite> Sprite;
    std::string Title; ///< a localisation key; if empty, the title of the template is used
    BXList<UIMessageBoardType> Types;
    RECORD(MessageBoardPicture)
};

/// A message board of the game, with a title. Blocks input while it disappears.
class ZRMessageBoardPanel : public MessageBoardPanel {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Hide() override;
    void HideFinish() override;
    void SetSettings(const MessageBoardPanelSettings& settings, const MessageBoardArgs& arguments) override;

    UIMessageBoardType MessageType() const noexcept { return m_messageType; }
    /// Empty if there is no title.
    std::string Title() const { return m_title.Text(); }
    void SetTitle(std::string title) {
        if (m_title.HasComponent()) m_title.SetText(std::move(title));
    }
    RECORD(ZRMessageBoardPanel)

private:
    void Lock();
    void Unlock() { m_block.reset(); }
    void ShowPictureAndTitle(const std::string& titleKey);

    TextAdapter m_title;                     // optional
    engine::Handle<engine::Image> m_picture; // optional
    BXList<MessageBoardPicture> m_pictures;  // for certain types; others use the picture of the template

    base::Ref<engine::Sprite> m_initialPicture;
    std::string m_initialTitleLocalizationKey; // the title in the template
    UIMessageBoardType m_messageType{};
    std::optional<UIBlock> m_block;
};

/// A button that the Escape key can press.
class ZRMessageBoardButton : public MessageBoardButton {
public:
    void SetEscapeButtonState(bool isEnabled);
    RECORD(ZRMessageBoardButton)

private:
    engine::Handle<engine::Component> m_escapeButton;
};

/// A button that can be disabled. Then it doesn't report clicks.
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
    engine::Handle<engine::SceneObject> m_onState, m_offState; // both are optional
    bool m_active = true;
};

}

using ZR_Client::UI::ZRMessageBoardPanel;
using ZR_Client::UI::ZRMessageBoardPanelSettings;
