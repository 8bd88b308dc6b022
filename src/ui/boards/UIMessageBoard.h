#pragma once

#include "app/sound/SoundItem.h"
#include "ui/boards/MessageBoardContainer.h"
#include "ui/boards/ZRMessageBoardPanel.h"

namespace ZR_Client::UI {

/// Asks the player something, or tells him, over all screens:
///
///     UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::QuitGame, &engine::Application::Quit);
///
/// The table in its source says what each type of board offers. A button without a callback closes it.
class UIMessageBoard final : public MessageBoardContainer<UIMessageBoard> {
public:
    ActionNative<> EventMessageBoardAppearStart, EventMessageBoardAppearFinish; ///< it comes; it has gone
    static inline int32_t BlurIterations = 0; ///< of the screens behind a board; 0: they stay clear

    void ShowMessage(UIMessageBoardType type, Handler<> first = nullptr, Handler<> second = nullptr,
                     Handler<> third = nullptr, MessageBoardArgs arguments = {});
    /// The one that is shown, if any.
    void HidePanel() override;
    void HidePanel(UIMessageBoardType type);
    /// None while none is there.
    const engine::Handle<MessageBoardPanel>& CurrentMessage() const noexcept { return CurrentMessageBoard(); }
    bool MessageBoardVisible() const noexcept { return m_isVisible; }
    /// Some are on their way.
    bool IsLoadingPanel() const { return !m_activeRequests.empty() || HasNextMessageBoard(); }
    RECORD(UIMessageBoard)

protected:
    void Init() override;
    engine::Routine<> InitMessageBoardPanel(MessageBoardPanel& board) override;

private:
    struct Request {
        base::Ref<ZRMessageBoardPanelSettings> Settings;
        std::string AssetPath;
        MessageBoardArgs Arguments;
    };
    class Loading;
    engine::Routine<> LoadAndShow(Request request);
    engine::Routine<> Load(std::string path);
    void OnAppearStart();
    void OnHideFinish();
    static void SetBlur(int32_t iterations);

    std::string m_smallMessageBoard; // the template of most
    SoundItem m_showSound;

    BXList<std::string> m_activeRequests; // templates that are being loaded
    bool m_isVisible = false;
};

}

using ZR_Client::UI::UIMessageBoard;
