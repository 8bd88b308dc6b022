#pragma once

#include "app/sound/SoundItem.h"
#include "async/Task.h"
#include "ui/boards/BoardTypes.h"
#include "ui/boards/MessageBoardContainer.h"
#include "ui/boards/MessageBoardRequest.h"
#include "ui/boards/ZRMessageBoardPanel.h"

namespace ZR_Client::UI {

/// Shows messages and questions on top of all screens:
///
///     auto& boards = UIMessageBoard::Instance();
///     boards.ShowMessage(UIMessageBoardType::QuitGame, [] { engine::Application::Quit(); });
///     boards.ShowMessage(UIMessageBoardType::FireCharacter, {.FirstButtonCallback = fire, .Args = {hero.Name}});
///
/// The types are defined in BoardTypes.cpp. If a board can't be shown yet, it waits for its turn. Only boards that end
/// the game replace other boards.
class UIMessageBoard final : public MessageBoardContainer<UIMessageBoard> {
public:
    ActionNative<> EventMessageBoardAppearStart;  ///< raised when a board appears
    ActionNative<> EventMessageBoardAppearFinish; ///< despite the name, raised when a board has been hidden
    static inline int32_t BlurIterations = 0;     ///< for screens behind a board; 0: no blur
    /// True if the player has to answer something else first. Ignored for boards that end the game.
    std::function<bool(UIMessageBoardType)> MustWait;

    /// Throws ArgumentOutOfRangeException or InvalidCastException if the arguments don't match the type.
    void ShowMessage(UIMessageBoardType type, MessageBoardRequest request = {});
    template <std::invocable F> void ShowMessage(UIMessageBoardType type, F firstButtonCallback) {
        ShowMessage(type, {.FirstButtonCallback = std::move(firstButtonCallback)});
    }
    /// Preloads the board, so that it appears without a delay and the player doesn't press the button twice.
    void Prepare(UIMessageBoardType type);
    /// Asks a yes/no question. Returns true for the first button, and false for all others, or if the board is replaced
    /// or unloaded.
    Duskel::Async::Task<bool> AskAsync(UIMessageBoardType type, MessageBoardArgs args = {});
    // Tell the player that there is no connection to the servers. If the device has too little free storage, or has no
    // network although the servers need one, the board says that instead. The details are shown on request.
    void ShowDisconnectMessage(Handler<> firstButtonCallback, std::string details = "", bool needsNetwork = true);
    void ShowFailedConnectMessage(Handler<> firstButtonCallback, std::string details = "", bool needsNetwork = true);

    /// Hides the current board, if any. Boards that end the game are kept, because they don't belong to the caller.
    void HidePanel() override;
    /// Hides the board that the player has just answered, even if it ends the game.
    void HideAnswered() { MessageBoardQueue::HidePanel(); }
    /// Hides the current board if it has this type, and cancels all waiting boards of this type.
    void HidePanel(UIMessageBoardType type);
    /// Hides and cancels all boards except those that end the game, because the player needs to see something else.
    void HideAllExceptGameEnd();
    /// Hides and unloads all boards, despite the name also the current one. Cancels those that are still loading.
    void UnloadInactivePanels();
    /// The current board, or null. It stays valid until it has hidden itself, so that answers can be read from it.
    const engine::Handle<MessageBoardPanel>& CurrentMessage() const noexcept { return CurrentMessageBoard(); }
    bool MessageBoardVisible() const noexcept { return m_isVisible; }
    /// True if boards are loading or waiting.
    bool IsLoadingPanel() const { return !m_pendingBoards.empty() || HasNextMessageBoard(); }
    /// True if the current board says why the player can't go on, for example because the connection was lost.
    bool IsCurrentPanelImportant() const;
    /// True if a current or waiting board ends the game.
    bool IsShowingGameEnd() const;
    RECORD(UIMessageBoard)

protected:
    void Init() override;
    void DeInit() override;
    engine::Routine<> InitMessageBoardPanel(MessageBoardPanel& board) override;

private:
    engine::Routine<> LoadAndShow(base::Ref<ZRMessageBoardPanelSettings> settings, const BoardType* type,
                                  MessageBoardArgs arguments);
    engine::Routine<> Load(std::string path);
    void RemovePending(const std::function<bool(const ZRMessageBoardPanelSettings&)>& shouldRemove);
    void ShowConnectionMessage(UIMessageBoardType type, Handler<> firstButtonCallback, std::string details,
                               bool needsNetwork);
    void OnAppearStart();
    void OnHideFinish();
    static void SetBlur(int32_t iterations);

    SoundItem m_showSound;

    BXList<base::Ref<ZRMessageBoardPanelSettings>> m_pendingBoards; // requested, but not in the queue yet
    BXList<std::string> m_activeRequests;                           // templates that are being loaded
    bool m_isVisible = false;
};

}

using ZR_Client::UI::UIMessageBoard;
