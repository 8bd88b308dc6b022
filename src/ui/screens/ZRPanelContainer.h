#pragma once

#include "ui/panels/PanelContainerOf.h"
#include "ui/panels/UISpin.h"
#include "ui/screens/PanelType.h"

struct IZRPanelContainer {
    virtual ~IZRPanelContainer() = default;
    virtual void ShowPanel(PanelType type, PanelContainer::OnShown callback) = 0;
};

/// A container that knows its screens by their types. Input is blocked while it switches. Its own template lists the
/// paths that PanelTypeExt gives for them.
///
///     class UIFrontend final : public ZRPanelContainer<UIFrontend> {
///         RECORD(UIFrontend)
///     };
///     DESCRIBE(UIFrontend, Base<PanelContainer>)
///     static const bool isServed = UIManager::UIFrontend.Serve<UIFrontend>();
///
///     UIManager::UIFrontend.As<UIFrontend>()->ShowPanel(PanelType::PlayerInfoPanel);
template <class T> class ZRPanelContainer : public PanelContainerOf<T>, public IZRPanelContainer {
public:
    using PanelContainer::ForceShowPanel;
    using PanelContainer::ShowPanel;
    using PanelContainer::TryForceUnload;
    using typename PanelContainer::OnShown;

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
