#pragma once

#include "ui/panels/PanelContainerOf.h"
#include "ui/panels/UISpin.h"
#include "ui/screens/PanelTypeExt.h"

struct IZRPanelContainer {
    virtual ~IZRPanelContainer() = default;
    virtual void ShowPanel(PanelType type, PanelContainer::OnShown callback) = 0;
};

/// A container that knows its screens by their types. Input is blocked while it switches. Its screens are the templates
/// in its folder, "templates/scripts/ui/panels/UIFrontend/" for the one below. The container's own template lists only
/// those that are loaded in another way than PanelContainer::AddPanelsIn says, and first the one that it starts with.
///
///     class UIFrontend final : public ZRPanelContainer<UIFrontend> {
///         RECORD(UIFrontend)
///     };
///     DESCRIBE(UIFrontend, Base<PanelContainer>)
///     static const bool isServed = UIManager::UIFrontend.Serve<UIFrontend>();
///
///     UIManager::UIFrontend.As<UIFrontend>()->ShowPanel(PanelType::PlayerInfoPanel);
///
/// Late answers, boards and screens that close ask for containers that may have gone, or aren't there yet. So one that
/// is asked from everywhere has a static Current(), which is none then. What is mostly wanted of it needs no question:
/// without a container Open() and Close() do nothing.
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
    /// Leads back to the screen before.
    static void Close() {
        if (auto* const container = T::Current()) container->Back();
    }

    /// It is there or on its way, and nobody has turned back.
    bool IsComing(PanelType type) const {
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
    /// Fingers act again, although the switch goes on.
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
