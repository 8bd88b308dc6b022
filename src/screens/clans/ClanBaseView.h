#pragma once

#include "client/clans/ClanModels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/Control.h"

struct ClanPanelUtils {
    /// Blocks input until the clan service has answered the request. Calls `onDone` on success, if the panel is still
    /// shown. If the service refuses, a board shows why, and `onClosed` is called when the player closes it, if the
    /// panel is still shown.
    static void HandleClanRequest(Panel& panel, Duskel::Async::Task<> request, Handler<> onDone = nullptr,
                                  Handler<> onClosed = nullptr);
    /// Like HandleClanRequest, but the request is cancelled when the panel is hidden. `load` sends it, with the given
    /// token.
    static void Load(Panel& panel, const std::function<Duskel::Async::Task<>(base::CancellationToken)>& load,
                     Handler<> onDone = nullptr);
};

/// A view on the clan panels, such as the member list. While it is visible, it follows changes of its model.
class ClanBaseView : public UIBehaviourBase {
public:
    void OnDeInit() override { HideVisible(); }
    virtual void Hide();
    void HideVisible() {
        if (m_isVisible) Hide();
    }
    bool IsVisible() const noexcept { return m_isVisible; }
    RECORD(ClanBaseView)

protected:
    using ButtonHandle = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    /// Displays one property of a model.
    struct Part {
        std::string_view Property;
        Handler<> Draw;
    };

    void Show();
    /// Draws all parts, and each one again whenever its property changes.
    void Bind(NotifyPropertyChanged& model, std::vector<Part> parts);
    void OnClick(const ButtonHandle& button, Handler<> action) {
        m_subscriptions.Add(button->EventClick, std::move(action));
    }

    void Send(Duskel::Async::Task<> request, Handler<> onDone, Handler<> onClosed) {
        ClanPanelUtils::HandleClanRequest(*Panel(), std::move(request), std::move(onDone), std::move(onClosed));
    }
    /// Shows a board and passes it to `then` if the player confirms.
    template <class Board>
    void Ask(UIMessageBoardType type, MessageBoardArgs arguments, std::function<void(const Board&)> then) {
        const auto answer = [then, view = engine::Handle(*this)] {
            auto& boards = UIMessageBoard::Instance();
            const auto board = engine::As<Board>(boards.CurrentMessage());
            boards.HidePanel();
            if (board && view) then(*board);
        };
        UIMessageBoard::Instance().ShowMessage(type, {.FirstButtonCallback = answer, .Args = std::move(arguments)});
    }
    void Confirm(UIMessageBoardType type, Handler<> yes) {
        Ask<MessageBoardPanel>(type, {}, [yes](const MessageBoardPanel&) { yes(); });
    }

private:
    bool m_isVisible = false;
};
