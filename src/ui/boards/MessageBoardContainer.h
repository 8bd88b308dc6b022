#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "core/utils/ITickable.h"
#include "ui/boards/MessageBoardPanel.h"
#include "ui/panels/IPanelContainer.h"

namespace BX::Core::Engine::UILegacy {

/// Shows one message board at a time. The others wait in a queue, ordered by priority. A board with a higher priority
/// replaces the current one, which doesn't go back to the queue.
class MessageBoardQueue : public IPanelContainer, public ITickable {
public:
    ActionNative<> EventAllMessageBoardsHidden;
    ActionNative<> EventDefaultCallback; ///< raised if another board replaces an unanswered board
    ActionNative<> EventShowMessage, EventHideMessage;

    const engine::Handle<MessageBoardPanel>& CurrentMessageBoard() const noexcept { return m_current; }
    bool IsActive() const override { return bool(m_current); }
    bool HasNextMessageBoard() const noexcept { return !m_waitingMessages.empty(); }

    /// The highest priority of the current board and all waiting ones; 0 if there are none.
    int32_t MaxPriority() const;
    /// Drops the board and returns false if there is already one with the same subject.
    bool ShowMessage(MessageBoardPanel& board, base::Ref<MessageBoardPanelSettings> settings,
                     Handler<MessageBoardButtonType> callback, MessageBoardArgs arguments = {});
    /// Hides the current board, if any. An override may keep some boards.
    virtual void HidePanel();
    /// Hides the current board immediately, and drops all waiting ones.
    void HideAll();
    /// Like HideAll, but also unloads all boards.
    void UnloadInactivePanels();
    void Tick() override;

protected:
    virtual void DeInitMessageBoardPanel(MessageBoardPanel& board);
    BXList<engine::Handle<Panel>> ShownPanels() const override;
    BXList<LoadedPanel> LoadedPanels() const override;

    /// Removes all waiting boards for which the condition is true.
    void RemoveWaiting(const std::function<bool(const MessageBoardPanelSettings&)>& shouldRemove);

    BXDictionary<std::string, engine::Handle<MessageBoardPanel>> MessageBoards; ///< the loaded boards, by template

private:
    struct Message {
        engine::Handle<MessageBoardPanel> Board;
        base::Ref<MessageBoardPanelSettings> Settings;
        Handler<MessageBoardButtonType> Callback;
        MessageBoardArgs Arguments;
    };
    void ShowNow(Message message);
    void DismissCurrent();
    void NotifyHidden(MessageBoardPanel& board);
    void ClearCurrent();

    engine::Handle<MessageBoardPanel> m_current;     // the current board, possibly hiding
    base::Ref<MessageBoardPanelSettings> m_settings; // of the current board
    bool m_isAnnounced = false;                      // the events for showing the current board have been raised
    BXList<Message> m_waitingMessages;               // ordered by priority
};

/// The service that shows message boards. Derived classes load the boards and store them in MessageBoards.
template <class T> class MessageBoardContainer : public SingletonSceneObject<T>, public MessageBoardQueue {
public:
    [[clang::no_destroy]] static inline const std::string TemplatePath = [] {
        const std::string name = base::TypeName<T>();
        return "templates/scripts/UI/" + name.substr(name.rfind('.') + 1);
    }();
    [[clang::no_destroy]] static inline engine::Handle<engine::Camera> Camera; ///< renders the boards

protected:
    void Init() override {
        SingletonSceneObject<T>::Init();
        PanelContainerRegistrator::Instance().RegisterPanelContainer(*this);
    }
    void DeInit() override {
        UnloadInactivePanels();
        PanelContainerRegistrator::Instance().DeregisterPanelContainer(*this);
        SingletonSceneObject<T>::DeInit();
    }
    virtual engine::Routine<> InitMessageBoardPanel(MessageBoardPanel& board) { return board.InitAsync(Camera); }
};

}

using BX::Core::Engine::UILegacy::MessageBoardContainer;
