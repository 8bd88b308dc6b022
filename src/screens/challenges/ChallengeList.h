#pragma once

#include "base/Cancellation.h"
#include "engine/template/Instantiate.h"
#include "engine/ui/ScrollView.h"
#include "ui/panels/Panel.h"
#include "ui/panels/UIBehaviour.h"

/// A scrolling list with different types of rows.
///
///     list->Add(*m_ruleTemplate).SetText(rule);
///     list->AddOneByOne(players.Count(), [=](int32_t i) { list->Add(*m_playerTemplate).SetPlayer(players[i]); });
class ChallengeList final : public UIBehaviourBase {
public:
    /// Adds a copy of `source` at the end.
    template <class T> T& Add(const T& source) {
        T& row = engine::Instantiate(source, {.Parent = m_rows});
        Panel()->AddBehaviours(row.GetObject());
        return row;
    }
    /// Adds a few rows per frame until the list is complete or cleared.
    void AddOneByOne(int32_t count, std::function<void(int32_t index)> add);
    void Remove(UIBehaviourBase& row);
    void Clear();

    void ScrollToTop() { m_view->SetVerticalPosition(1); }
    void ScrollTo(const UIBehaviourBase& row);
    RECORD(ChallengeList)

private:
    engine::Handle<engine::ScrollView> m_view;
    engine::Handle<engine::SceneObject> m_rows;
    base::CancellationSource m_filling;
};
