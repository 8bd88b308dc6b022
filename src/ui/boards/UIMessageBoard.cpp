#include "ui/boards/UIMessageBoard.h"

#include "app/assets/AssetProvider.h"
#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "engine/render/PictureEffect.h"
#include "logging/Debug.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI {

using BX::Core::Engine::UILegacy::MessageBoardButtonType;

DESCRIBE(UIMessageBoard, Base<engine::Component>, m_smallMessageBoard, m_showSound)

// ---- What each type offers

namespace {

struct BoardKind {
    struct Button {
        const char* Text;
        MessageBoardButtonType Type;
    };
    UIMessageBoardType Type;
    int32_t Priority;
    std::vector<Button> Buttons;
    int32_t EscapeButton;
};
const BoardKind& KindOf(UIMessageBoardType type) {
    using enum MessageBoardButtonType;
    static const BoardKind kinds[] = {
        {UIMessageBoardType::Default, 1, {{"lbl_ok", Yes}}, 0},
        {UIMessageBoardType::QuitGame, 1, {{"lbl_yes", Yes}, {"lbl_no", No}}, 1},
    };
    return *std::ranges::find(kinds, type, &BoardKind::Type);
}

/// What others know of the boards, also before the first one is shown. The manager of all screens gives them the
/// camera, and ends them.
struct Boards final : IMessageBoards, IMessageBoardEvents {
    static Boards& All() {
        static Boards boards;
        return boards;
    }
    bool IsMessageShown() const override {
        const auto* boards = UIMessageBoard::TryInstance();
        return boards && boards->CurrentMessage();
    }
    void SetCamera(engine::Handle<engine::Camera> camera) override { UIMessageBoard::Camera = std::move(camera); }
    void Free() override {
        if (UIMessageBoard::TryInstance()) UIMessageBoard::FreeInstance();
        UIMessageBoard::Camera = nullptr;
    }
    void ShowAssetBundleLoadingFailed(const std::string& details) override { Debug::LogError(details); }
};
const bool isRegistered = [] {
    BX::Core::SingletonManual<IMessageBoards>::SetInstance(&Boards::All());
    BX::Core::SingletonManual<IMessageBoardEvents>::SetInstance(&Boards::All());
    return true;
}();

}

void UIMessageBoard::Init() {
    MessageBoardContainer::Init();
    EventShowMessage += [] { Boards::All().EventShowMessage.SafeInvoke(); };
    EventHideMessage += [] { Boards::All().EventHideMessage.SafeInvoke(); };
    EventAllMessageBoardsHidden += [] { Boards::All().EventAllMessageBoardsHidden.SafeInvoke(); };
}

// ---- Requests

void UIMessageBoard::ShowMessage(UIMessageBoardType type, Handler<> first, Handler<> second, Handler<> third,
                                 MessageBoardArgs arguments) {
    const BoardKind& kind = KindOf(type);
    auto settings = base::Make<ZRMessageBoardPanelSettings>();
    settings->MessageType = type;
    settings->Priority = kind.Priority;
    settings->EscapeButtonIndex = kind.EscapeButton;
    settings->Message = StringExt::Translate("MessageBoard_" + base::EnumText(type));
    for (const auto& button : kind.Buttons)
        settings->ButtonsSettings.Add({StringExt::Translate(button.Text), button.Type});
    const auto orHide = [this](Handler<>& callback) {
        return callback ? std::move(callback) : Handler<>([this] { HidePanel(); });
    };
    settings->FirstButtonCallback += orHide(first);
    settings->SecondButtonCallback += orHide(second);
    settings->ThirdButtonCallback += orHide(third);
    StartRoutine(LoadAndShow({std::move(settings), m_smallMessageBoard, std::move(arguments)}));
    m_showSound.TryPlay(*this);
}

/// Others who need the same template wait for it.
class UIMessageBoard::Loading {
public:
    Loading(BXList<std::string>& all, std::string path) : m_all(all), m_path(std::move(path)) { m_all.Add(m_path); }
    Loading(const Loading&) = delete;
    ~Loading() { m_all.Remove(m_path); }

private:
    BXList<std::string>& m_all;
    const std::string m_path;
};

engine::Routine<> UIMessageBoard::Load(std::string path) {
    while (m_activeRequests.Contains(path)) co_await engine::NextFrame();
    if (MessageBoards.ContainsKey(path)) co_return;
    const Loading loading(m_activeRequests, path);
    const auto board = co_await AssetProvider::Instance().LoadSceneObjectAsyncIterator<MessageBoardPanel>(
        path, {}, {.Parent = GetObject()});
    co_await InitMessageBoardPanel(*board);
    MessageBoards.Add(path, board);
}

engine::Routine<> UIMessageBoard::LoadAndShow(Request request) {
    const UIBlock block;
    co_await Load(request.AssetPath);
    MessageBoardPanel& board = *MessageBoards[request.AssetPath];
    const auto settings = request.Settings;
    MessageBoardQueue::ShowMessage(
        board, settings,
        [settings](MessageBoardButtonType button) {
            switch (button) {
            case MessageBoardButtonType::Yes: return settings->FirstButtonCallback.SafeInvoke();
            case MessageBoardButtonType::No: return settings->SecondButtonCallback.SafeInvoke();
            case MessageBoardButtonType::Cancel: return settings->ThirdButtonCallback.SafeInvoke();
            default: BX::Core::Engine::Assert::Throw("Unknown button type '" + base::EnumText(button) + "'");
            }
        },
        request.Arguments);
}

void UIMessageBoard::HidePanel() {
    if (CurrentMessage() && IsVisible(CurrentMessage()->State())) MessageBoardQueue::HidePanel();
}
void UIMessageBoard::HidePanel(UIMessageBoardType type) {
    const auto* board = dynamic_cast<ZRMessageBoardPanel*>(CurrentMessage().Get());
    if (board && board->MessageType() == type) HidePanel();
}

// ---- Its camera draws only while a board is there

engine::Routine<> UIMessageBoard::InitMessageBoardPanel(MessageBoardPanel& board) {
    co_await MessageBoardContainer::InitMessageBoardPanel(board);
    board.EventAppearStart += Method<&UIMessageBoard::OnAppearStart>(this);
    board.EventHideFinish += Method<&UIMessageBoard::OnHideFinish>(this);
}
void UIMessageBoard::OnAppearStart() {
    UIManager::Instance().EnableMessageBoardCamera();
    SetBlur(BlurIterations);
    m_isVisible = true;
    EventMessageBoardAppearStart.SafeInvoke();
}
void UIMessageBoard::OnHideFinish() {
    SetBlur(0);
    UIManager::Instance().DisableMessageBoardCamera();
    m_isVisible = false;
    EventMessageBoardAppearFinish.SafeInvoke();
}
/// The camera above the screens has it.
void UIMessageBoard::SetBlur(int32_t iterations) {
    const auto blur = UIManager::Instance().HeaderCamera()->GetObject().Get<engine::BlurEffect>();
    if (!blur) return;
    blur->Iterations = iterations;
    blur->SetOn(iterations > 0);
}

}
