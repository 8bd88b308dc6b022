#include "screens/shared/SubpanelsContainer.h"

#include "base/Describe.h"
#include "core/utils/Ask.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRTransitControl.h"

using engine::Handle;

DESCRIBE(SubpanelsContainer, Base<PanelContainer>, m_lockCollider)
DESCRIBE(SubpanelOpener, Base<UIBehaviourBase>, m_subpanelMethodName, m_openBuildingPanel, m_buildingType,
         OPERATION(OnClick))
DESCRIBE(BottomMaskSubpanel, Base<engine::Component>, m_mask)

static const bool areSubpanelsServed = UIManager::SubpanelsContainer.Serve<SubpanelsContainer>();

SubpanelsContainer* SubpanelsContainer::Current() { return UIManager::SubpanelsContainer.As<SubpanelsContainer>(); }

bool SubpanelsContainer::Exists(PanelType type) {
    return TransitMessage{TransitMessage::TransitType::ShowPanel, PanelContainerType::SubpanelsContainer, type}
        .IsPossible();
}

void SubpanelsContainer::Init(Handle<engine::Camera> camera) {
    Lock(false);
    ZRPanelContainer::Init(std::move(camera));
}

bool SubpanelsContainer::IsCanBack() const {
    const auto* const halves = dynamic_cast<const SubpanelContainer*>(CurrentPanel().Get());
    return !halves || !halves->IsNextSubpanelExists();
}

void SubpanelsContainer::OnStartShowPanelAsync() {
    ZRPanelContainer::OnStartShowPanelAsync();
    Lock(true);
    EventStartShow.SafeInvoke();
}

void SubpanelsContainer::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    Lock(false);
    EventPanelShown.SafeInvoke(CurrentPanel(), isAborted);
}

void SubpanelsContainer::Lock(bool isLocked) {
    if (m_lockCollider) m_lockCollider->SetActive(isLocked);
}

// ---- SubpanelOpener

void SubpanelOpener::OnClick() {
    if (!m_openBuildingPanel) return ShowPanelIfNeeded();
    BuildingPanel::Enter(m_buildingType, [self = Handle(*this)](const Handle<::Panel>&) {
        if (self) self->ShowPanelIfNeeded();
    });
}

void SubpanelOpener::ShowPanelIfNeeded() {
    auto* const container = SubpanelsContainer::Current();
    if (!container || m_subpanelMethodName == Nothing) return;
    m_waiting.Clear();
    m_waiting.Add(container->EventPanelShown, Method<&SubpanelOpener::OnPanelShown>(this));
    container->ShowPanel(PanelType::VillageSubpanels);
}

void SubpanelOpener::OnPanelShown(const Handle<::Panel>& panel, bool isAborted) {
    m_waiting.Clear();
    auto* const halves = isAborted ? nullptr : dynamic_cast<VillageSubpanels*>(panel.Get());
    if (!halves) return;
    if (const auto* way = halves->AsRecord().Type.FindOperation(m_subpanelMethodName)) way->Call(halves, {});
}

// ---- BottomMaskSubpanel

void BottomMaskSubpanel::OnEnabled() {
    if (!m_mask) return;
    m_mask->SetActive(true);
    m_mask->SetParent(GetObject(), engine::Keep::LocalPlace);
    m_mask->SetLocalPosition({});
}

void BottomMaskSubpanel::OnDisabled() {
    if (m_mask && m_mask->Parent() == Handle(GetObject())) m_mask->SetActive(false);
}
