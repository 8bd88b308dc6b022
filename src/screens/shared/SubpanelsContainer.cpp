/*
 * Blocks clicks while village screens are being switched, and turns a button's click into a visit
 * to a building, a page or both. A switch locks the container at its start and unlocks it at its
 * end, even if it was aborted, and listeners hear of both. A button's page is looked up by name
 * when it is opened, so the name has to match an operation of VillageSubpanels.
 */
#include "screens/shared/SubpanelsContainer.h"

#include "base/Describe.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"

using engine::Handle;

DESCRIBE(SubpanelsContainer, Base<PanelContainer>, m_lockCollider)
DESCRIBE(SubpanelOpener, Base<UIBehaviourBase>, m_subpanelMethodName, m_openBuildingPanel, m_buildingType,
         OPERATION(OnClick))
DESCRIBE(BottomMaskSubpanel, Base<engine::Component>, m_mask)

static const bool areSubpanelsRegistered = UIManager::SubpanelsContainer.RegisterClass<SubpanelsContainer>();

SubpanelsContainer* SubpanelsContainer::Current() { return UIManager::SubpanelsContainer.As<SubpanelsContainer>(); }

void SubpanelsContainer::Init(Handle<engine::Camera> camera) {
    Lock(false);
    ZRPanelContainer::Init(std::move(camera));
}

bool SubpanelsContainer::IsCanBack() const {
    const auto* const panel = dynamic_cast<const SubpanelContainer*>(CurrentPanel().Get());
    // With no panel, or one that isn't a SubpanelContainer, going back is allowed.
    return !panel || !panel->IsNextSubpanelExists();
}

void SubpanelsContainer::OnStartShowPanelAsync() {
    ZRPanelContainer::OnStartShowPanelAsync();
    Lock(true);
    EventStartShow.SafeInvoke();
}

void SubpanelsContainer::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    // Unlocks before the event, so that the lock of a new switch started by a handler isn't undone
    // here.
    Lock(false);
    EventPanelShown.SafeInvoke(CurrentPanel(), isAborted);
}

void SubpanelsContainer::Lock(bool isLocked) {
    if (m_lockCollider) m_lockCollider->SetActive(isLocked);
}

// ---- SubpanelOpener

/// Captures only values, because the button may be gone by the time the player arrives: its half closes when another
/// building is opened.
void SubpanelOpener::OnClick() {
    const auto open = [method = m_subpanelMethodName] {
        if (method != Nothing)
            VillageSubpanels::Open([method](VillageSubpanels& subpanels) {
                // A name that matches no operation is skipped without an error.
                if (const auto* operation = subpanels.AsRecord().Type.FindOperation(method))
                    operation->Call(&subpanels, {});
            });
    };
    if (!m_openBuildingPanel) return open();
    BuildingPanel::Enter(m_buildingType, [open](const Handle<::Panel>&) { open(); });
}

// ---- BottomMaskSubpanel

void BottomMaskSubpanel::OnEnabled() {
    if (!m_mask) return;
    m_mask->SetActive(true);
    m_mask->SetParent(GetObject(), engine::Keep::LocalTransform);
    // Clears the offset that the kept local transform would carry over from the previous half.
    m_mask->SetLocalPosition({});
}

void BottomMaskSubpanel::OnDisabled() {
    // Another half may have taken the mask already, and it must stay visible there.
    if (m_mask && m_mask->Parent() == Handle(GetObject())) m_mask->SetActive(false);
}
