#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "core/utils/ITickable.h"
#include "ui/boards/MessageBoardPanel.h"
#include "ui/panels/IPanelContainer.h"

namespace BX::Core::Engine::UILegacy {

/// Shows one board at a time. The others wait for their turn, the most important first; a higher priority pushes the
/// shown board out.
class MessageBoardQueue : public IPanelContainer, public ITickable {
public:
    ActionNative<> EventAllMessageBoardsHidden;
    ActionNative<> EventDefaultCallback; ///< the shown board is pushed out before the player has chosen
    ActionNative<> EventShowMessage, EventHideMessage;

    const engine::Handle<MessageBoardPanel>& CurrentMessageBoard() const noexcept { return m_current; }
    bool IsActive() const override { return bool(m_current); }
    bool HasNextMessageBoard() const noexcept { return !m_waiting.empty(); }

    /// Of all that are there or wait; 0 without one.
    int32_t HighestPriority() const;
    /// False when a board with the same subject is there or waits: nobody hears of this one then.
    bool ShowMessage(MessageBoardPanel& board, base::Ref<MessageBoardPanelSettings> settings,
                     Handler<MessageBoardButtonType> callback, MessageBoardArgs arguments = {});
    /// The shown one, if any.
    virtual void HidePanel();
    /// Hides all at once, and drops those that wait.
    void HideAll();
    /// Lets go of all loaded boards, too.
    void UnloadInactivePanels();
    void Tick() override;

protected:
    virtual void DeInitMessageBoardPanel(MessageBoardPanel& board);
    BXList<engine::Handle<Panel>> ShownPanels() const override;
    BXList<LoadedPanel> LoadedPanels() const override;

    /// Drops those that wait and for which the condition holds.
    void Withdraw(const std::function<bool(const MessageBoardPanelSettings&)>& isOver);

    BXDictionary<std::string, engine::Handle<MessageBoardPanel>> MessageBoards; ///< that were loaded

private:
    struct Message {
        engine::Handle<MessageBoardPanel> Board;
        base::Ref<MessageBoardPanelSettings> Settings;
        Handler<MessageBoardButtonType> Callback;
        MessageBoardArgs Arguments;
    };
    void ShowNow(Message message);
    void PushOut();
    void TellHidden(MessageBoardPanel& board);
    void ForgetCurrent();

    engine::Handle<MessageBoardPanel> m_current;     // shown or hiding
    base::Ref<MessageBoardPanelSettings> m_settings; // its own
    bool m_isAnnounced = false;                      // others know that it is shown
    BXList<Message> m_waiting;                       // in their order
};

/// The service that shows message boards. Who derives from it loads them, and keeps them in MessageBoards.
template <class T> class MessageBoardContainer : public SingletonSceneObject<T>, public MessageBoardQueue {
public:
    [[clang::no_destroy]] static inline const std::string TemplatePath = [] {
        const std::string name = base::TypeName<T>();
        return "templates/scripts/UI/" + name.substr(name.rfind('.') + 1);
    }();
    [[clang::no_destroy]] static inline engine::Handle<engine::Camera> Camera; ///< of the boards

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
