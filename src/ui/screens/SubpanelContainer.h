#pragma once

#include "ui/panels/IPanelContainer.h"
#include "ui/panels/UISpin.h"
#include "ui/screens/Subpanel.h"

/// A screen with several slots, called holders, each of which shows one subpanel at a time. A new subpanel is shown
/// after the current one has been hidden; input is blocked meanwhile. The subpanels are in the template, anywhere below
/// the container.
///
///     ShowSubPanel(*m_leftHolder, *m_members);
class SubpanelContainer : public ZRPanel, public IPanelContainer {
public:
    /// Does nothing while another subpanel is waiting for this holder, or while the screen is being hidden.
    virtual void ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel);
    /// Takes the object that has the subpanel as a component.
    virtual void ShowSubPanel(engine::SceneObject& holder, engine::SceneObject& subpanel) {
        ShowSubPanel(holder, *subpanel.Get<Subpanel>());
    }

    /// Returns the visible subpanel, even while it is being hidden. Null if the holder is empty.
    engine::Handle<Subpanel> CurrentSubpanel(const engine::SceneObject& holder) const;
    /// The current subpanels of all holders.
    BXList<engine::Handle<Subpanel>> CurrentSubpanels() const;
    /// In the order of the template.
    const BXList<engine::Handle<Subpanel>>& AllSubpanels() const noexcept { return m_allSubpanels; }
    bool IsActive() const override;
    bool IsNextSubpanelExists() const;

    void Tick() override;
    void HideFinish() override;
    void ForceState(bool isShown) override;
    RECORD(SubpanelContainer)

protected:
    void CleanUp() override;
    void CollectAndAddBehaviours() override;
    void StateTick() override;
    void CreateHideAsyncWaiters() override;
    /// Adds a subpanel that was loaded and initialised later. It is deinitialised together with the container.
    void AddSubpanel(Subpanel& subpanel);
    virtual void InitSubpanel(Subpanel& subpanel);
    virtual void DeInitSubpanel(Subpanel& subpanel);
    /// Called after the subpanel has started to appear. Notifies this subpanel and the other visible ones of each
    /// other.
    virtual void OnSetNextPanel(engine::SceneObject& holder, Subpanel& subpanel);

    BXList<engine::Handle<Panel>> ShownPanels() const override;
    BXList<LoadedPanel> LoadedPanels() const override;

private:
    struct HolderState {
        engine::Handle<engine::SceneObject> Holder;
        engine::Handle<Subpanel> Current, Next;
    };
    void Collect(const engine::SceneObject& parent, BXList<engine::Handle<UIBehaviourBase>>& widgets);
    HolderState& GetHolderState(engine::SceneObject& holder);
    void SetNextPanel(int32_t index);
    void ClearHolders();

    BXList<engine::Handle<Subpanel>> m_allSubpanels;
    BXList<HolderState> m_holders;  // slots that have been used
    std::optional<UIBlock> m_block; // set while a subpanel is waiting
};
