#pragma once

#include "ui/panels/PanelContainerOf.h"
#include "ui/panels/UISpin.h"
#include "ui/screens/PanelTypeExt.h"

struct IZRPanelContainer {
    virtual ~IZRPanelContainer() = default;
    virtual void ShowPanel(PanelType type, PanelContainer::OnShown callback) = 0;
};

/// A container that identifies its screens by their types. Input is blocked while it switches. Its screens are the
/// templates in its folder, "templates/scripts/ui/panels/UIFrontend/" for the example below. The container's own
/// template lists only the start screen, which comes first, and screens that aren't loaded in the default way (see
/// PanelContainer::AddPanelsIn).
///
///     class UIFrontend final : public ZRPanelContainer<UIFrontend> {
///         RECORD(UIFrontend)
///     };
///     DESCRIBE(UIFrontend, Base<PanelContainer>)
///     static const bool isRegistered = UIManager::UIFrontend.RegisterClass<UIFrontend>();
///
///     UIManager::UIFrontend.As<UIFrontend>()->ShowPanel(PanelType::PlayerInfoPanel);
///
/// Late replies, message boards and closing screens can request a container that doesn't exist at that time. So
/// containers that are used from many places have a static function Current(), which returns null in this case. Open()
/// and Close() need no check: without a container they do nothing.
template <class T> class ZRPanelContainer : public PanelContainerOf<T>, public IZRPanelContainer {
public:
    using PanelContainer::ForceShowPanel;
    using PanelContainer::ShowPanel;
    using PanelContainer::TryForceUnload;
    using typename PanelContainer::OnShown;

    static bool IsOpen(PanelType type) {
        const auto* const container = T::Current();
        return container && container->CurrentPanel() && container->CurrentPanelGetter() == container->GetterOf(type);
    }
    static void Open(PanelType type, OnShown callback = nullptr) {
        if (auto* const container = T::Current()) container->ShowPanel(type, std::move(callback));
    }
    /// Returns to the previous screen.
    static void Close() {
        if (auto* const container = T::Current()) container->Back();
    }

    /// True if the screen is shown or being opened, and the player hasn't gone back in the meantime.
    bool IsShownOrLoading(PanelType type) const {
        const auto& getter = this->IsNextPanelLoading() ? this->NextPanelGetter() : this->CurrentPanelGetter();
        return getter == this->GetterOf(type) && !this->PanelShowingAborted();
    }

    void Init(engine::Handle<engine::Camera> camera) override {
        this->AddPanelsIn(PanelTypeExt::GetFolder(PanelContainerOf<T>::ClassName()));
        PanelContainerOf<T>::Init(camera);
    }

    void ShowPanel(PanelType type, OnShown callback = nullptr) override {
        ShowPanel(GetterOf(type), std::move(callback));
    }
    void ForceShowPanel(PanelType type, OnShown callback = nullptr) {
        ForceShowPanel(GetterOf(type), std::move(callback));
    }
    void TryForceUnload(PanelType type) { TryForceUnload(GetterOf(type)); }

protected:
    /// Unblocks input before the switch ends.
    void ReleaseBlock() { m_block.reset(); }
    PanelContainer::Getter GetterOf(PanelType type) const {
        return this->GetPanelGetter(PanelTypeExt::GetPanelPath(type, PanelContainerOf<T>::ClassName()));
    }
    void OnStartShowPanelAsync() override { m_block.emplace(); }
    void OnFinishShowPanelAsync(bool isAborted) override {
        m_block.reset();
        PanelContainer::OnFinishShowPanelAsync(isAborted);
    }

private:
    std::optional<UIBlock> m_block;
};
