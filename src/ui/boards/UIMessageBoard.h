#pragma once

#include "app/sound/SoundItem.h"
#include "async/Task.h"
#include "ui/boards/BoardTypes.h"
#include "ui/boards/MessageBoardContainer.h"
#include "ui/boards/MessageBoardRequest.h"
#include "ui/boards/ZRMessageBoardPanel.h"

namespace ZR_Client::UI {

/// Asks the player something, or tells him, over all screens:
///
///     auto& boards = UIMessageBoard::Instance();
///     boards.ShowMessage(UIMessageBoardType::QuitGame, [] { engine::Application::Quit(); });
///     boards.ShowMessage(UIMessageBoardType::FireCharacter, {.FirstButtonCallback = fire, .Args = {hero.Name}});
///
/// BoardTypes.cpp says what each type offers. What can't be shown yet waits for its turn. Only what ends the game takes
/// the place of another board.
class UIMessageBoard final : public MessageBoardContainer<UIMessageBoard> {
public:
    ActionNative<> EventMessageBoardAppearStart, EventMessageBoardAppearFinish; ///< it comes; it has gone
    static inline int32_t BlurIterations = 0; ///< of the screens behind a board; 0: they stay clear
    /// Whether the player has something else to answer before. What ends the game doesn't wait.
    std::function<bool(UIMessageBoardType)> HasToWait;

    /// Throws ArgumentOutOfRangeException or InvalidCastException when the arguments aren't those of the type.
    void ShowMessage(UIMessageBoardType type, MessageBoardRequest request = {});
    template <std::invocable F> void ShowMessage(UIMessageBoardType type, F first) {
        ShowMessage(type, {.FirstButtonCallback = std::move(first)});
    }
    /// Loads what the type needs, so that it comes at once: who asks in a hurry may press twice.
    void Prepare(UIMessageBoardType type);
    /// A question with yes and no: all but the first button is "no", and so is a board that is pushed out, or unloaded
    /// before it has come.
    Duskel::Async::Task<bool> AskAsync(UIMessageBoardType type, MessageBoardArgs args = {});
    // Both say so when the servers need a network and the device has none. The details are for those who want to see
    // more.
    void ShowDisconnectMessage(Handler<> firstButtonCallback, std::string details = "", bool needsNetwork = true);
    void ShowFailedConnectMessage(Handler<> firstButtonCallback, std::string details = "", bool needsNetwork = true);

    /// The one that is shown, if any. What ends the game stays: it isn't the caller's.
    void HidePanel() override;
    /// The one that the player has just answered, also when it ends the game.
    void HideAnswered() { MessageBoardQueue::HidePanel(); }
    /// Nor does a board of this type come any more.
    void HidePanel(UIMessageBoardType type);
    /// Those that wait don't come either, unless they end the game: the player has to see something else at once.
    void HideAllButEnd();
    /// Those that are on their way don't come either.
    void UnloadInactivePanels();
    /// None while none is there. It stays until it has hidden itself, so that answers can be read from it.
    const engine::Handle<MessageBoardPanel>& CurrentMessage() const noexcept { return CurrentMessageBoard(); }
    bool MessageBoardVisible() const noexcept { return m_isVisible; }
    /// Some are on their way.
    bool IsLoadingPanel() const { return !m_coming.empty() || HasNextMessageBoard(); }
    /// Whether the shown board tells of a lost connection, battle or account.
    bool IsCurrentPanelImportant() const;
    /// Whether the player is told, or will be in a moment, that the connection or his account is lost.
    bool TellsOfEnd() const;
    RECORD(UIMessageBoard)

protected:
    void Init() override;
    void DeInit() override;
    engine::Routine<> InitMessageBoardPanel(MessageBoardPanel& board) override;

private:
    engine::Routine<> LoadAndShow(base::Ref<ZRMessageBoardPanelSettings> settings, const BoardType* type,
                                  MessageBoardArgs arguments);
    engine::Routine<> Load(std::string path);
    void TakeBack(const std::function<bool(const ZRMessageBoardPanelSettings&)>& isOver);
    void ShowConnectionMessage(UIMessageBoardType type, Handler<> firstButtonCallback, std::string details,
                               bool needsNetwork);
    void OnAppearStart();
    void OnHideFinish();
    static void SetBlur(int32_t iterations);

    SoundItem m_showSound;

    BXList<base::Ref<ZRMessageBoardPanelSettings>> m_coming; // until their templates are there
    BXList<std::string> m_activeRequests;                    // templates that are being loaded
    bool m_isVisible = false;
};

}

using ZR_Client::UI::UIMessageBoard;
