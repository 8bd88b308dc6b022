#pragma once

#include "ui/panels/IPanelContainer.h"
#include "ui/panels/UISpin.h"
#include "ui/screens/Subpanel.h"

/// A screen with several places, called holders, each of which shows one of its subpanels at a time. Who wants another
/// one there waits until the present one has hidden itself; input is blocked meanwhile. The subpanels lie in the
/// template, anywhere below the container.
///
///     ShowSubPanel(*m_leftHolder, *m_members);
class SubpanelContainer : public ZRPanel, public IPanelContainer {
public:
    /// Nothing while another one waits for that holder, and nothing in a screen that is leaving.
    virtual void ShowSubPanel(engine::SceneObject& holder, Subpanel& subpanel);
    /// The subpanel on that object.
    virtual void ShowSubPanel(engine::SceneObject& holder, engine::SceneObject& subpanel) {
        ShowSubPanel(holder, *subpanel.Get<Subpanel>());
    }

    /// Shown or hiding; none in an empty holder.
    engine::Handle<Subpanel> CurrentSubpanel(const engine::SceneObject& holder) const;
    /// All of them.
    BXList<engine::Handle<Subpanel>> CurrentSubpanels() const;
    /// In the order of the template.
    const BXList<engine::Handle<Subpanel>>& AllSubpanels() const noexcept { return m_allSubpanels; }
    bool IsActive() const override;
    bool IsNextSubpanelExists() const;

    void Tick() override;
    void HideFinish() override;
    void Settle(bool isShown) override;
    RECORD(SubpanelContainer)

protected:
    void CleanUp() override;
    void CollectAndAddBehaviours() override;
    void StateTick() override;
    void CreateHideAsyncWaiters() override;
    /// One that was loaded and started later. It ends with the container.
    void AddSubpanel(Subpanel& subpanel);
    virtual void InitSubpanel(Subpanel& subpanel);
    virtual void DeInitSubpanel(Subpanel& subpanel);
    /// After it has begun to show itself. Makes it known to those beside it, and them to it.
    virtual void OnSetNextPanel(engine::SceneObject& holder, Subpanel& subpanel);

    BXList<engine::Handle<Panel>> ShownPanels() const override;
    BXList<LoadedPanel> LoadedPanels() const override;

private:
    struct Place {
        engine::Handle<engine::SceneObject> Holder;
        engine::Handle<Subpanel> Current, Next;
    };
    void Collect(const engine::SceneObject& parent, BXList<engine::Handle<UIBehaviourBase>>& widgets);
    Place& PlaceOf(engine::SceneObject& holder);
    void SetNextPanel(int32_t place);
    void ForgetPlaces();

    BXList<engine::Handle<Subpanel>> m_allSubpanels;
    BXList<Place> m_places;         // that were ever used
    std::optional<UIBlock> m_block; // while a subpanel waits
};
