#include "ui/boards/UIMessageBoard.h"

#include "app/assets/AssetProvider.h"
#include "app/launch/ZRApplication.h"
#include "app/sound/SoundManager.h"
#include "app/utils/Assert.h"
#include "async/TaskCompletionSource.h"
#include "base/Describe.h"
#include "engine/device/Device.h"
#include "engine/render/PictureEffect.h"
#include "engine/ui/CanvasEvents.h"
#include "ui/boards/IMessageBoardEvents.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/FirstError.h"

namespace ZR_Client::UI {

DESCRIBE(UIMessageBoard, Base<engine::Component>, m_showSound)

// ---- Services, which exist even before the first board is shown

namespace {

/// UIManager sets the camera and frees the boards.
struct Boards final : IMessageBoards, IMessageBoardEvents {
    bool IsMessageShown() const override {
        const auto* boards = UIMessageBoard::TryInstance();
        return boards && boards->CurrentMessage();
    }
    void SetCamera(engine::Handle<engine::Camera> camera) override { UIMessageBoard::Camera = std::move(camera); }
    void Free() override {
        if (UIMessageBoard::TryInstance()) UIMessageBoard::FreeInstance();
        UIMessageBoard::Camera = nullptr;
    }
    void ShowAssetBundleLoadingFailed(const std::string& details) override {
        UIMessageBoard::Instance().ShowMessage(
            UIMessageBoardType::AssetArchiveLoadingFailed,
            {.FirstButtonCallback = [] { Vevozu::Engine::ZRApplication::BeginRestart(); }, .Args = {details}});
    }

private:
    BX::Core::Registered<IMessageBoards, IMessageBoardEvents> m_registered{*this};
};
Boards s_boards;

}

void UIMessageBoard::Init() {
    MessageBoardContainer::Init();
    EventShowMessage += [] { s_boards.EventShowMessage.SafeInvoke(); };
    EventHideMessage += [] { s_boards.EventHideMessage.SafeInvoke(); };
    EventAllMessageBoardsHidden += [] { s_boards.EventAllMessageBoardsHidden.SafeInvoke(); };
}

void UIMessageBoard::DeInit() {
    StopAllRoutines();
    MessageBoardContainer::DeInit();
}

// ---- Requests

/// If the table in BoardTypes.cpp lacks the type, logs an error and returns the default type, so that the message is
/// still shown.
static const BoardType& GetBoardType(UIMessageBoardType type) {
    if (const BoardType* row = BoardType::Find(type)) return *row;
    BX::Core::Engine::Assert::Throw("Check m_lastMessageBoardType '" + base::EnumText(type) + "' in UIMessageBoard");
    return *BoardType::Find(UIMessageBoardType::Default);
}

void UIMessageBoard::ShowMessage(UIMessageBoardType type, MessageBoardRequest request) {
    const BoardType& row = GetBoardType(type);
    const auto settings = request.MakeSettings(type, row, [this] { HideAnswered(); });
    if (!settings) return; // the error is already logged
    StartRoutine(LoadAndShow(settings, &row, std::move(request.Args)));
}

void UIMessageBoard::Prepare(UIMessageBoardType type) { StartRoutine(Load(GetBoardType(type).AssetPath())); }

namespace {

/// The player's answer. If all callbacks are destroyed without an answer, it counts as "no".
struct PlayerAnswer {
    ~PlayerAnswer() { Completion.TrySetResult(false); }
    const Duskel::Async::TaskCompletionSource<bool> Completion;
    bool IsYes = false;
};

}

Duskel::Async::Task<bool> UIMessageBoard::AskAsync(UIMessageBoardType type, MessageBoardArgs args) {
    const auto answer = std::make_shared<PlayerAnswer>();
    const auto yes = [answer] {
        answer->IsYes = true; // must be set before the board hides
        if (auto* const boards = TryInstance()) boards->HideAnswered();
        answer->Completion.TrySetResult(true);
    };
    ShowMessage(type, {.FirstButtonCallback = yes,
                       .PanelHideCallback =
                           [answer] {
                               if (!answer->IsYes) answer->Completion.TrySetResult(false);
                           },
                       .Args = std::move(args)});
    return answer->Completion.Task();
}

namespace {

/// Blocks input while a board is loading. Afterwards it unblocks input even if other code has called BlockUI, because
/// that code may be waiting for the player's answer. Unlike UIBlock, it also ends a locked block (see UISpin).
struct BoardBlock {
    BoardBlock() { UIManager::BlockUI(); }
    BoardBlock(const BoardBlock&) = delete;
    ~BoardBlock() {
        if (auto* const spin = UISpin::TryInstance()) spin->UnblockUI();
    }
};

/// Adds an item to a list and removes it when this object is destroyed.
template <class T> class ScopedListEntry {
public:
    ScopedListEntry(BXList<T>& list, T item) : m_list(list), m_item(std::move(item)) { m_list.Add(m_item); }
    ScopedListEntry(const ScopedListEntry&) = delete;
    ~ScopedListEntry() { m_list.Remove(m_item); }

private:
    BXList<T>& m_list;
    const T m_item;
};

}

/// Loads a board. If its template is already being loaded, waits until that has finished.
engine::Routine<> UIMessageBoard::Load(std::string path) {
    while (m_activeRequests.Contains(path)) co_await engine::NextFrame();
    if (MessageBoards.ContainsKey(path)) co_return;
    const ScopedListEntry loading(m_activeRequests, path);
    const auto board = co_await AssetProvider::Instance().LoadSceneObjectAsyncIterator<MessageBoardPanel>(
        path, {.FailActionType = FailActionType::Crash}, {.Parent = GetObject()});
    FirstError errors;
    if (!co_await errors.TryAll(InitMessageBoardPanel(*board))) engine::Destroy(board->GetObject());
    errors.Throw();
    MessageBoards.Add(path, board);
    EventPanelLoadInternal.SafeInvoke(*this, /*getter*/ nullptr, *board);
}

engine::Routine<> UIMessageBoard::LoadAndShow(base::Ref<ZRMessageBoardPanelSettings> settings, const BoardType* type,
                                              MessageBoardArgs arguments) {
    std::optional<BoardBlock> block;
    {
        const ScopedListEntry pending(m_pendingBoards, settings);
        while (!BoardType::EndsGame(type->Priority) && MustWait && MustWait(type->Type)) co_await engine::NextFrame();
        block.emplace();
        co_await Load(type->AssetPath());
        while (!Camera) co_await engine::NextFrame();       // the game is restarting, and will soon have a new camera
        if (!m_pendingBoards.Contains(settings)) co_return; // the request was cancelled in the meantime
    }
    if (SoundManager::Inited()) m_showSound.TryPlay(*this);
    MessageBoardQueue::ShowMessage(*MessageBoards[type->AssetPath()], settings,
                                   OwningMethod<&ZRMessageBoardPanelSettings::Answer>(settings), std::move(arguments));
    co_await engine::NextFrame(); // input stays blocked for another frame
}

void UIMessageBoard::HidePanel() {
    if (CurrentMessage() && !BoardType::EndsGame(CurrentMessage()->Priority())) MessageBoardQueue::HidePanel();
}
/// Removes both waiting boards and those that are still loading.
void UIMessageBoard::RemovePending(const std::function<bool(const ZRMessageBoardPanelSettings&)>& shouldRemove) {
    RemoveWaiting([&](const MessageBoardPanelSettings& settings) {
        return shouldRemove(dynamic_cast<const ZRMessageBoardPanelSettings&>(settings));
    });
    m_pendingBoards.RemoveAll([&](const auto& settings) { return shouldRemove(*settings); });
}
void UIMessageBoard::HidePanel(UIMessageBoardType type) {
    RemovePending([type](const ZRMessageBoardPanelSettings& settings) { return settings.MessageType == type; });
    const auto* const board = dynamic_cast<const ZRMessageBoardPanel*>(CurrentMessage().Get());
    if (board && board->MessageType() == type) MessageBoardQueue::HidePanel();
}
void UIMessageBoard::HideAllExceptGameEnd() {
    RemovePending([](const ZRMessageBoardPanelSettings& settings) { return !BoardType::EndsGame(settings.Priority); });
    HidePanel();
}

void UIMessageBoard::UnloadInactivePanels() {
    StopAllRoutines();
    MessageBoardContainer::UnloadInactivePanels();
}

bool UIMessageBoard::IsCurrentPanelImportant() const {
    const auto* board = dynamic_cast<ZRMessageBoardPanel*>(CurrentMessage().Get());
    return board && IsImportant(board->MessageType());
}

bool UIMessageBoard::IsShowingGameEnd() const {
    return BoardType::EndsGame(MaxPriority()) ||
           m_pendingBoards.Exists([](const auto& settings) { return BoardType::EndsGame(settings->Priority); });
}

void UIMessageBoard::ShowDisconnectMessage(Handler<> firstButtonCallback, std::string details, bool needsNetwork) {
    ShowConnectionMessage(UIMessageBoardType::Disconnected, std::move(firstButtonCallback), std::move(details),
                          needsNetwork);
}
void UIMessageBoard::ShowFailedConnectMessage(Handler<> firstButtonCallback, std::string details, bool needsNetwork) {
    ShowConnectionMessage(UIMessageBoardType::FailedConnect, std::move(firstButtonCallback), std::move(details),
                          needsNetwork);
}
void UIMessageBoard::ShowConnectionMessage(UIMessageBoardType type, Handler<> firstButtonCallback, std::string details,
                                           bool needsNetwork) {
    constexpr int64_t MinStorage = 10 << 20; // bytes; with less, the local servers can't save anything
    const engine::Device& device = engine::Device::Current();
    if (device.FreeStorage() < MinStorage)
        return ShowMessage(UIMessageBoardType::NotEnoughSpace,
                           {.FirstButtonCallback = std::move(firstButtonCallback)}); // further details aren't needed
    const bool lacksNetwork = needsNetwork && device.Network() == engine::NetworkKind::None;
    ShowMessage(lacksNetwork ? UIMessageBoardType::NoInternetConnection : type,
                {.FirstButtonCallback = std::move(firstButtonCallback), .Args = {details}});
}

/// Registers the tutorial keys of the first button only while the board is shown, because all boards use the same keys.
static void RegisterTutorialKeys(MessageBoardPanel& board) {
    const auto button = board.GetObject().Find("window/buttons/yes");
    if (!button) return;
    const auto keys = TutorialUniqueComponent::GetAllIn(*button);
    board.EventAppearStart += [keys] {
        for (const auto& key : keys) key->Register();
    };
    board.EventHideStart += [keys] {
        for (const auto& key : keys) key->Deregister();
    };
}

// ---- The camera, which renders only while a board is shown

engine::Routine<> UIMessageBoard::InitMessageBoardPanel(MessageBoardPanel& board) {
    co_await MessageBoardContainer::InitMessageBoardPanel(board);
    RegisterTutorialKeys(board);
    board.EventAppearStart += Method<&UIMessageBoard::OnAppearStart>(this);
    board.EventHideFinish += Method<&UIMessageBoard::OnHideFinish>(this);
}
void UIMessageBoard::OnAppearStart() {
    engine::CanvasEvents::Current().Select(nullptr); // otherwise an input field behind the board would get the keys
    if (std::exchange(m_isVisible, true)) return;
    UIManager::Instance().EnableMessageBoardCamera();
    SetBlur(BlurIterations);
    EventMessageBoardAppearStart.SafeInvoke();
}
void UIMessageBoard::OnHideFinish() {
    if (!std::exchange(m_isVisible, false)) return;
    SetBlur(0);
    UIManager::Instance().DisableMessageBoardCamera();
    EventMessageBoardAppearFinish.SafeInvoke(); // an old name: the board has disappeared
}
/// The blur effect is on the camera above the screens.
void UIMessageBoard::SetBlur(int32_t iterations) {
    const auto blur = UIManager::Instance().HeaderCamera()->GetObject().Get<engine::BlurEffect>();
    if (!blur) return;
    blur->Iterations = iterations;
    blur->SetOn(iterations > 0);
}

}
