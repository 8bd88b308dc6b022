#pragma once

#include "client/clans/ClanModels.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"
#include "ui/touch/Control.h"

struct ClanPanelUtils {
    /// Sends what the player asks of the clan service, while input is blocked. `done` comes while the screen is up. A
    /// board tells why something was refused, and `onClosed` follows that, on the screen as well.
    static void HandleClanRequest(Panel& panel, Duskel::Async::Task<> request, Handler<> done = nullptr,
                                  Handler<> onClosed = nullptr);
    /// The same for what has to be loaded. The token is the screen's.
    static void Load(Panel& panel, const std::function<Duskel::Async::Task<>(base::CancellationToken)>& load,
                     Handler<> done = nullptr);
};

/// A part of a screen about clans. The screen shows it with a clan, whose model it follows until it hides.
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
    using Touched = engine::Handle<BX::Core::Engine::UILegacy::Control>;
    /// What shows one value of a model.
    struct Part {
        std::string_view Property;
        Handler<> Draw;
    };

    void Show();
    /// Draws them all, and each again when the model has another value.
    void Follow(NotifyPropertyChanged& model, std::vector<Part> parts);
    void OnClick(const Touched& button, Handler<> act) { m_subscriptions.Add(button->EventClick, std::move(act)); }

    void Send(Duskel::Async::Task<> request, Handler<> done, Handler<> onClosed) {
        ClanPanelUtils::HandleClanRequest(*Panel(), std::move(request), std::move(done), std::move(onClosed));
    }
    /// Hands on what the player has answered, unless he has said no.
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
    void AskWhether(UIMessageBoardType type, Handler<> yes) {
        Ask<MessageBoardPanel>(type, {}, [yes](const MessageBoardPanel&) { yes(); });
    }

private:
    bool m_isVisible = false;
};
