/*
 * Keeps a message board in step with a browser sign-in that runs elsewhere. The caller gives Show
 * two actions, for opening the browser again and for cancelling, and calls Hide when the sign-in
 * ends. The board may appear later than it was requested, so the two flags hold the wanted state
 * and are applied when it does.
 */
#include "app/texts/StringExt.h"
#include "core/utils/Singleton.h"
#include "services/social/BrowserSignIn.h"
#include "ui/boards/UIMessageBoard.h"

// Shows a board while the player signs in with their browser.

namespace ZR_Client::UI {

namespace {

class SignInNotice final : public ISignInNotice {
public:
    void Show(base::Action openAgain, base::Action onCancel) override {
        m_isActive = true;
        m_hasNoBrowser = false;
        m_openAgain = std::move(openAgain);
        m_onCancel = std::move(onCancel);
        auto& boards = UIMessageBoard::Instance();
        // Keeps a repeated Show from leaving two handlers.
        m_subscriptions.Clear();
        m_subscriptions.Add(boards.EventMessageBoardAppearStart, [this] {
            // Hide also resets m_hasNoBrowser, so the next check then does nothing.
            if (!m_isActive) Hide(); // the sign-in ended while the board was loading
            if (m_hasNoBrowser) ShowNoBrowser();
        });
        boards.ShowMessage(UIMessageBoardType::SignInInBrowser,
                           {.FirstButtonCallback = [this] { OpenAgain(); },
                            .SecondButtonCallback =
                                [this] {
                                    // Emptied before the call, so cancelling runs at most once,
                                    // even if the action calls Hide.
                                    if (base::Action cancel = std::exchange(m_onCancel, nullptr)) cancel();
                                }});
    }
    void ShowNoBrowser() override {
        m_hasNoBrowser = true;
        SetBoardText("sign_in_no_browser");
    }
    void Hide() override {
        m_isActive = m_hasNoBrowser = false;
        // Dropped without being called, because an ended sign-in isn't a cancelled one.
        m_onCancel = nullptr;
        if (auto* const boards = UIMessageBoard::TryInstance()) boards->HidePanel(UIMessageBoardType::SignInInBrowser);
    }

private:
    void OpenAgain() {
        if (!m_isActive) return;
        // Reset before opening, so that m_openAgain can report a missing browser again.
        if (std::exchange(m_hasNoBrowser, false)) SetBoardText("MessageBoard_SignInInBrowser");
        m_openAgain();
    }
    static void SetBoardText(const char* textId) {
        auto* const boards = UIMessageBoard::TryInstance();
        const auto board = boards ? engine::As<ZRMessageBoardPanel>(boards->CurrentMessage()) : nullptr;
        // Another board may be showing, and its text must stay.
        if (board && board->MessageType() == UIMessageBoardType::SignInInBrowser)
            board->SetMessage(StringExt::Translate(textId));
    }

    bool m_isActive = false, m_hasNoBrowser = false;
    base::Action m_openAgain, m_onCancel;
    Subscriptions m_subscriptions;
    const BX::Core::Registered<ISignInNotice> m_registered{*this};
};

[[clang::no_destroy]] SignInNotice s_notice;

}

}
