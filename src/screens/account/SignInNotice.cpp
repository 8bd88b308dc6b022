#include "core/utils/Singleton.h"
#include "services/networks/BrowserSignIn.h"
#include "ui/boards/UIMessageBoard.h"

// While the player signs in with his browser, a board says so.

namespace ZR_Client::UI {

namespace {

class SignInNotice final : public ISignInNotice {
public:
    void Show(base::Action openAgain, base::Action onCancel) override {
        m_isWanted = true;
        m_onCancel = std::move(onCancel);
        auto& boards = UIMessageBoard::Instance();
        m_subscriptions.Clear();
        m_subscriptions.Add(boards.EventMessageBoardAppearStart, [this] {
            if (!m_isWanted) Hide(); // it was still loading when he had signed in
        });
        boards.ShowMessage(UIMessageBoardType::SignInInBrowser,
                           {.FirstButtonCallback = std::move(openAgain), .SecondButtonCallback = [this] {
                                if (base::Action cancel = std::exchange(m_onCancel, nullptr)) cancel();
                            }});
    }
    void Hide() override {
        m_isWanted = false;
        m_onCancel = nullptr;
        if (auto* const boards = UIMessageBoard::TryInstance()) boards->HidePanel(UIMessageBoardType::SignInInBrowser);
    }

private:
    bool m_isWanted = false;
    base::Action m_onCancel;
    Subscriptions m_subscriptions;
    const BX::Core::Registered<ISignInNotice> m_registered{*this};
};

[[clang::no_destroy]] SignInNotice s_notice;

}

}
