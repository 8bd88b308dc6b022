#include "base/Describe.h"
#include "engine/scene/Scene.h"
#include "screens/arsenal/ArsenalCharacterScrollItem.h"
#include "screens/shared/CanvasEffects.h"
#include "screens/smithy/SmithEquipmentSubpanel.h"
#include "tutorial/steps/Bases.h"

/// Highlights the item or hero that the player has received last.
class HighlightTutorialAction final : public InstantStep {
    void Do() override {
        using Items = ZR_Client::UI::Village::EquipmentScrollItem;
        const auto row = m_isHero ? FindNewest<ArsenalCharacterScrollItem>(&ArsenalCharacterScrollItem::Character)
                                  : FindNewest<Items>(&Items::Item);
        if (row) m_effect.Play(row);
    }
    /// Returns the row of the newest item or hero, or null if there are no such rows.
    template <class Row> static engine::Handle<engine::SceneObject> FindNewest(auto getItem) {
        engine::Handle<engine::SceneObject> newest;
        int64_t newestID = 0;
        for (const auto& row : engine::Scene::FindAll<Row>()) {
            const auto& item = std::invoke(getItem, *row);
            if (!item || item->DBID <= newestID) continue;
            newestID = item->DBID;
            newest = row->GetObject();
        }
        return newest;
    }
    RECORD(HighlightTutorialAction)

private:
    bool m_isHero = false;
    ZR_Client::UI::Village::WidgetEffect m_effect;
};
DESCRIBE(HighlightTutorialAction, Base<InstantStep>, m_isHero, m_effect)
